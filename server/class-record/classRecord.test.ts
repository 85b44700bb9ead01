/*
 * Drives the class-record routes through signed-in senders, against a test school that is opened
 * anew for each case and closed after it. A case usually calls openClass, which finds a load by
 * its section and subject and returns its path with a reader; it then posts an item, puts scores
 * built by entry, and judges by a fresh read. What a case has written stays on its server until it
 * ends, so the order of saves, clock changes and finalizations is part of what it checks. SQL on
 * school.server.db sets up states and shows stored rows directly. Times sent in a header or with a
 * score imitate devices that deliver late.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { weightsLine } from '../../src/class-record/gradeComponents.ts';
import { isStanding } from '../scheduling/standing.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

/**
 * Both variables are filled again before each test, so scores, clock settings and sessions don't
 * carry over. The helpers below read them when they are called, not when they are declared.
 */
let school: ReturnType<typeof openTestSchool>;
let teacher: Send;
beforeEach(async () => {
  school = openTestSchool();
  teacher = await school.signIn('teacher');
});
afterEach(() => school.server.close());

// Term 1 is over and finalized. In this class, Term 2 lacks only the term examination.
const term = 2;
/**
 * The load is looked up in the list of the given sender, so a learner or adviser reaches the class
 * as that user sees it. The default for send is evaluated at each call and is thus the teacher of
 * the running test.
 */
async function openClass(send = teacher, section = 'Sampaguita', subject = 'Science 7') {
  const loads = (await send('GET', '/tavrel/loads')).data.data;
  const load = loads.find(
    (entry: { section: { name: string }; subject: { name: string } }) =>
      entry.section.name === section && entry.subject.name === subject,
  );
  // A load that isn't in the sender's list doesn't throw here: id stays undefined and the path
  // ends in that word, so the miss shows only in the requests that follow.
  const path = `/tavrel/class-records/${load?.id}`;
  return {
    id: load?.id,
    path,
    // Each call asks the server again, so a test has to keep an earlier result itself to compare
    // with it. read(1) gives the finalized term, read() the open one.
    read: async (period = term) => (await send('GET', `${path}?period=${period}`)).data,
  };
}
/**
 * The highest score of 20 is what the range tests rely on: 20 is accepted and 21 refused. Tests
 * spread this object and override single fields, so a new field here reaches nearly all items that
 * they post.
 */
const quiz = { period: term, component: 'written_work', title: 'Quiz 3', highest_possible_score: 20 };
/**
 * This keeps the period and the highest score of the quiz. It fills the one component that Term 2
 * lacks, so a test that wants to finalize the term has to post it, or import an exam, first.
 */
const exam = { ...quiz, component: 'quarterly_exam', exam_type: 'term_exam', title: 'Term Examination' };
/**
 * A score of null clears what was stored. The record then has no key for that item under the
 * learner, which is why later checks expect undefined and not null.
 */
const entry = (student_id: number, grade_item_id: number, score: number | null) => ({
  student_id,
  grade_item_id,
  score,
});

it('answers saved scores with the recomputed record, and recomputes for new weights', async () => {
  const { path, read } = await openClass();
  const before = await read();
  const [learner] = before.students;
  expect(before).toMatchObject({ can_edit: true, component_complete: false });
  // There is no term grade yet because the examination component has no item. The one posted next
  // completes it.
  expect(learner.summary.term_grade).toBeNull();

  const { id } = (await teacher('POST', `${path}/items`, exam)).data;
  const scores = [entry(learner.id, id, 20)];
  const saved = await teacher('PUT', `${path}/scores`, { period: term, scores });
  const [graded] = saved.data.students;
  expect(graded.scores[id]).toBe(20);
  // The term grade is the initial grade rounded to a whole number, with no other conversion
  // between them.
  expect(graded.summary.term_grade).toBe(Math.round(graded.summary.initial_grade));

  const weights = { period: term, written_work: 100, performance_task: 0, quarterly_exam: 0 };
  // 99 + 0 + 0 doesn't make 100, so the weights are refused as a whole. With 100 for written work
  // and 0 for the others, the initial grade has to equal the percentage score of written work
  // alone.
  expect((await teacher('PUT', `${path}/weights`, { ...weights, written_work: 99 })).status).toBe(422);
  await teacher('PUT', `${path}/weights`, weights);
  const { summary } = (await read()).students[0];
  expect(summary.initial_grade).toBe(summary.components.written_work.percentage_score);
});

it('keeps the newer score when devices send all they have', async () => {
  const { path, read } = await openClass();
  const { id } = (await teacher('POST', `${path}/items`, quiz)).data;
  const [first, second] = (await read()).students.map((learner: { id: number }) => learner.id);
  // The time is the minute after eight and goes out as one header for the whole request, so both
  // scores share it. A device sends both even if its user changed just one.
  const save = (at: string, ...scores: [number | null, number | null]) =>
    teacher(
      'PUT',
      `${path}/scores`,
      { period: term, scores: [entry(first, id, scores[0]), entry(second, id, scores[1])] },
      { 'X-Offline-Recorded-At': `2026-10-06T08:${at}:00+08:00` },
    );
  await save('10', 11, null);
  await save('30', 11, 15);
  // A phone comes back online with what was typed at 8:20, when the second score wasn't there yet.
  await save('20', 12, null);
  // At 8:30 the first score was sent as 11 again, which is no change and doesn't make it newer
  // than 8:10, so the 12 of 8:20 wins. The second did change at 8:30, from nothing to 15, so the
  // empty one of 8:20 loses.
  const { students } = await read();
  expect([students[0].scores[id], students[1].scores[id]]).toEqual([12, 15]);
});

it('keeps the score that was typed last, whenever the devices deliver', async () => {
  const { path, read } = await openClass();
  const { id } = (await teacher('POST', `${path}/items`, quiz)).data;
  const [learner] = (await read()).students;
  // Here each score carries its own time, unlike the header above that covers a whole request. The
  // helper returns what the record holds after the save, which may be the older score that stood
  // its ground.
  const save = async (typed: string | undefined, score: number | null) => {
    // Without a typed time this stays undefined, and the score goes out with no time of its own.
    const recorded_at = typed && `2026-10-06T${typed}:00+08:00`;
    const scores = [{ ...entry(learner.id, id, score), recorded_at }];
    return (await teacher('PUT', `${path}/scores`, { period: term, scores })).data.students[0].scores[id];
  };
  expect(await save('09:00', 15)).toBe(15);
  expect(await save('08:00', 12)).toBe(15);
  // Typed again, the same score is as new as any other.
  await save('09:04', 15);
  // The repeated 15 moved its time from 9:00 to 9:04. Without that, the 12 of 9:02 would count as
  // newer and replace it.
  expect(await save('09:02', 12)).toBe(15);
  expect(await save('09:05', null)).toBeUndefined();
  // A cleared score keeps the time of its clearing: the 12 of 9:03 is older than the clearing of
  // 9:05 and doesn't bring a score back.
  expect(await save('09:03', 12)).toBeUndefined();
  expect(await save(undefined, 14)).toBe(14);
  // No score is lost for the clock of its device.
  expect(await save('23:00', 3)).toBe(3);
  // The time of 23:00 doesn't shield the 3 from later entries: a score sent right after it without
  // a time still replaces it. Otherwise a device whose clock runs ahead could block corrections
  // for hours.
  expect(await save(undefined, 4)).toBe(4);
});

it('logs a first entry of scores as one line, and each that is replaced with both scores', async () => {
  const { path, read } = await openClass();
  const { id } = (await teacher('POST', `${path}/items`, quiz)).data;
  const [first, second] = (await read()).students;
  const save = (...scores: object[]) => teacher('PUT', `${path}/scores`, { period: term, scores });
  // Returns the details of the latest lines, newest first, so the expected lists below run
  // backwards through the saves.
  const newest = async (count: number) => {
    const log = await teacher('GET', `/tavrel/audit-logs?per_page=${count}`);
    return log.data.items.map(({ details }: { details: string }) => details);
  };
  await save(entry(first.id, id, 12), entry(second.id, id, 13));
  // Neither learner had a score for the quiz, so nothing was replaced and one line with the count
  // is enough.
  expect(await newest(1)).toEqual(['Science 7, Sampaguita, Term 2: 2 scores']);
  await save(entry(first.id, id, 1));
  // Typed on a phone without signal before that.
  await save({ ...entry(first.id, id, 19), recorded_at: '2026-10-06T08:00:00+08:00' });
  await save(entry(first.id, id, null), entry(second.id, id, 13));
  // Replacing 12 by 1 and clearing the 1 each name both values. The 19 typed at 8:00 loses to the
  // newer 1, and the second learner's 13 is sent again unchanged, so neither appears as a
  // correction.
  expect(await newest(4)).toEqual([
    expect.stringMatching(/, .+: 1 → no score · Quiz 3 · Science 7, Sampaguita, Term 2$/),
    'Science 7, Sampaguita, Term 2: 0 scores',
    expect.stringMatching(/, .+: 12 → 1 · Quiz 3/),
    'Science 7, Sampaguita, Term 2: 2 scores',
  ]);
  // Whoever clears one first leaves as much behind as whoever types over it.
  await save(entry(first.id, id, 15));
  // The 15 isn't treated as a first entry, because a score had been cleared before it. Otherwise
  // clearing and typing anew would hide a correction that typing over the score shows.
  expect(await newest(1)).toEqual([expect.stringMatching(/, .+: no score → 15 · Quiz 3/)]);
  // The term isn't released yet: its scores are no matter of the adviser or the registrar.
  const history = `/tavrel/audit-logs?student_id=${first.id}&action=correct_score`;
  // Signs in as the user and counts the corrections of the first learner that this user may see. A
  // hidden line is left out of the list, so it lowers the count and isn't reported as an error.
  const linesFor = async (user: string) =>
    (await (await school.signIn(user))('GET', history)).data.items.length;
  // The principal's three are 12 → 1, 1 → no score and no score → 15. The second learner adds
  // none, since the 13 was entered once and then repeated.
  expect([await linesFor('principal'), await linesFor('adviser'), await linesFor('registrar')]).toEqual([
    3, 0, 0,
  ]);
});

it('logs from what to what the weights and a highest score were changed', async () => {
  const { path, read } = await openClass();
  const { id } = (await teacher('POST', `${path}/items`, quiz)).data;
  // This reads a single line, so it has to be called right after the write in question, before
  // another one is logged.
  const newest = async () => (await teacher('GET', '/tavrel/audit-logs?per_page=1')).data.items[0].details;
  const of = 'Science 7, Sampaguita';
  await teacher('PUT', `${path}/items/${id}`, { ...quiz, highest_possible_score: 25 });
  expect(await newest()).toBe(`${of}: Quiz 3, highest score 20 → 25`);
  // The highest score of 25 is sent again but is no longer a change, so the line has just the
  // title. Sending the 20 of the quiz here would log a second change of it.
  await teacher('PUT', `${path}/items/${id}`, { ...quiz, highest_possible_score: 25, title: 'Quiz 4' });
  expect(await newest()).toBe(`${of}: Quiz 4`);
  // The old weights are formatted by the function that also formats the expected new ones. The
  // test thus holds whatever weights the class starts with, as long as they are read before the
  // save.
  const before = weightsLine((await read()).weights);
  const weights = { written_work: 50, performance_task: 30, quarterly_exam: 20 };
  await teacher('PUT', `${path}/weights`, { period: term, ...weights });
  expect(await newest()).toBe(`${of}, Term 2: ${before} → ${weightsLine(weights)}`);
});

it('refuses scores of strangers and out of range, and drops those of a deleted assessment', async () => {
  const { path, read } = await openClass();
  const { id } = (await teacher('POST', `${path}/items`, quiz)).data;
  const [learner] = (await read()).students;
  const save = (...scores: ReturnType<typeof entry>[]) =>
    teacher('PUT', `${path}/scores`, { period: term, scores });
  // No learner of the class has this id. The next one belongs to the class, but 21 exceeds the
  // highest score of 20, and the message has to name the range.
  expect((await save(entry(999_999, id, 5))).status).toBe(422);
  expect((await save(entry(learner.id, id, 21))).message).toContain('from 0 to 20');
  await save(entry(learner.id, id, 20));
  // The learner already has 20, which would lie above a highest score of 10. The item is refused
  // rather than the stored score being cut or left out of range.
  const smaller = await teacher('PUT', `${path}/items/${id}`, { ...quiz, highest_possible_score: 10 });
  expect(smaller.status).toBe(422);

  await teacher('DELETE', `${path}/items/${id}`);
  const [other] = (await read()).items;
  // One request mixes a score of the deleted item with one of an item that still exists. The first
  // is dropped without failing the request, so a device that hasn't heard of the deletion can
  // still deliver its other scores.
  const afterwards = await save(entry(learner.id, id, 20), entry(learner.id, other.id, 3));
  expect(afterwards.data.students[0].scores).toMatchObject({ [other.id]: 3 });
  // The table is asked directly because the record shows no trace of an item that is gone, even if
  // its scores had stayed behind.
  expect(school.server.db.all('SELECT 1 FROM grade_scores WHERE item_id = ?', [id])).toEqual([]);
});

it('writes of an assessment only what its form has changed, also when that arrives late', async () => {
  const { path, read } = await openClass();
  const criterion = (id: string) => ({ id, criterion: `Part ${id}`, points: 10, description: null });
  const task = { ...quiz, component: 'performance_task', rubric_criteria: [criterion('a')] };
  const { id } = (await teacher('POST', `${path}/items`, task)).data;
  const itemNow = async () => (await read()).items.find((item: { id: number }) => item.id === id);
  // This is the item as the form loaded it, and it isn't refreshed afterwards. All the later
  // changes start from this copy, as from a page that was left open.
  const shown = await itemNow();
  // Sends the entire item with some fields changed, plus the former values of the form in the
  // headers. From these the server can tell a field that the user changed from one that is merely
  // out of date.
  const change = (fields: object, at = '09:04') =>
    teacher(
      'PUT',
      `${path}/items/${id}`,
      { ...shown, ...fields },
      {
        ...formerValues(shown),
        'X-Offline-Recorded-At': `2026-10-06T${at}:00+08:00`,
      },
    );
  const both = [criterion('a'), criterion('b')];
  await change({ rubric_criteria: both });
  // This request still carries the single criterion of the loaded form, and its time is before the
  // change to two. Its criteria equal their former value, so they aren't written, while the title
  // is.
  expect((await change({ title: 'Model' }, '08:00')).status).toBe(200);
  expect(await itemNow()).toMatchObject({
    title: 'Model',
    rubric_criteria: both,
    highest_possible_score: 20,
  });

  // The form knew the title as Quiz 3, but Model is stored by now and Poster is sent. Two
  // different changes of the same field can't both stand, so the server answers with both values
  // and keeps the stored one.
  expect(await change({ title: 'Poster' })).toMatchObject({
    status: 409,
    conflicts: { title: { stored: 'Model', sent: 'Poster' } },
  });
  expect((await itemNow()).title).toBe('Model');
});

it('takes the component weights as one value', async () => {
  const { path, read } = await openClass();
  const { weights: shown } = await read();
  // By default the headers name the weights that were first shown, so each save without its own
  // headers acts like a form opened before the others. The three numbers share one former value.
  const save = (
    written_work: number,
    performance_task: number,
    quarterly_exam: number,
    headers = formerValues({ weights: weightsLine(shown) }),
  ) =>
    teacher(
      'PUT',
      `${path}/weights`,
      { period: term, written_work, performance_task, quarterly_exam },
      headers,
    );
  await save(30, 50, 20);
  // The stored weights are no longer those of the form, so the save is refused. Merging number by
  // number isn't possible here: a performance task of 40 beside the stored 30 and 20 would add up
  // to just 90.
  expect(await save(30, 40, 30)).toMatchObject({
    status: 409,
    conflicts: { weights: { stored: 'WW 30% · PT 50% · EX 20%' } },
  });
  // These are the form's own former values, so nothing was changed on it. The 30, 50 and 20 stored
  // meanwhile therefore stay, and the save doesn't put the first weights back.
  await save(shown.written_work, shown.performance_task, shown.quarterly_exam);
  const saved = { written_work: 30, performance_task: 50, quarterly_exam: 20 };
  expect((await read()).weights).toEqual(saved);

  // A phone without signal set others before that, and its user has now read what stands here.
  const late = { 'X-Offline-Recorded-At': '2026-10-06T08:00:00+08:00' };
  // The time is older than the stored weights, but the former value matches them, so the user
  // decided with the current numbers in view. That match outweighs the early time, and the save is
  // taken.
  await save(30, 40, 30, { ...late, ...formerValues({ weights: weightsLine(saved) }) });
  expect((await read()).weights).toEqual({ ...saved, performance_task: 40, quarterly_exam: 30 });
});

it('locks a finalized term until it is reopened', async () => {
  const { path, read } = await openClass();
  const finalize = (finalized: boolean) =>
    teacher('PUT', `${path}/finalization`, { period: term, finalized });
  // The class still has no examination item, so finalizing is refused and the message says what is
  // missing. The same call succeeds after the item has been posted.
  expect((await finalize(true)).message).toContain('the Term Examination to Term 2 before');
  const { id } = (await teacher('POST', `${path}/items`, exam)).data;
  await finalize(true);
  // The learners are split off so that the rest can be matched on its own, and both parts are
  // reused by the writes below. Those send the weights back unchanged, which keeps them valid.
  const { students, ...record } = await read();
  expect(record).toMatchObject({ is_finalized: true, can_edit: false, finalized_periods: [1, 2] });

  // One after the other: an assessment can't be changed once it is deleted.
  const writes = async () => [
    await teacher('PUT', `${path}/scores`, { period: term, scores: [entry(students[0].id, id, 7)] }),
    await teacher('PUT', `${path}/weights`, { period: term, ...record.weights }),
    await teacher('POST', `${path}/items`, quiz),
    await teacher('PUT', `${path}/items/${id}`, exam),
    await teacher('DELETE', `${path}/items/${id}`),
  ];
  // The refused deletion leaves the item in place, so the same five requests can run again after
  // the reopening. Their 200s then show that the lock caused the refusals and not a fault in what
  // was sent.
  expect((await writes()).map(({ status }) => status)).toEqual([422, 422, 422, 422, 422]);
  expect((await finalize(false)).message).toContain('families and report cards may lack them');
  expect((await writes()).map(({ status }) => status)).toEqual([200, 200, 200, 200, 200]);
});

it('tells the family and the adviser when a grade that was released has changed, and nobody else', async () => {
  const { id: load, path, read } = await openClass();
  const finalize = (finalized: boolean) =>
    teacher('PUT', `${path}/finalization`, { period: term, finalized });
  const { id } = (await teacher('POST', `${path}/items`, exam)).data;
  // All learners get 18, so each has a grade at the first release. Later steps alter one learner
  // only, and news about another one would stand out.
  const scored = (await read()).students.map((learner: { id: number }) => entry(learner.id, id, 18));
  const save = (scores: object[]) => teacher('PUT', `${path}/scores`, { period: term, scores });
  await save(scored);
  // Picks the news of corrected grades, sorted by username, so the order of the recipients is
  // fixed whatever order they were written in.
  const news = () =>
    school.server.db.all<{ username: string; body: string; path: string }>(
      `SELECT u.username, n.body, n.path FROM notifications n JOIN users u ON u.id = n.user_id
       WHERE n.title LIKE '%corrected' ORDER BY u.username`,
    );
  // The first release has nothing before it to compare with, and the second one repeats the same
  // grades. Neither is a correction, so reopening and finalizing alone sends nothing.
  await finalize(true);
  await finalize(false);
  await finalize(true);
  expect(news()).toEqual([]);

  // The learner's own view holds a single student, which gives the id that belongs to this account
  // and to the parent who is told.
  const own = (await (await openClass(await school.signIn('learner'))).read()).students[0].id;
  await finalize(false);
  await save([entry(own, id, 2)]);
  // The score fell from 18 to 2 while the term was open, and the news goes out with the
  // finalization. Finalizing once more adds none: the list has three names, not six.
  await finalize(true);
  await finalize(true);
  expect(news().map(({ username }) => username)).toEqual(['adviser', 'learner', 'parent']);
  expect(news()[0]?.body).toBe('Sampaguita · Science 7, Term 2: Dela Cruz, Juan Carlos Bautista');
  // Many a grade is corrected, or the news of it read, once the next school year has begun.
  const link = `/class-record?load=${load}&period=${term}&opens_year=2`;
  expect(news().map((one) => one.path)).toEqual([link, link, link]);

  // One that was missing when the term was released is news, too.
  const told = () =>
    school.server.db.all("SELECT 1 FROM notifications WHERE title = 'A missing grade was released'").length;
  // The term has to be released once without the score, because the next release is compared with
  // that state. Entering the 18 tells nobody by itself; the two notifications appear with the
  // finalization.
  await finalize(false);
  await save([entry(own, id, null)]);
  await finalize(true);
  await finalize(false);
  await save([entry(own, id, 18)]);
  expect(told()).toBe(0);
  await finalize(true);
  expect(told()).toBe(2);
});

it('keeps released grades when the subject is renamed, until the term is reopened', async () => {
  const { path, read } = await openClass();
  const { db } = school.server;
  const released = await read(1);
  // The subject is changed in the table directly, under a term that is already finalized. The name
  // is shown as it is now, while weights, policy and grades stay those of the release.
  db.run(`UPDATE subjects SET name = 'MAPEH 7', curriculum = 'k12' WHERE id = ?`, [released.load.subject_id]);
  const renamed = await read(1);
  expect(renamed.load.subject.name).toBe('MAPEH 7');
  expect(renamed).toMatchObject({ weights: released.weights, policy: released.policy });
  // Takes just the computed summaries, so the comparison covers the grades of the whole class and
  // ignores the names and other fields beside them.
  const grades = ({ students }: typeof released) =>
    students.map(({ summary }: { summary: object }) => summary);
  expect(grades(renamed)).toEqual(grades(released));

  await teacher('PUT', `${path}/finalization`, { period: 1, finalized: false });
  const reopened = await read(1);
  // Reopening lets go of what the release had kept, so policy and weights now follow the renamed
  // subject. This is the counterpart that shows the earlier values were held on purpose and not
  // just unaffected.
  expect(reopened.policy.exam_mode).toBe('term_exam_only');
  expect(reopened.weights).not.toEqual(released.weights);
});

it('reopens or hides grades only when told to', async () => {
  const { path, read } = await openClass();
  const put = async (setting: string, body: Record<string, unknown>) =>
    (await teacher('PUT', `${path}/${setting}`, body)).status;
  // None of these is a boolean. Read loosely, an empty string or null would count as false and
  // reopen the term, and 0.5 or an object would count as true.
  for (const finalized of [undefined, null, '', {}, 0.5]) {
    expect(await put('finalization', { period: 1, finalized })).toBe(422);
    expect(await put('publication', { show_partial_grades: finalized })).toBe(422);
  }
  // Term 1 was finalized from the start, so this shows that none of the five refused requests
  // reopened it.
  expect((await read(1)).is_finalized).toBe(true);
});

it('names the learners without a grade before and after their term is finalized', async () => {
  const { path, read } = await openClass();
  const { id } = (await teacher('POST', `${path}/items`, exam)).data;
  const { students } = await read();
  // The first four learners each play one case and the rest get a score. The finished one is left
  // without a score on purpose, or there would be nothing to name.
  const [blank, left, early, finished, ...others] = students;
  const { db } = school.server;
  // The last class day of Term 2 is December 23: who goes to another school after it takes its grade along.
  for (const [learner, type, date] of [
    [left, 'dropped_out', '2026-10-01'],
    [early, 'transferred_out', '2026-10-01'],
    [finished, 'transferred_out', '2026-12-23'],
  ]) {
    // The three exits differ in type and date. Those of 1 October lie before the end of the term,
    // so these learners need no grade for it; the exit on the last class day still leaves one due.
    const exit = 'UPDATE enrollments SET exit_type = ?, exit_date = ? WHERE learner_id = ?';
    db.run(exit, [type, date, learner.id]);
  }
  const scores = [entry(blank.id, id, null), ...others.map((one: { id: number }) => entry(one.id, id, 18))];
  const saved = await teacher('PUT', `${path}/scores`, { period: term, scores });
  // Just the learner with the cleared score and the one who stays to the last day are expected, in
  // the order of the record. Those who left in October have no score either, but aren't named.
  const named = [blank, finished].map(({ id: learner, name }) => ({ id: learner, name }));
  expect(saved.data.ungraded_learners).toEqual(named);
  const finalized = await teacher('PUT', `${path}/finalization`, { period: term, finalized: true });
  // The same two are named after the finalization, so a missing grade doesn't prevent it. The
  // message repeats the name for the teacher who has just released the term.
  expect(finalized.data.ungraded_learners).toEqual(named);
  expect(finalized.message).toContain(blank.name);
});

// Each row holds a label, a moment in school time and the section that should come first. At 10:20
// a class is running, at 11:40 the next one is near, and after the last one the choice passes to
// the following day.
it.each([
  ['the class that runs', '2026-10-06T10:20:00+08:00', 'Diamante'],
  ['the next one', '2026-10-06T11:40:00+08:00', 'Mabini'],
  ['the first one of the next day', '2026-10-06T16:00:00+08:00', 'Sampaguita'],
  // The teachers meet on the afternoon of 8 October, when classes end at noon.
  ['the first one after a half-day', '2026-10-08T12:10:00+08:00', 'Sampaguita'],
])('opens %s first', async (_, moment, section) => {
  // The order of the loads depends on the time of the request, so the clock is set before the list
  // is fetched.
  school.server.clock.set(moment);
  const { data, opens_first } = (await teacher('GET', '/tavrel/loads')).data;
  expect(data[0].section.name).toBe(section);
  // The load to open and the first of the list have to agree, since the list is sorted to match.
  // The period is part of the answer, so the page needs no second request to find the term.
  expect(opens_first).toEqual({ load: data[0].id, period: term });
});

it('opens an own class of an adviser also when the last one of the year is over', async () => {
  const { db } = school.server;
  // The latest end among the terms of the year, so the test follows the calendar of the test
  // school. At 18:00 on that day no class is left to come.
  const last = db.get<{ end: string }>(
    'SELECT MAX(end_date) AS end FROM terms WHERE school_year_id = 2',
  )?.end;
  school.server.clock.set(`${last}T18:00:00+08:00`);
  const adviser = await school.signIn('adviser');
  const { data, opens_first } = (await adviser('GET', '/tavrel/loads')).data;
  // An adviser's list also holds classes that others teach in the section. Spreading this row into
  // the match demands that the first load has the adviser's own teacher_id.
  const own = db.get("SELECT teacher_id FROM users WHERE username = 'adviser'");
  expect(data[0]).toMatchObject({ id: opens_first.load, ...own });
});

it('opens a record of the last term while the new one has no classes', async () => {
  // With foreign keys enforced, rows that refer to a schedule entry could block the deletion that
  // follows.
  school.server.db.run('PRAGMA foreign_keys = OFF');
  school.server.db.run('DELETE FROM schedule_entries WHERE term = 3');
  school.server.clock.set('2027-01-04T08:05:00+08:00');
  const signedIn = await school.signIn('teacher');
  // The clock stands in January, but the third term has no meetings left to choose from. The
  // answer falls back to period 2, whose record has content.
  expect((await signedIn('GET', '/tavrel/loads')).data.opens_first).toMatchObject({ period: 2 });
});

it('shows learners, families and the adviser released grades only', async () => {
  const { path, read } = await openClass();
  const { id } = (await teacher('POST', `${path}/items`, exam)).data;
  const { students } = await read();
  // All learners are scored and the examination is there, so Term 2 has grades that could be
  // shown. That they don't appear below is due to the missing release and not to missing data.
  const scores = students.map((learner: { id: number }) => entry(learner.id, id, 18));
  await teacher('PUT', `${path}/scores`, { period: term, scores });

  const readers = {
    learner: await school.signIn('learner'),
    parent: await school.signIn('parent'),
    adviser: await school.signIn('adviser'),
  };
  // The name is passed along with the first expectation, so a failure tells which of the three
  // readers it concerns.
  for (const [name, send] of Object.entries(readers)) {
    const record = await (await openClass(send)).read();
    expect(record, name).toMatchObject({
      viewer_mode: name === 'adviser' ? 'adviser' : 'released',
      can_edit: false,
      items: [],
      section_roster: [],
      ungraded_learners: [],
    });
    // The adviser gets the whole class and a learner or parent just the one student. For all three
    // the scores are empty and the summary is null.
    expect(record.students).toHaveLength(name === 'adviser' ? students.length : 1);
    expect(record.students[0]).toMatchObject({ scores: {}, summary: null });
    // Term 1 is finalized and Term 2 isn't, so the only key is 1, although the second term could
    // already be computed.
    expect(Object.keys(record.students[0].term_grades)).toEqual(['1']);
    // The answer is 403 and not 404 because these users may open the record. Classes that are
    // hidden from a user answer 404 instead.
    expect((await send('PUT', `${path}/scores`, { period: term, scores })).status).toBe(403);
  }

  await teacher('PUT', `${path}/publication`, { show_partial_grades: true });
  const partial = await (await openClass(readers.learner)).read();
  // The flag marks the grades as not final, so the reader can tell a partial grade from a released
  // one.
  expect(partial.has_provisional_grades).toBe(true);
  expect(partial.students[0].term_grades[2]).toBeGreaterThan(0);

  // Partial grades are switched off before the term is finalized. The grade that the parent then
  // sees can only come from the release, and it equals the partial one because no score changed in
  // between.
  await teacher('PUT', `${path}/publication`, { show_partial_grades: false });
  await teacher('PUT', `${path}/finalization`, { period: term, finalized: true });
  const final = await (await openClass(readers.parent)).read();
  expect(final.has_provisional_grades).toBe(false);
  expect(final.students[0].term_grades[2]).toBe(partial.students[0].term_grades[2]);
});

it('hides the classes of others and takes changes from the subject teacher only', async () => {
  const { path } = await openClass();
  const principal = await school.signIn('principal');
  expect((await principal('GET', path)).data).toMatchObject({ viewer_mode: 'staff', can_edit: false });
  expect((await principal('POST', `${path}/items`, quiz)).status).toBe(403);
  // The principal can find this class, which supplies a real path for the requests of users who
  // may not see it.
  const other = await openClass(principal, 'Rosal', 'English 7');
  expect((await teacher('GET', other.path)).status).toBe(404);
  expect((await (await school.signIn('learner'))('GET', other.path)).status).toBe(404);
  // The teacher gets 404 for a change as well. A 403 would reveal that there is a class under this
  // id.
  expect((await teacher('POST', `${other.path}/items`, quiz)).status).toBe(404);
});

it('makes an assessment of imported scores', async () => {
  const { id, path, read } = await openClass();
  const { subject, section } = (await read()).load;
  const exams = (await teacher('GET', `/tavrel/exams?subject_id=${subject.id}`)).data;
  const exam = exams.find(({ section_name }: { section_name: string }) => section_name === section.name);
  expect(exam).toMatchObject({ subject_name: subject.name, max_grade: 60 });
  // With an exam_id the list of scores stays empty: the server takes the results, the title and
  // the highest score from the exam itself.
  const sent = { load_id: id, period: term, exam_type: 'term_exam', exam_id: exam.id };
  const imported = await teacher('POST', '/tavrel/exams/import-scores', { ...sent, scores: [] });
  expect(imported.message).toContain('45 learners');
  const record = await read();
  // The 60 is the max_grade of the exam. The quiz and examination objects above have 20, so the
  // value can't come from them.
  expect(record.items.at(-1)).toMatchObject({ title: exam.title, highest_possible_score: 60 });
  expect(record.component_complete).toBe(true);

  const [learner] = record.students;
  // Without an exam_id there is no exam to take a title or a highest score from, so both are sent
  // along with the scores.
  const byHand = {
    load_id: id,
    period: term,
    exam_type: 'term_exam',
    title: 'Retake',
    highest_possible_score: 10,
  };
  const list = (score: number) => ({ ...byHand, scores: [{ student_id: learner.id, score }] });
  expect((await teacher('POST', '/tavrel/exams/import-scores', list(11))).status).toBe(422);
  await teacher('POST', '/tavrel/exams/import-scores', list(9));
  // The list with 11 out of 10 was refused before the one with 9 was taken. A single row shows
  // that the refused attempt left no empty assessment behind.
  expect(school.server.db.all("SELECT 1 FROM grade_items WHERE title = 'Retake'")).toHaveLength(1);
  // The test doesn't keep the id of the new item, so it looks for the 9 among all scores of the
  // learner.
  expect(Object.values((await teacher('GET', `${path}?period=2`)).data.students[0].scores)).toContain(9);
});

it('brings the results of late learners into the column that the exam has already', async () => {
  const { db } = school.server;
  const { id, read } = await openClass();
  const { load, students } = await read();
  const exams = (await teacher('GET', `/tavrel/exams?subject_id=${load.subject.id}`)).data;
  const { id: exam_id } = exams.find(
    ({ section_name }: { section_name: string }) => section_name === load.section.name,
  );
  // Three learners with different fates: one whose result comes after the first import, one whose
  // score is typed over, and one whose score is cleared.
  const [late, corrected, cleared] = students.map((learner: { id: number }) => learner.id);
  // The result is removed before the first import, so the new column starts without a score for
  // this learner.
  db.run('DELETE FROM exam_results WHERE exam_id = ? AND learner_id = ?', [exam_id, late]);
  const importIt = () =>
    teacher('POST', '/tavrel/exams/import-scores', {
      ...{ load_id: id, period: term, exam_type: 'term_exam', exam_id },
      scores: [],
    });
  const { data } = await importIt();
  // As earlier releases have left it.
  db.run('UPDATE grade_items SET exam_id = NULL');
  // The link to the exam is gone, yet the import answers with the same id. A second column would
  // count the examination twice in the grade.
  expect((await importIt()).data.id).toBe(data.id);
  const path = `/tavrel/class-records/${id}`;
  // The whole item is sent back with a new title. The next import has to recognize the column
  // although its title is no longer that of the exam, and has to leave the new title alone.
  await teacher('PUT', `${path}/items/${data.id}`, { ...(await read()).items.at(-1), title: 'Our exam' });
  const scores = [entry(corrected, data.id, 59), entry(cleared, data.id, null)];
  await teacher('PUT', `${path}/scores`, { period: term, scores });

  db.run('INSERT INTO exam_results (exam_id, learner_id, score) VALUES (?, ?, 31)', [exam_id, late]);
  // The late learner's 31 fills a gap and is added. The typed 59 and the cleared score both differ
  // from the results, which makes the 2 in the message, and neither is overwritten.
  expect(await importIt()).toMatchObject({
    data: { id: data.id },
    message:
      '“Our exam” has the score of 1 more learner now. ' +
      '2 scores of “Our exam” differ from the results and were left as they were typed.',
  });
  const record = await read();
  const columns = record.items.filter(
    ({ component }: { component: string }) => component === 'quarterly_exam',
  );
  expect(columns.at(-1)).toMatchObject({ id: data.id, title: 'Our exam' });
  // A cleared score has no key in the record. It is turned into null here, so the expected list
  // can tell it from 31 and 59 explicitly.
  const scoreOf = (learner: number) =>
    record.students.find((entry: { id: number }) => entry.id === learner).scores[data.id] ?? null;
  expect([late, corrected, cleared].map(scoreOf)).toEqual([31, 59, null]);

  await teacher('PUT', `${path}/finalization`, { period: term, finalized: true });
  // An import writes scores, so the lock of a finalized term covers it as well.
  expect((await importIt()).status).toBe(422);
});

it('takes the scores of an attendance item from the marks, until the term is finalized', async () => {
  const { path, read } = await openClass();
  const { attendance_periods, students, load } = await read();
  // The item is counted by one period of the week, so all dates marked below are Mondays.
  const monday = attendance_periods.find(({ day }: { day: string }) => day === 'Monday').id;
  const { db, clock } = school.server;
  // Events could take single Mondays out of the count, and existing marks could add to it. With
  // both removed, the three marks below are the whole input.
  db.run('DELETE FROM calendar_events');
  db.run('DELETE FROM attendance_marks WHERE schedule_id = ?', [monday]);
  const [learner, unmarked] = students;
  // A second mark for the same learner, date and period replaces the first one. The corrections
  // later in this test depend on that.
  const mark = (date: string, status: string) =>
    db.run(
      `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
       VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET status = excluded.status`,
      [learner.id, date, monday, load.section_id, status, clock.now().toISOString()],
    );
  mark('2026-09-21', 'present');
  mark('2026-09-28', 'late');
  mark('2026-10-05', 'cutting_class');

  const attendance = {
    ...{ ...quiz, title: 'Attendance', source_type: 'attendance', attendance_schedule_id: monday },
    ...{ attendance_range_type: 'term', date_given: '2026-09-21', attendance_end_date: '2026-12-18' },
  };
  const { id } = (await teacher('POST', `${path}/items`, attendance)).data;
  const scoresOf = async () =>
    (await read()).students.slice(0, 2).map((one: typeof learner) => one.scores[id]);
  expect((await read()).items.at(-1)).toMatchObject({ highest_possible_score: 3, rubric_enabled: false });
  // Present and late count and cutting_class doesn't, which makes 2 of 3. The highest score of 20
  // from the quiz gives way to the number of meetings. A learner with no marks has no score,
  // rather than 0.
  expect(await scoresOf()).toEqual([2, undefined]);

  // A later meeting is not in the highest possible score yet; a correction counts at once.
  clock.set('2026-10-13T09:05:00+08:00');
  // The mark of 12 October lies after the meetings that the item has counted, so it adds nothing.
  // Turning 5 October into present raises the score from 2 to 3.
  mark('2026-10-12', 'present');
  mark('2026-10-05', 'present');
  const typed = { period: term, scores: [entry(learner.id, id, 1), entry(unmarked.id, id, 1)] };
  // Scores typed for an attendance item have no effect: the first learner keeps the counted 3
  // instead of the 1, and the second still has no score.
  await teacher('PUT', `${path}/scores`, typed);
  expect(await scoresOf()).toEqual([3, undefined]);

  await teacher('POST', `${path}/items`, exam);
  await teacher('PUT', `${path}/finalization`, { period: term, finalized: true });
  mark('2026-10-05', 'absent');
  // Before the finalization this absence would have lowered the score to 2. Now the released 3
  // stays, whatever happens to the marks.
  expect(await scoresOf()).toEqual([3, undefined]);
});

it('names the meetings of an attendance item in which less than half of the class has a mark', async () => {
  const { path, read } = await openClass();
  const { attendance_periods, students, load } = await read();
  const monday = attendance_periods.find(({ day }: { day: string }) => day === 'Monday').id;
  const { db } = school.server;
  db.run('DELETE FROM calendar_events');
  db.run('DELETE FROM attendance_marks WHERE schedule_id = ?', [monday]);
  // Rounded up, so this many marks are at least half of an odd class: of 45 learners it would be
  // 23, while 22 would be less than half.
  const half = Math.ceil(students.length / 2);
  // Marks the learners from the first index up to, but not including, the second. These are plain
  // inserts without a rule for conflicts, so two calls for one date have to cover different
  // learners.
  const mark = (date: string, status: string | null, [from, to] = [0, half]) => {
    for (const { id: learner } of students.slice(from, to)) {
      db.run(
        `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
         VALUES (?, ?, ?, ?, ?, '2026-10-06T01:00:00Z')`,
        [learner, date, monday, load.section_id, status],
      );
    }
  };
  // An absence is a mark like any other here: the question is whether attendance was taken, not
  // who came. This day is therefore not among the unmarked ones.
  mark('2026-09-21', 'absent');
  // Taken back.
  mark('2026-09-28', null);
  // One was sick; nobody took the attendance.
  mark('2026-10-05', 'absent', [0, 1]);
  const attendance = {
    ...{ ...quiz, title: 'Attendance', source_type: 'attendance', attendance_schedule_id: monday },
    ...{ attendance_range_type: 'term', date_given: '2026-09-21', attendance_end_date: '2026-12-18' },
  };
  const { id, unmarked_days } = (await teacher('POST', `${path}/items`, attendance)).data;
  // On 28 September there are rows, but their status is null, which counts as no mark. On 5
  // October there is one mark for the whole class.
  expect(unmarked_days).toEqual(['2026-09-28', '2026-10-05']);
  // Starts at index 1 because the first learner is marked already. Together they make exactly
  // half, which is enough, so the next save names 28 September alone.
  mark('2026-10-05', 'present', [1, half]);
  const saved = await teacher('PUT', `${path}/items/${id}`, attendance);
  expect(saved.data).toEqual({ unmarked_days: ['2026-09-28'] });
});

it('lets a morning before classes were suspended make up for no absence', async () => {
  const { path, read } = await openClass();
  const { attendance_periods, students, load } = await read();
  const monday = attendance_periods.find(({ day }: { day: string }) => day === 'Monday').id;
  const { db } = school.server;
  db.run('DELETE FROM calendar_events');
  for (const [date, status] of [
    ['2026-09-21', 'present'],
    ['2026-09-28', 'absent'],
    ['2026-10-05', 'present'],
  ] as const) {
    // The marks of the test school aren't deleted in this test, so a row may exist for these
    // dates. The upsert makes sure that the status given here is the one that counts.
    db.run(
      `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
       VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET status = excluded.status`,
      [students[0].id, date, monday, load.section_id, status, '2026-10-06T01:00:00Z'],
    );
  }
  const office = await school.signIn('principal');
  const suspension = { event_type: 'suspension', title: 'Typhoon', section_ids: [] };
  // The suspension is entered before the item is made, so the first count already leaves that
  // Monday out. The learner's present mark for it stays in the table.
  await office('POST', '/tavrel/calendar', { ...suspension, event_date: '2026-09-21' });
  const attendance = {
    ...{ ...quiz, title: 'Attendance', source_type: 'attendance', attendance_schedule_id: monday },
    ...{ attendance_range_type: 'term', date_given: '2026-09-21', attendance_end_date: '2026-12-18' },
  };
  const { id } = (await teacher('POST', `${path}/items`, attendance)).data;
  // Reads the score and the highest possible score from one response, so both belong to the same
  // count.
  const scored = async () => {
    const record = await read();
    return [record.students[0].scores[id], record.items.at(-1).highest_possible_score];
  };
  // Without 21 September there remain an absence and a presence, 1 of 2. If the mark of the
  // suspended morning still counted, the score would be 2 of 2 and the absence would vanish.
  expect(await scored()).toEqual([1, 2]);
  // The score is measured by the meetings that were counted, until the teacher has them counted anew.
  await office('POST', '/tavrel/calendar', { ...suspension, event_date: '2026-10-05' });
  // Dropping 5 October from the score alone would leave 0 against a highest score of 2, although
  // the learner was there. Score and highest score therefore stay on the same list of days.
  expect(await scored()).toEqual([1, 2]);
  // An item of an earlier release doesn't name them.
  db.run('UPDATE grade_items SET attendance_days = NULL WHERE id = ?', [id]);
  // Without the list of counted days, the present marks of 21 September and 5 October both count
  // again, which makes 2 against the stored 2.
  expect(await scored()).toEqual([2, 2]);
});

it('adds an assessment once when its request is repeated', async () => {
  const { path, read } = await openClass();
  const count = (await read()).items.length;
  const key = { 'Idempotency-Key': '0f9e' };
  const first = await teacher('POST', `${path}/items`, quiz, key);
  // The repeated request gets the same reply, including the id of the first item, so a device that
  // missed the first answer can carry on with the second.
  expect(await teacher('POST', `${path}/items`, quiz, key)).toEqual(first);
  expect((await read()).items).toHaveLength(count + 1);
});

/** The teacher's account becomes that of a colleague with two subsections. */
async function openSubsections() {
  // The account is pointed at another teacher in the table, while the session of the teacher stays
  // the same. From here on its requests see that colleague's classes and no longer Science 7.
  school.server.db.run(
    `UPDATE users SET teacher_id = (SELECT id FROM teachers WHERE subject_area = 'Science' AND id IN (
       SELECT teacher_id FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id WHERE b.name = 'General Science'
     )) WHERE username = 'teacher'`,
  );
  // Both classes can be opened only after the account has changed, because openClass searches the
  // loads that the sender has at that moment.
  return {
    academic: await openClass(teacher, 'Rizal (Academic)', 'General Science'),
    techPro: await openClass(teacher, 'Rizal (TechPro)', 'General Science'),
  };
}

it('shares an assessment over the subsections of the teacher', async () => {
  const { academic, techPro } = await openSubsections();
  expect((await academic.read()).section_scope).toMatchObject({
    sharing_permitted: true,
    base_name: 'Rizal',
  });
  // The two scopes are posted from the same subsection with the same content, so a difference in
  // where they appear comes from the scope alone.
  const add = (item_scope: string) => teacher('POST', `${academic.path}/items`, { ...quiz, item_scope });
  const shared = (await add('shared')).data.id;
  const own = (await add('subsection')).data.id;

  const { items, students } = await techPro.read();
  expect(items.map(({ id }: { id: number }) => id)).toContain(shared);
  expect(items.map(({ id }: { id: number }) => id)).not.toContain(own);
  // Sends a score for a learner of the other subsection through the path of this one. It is
  // refused for the item that the other subsection lacks and taken for the shared one.
  const save = (item: number) =>
    teacher('PUT', `${academic.path}/scores`, { period: term, scores: [entry(students[0].id, item, 9)] });
  expect((await save(own)).status).toBe(422);
  expect((await save(shared)).status).toBe(200);
  expect((await techPro.read()).students[0].scores[shared]).toBe(9);
  // From each side this counts the scores that the other subsection holds. The single 9 belongs to
  // a TechPro learner, so Academic sees 1 elsewhere and TechPro sees 0.
  const seenBy = async (of: typeof academic) =>
    (await of.read()).items.find(({ id }: { id: number }) => id === shared).scores_elsewhere;
  expect(await seenBy(academic)).toEqual([{ section_name: 'Rizal (TechPro)', scores: 1 }]);
  expect(await seenBy(techPro)).toEqual([{ section_name: 'Rizal (Academic)', scores: 0 }]);

  // A learner who has changed to the other subsection keeps the released grade there.
  const [{ id: mover }] = (await academic.read()).students;
  const change = (item: number, score: number) =>
    teacher('PUT', `${academic.path}/scores`, { period: term, scores: [entry(mover, item, score)] });
  // The old enrollment is ended before the new one is added, so the learner has one active
  // enrollment. The days join without a gap: 30 September, then 1 October.
  school.server.db.run(
    `UPDATE enrollments SET is_active = 0, exit_type = 'moved_section', exit_date = '2026-09-30'
     WHERE learner_id = ? AND is_active = 1`,
    [mover],
  );
  school.server.db.run(
    `INSERT INTO enrollments (learner_id, school_year_id, section_id, enrolled_on)
     VALUES (?, 2, (SELECT section_id FROM teaching_loads WHERE id = ?), '2026-10-01')`,
    [mover, Number(techPro.path.split('/').at(-1))],
  );
  // While the new subsection is still open, the old one may correct both scores of the learner.
  // This is the baseline for the refusal after the finalization.
  expect((await change(shared, 8)).status).toBe(200);
  expect((await change(own, 8)).status).toBe(200);
  await teacher('POST', `${techPro.path}/items`, exam);
  expect(
    await teacher('PUT', `${techPro.path}/finalization`, { period: term, finalized: true }),
  ).toMatchObject({
    status: 200,
  });
  // The shared item also counts in the TechPro record, which is now finalized, so changing its
  // score from the Academic side would alter a released grade. The other item exists in the open
  // Academic record alone and can still be corrected.
  expect((await change(shared, 2)).status).toBe(422);
  expect((await change(own, 7)).status).toBe(200);
});

it('takes corrections of what was entered while its own clock was ahead', async () => {
  const { academic, techPro } = await openSubsections();
  // Takes the day and the time in one string, such as 08T09:05, so the school's clock can jump
  // forwards and back between saves.
  const at = (time: string) => school.server.clock.set(`2026-10-${time}:00+08:00`);
  at('08T09:05');
  const { id } = (await teacher('POST', `${academic.path}/items`, { ...quiz, item_scope: 'shared' })).data;
  const [learner] = (await academic.read()).students;
  const save = async (score: number, typed: string) => {
    const scores = [{ ...entry(learner.id, id, score), recorded_at: `2026-10-${typed}:00+08:00` }];
    return (await teacher('PUT', `${academic.path}/scores`, { period: term, scores })).data.students[0]
      .scores[id];
  };
  expect(await save(15, '08T09:04')).toBe(15);

  at('06T09:05');
  // The stored score carries a time of 8 October, two days ahead of the clock as it stands now.
  // Compared by time alone the 14 would lose, and no correction could be made until that day came.
  expect(await save(14, '06T09:04')).toBe(14);
  // The 14 has a time that isn't ahead of the clock, so the usual order holds again and the 12
  // typed a minute earlier loses.
  expect(await save(12, '06T09:03')).toBe(14);
  const itemIn = async (of: typeof academic) =>
    (await of.read()).items.find((item: { id: number }) => item.id === id);
  // The item itself was also made while the clock was ahead. Its change has to be accepted too,
  // and to reach the other subsection.
  await teacher('PUT', `${academic.path}/items/${id}`, { ...(await itemIn(academic)), title: 'Quiz 4' });
  expect([(await itemIn(academic)).title, (await itemIn(techPro)).title]).toEqual(['Quiz 4', 'Quiz 4']);
});

it('leaves the record of a closed subsection as it was when the others share an assessment', async () => {
  const { academic, techPro } = await openSubsections();
  school.server.db.run(
    `UPDATE sections SET is_active = 0, closed_at = '2026-10-05' WHERE id = (SELECT section_id FROM class_records WHERE id = ?)`,
    [techPro.id],
  );
  // Read after the section has been closed, so the comparison shows the effect of the new shared
  // item alone and not that of the closing.
  const before = (await techPro.read()).items;
  await teacher('POST', `${academic.path}/items`, { ...quiz, item_scope: 'shared' });
  expect((await academic.read()).items).toContainEqual(expect.objectContaining({ title: quiz.title }));
  expect((await techPro.read()).items).toEqual(before);
});

// The rows cover both ways in which a class can come into being, adding an hour or changing an
// existing one, and two routes that lead there with different users.
it.each([
  ['superadmin', 'POST', 'schedules'],
  ['superadmin', 'PUT', 'schedules'],
  ['teacher', 'POST', 'my-review'],
])('shares what there is with a class that comes late, from %s: %s %s', async (user, method, door) => {
  const { db } = school.server;
  const { academic, techPro } = await openSubsections();
  // The hour is read before the schedule is changed below. It is the source for the request that
  // later brings the class back with the same day, section and subject.
  const hour = db.get<{ id: number; day: string; section_id: number; subject_id: number }>(
    `SELECT e.* FROM schedule_entries e JOIN class_records r ON r.section_id = e.section_id AND r.subject_id = e.subject_id
     WHERE r.id = ? AND e.term = ?`,
    [techPro.id, term],
  );
  db.run('DELETE FROM grade_items WHERE load_id = ? AND period = ?', [techPro.id, term]);
  // The end is a day before the start, so no date falls within the entry and the class counts as
  // not held in this term. The row itself is kept.
  db.run(
    `UPDATE schedule_entries SET effective_start = '2026-09-15', effective_end = '2026-09-14'
     WHERE term = ? AND (section_id, subject_id) = (SELECT section_id, subject_id FROM class_records WHERE id = ?)`,
    [term, techPro.id],
  );
  // Until now, the hour was another subject's.
  const isChanged = method === 'PUT';
  if (isChanged) {
    // For a change there has to be an hour that is in effect, so this one is revived under another
    // subject. The request below then gives it the subject of the missing class.
    db.run(
      `UPDATE schedule_entries SET effective_start = NULL, effective_end = NULL,
         subject_id = (SELECT id FROM subjects WHERE name = 'Filipino 7') WHERE id = ?`,
      [hour?.id ?? 0],
    );
  }
  // Posted while the TechPro class has no meetings and no items in this term. It has to reach that
  // class afterwards, when its hour is entered.
  const { id } = (await teacher('POST', `${academic.path}/items`, { ...quiz, item_scope: 'shared' })).data;
  const planner = await school.signIn(user);
  // The row of the table is spread and the day and term are repeated under the names that the
  // route reads. The null dates lift the empty range set above.
  const place = {
    ...hour,
    semester: term,
    day_of_week: hour?.day,
    effective_start: null,
    effective_end: null,
  };
  const path = `/tavrel/class-program/${door}${isChanged ? `/${hour?.id}` : ''}`;
  expect((await planner(method, path, place)).status).toBe(200);
  const { items } = await techPro.read();
  // The list has exactly one id, and it is that of the Academic item. The class joins the existing
  // assessment rather than getting a copy under a new id.
  expect(items.map((one: { id: number }) => one.id)).toEqual([id]);

  // It was a mistake: the section has no such record, and the other one keeps its assessment.
  const entered = db.get<{ id: number }>(
    `SELECT id FROM schedule_entries WHERE section_id = ? AND term = ? AND subject_id = ? AND ${isStanding}`,
    [hour?.section_id ?? 0, term, hour?.subject_id ?? 0],
  );
  const office = await school.signIn('superadmin');
  await office('DELETE', `/tavrel/class-program/schedules/${entered?.id}`);
  const { data: loads } = (await office('GET', `/tavrel/loads?requested_period=${term}`)).data;
  expect(loads.map((load: { id: number }) => load.id)).not.toContain(techPro.id);
  expect((await academic.read()).items.map((one: { id: number }) => one.id)).toContain(id);
});

it('counts the attendance of each subsection by its own meetings', async () => {
  const { academic, techPro } = await openSubsections();
  // Each class supplies a period from its own timetable, because the subsections meet at different
  // entries. The rest of the body is the same for both.
  const countedIn = async ({ read }: typeof academic) => ({
    ...{ ...quiz, title: 'Attendance', source_type: 'attendance', item_scope: 'shared' },
    ...{ attendance_range_type: 'term', date_given: '2026-09-14', attendance_end_date: '2026-12-18' },
    attendance_schedule_id: (await read()).attendance_periods[0].id,
  });
  const { id } = (await teacher('POST', `${academic.path}/items`, await countedIn(academic))).data;
  // Filled by counted as a side effect: index 0 is Academic and index 1 TechPro. The saves further
  // down read it, so counted has to run before them.
  const periods: number[] = [];
  const counted = async () => {
    const found = [];
    for (const [at, { read }] of [academic, techPro].entries()) {
      const { items, students, attendance_periods } = await read();
      const item = items.find((one: { id: number }) => one.id === id);
      // Although the item was posted with a period of Academic, each record has to name one of its
      // own periods. Otherwise TechPro would be counted by meetings that its learners don't
      // attend.
      expect(attendance_periods.map((one: { id: number }) => one.id)).toContain(item.attendance_schedule_id);
      periods[at] = item.attendance_schedule_id;
      found.push(students.map(({ scores }: { scores: object[] }) => scores[id]));
    }
    return found;
  };
  const before = await counted();
  // Each learner in both subsections has a counted score, so the comparisons that follow can't
  // pass on empty lists.
  expect(before.flat()).not.toContain(undefined);
  for (const [at, of] of [academic, techPro].entries()) {
    // Saves the item unchanged from one side, with the period that this side was shown. The count
    // of the other side must not switch to that period.
    const same = { ...(await countedIn(of)), attendance_schedule_id: periods[at] };
    expect((await teacher('PUT', `${of.path}/items/${id}`, same)).status).toBe(200);
    expect(await counted()).toEqual(before);
  }

  // An earlier release had it in the record of another teacher, too, which no longer counts.
  const { db } = school.server;
  const former = db.run(
    `INSERT INTO teaching_loads (section_id, subject_id, teacher_id)
     SELECT section_id, subject_id, (SELECT MAX(id) FROM teachers) FROM class_records WHERE id = ?`,
    [techPro.id],
  ).id;
  // The columns are read from the database, so the copied row is complete even when the table
  // gains a column. The word boundaries in the pattern make sure that only load_id itself is
  // replaced.
  const names = db.all<{ name: string }>("SELECT name FROM pragma_table_info('grade_items')");
  const columns = names.map(({ name }) => name).join();
  db.run(
    `INSERT INTO grade_items (${columns})
     SELECT ${columns.replace(/\bload_id\b/, '?')} FROM grade_items WHERE id = ? AND load_id = ?`,
    [former, id, academic.id],
  );
  // The copy has the same id under a load of another teacher. If the lookup of the period went by
  // the id alone, it might pick that row and change the count.
  expect(await counted()).toEqual(before);
});

it('hands shared assessments with their scores to the next teacher of each subsection', async () => {
  const { db } = school.server;
  const { academic, techPro } = await openSubsections();
  const classes = [academic, techPro];
  // A subject of one term, in which everything is shared.
  const loads = `(${academic.id}, ${techPro.id})`;
  // Finalizations and items from the test school are removed, so the quiz posted below is all that
  // these records contain.
  db.run(`DELETE FROM finalized_terms WHERE load_id IN ${loads}`);
  db.run(`DELETE FROM grade_items WHERE load_id IN ${loads}`);
  // A fragment used in two queries, which each put their own columns before it and a further
  // condition or an order behind it. It keeps to entries that are in effect.
  const meetings = `FROM schedule_entries e JOIN teaching_loads l ON l.id IN ${loads} AND l.section_id = e.section_id
    AND l.subject_id = e.subject_id WHERE ${isStanding}`;
  db.run(
    `UPDATE schedule_entries SET effective_end = '2026-09-30' WHERE id IN (SELECT e.id ${meetings} AND term <> ${term})`,
  );
  const { id } = (await teacher('POST', `${academic.path}/items`, { ...quiz, item_scope: 'shared' })).data;
  const learners: number[] = [];
  for (const { path, read } of classes) {
    const [learner] = (await read()).students;
    learners.push(learner.id);
    // One learner of each subsection gets 17, so the handover can be checked in both records and
    // not just in the one where the quiz was posted.
    await teacher('PUT', `${path}/scores`, { period: term, scores: [entry(learner.id, id, 17)] });
  }

  // A teacher without a single schedule entry, so the hours that are handed over can't collide
  // with others of the same person.
  const next = db.get<{ id: number }>(
    `SELECT id FROM teachers WHERE school_id = 1 AND is_active = 1
       AND id NOT IN (SELECT teacher_id FROM schedule_entries WHERE teacher_id IS NOT NULL)`,
  )?.id;
  const office = await school.signIn('superadmin');
  // The meetings are read in full before the first one is changed, and they are sorted by section.
  // One subsection thus passes on before the other, and for a while the two have different
  // teachers.
  for (const meeting of db.all<{ id: number; day: string }>(`SELECT e.* ${meetings} ORDER BY e.section_id`)) {
    const change = { ...meeting, semester: term, day_of_week: meeting.day, teacher_id: next };
    expect(await office('PUT', `/tavrel/class-program/schedules/${meeting.id}`, change)).toMatchObject({
      status: 200,
    });
  }
  db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [next ?? null]);
  for (const [index, section] of ['Rizal (Academic)', 'Rizal (TechPro)'].entries()) {
    const { items, students } = await (await openClass(teacher, section, 'General Science')).read();
    // The classes are opened anew by name, since the new teacher may have other loads. Exactly one
    // quiz in each shows that it was neither lost nor doubled by the two separate steps.
    expect(items.map(({ title }: { title: string }) => title)).toEqual([quiz.title]);
    const [learner] = students.filter((one: { id: number }) => one.id === learners[index]);
    expect(learner.scores[items[0].id]).toBe(17);
  }
});

it('leaves each subsection its shared assessments and scores when one is renamed', async () => {
  const { academic, techPro } = await openSubsections();
  const { id } = (await teacher('POST', `${academic.path}/items`, { ...quiz, item_scope: 'shared' })).data;
  const office = await school.signIn('registrar');
  // For each subsection this lists the first learner's score for each item with the quiz's title.
  // A lost item would give an empty list and a doubled one a list of two, so the shape is checked
  // along with the scores.
  const quizzes = async () => {
    const found = [];
    for (const { read } of [academic, techPro]) {
      const { items, students } = await read();
      const own = items.filter(({ title }: { title: string }) => title === quiz.title);
      found.push(own.map((item: { id: number }) => students[0].scores[item.id]));
    }
    return found;
  };
  for (const [index, { path, read }] of [academic, techPro].entries()) {
    const [{ id: learner }] = (await read()).students;
    await teacher('PUT', `${path}/scores`, { period: term, scores: [entry(learner, id, 11 + index)] });
  }
  expect(await quizzes()).toEqual([[11], [12]]);
  // After the first round one name starts with Dr. Rizal and the other with Rizal, so they no
  // longer share a base name. After the second they do again. The items and scores have to survive
  // both states.
  for (const kind of ['TechPro', 'Academic']) {
    const section = school.server.db.get<{ id: number }>('SELECT id FROM sections WHERE section_name = ?', [
      `Rizal (${kind})`,
    ]);
    const renamed = { section_name: `Dr. Rizal (${kind})` };
    expect((await office('PUT', `/tavrel/sections/${section?.id}`, renamed)).status).toBe(200);
    expect(await quizzes()).toEqual([[11], [12]]);
  }
});

it('leaves the record to the teacher of the class until the day of a planned change', async () => {
  const { db, clock } = school.server;
  const { path, read } = await openClass();
  const { id: lastExam } = (await teacher('POST', `${path}/items`, exam)).data;
  // The learner is found through the account, so the news at the end concerns someone who can
  // receive it.
  const learner =
    db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id ?? 0;
  const score = (send: Send, at: string, points: number) =>
    send('PUT', `${at}/scores`, { period: term, scores: [entry(learner, lastExam, points)] });
  const finalize = (send: Send, at: string, finalized: boolean) =>
    send('PUT', `${at}/finalization`, { period: term, finalized });
  // The 20 is released and the term reopened, which leaves a grade that the family has already
  // seen. The release at the end is compared with it.
  await score(teacher, path, 20);
  await finalize(teacher, path, true);
  await finalize(teacher, path, false);
  const { id } = db.run("INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Liza', 'Abueva')");
  const meetings = db.all<{ id: number; day: string }>(
    `SELECT e.* FROM schedule_entries e JOIN teaching_loads l ON l.section_id = e.section_id
       AND l.subject_id = e.subject_id WHERE l.id = ? AND e.term = ?`,
    [(await openClass()).id, term],
  );
  const before = await read();
  const office = await school.signIn('superadmin');
  for (const meeting of meetings) {
    // The change is sent for each meeting now but begins on 19 October. The spread of the meeting
    // comes first in the request, so these fields replace its own.
    const next = { semester: term, day_of_week: meeting.day, teacher_id: id, effective_start: '2026-10-19' };
    await office('PUT', `/tavrel/class-program/schedules/${meeting.id}`, { ...meeting, ...next });
  }
  // The plan is stored, but the clock is still before its first day. The record has to be the same
  // in full, including the right to edit it.
  expect(await read()).toEqual(before);

  clock.set('2026-10-19T07:00:00+08:00');
  // The account is pointed at the new teacher and signed in again, so the same username now acts
  // as the successor.
  db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [id]);
  const asNext = await school.signIn('teacher');
  const own = await openClass(asNext);
  const { items, students, can_edit } = await own.read();
  expect(can_edit).toBe(true);
  expect(items).toHaveLength(before.items.length);
  // The load of the successor is looked up anew, and its record has the items and scores that were
  // entered before. Comparing with the earlier snapshot shows that nothing was left behind.
  expect(students[0].scores).toEqual(before.students[0].scores);

  // The family has read another grade, whoever taught then.
  await score(asNext, own.path, 1);
  await finalize(asNext, own.path, true);
  expect(db.all("SELECT id FROM notifications WHERE title = 'A released grade was corrected'")).not.toEqual(
    [],
  );
});

it('lends the record to a substitute for the days of an illness, and gives it back with the scores', async () => {
  const { db, clock } = school.server;
  const { id: load, read } = await openClass();
  const before = await read();
  const { id } = db.run("INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Liza', 'Abueva')");
  const meetings = db.all<{ id: number; day: string; teacher_id: number }>(
    `SELECT e.* FROM schedule_entries e JOIN teaching_loads l ON l.section_id = e.section_id
       AND l.subject_id = e.subject_id WHERE l.id = ? AND e.term = ?`,
    [load, term],
  );
  const office = await school.signIn('superadmin');
  for (const meeting of meetings) {
    // Kept whole because it carries the original teacher_id, which the next line overrides for the
    // two weeks of the illness.
    const hour = { ...meeting, semester: term, day_of_week: meeting.day };
    const ill = { ...hour, teacher_id: id, effective_start: '2026-10-07', effective_end: '2026-10-20' };
    expect((await office('PUT', `/tavrel/class-program/schedules/${meeting.id}`, ill)).status).toBe(200);
  }
  // The clock is set first and the account changed next, since both decide which loads the new
  // session finds. The same username thus acts as the owner or the substitute, depending on the
  // arguments.
  const openAs = async (teacher_id: number, day: string) => {
    clock.set(`${day}T07:00:00+08:00`);
    db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [teacher_id]);
    return openClass(await school.signIn('teacher'));
  };
  const adviser = await school.signIn('adviser');
  // Asks from the adviser's side who holds the class. A list of exactly one shows that the record
  // isn't offered twice, once for the owner and once for the substitute.
  const teachers = async () => {
    const { data } = (await adviser('GET', `/tavrel/loads?requested_period=${term}`)).data;
    const own = data.filter((one: { subject: { name: string } }) => one.subject.name === 'Science 7');
    return own.map((one: { teacher_id: number }) => one.teacher_id);
  };
  const substitute = await openAs(id, '2026-10-12');
  const { items, students } = await substitute.read();
  expect(items).toHaveLength(before.items.length);
  expect(await teachers()).toEqual([id]);
  const score = entry(students[0].id, items[0].id, 3);
  // The substitute can write and not just look. This 3 is the score that the owner has to find
  // after the return.
  expect(
    (
      await (
        await school.signIn('teacher')
      )('PUT', `${substitute.path}/scores`, { period: term, scores: [score] })
    ).status,
  ).toBe(200);
  // On the last day, too.
  expect(await (await openAs(id, '2026-10-20')).read()).toMatchObject({
    period: { number: term },
    can_edit: true,
  });

  const owner = meetings[0]?.teacher_id ?? 0;
  // The end date of 20 October still belongs to the substitute, so the 21st is the first day on
  // which the record is the owner's again.
  const returned = await (await openAs(owner, '2026-10-21')).read();
  expect(returned.items).toHaveLength(before.items.length);
  expect(returned.students[0].scores[items[0].id]).toBe(3);
  expect(await teachers()).toEqual([owner]);
  // The former substitute opens the page once more, and takes nothing along.
  await openAs(id, '2026-10-22');
  // Both open the class on the same day, the former substitute first. If that visit still moved
  // the items, the owner's list would now be shorter than at the start.
  expect((await (await openAs(owner, '2026-10-22')).read()).items).toHaveLength(before.items.length);
});
