/*
 * Drives the learner support page through its route, as signed-in members of a test school that is
 * opened before each test and closed after it. A report is read with GET, and a decision is posted
 * to an address made of a learner's id and a rule's key, together with the recommendation as it
 * was read. Several tests change tables directly and then read the report again, because
 * recommendations are worked out anew from the records at each reading. The school's clock stands
 * in autumn 2026 as far as the dates here go, so marks, terms and deferrals have to fit around
 * that time.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { LearnerSupportReport } from '../../../../src/support/governance/learner-support/records.ts';
import { openTestSchool, type Send } from '../../../testSchool.ts';

const path = '/tavrel/learner-support-monitoring';
let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * The cast checks nothing, so a test about a refusal has to look at the status of the response
 * itself.
 */
const reportFor = async (send: Send) => (await send('GET', path)).data as LearnerSupportReport;
/**
 * Without a list the result is empty, so a later find gives undefined and the expectation fails,
 * rather than the lookup throwing.
 */
const learnersOf = async (send: Send) => (await reportFor(send)).learners ?? [];

it('shows staff the learners whom they answer for, and of those what they may know', async () => {
  // Promise.all keeps the order of the names, which is what lets the four reports be taken apart
  // by position.
  const [principal, adviser, teacher, librarian] = await Promise.all(
    ['principal', 'adviser', 'teacher', 'librarian'].map(async (name) =>
      reportFor(await school.signIn(name)),
    ),
  );
  // The set folds the section names of the adviser's learners into one entry, so a single learner
  // from another section would fail this.
  expect([...new Set(adviser?.learners?.map(({ section_name }) => section_name))]).toEqual(['Sampaguita']);
  expect(principal?.learners?.length).toBeGreaterThan(adviser?.learners?.length ?? 0);
  // A decision needs a managing capability or a present advisory. The teacher and the librarian
  // can read the report but have neither.
  expect([principal, adviser, teacher, librarian].map((report) => report?.can_decide)).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // Someone who only teaches a class doesn't answer for it, so family records stay closed. The
  // domain is still listed, with null for its records, which tells "not open to you" from "nothing
  // found".
  const closed = { summary: 'Not open to your account', records: null };
  expect(teacher?.learners?.[0]?.evidence).toMatchObject({ health: closed, family: closed });
  const known = new Set(librarian?.learners?.flatMap((one) => one.recommendations.map(({ key }) => key)));
  // Filtering for keys outside the permitted three makes a failure name the strays. Not each of
  // the three has to occur.
  expect([...known].filter((key) => !['missed-days', 'no-marks', 'overdue-books'].includes(key))).toEqual([]);

  for (const name of ['learner', 'parent']) {
    expect((await (await school.signIn(name))('GET', path)).status).toBe(403);
  }
});

it('keeps a decision with the evidence that was seen, and refuses one about other evidence', async () => {
  const adviser = await school.signIn('adviser');
  const principal = await school.signIn('principal');
  // The list starts with learners about whom something is open, so the first one has a
  // recommendation to decide on as long as anybody does.
  const [learner] = await learnersOf(adviser);
  const [snapshot] = learner?.recommendations ?? [];
  const address = `${path}/${learner?.id}/recommendations/${snapshot?.key}`;
  const decision = {
    decision: 'deferred',
    reason: 'The family was called.',
    defer_until: '2026-10-20',
    snapshot,
  };

  // Same rule and same confidence, but other records: the server compares the snapshot with what
  // it finds now and answers 409 when they differ.
  const forged = { ...snapshot, records: ['Something else'] };
  expect((await adviser('POST', address, { ...decision, snapshot: forged })).status).toBe(409);
  // A deferral without a day is refused with an error on that field. The refused requests come
  // before the accepted one, while nothing has been decided yet.
  expect((await adviser('POST', address, { ...decision, defer_until: '' })).errors).toHaveProperty(
    'defer_until',
  );
  expect((await adviser('POST', address, decision)).status).toBe(200);
  // The principal's page still shows it undecided.
  expect((await principal('POST', address, { ...decision, decision: 'dismissed' })).status).toBe(409);

  // Looked up by id, since a deferral can move the learner to a later group and the first place
  // may now be someone else's.
  const now = (await learnersOf(adviser)).find(({ id }) => id === learner?.id);
  // The confidence is the one in the stored snapshot. It is kept so that a later rise, for example
  // from low to moderate, can open the recommendation again.
  expect(now?.recommendations[0]?.decision).toEqual({
    status: 'deferred',
    defer_until: '2026-10-20',
    confidence: snapshot?.confidence,
  });
  // There is no WHERE, so this relies on exactly one decision having been stored: the refused ones
  // must leave no row.
  const stored = school.server.db.get<{ snapshot: string }>('SELECT snapshot FROM support_decisions');
  expect(JSON.parse(stored?.snapshot ?? '')).toEqual(snapshot);

  // The principal's list reaches sections that the adviser's doesn't. For a learner outside the
  // adviser's reach the answer is 404, as if there were no such learner.
  const elsewhere = (await learnersOf(principal)).find(({ section_name }) => section_name === 'Narra');
  const other = `${path}/${elsewhere?.id}/recommendations/${snapshot?.key}`;
  expect((await adviser('POST', other, decision)).status).toBe(404);
});

it('keeps a failed subject in sight when another one releases its next term', async () => {
  const adviser = await school.signIn('adviser');
  const { db } = school.server;
  const id = (await learnersOf(adviser))[0]?.id ?? 0;
  // Takes two of the learner's subjects, whichever come first, so the expected text below uses the
  // name that was read and not a fixed one.
  const [failed, mended] = db.all<{ load: number; name: string }>(
    `SELECT t.id AS load, b.name FROM teaching_loads t JOIN subjects b ON b.id = t.subject_id
     JOIN stays_now e ON e.section_id = t.section_id WHERE e.learner_id = ?`,
    [id],
  );
  // Grades of a released term are one JSON object by learner id, such as {"12": 70}. A second
  // release of the same load and term replaces the first.
  const release = (load: number | undefined, term: number, grade: number) =>
    db.run(
      `INSERT OR REPLACE INTO finalized_terms (load_id, period, weights, policy, grades, finalized_at)
       VALUES (?, ?, '{}', '{}', ?, '2026-10-05')`,
      [load ?? 0, term, JSON.stringify({ [id]: grade })],
    );
  // Clears what the test school has released, so that the three releases below are the whole
  // picture.
  db.run('DELETE FROM finalized_terms');
  release(failed?.load, 1, 70);
  release(mended?.load, 1, 71);
  release(mended?.load, 2, 80);
  const learner = (await learnersOf(adviser)).find((one) => one.id === id);
  const found = learner?.recommendations.find(({ key }) => key === 'failing-grades');
  // The last release counts per subject. The first subject's is Term 1 with 70, which fails; the
  // other's is Term 2 with 80, which replaces its 71. Looking only at the newest term overall
  // would lose the 70.
  expect(found?.records).toEqual([`${failed?.name}, Term 1`]);
});

it('asks about nobody who missed only days that were suspended afterwards', async () => {
  const adviser = await school.signIn('adviser');
  const principal = await school.signIn('principal');
  const days = ['2026-09-22', '2026-09-23', '2026-09-24'];
  // Everyone starts out present, then is absent on exactly three days, the fewest at which the
  // missed-days rule applies. BETWEEN includes both ends.
  school.server.db.run("UPDATE attendance_marks SET status = 'present'");
  school.server.db.run(
    `UPDATE attendance_marks SET status = 'absent' WHERE date BETWEEN '${days[0]}' AND '${days[2]}'`,
  );
  const missed = async () =>
    (await learnersOf(adviser)).filter(({ recommendations }) =>
      recommendations.some(({ key }) => key === 'missed-days'),
    ).length;
  // Makes sure that the rule applied before the suspension, without which the zero at the end
  // would prove nothing.
  expect(await missed()).toBeGreaterThan(20);
  // The event covers the same three days and names no section, yet it has to reach the adviser's
  // class for the count to fall.
  const event = {
    event_type: 'suspension',
    title: 'Typhoon',
    event_date: days[0],
    end_date: days[2],
    section_ids: [],
  };
  await principal('POST', '/tavrel/calendar', event);
  // The test touches no mark in between: the suspension alone takes the three days out of the
  // count.
  expect(await missed()).toBe(0);
});

it('lets someone decide about a learner whom nobody has marked', async () => {
  const adviser = await school.signIn('adviser');
  const id = (await learnersOf(adviser))[0]?.id ?? 0;
  // Only this learner's marks go. The classmates keep theirs, and the rule depends on that: it
  // speaks of weeks in which the class was marked.
  school.server.db.run("DELETE FROM attendance_marks WHERE learner_id = ? AND date >= '2026-09-01'", [id]);
  const learner = (await learnersOf(adviser)).find((one) => one.id === id);
  const snapshot = learner?.recommendations.find(({ key }) => key === 'no-marks');
  expect(snapshot).toBeDefined();
  const decision = { decision: 'approved', reason: 'The family moved.', snapshot };
  expect((await adviser('POST', `${path}/${id}/recommendations/no-marks`, decision)).status).toBe(200);
});

it('says of a class that nobody has marked neither that nobody was absent nor that somebody stands out', async () => {
  const adviser = await school.signIn('adviser');
  // Marks that were taken back keep their place.
  school.server.db.run("UPDATE attendance_marks SET status = NULL WHERE date >= '2026-09-01'");
  const learners = await learnersOf(adviser);
  const summaries = new Set(learners.map(({ evidence }) => evidence.attendance?.summary));
  // A set with a single entry shows that each learner of the class gets the same words.
  expect([...summaries]).toEqual(['No marks in the last four weeks']);
  const keys = learners.flatMap(({ recommendations }) => recommendations.map(({ key }) => key));
  // With the whole class unmarked, a missing mark says nothing about one learner, unlike in the
  // test before.
  expect(keys).not.toContain('no-marks');
});

it('asks for another number when the parents whose numbers are on record have died', async () => {
  const adviser = await school.signIn('adviser');
  // Filters and maps in one pass: flatMap drops the empty arrays and keeps the ids.
  const unreachable = async () =>
    (await learnersOf(adviser)).flatMap(({ id, recommendations }) =>
      recommendations.some(({ key }) => key === 'no-contact') ? id : [],
    );
  const before = await unreachable();
  // Picks someone who can be reached so far, so that the change below is what brings the
  // recommendation about.
  const orphan = (await learnersOf(adviser)).find(({ id }) => !before.includes(id))?.id ?? 0;
  // The links and numbers stay on record; only the parents' state changes. Siblings may share
  // these parents, so the check asks whether the learner is in the list and not whether the list
  // grew by one.
  school.server.db.run(
    'UPDATE parents SET is_deceased = 1 WHERE id IN (SELECT parent_id FROM family_links WHERE learner_id = ?)',
    [orphan],
  );
  expect(await unreachable()).toContain(orphan);
});
