/*
 * Walks learners through the examination endpoints of a fresh test school: list, launch, session,
 * pages, submission. `begin` performs the launch and the session in the order the server demands,
 * and hands back helpers bound to the attempt it got, so a test states just pages and answers. The
 * tests of one school share its clock and database; they move the clock by hand and read or change
 * rows directly where a reply doesn't show enough.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { isTakenAtSchool } from '../../src/class-record/exams/records.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let learner: Send;
/**
 * Exam ids by subject code, as the learner's own list gives them. A code outside that list yields
 * undefined, which is why `begin` accepts it.
 */
let exams: Record<string, number>;

beforeEach(async () => {
  school = openTestSchool();
  learner = await school.signIn('learner');
  const { data } = await learner('GET', '/tavrel/exams');
  exams = Object.fromEntries(
    data.map((exam: { subject_code: string; id: number }) => [exam.subject_code, exam.id]),
  );
});
afterEach(() => school.server.close());

const path = '/tavrel/exams';
/**
 * Counts from where the clock stands, so calls add up: the minute in `begin` and a `later(5)` make
 * six.
 */
const later = (minutes: number) =>
  school.server.clock.set(new Date(school.server.clock.now().getTime() + minutes * 60_000));

/**
 * The launch has to come first, since a session without a recent launch is refused.
 */
async function begin(send: Send, exam_id: number | undefined) {
  expect(await send('POST', `${path}/launch`, { exam_id })).toMatchObject({ status: 200 });
  const { data } = await send('POST', `${path}/session`, { exam_id });
  const attempt_id = data.attempt.id;
  // Puts the attempt past the first two seconds, in which a submission with an integrity reason is
  // refused.
  later(1);
  return {
    session: data,
    turn: (page: number, responses: object) =>
      send('POST', `${path}/session/page`, { exam_id, attempt_id, page, responses }),
    // `by` lets another account send this attempt's id.
    submit: (responses: object, integrity_reason: string | null = null, by = send) =>
      by('POST', `${path}/session/submit`, { exam_id, attempt_id, responses, integrity_reason }),
    // Attempt 7, slot 2 gives `q7:2_answer`. The attempt id is part of the name, so the fields of
    // one attempt don't fit another.
    field: (slot: number, name = 'answer') => `q${attempt_id}:${slot}_${name}`,
  };
}

/**
 * Takes the first attempt row without a condition, so it tells something definite only while a
 * test has begun a single attempt.
 */
const keptAnswers = () =>
  JSON.parse(school.server.db.get<{ answers: string }>('SELECT answers FROM exam_attempts')?.answers ?? '{}');

it('grades what a learner submits, once: sent again it gets its receipt, and other answers are refused', async () => {
  const { submit, field, session } = await begin(learner, exams.MATH7);
  expect(session.pages[0].questions).toHaveLength(30);
  // The 7 in slot 2 earns the one point: the last test sends it without slot 3 and also scores 1.
  const first = await submit({ [field(2)]: '7', [field(3)]: '20' });
  expect(first).toMatchObject({
    status: 200,
    data: { finished: true, synchronized: true, recorded: true, score: 1 },
  });
  // The same answers in another key order still count as sent again.
  expect((await submit({ [field(3)]: '20', [field(2)]: '7' })).data).toEqual(first.data);
  for (const answers of [{ [field(2)]: '7', [field(3)]: '21' }, {}]) {
    expect(await submit(answers)).toMatchObject({
      status: 409,
      message: 'This examination was handed in from another device already.',
    });
  }
  // An explicit `answered_count` of 0 marks a blank device, which gets the receipt. The empty
  // answers in the loop above came without that count and were refused.
  const blank = { exam_id: exams.MATH7, attempt_id: session.attempt.id, responses: {}, answered_count: 0 };
  expect((await learner('POST', `${path}/session/submit`, blank)).data).toEqual(first.data);
  // Neither the refused answers nor the blank ones have overwritten the first.
  expect(keptAnswers()).toEqual({ [field(2)]: '7', [field(3)]: '20' });
  expect((await learner('POST', `${path}/launch`, { exam_id: exams.MATH7 })).status).toBe(409);
  const listed = (await learner('GET', path)).data.map(({ id }: { id: number }) => id);
  expect(listed).not.toContain(exams.MATH7);
});

it('goes on at the page where the learner was, and keeps what was answered before', async () => {
  const { turn, submit, field, session } = await begin(learner, exams.SCI7);
  expect(session.navigation).toMatchObject({ method: 'sequential', question_count: 12, has_next_page: true });
  // Pages count from 0 and hold three questions here, so page 1 starts at offset 3, and slots 1 to
  // 3 belong to the page being left.
  expect((await turn(1, { [field(1)]: '0' })).data.navigation.question_offset).toBe(3);
  // The reply was lost, and the learner has corrected the answer.
  await turn(1, { [field(1)]: '1' });
  // Page 1 of 0 to 3 is open, and without an integrity reason a submission has to wait for the
  // last page.
  const unread = await submit({});
  expect(unread).toMatchObject({
    status: 409,
    message: expect.stringContaining('still has unanswered pages'),
  });

  await learner('POST', `${path}/launch`, { exam_id: exams.SCI7 });
  const again = (await learner('POST', `${path}/session`, { exam_id: exams.SCI7 })).data;
  expect(again.navigation.current_page).toBe(1);
  // Another device knows then how much has been answered.
  expect(again.attempt.answers).toEqual({ [field(1)]: '1' });
  // Leaving page 1 keeps slot 5 of its slots 4 to 6. The next turn leaves page 2 and keeps slot 7
  // alone out of the three it is sent.
  await turn(2, { [field(5)]: '1' });
  // Pages that were left are closed, and those ahead weren't shown.
  await turn(3, { [field(1)]: '3', [field(7)]: '2', [field(12)]: 'x' });
  // Opening the session again renewed `opened_at`, so the two seconds of the start run anew.
  later(1);
  // Slot 12 is on the page now open and is taken; slot 1 keeps the corrected 1 from before.
  const left = await submit({ [field(1)]: '3', [field(12)]: 'y' }, 'screen_switch');
  expect(left.data.recorded).toBe(true);
  expect(keptAnswers()).toEqual({ [field(1)]: '1', [field(5)]: '1', [field(7)]: '2', [field(12)]: 'y' });
});

it('refuses the answers to an earlier page when another device has gone on and handed in', async () => {
  const { turn, submit, field } = await begin(learner, exams.SCI7);
  // Each turn answers the last slot of the page it leaves: 3, 6 and 9.
  for (const page of [1, 2, 3]) await turn(page, { [field(3 * page)]: '1' });
  const last = { [field(3)]: '1', [field(6)]: '1', [field(9)]: '1', [field(12)]: 'x' };
  expect((await submit(last)).data.recorded).toBe(true);
  expect((await submit(last)).data.recorded).toBe(true);
  // An integrity reason doesn't get round the refusal, since a finished attempt is dealt with
  // before the reason is read.
  expect((await submit({ [field(1)]: '2', [field(3)]: '2' }, 'screen_switch')).status).toBe(409);
});

it('refuses what the pages of the client never ask', async () => {
  const own = await begin(learner, exams.MATH7);
  const beadle = await school.signIn('beadle');
  // The beadle can launch this same examination below, so it is the learner's attempt id that
  // isn't found.
  expect((await own.submit({}, null, beadle)).status).toBe(404);
  // Without a launch, or with one from long ago.
  expect((await beadle('POST', `${path}/session`, { exam_id: exams.MATH7 })).status).toBe(409);
  await beadle('POST', `${path}/launch`, { exam_id: exams.MATH7 });
  // A launch holds for ten minutes, and exactly ten would still do.
  later(11);
  expect((await beadle('POST', `${path}/session`, { exam_id: exams.MATH7 })).status).toBe(409);
  // Of another grade.
  const elsewhere = school.server.db.get<{ id: number }>(
    "SELECT e.id FROM exams e JOIN subjects b ON b.id = e.subject_id WHERE b.code = 'SCI8'",
  );
  for (const exam_id of [elsewhere?.id, 999_999]) {
    expect((await learner('POST', `${path}/launch`, { exam_id })).status).toBe(404);
  }
  const parent = await school.signIn('parent');
  expect((await parent('GET', path)).data).toHaveLength(3);
  expect((await parent('POST', `${path}/launch`, { exam_id: exams.MATH7 })).status).toBe(403);
});

it('sends nothing that follows from the right answers', async () => {
  // Reading again reopens the same attempt, so its id and answers are equal in both rounds and
  // can't upset the comparison.
  const read = async (exam_id: number | undefined) => (await begin(learner, exam_id)).session;
  const before = [await read(exams.MATH7), await read(exams.SCI7)];
  const { db } = school.server;
  const changed = db.run(
    `UPDATE exam_questions SET question = json_remove(question, '$.answer', '$.answers', '$.accepted', '$.points',
       '$.gaps[0].accepted', '$.gaps[0].answer', '$.gaps[1].answer')`,
  );
  // The two examinations alone have 30 + 12 = 42 questions. Without this check, an update that
  // touched no row would let the comparison below pass for nothing.
  expect(changed.changes).toBeGreaterThan(40);
  expect([await read(exams.MATH7), await read(exams.SCI7)]).toEqual(before);
});

it('begins no attempt after the end, and takes a late submission of one begun in time', async () => {
  const { submit } = await begin(learner, exams.MATH7);
  const beadle = await school.signIn('beadle');
  await beadle('POST', `${path}/launch`, { exam_id: exams.MATH7 });
  school.server.db.run('UPDATE exams SET available_until = ?', [school.server.clock.now().toISOString()]);
  // Past the end, yet within the ten minutes of the beadle's launch. The 404 therefore comes from
  // the end; an expired launch would give 409.
  later(5);
  expect((await beadle('POST', `${path}/session`, { exam_id: exams.MATH7 })).status).toBe(404);
  expect((await submit({})).data.recorded).toBe(true);
  const teacher = await school.signIn('principal');
  const [report] = (await teacher('GET', `${path}/report?exam_id=${exams.MATH7}`)).data;
  expect(report.summary).toMatchObject({ taken: 1, recorded: 1, flagged: 1 });
  const taken = report.learners.filter(({ status }: { status: string }) => status === 'taken');
  expect(taken).toMatchObject([{ integrity_flag: 'Arrived late', recording_status: 'verified' }]);
});

it('opens an examination of the school only there', async () => {
  const launch = (location?: object) => learner('POST', `${path}/launch`, { exam_id: exams.ENG7, location });
  const { latitude, longitude } = school.server.db.get<{ latitude: number; longitude: number }>(
    'SELECT latitude, longitude FROM school_boundaries WHERE school_id = 1',
  ) ?? { latitude: 0, longitude: 0 };
  // A hundredth of a degree of latitude is about 1.1 kilometres.
  const at = (north: number) => ({ latitude: latitude + north, longitude, accuracy_meters: 20 });
  // The launches are awaited one after the other: without a location, too far north, and at the
  // school itself.
  expect([await launch(), await launch(at(0.01)), await launch(at(0))].map(({ status }) => status)).toEqual([
    422, 422, 200,
  ]);
  const isListed = async () => {
    const { data } = await learner('GET', path);
    return isTakenAtSchool(data.find(({ id }: { id: number }) => id === exams.ENG7));
  };
  expect(await isListed()).toBe(true);
  // With the boundary switched off, the same examination is no longer listed as one taken at
  // school.
  school.server.db.run('UPDATE school_boundaries SET enabled = 0');
  expect(await isListed()).toBe(false);
});

it('keeps the answers while the learning system is out of reach, and ignores events of the start', async () => {
  const { db } = school.server;
  const { submit, field } = await begin(learner, exams.MATH7);
  db.run("INSERT INTO lms_outages VALUES ('grading')");
  // The answers are stored before the outage is looked up, so the 503 leaves them kept and the
  // attempt unfinished.
  expect((await submit({ [field(2)]: '6' })).status).toBe(503);
  expect(keptAnswers()).toEqual({ [field(2)]: '6' });
  db.run('DELETE FROM lms_outages');
  // That unfinished attempt still takes a corrected answer, and the new 7 replaces the stored 6.
  expect((await submit({ [field(2)]: '7' })).data.score).toBe(1);

  await learner('POST', `${path}/launch`, { exam_id: exams.SCI7 });
  // Opened without `begin`, so no minute passes and the submission below falls into the first two
  // seconds.
  const { data } = await learner('POST', `${path}/session`, { exam_id: exams.SCI7 });
  const hidden = { exam_id: exams.SCI7, attempt_id: data.attempt.id, integrity_reason: 'screen_switch' };
  const early = await learner('POST', `${path}/session/submit`, hidden);
  expect(early).toMatchObject({
    status: 409,
    message: expect.stringContaining('monitor is still initializing'),
  });
});
