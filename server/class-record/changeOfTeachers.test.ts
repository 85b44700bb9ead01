/*
 * Checks what becomes of a class record when its class goes to another teacher: weights, shown
 * grades, group templates, scores sent in late, and the right to release a term. `openClass`
 * builds a fresh school for each test and returns helpers that hand the class over through the
 * office's route and open the record as a given teacher. All teachers act through the one account
 * `teacher`, whose `teacher_id` is rewritten in the database. The tests move the school's clock by
 * hand, so the order of handover, clock change and sign-in matters.
 */
import { expect, it } from 'vitest';
import { lessonFrom } from '../../src/scheduling/scheduleOverlaps.ts';
import { distinct } from '../core/lists.ts';
import { isStanding } from '../scheduling/standing.ts';
import type { ClassRow } from '../scheduling/storedClass.ts';
import { openTestSchool } from '../testSchool.ts';

/** A class of the demo school that the office gives to other teachers. */
async function openClass(term: number) {
  const { server, signIn } = openTestSchool();
  const { db } = server;
  const own = db.get<{ id: number; section_id: number; subject_id: number; teacher_id: number }>(
    `SELECT l.* FROM teaching_loads l JOIN sections s ON s.id = l.section_id JOIN subjects b ON b.id = l.subject_id
     WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7'`,
  );
  if (!own) throw new Error('The demo school has no such class.');
  const asOffice = await signIn('superadmin');
  // Written straight into the database. All new teachers share the last name Abueva, which the
  // expected messages further down spell out.
  const newTeacher = (firstname: string) =>
    db.run("INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, ?, 'Abueva')", [firstname]).id;
  // Hands over the meetings of one term by saving each through the office's route with another
  // teacher. Without an end date it takes all standing meetings; with one, only those of
  // `ofTeacher`, which is otherwise ignored.
  const change = async (
    teacher_id: number,
    inTerm: number,
    [effective_start, effective_end]: (string | undefined)[],
    ofTeacher?: number,
  ) => {
    // The list is read once, before the first save, so entries that come into being through the
    // saves are not handed over a second time.
    const meetings = db.all<ClassRow>(
      `SELECT e.* FROM schedule_entries e JOIN teaching_loads l ON l.section_id = e.section_id
       AND l.subject_id = e.subject_id WHERE l.id = ? AND e.term = ? AND ${isStanding}`,
      [own.id, inTerm],
    );
    // A loan from 2027-01-05 to 2027-01-05 keeps just the meetings whose first lesson from that
    // day on is no later than that day; the others stay with their teacher.
    const changed = effective_end
      ? // Each once, and only those that meet on these days.
        distinct(
          meetings.filter(
            (one) =>
              one.teacher_id === ofTeacher && lessonFrom(one, String(effective_start)) <= effective_end,
          ),
          ({ class_id }) => class_id,
        )
      : meetings;
    // Months may have passed.
    const asPlanner = await signIn('superadmin');
    for (const meeting of changed) {
      const days = { effective_start, ...(effective_end && { effective_end }) };
      // The route takes the term as `semester` and the day as `day_of_week`, so both are added
      // under these names beside the columns of the row.
      const body = { ...meeting, semester: inTerm, day_of_week: meeting.day, teacher_id, ...days };
      const saved = await asPlanner('PUT', `/tavrel/class-program/schedules/${meeting.id}`, body);
      // The errors are compared along with the status, so that a failure shows what was refused.
      expect([saved.status, saved.errors]).toEqual([200, undefined]);
    }
  };
  // For good: no end date is sent, and without `from` no start date either.
  const giveTo = (teacher: number, from?: string, inTerm = term) => change(teacher, inTerm, [from]);
  /** For some days only, in place of a colleague. */
  const lendTo = (teacher: number, inTerm: number, from: string, to: string, ofTeacher = own.teacher_id) =>
    change(teacher, inTerm, [from, to], ofTeacher);
  /** The class record as its teacher opens it. */
  const openRecord = async (teacher_id: number) => {
    // The account is turned into the wanted teacher. This also holds for a `send` obtained
    // earlier, as it belongs to the same account; several tests switch teachers with this
    // statement alone.
    db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [teacher_id]);
    const send = await signIn('teacher');
    // Looks in the loads of the term given to `openClass`. If the teacher has no class of
    // Sampaguita there, taking the id from `undefined` fails the test.
    const { id } = (await send('GET', `/tavrel/loads?requested_period=${term}`)).data.data.find(
      (one: { section: { name: string } }) => one.section.name === 'Sampaguita',
    );
    const path = `/tavrel/class-records/${id}`;
    return { send, path, record: (await send('GET', `${path}?period=${term}`)).data };
  };
  return { server, signIn, own, asOffice, newTeacher, giveTo, lendTo, openRecord };
}

// The first row hands over term 3 without any date and leaves the clock alone; the second hands
// over term 2 from a set day and moves the clock to it.
it.each([
  ['at once', 3, undefined],
  ['from a later day on', 2, '2026-10-19'],
])(
  'keeps the weights of a class without assessments that goes to another teacher and back %s',
  async (_, term, day) => {
    const { server, own, newTeacher, giveTo, openRecord } = await openClass(term);
    const { db, clock } = server;
    // Clears the term, so that the weights have no assessments to go by.
    db.run('DELETE FROM grade_items WHERE load_id = ? AND period = ?', [own.id, term]);
    const weights = { written_work: 20, performance_task: 60, quarterly_exam: 20 };
    const { send, path } = await openRecord(own.teacher_id);
    await send('PUT', `${path}/weights`, { ...weights, period: term });

    const other = newTeacher('Liza');
    await giveTo(other, day);
    if (day) clock.set(`${day}T07:00:00+08:00`);
    expect((await openRecord(other)).record.weights).toEqual(weights);
    // With no `day`, `day && ...` stays `undefined`, so the way back takes effect at once too.
    await giveTo(own.teacher_id, day && '2026-10-26');
    if (day) clock.set('2026-10-26T07:00:00+08:00');
    expect((await openRecord(own.teacher_id)).record.weights).toEqual(weights);
    server.close();
  },
);

it.each([true, false])(
  'lets families see partial grades (%s) as the last teacher did, not those before',
  async (isShown) => {
    const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
    const show = async (teacher: number, show_partial_grades: boolean) => {
      const { send, path } = await openRecord(teacher);
      expect((await send('PUT', `${path}/publication`, { show_partial_grades })).status).toBe(200);
    };
    const [second, third] = [newTeacher('Liza'), newTeacher('Mario')];
    // The first teacher sets the opposite of what the second will choose, so that the two settings
    // can be told apart later.
    await show(own.teacher_id, !isShown);
    await giveTo(second);
    server.clock.set('2026-10-12T07:00:00+08:00');
    // Until the second teacher chooses, the setting of the first one carries over.
    expect((await openRecord(second)).record.show_partial_grades).toBe(!isShown);
    await show(second, isShown);
    await giveTo(third);
    server.clock.set('2026-10-19T07:00:00+08:00');
    const { record } = await openRecord(third);
    // With `isShown` true, the first teacher had chosen false, so only term 2 is shown; with
    // false, he had chosen true, and terms 1 and 3 stay shown while term 2 is not.
    expect(record.show_partial_grades).toBe(isShown);
    // The other terms are still the first teacher's.
    expect(record.shown_periods).toEqual(isShown ? [2] : [1, 3]);
    await giveTo(own.teacher_id);
    server.clock.set('2026-10-26T07:00:00+08:00');
    // The class is back with the first teacher, but his own earlier choice does not return: the
    // last one made for the term still counts.
    expect((await openRecord(own.teacher_id)).record.show_partial_grades).toBe(isShown);
    server.close();
  },
);

it('offers the next teacher only groups of terms that the former one has released', async () => {
  const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
  const next = newTeacher('Liza');
  await giveTo(next);
  server.clock.set('2026-10-12T07:00:00+08:00');
  // Opens the record anew each time and reduces its templates to the distinct terms they come
  // from.
  const termsWithGroups = async () => {
    const { group_templates } = (await openRecord(next)).record;
    return [...new Set(group_templates.map(({ period }: { period: number }) => period))];
  };
  expect(await termsWithGroups()).toEqual([1, 2]);
  // Takes back every release of the former teacher's load. Term 1 was on offer only through its
  // release, while term 2 is the next teacher's own and stays.
  server.db.run('DELETE FROM finalized_terms WHERE load_id = ?', [own.id]);
  expect(await termsWithGroups()).toEqual([2]);
  server.close();
});

it('takes what the former teacher has typed before, and nothing later', async () => {
  const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
  const next = newTeacher('Liza');
  await giveTo(next, '2026-10-12');
  server.clock.set('2026-10-12T09:00:00+08:00');
  const asNext = await openRecord(next);
  const { items, students } = asNext.record;
  const item = items.find((one: { source_type: string }) => one.source_type === 'manual');
  // The position in the list picks the learner and also gives the score: the moment at index 1
  // becomes a score of 2 for the second learner, and `undefined` leaves a learner out.
  const scoresAt = (moments: (string | undefined)[]) => ({
    period: 2,
    scores: moments.flatMap((recorded_at, at) =>
      recorded_at
        ? [{ student_id: students[at].id, grade_item_id: item.id, score: at + 1, recorded_at }]
        : [],
    ),
  });
  const typedByNext = scoresAt([undefined, '2026-10-12T08:30:00+08:00']);
  expect((await asNext.send('PUT', `${asNext.path}/scores`, typedByNext)).status).toBe(200);

  // A day after the handover, the former teacher sends four scores: two typed the Friday before,
  // one from 7:00 on the day of the change, and one from the day after it. Only the last is too
  // late for him.
  server.clock.set('2026-10-13T07:00:00+08:00');
  server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [own.teacher_id]);
  const { send } = asNext;
  // The cast adds `refused`, which the type of an ordinary reply doesn't have.
  const reply = (await send(
    'PUT',
    `${asNext.path}/scores`,
    scoresAt([friday, friday, '2026-10-12T07:00:00+08:00', '2026-10-13T06:50:00+08:00']),
  )) as Awaited<ReturnType<typeof send>> & { refused?: object };
  expect(reply).toMatchObject({
    status: 200,
    // Nothing of the class that is a colleague's by now.
    data: null,
    refused: { entries: [{ student_id: students[3].id, grade_item_id: item.id }] },
  });
  // Here the late score is the only one sent. With nothing left to store, the whole request is
  // refused with 403, whereas above the reply was 200 with a list of what was left out.
  const later = scoresAt([undefined, undefined, undefined, '2026-10-13T06:55:00+08:00']);
  expect((await send('PUT', `${asNext.path}/scores`, later)).status).toBe(403);
  const stored = (await openRecord(next)).record.students.map(
    ({ scores }: { scores: Record<number, number> }) => scores[item.id],
  );
  expect(stored.slice(0, 3)).toEqual([1, 2, 3]);
  // The refused score of the fourth learner leaves what the record held when the next teacher
  // opened it.
  expect(stored[3]).toBe(students[3].scores[item.id]);
  server.close();
});

/** Typed without signal on the last day on which the teacher had the class. */
const friday = '2026-10-09T16:00:00+08:00';
/**
 * The base for the assessments that the tests below add. Some of them replace the component, the
 * title or the scope.
 */
const quiz = { period: 2, component: 'written_work', title: 'Quiz 9', highest_possible_score: 30 };

it('stores the scores of a former teacher that still fit, and says which do not', async () => {
  const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
  const next = newTeacher('Liza');
  const { send, path, record } = await openRecord(own.teacher_id);
  const { id } = (await send('POST', `${path}/items`, quiz)).data;
  await giveTo(next, '2026-10-12');
  server.clock.set('2026-10-12T09:00:00+08:00');
  const asNext = await openRecord(next);
  // The maximum drops from 30 to 20 after the handover. A score of 25 that was valid for the
  // former teacher no longer fits, while 11 and 12 do.
  const lowered = await asNext.send('PUT', `${path}/items/${id}`, { ...quiz, highest_possible_score: 20 });
  expect(lowered.status).toBe(200);

  server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [own.teacher_id]);
  const learners: number[] = record.students.map((learner: { id: number }) => learner.id);
  // Scores go to the learners by position. Without `recorded_at` an entry has no moment of its
  // own, and only the header sent by `save` tells when it was typed.
  const typed = (scores: number[], recorded_at?: string) =>
    scores.map((score, at) => ({ student_id: learners[at], grade_item_id: id, score, recorded_at }));
  // Splits the client's traits by where they travel: `source` becomes a header, and
  // `keeps_refused` goes into the body beside the scores.
  const save = (scores: object[], client: { keeps_refused?: true; source?: string } = {}) => {
    const { source, ...says } = client;
    const headers = { 'X-Offline-Recorded-At': friday, ...(source && { 'X-Client-Source': source }) };
    return send('PUT', `${path}/scores`, { period: 2, scores, ...says }, headers);
  };
  const stored = () =>
    server.db
      .all<{ score: number }>('SELECT score FROM grade_scores WHERE item_id = ? ORDER BY score', [id])
      .map(({ score }) => score);
  // The first request claims to keep refused scores but gives its entries no moment, the second
  // gives moments without that claim, and the third holds nothing but the score that doesn't fit.
  const message = 'A score of “Quiz 9” must be from 0 to 20.';
  // Whoever would forget what is refused beside the rest gets all of it back, and so does a request that only has such scores.
  for (const [scores, client] of [
    [typed([25, 11, 12]), { keeps_refused: true }],
    [typed([25, 11, 12], friday), { source: 'android' }],
    [typed([25], friday), {}],
  ] as const)
    expect(await save(scores, client)).toMatchObject({ status: 422, message });
  // Although 11 and 12 fit, none of the three requests has stored them: a 422 turns back the
  // request as a whole.
  expect(stored()).toEqual([]);

  server.clock.set('2026-10-13T09:00:00+08:00');
  // Typed a day after the class changed hands, so its moment rules it out, not its value of 13.
  const [tuesday] = typed([13], '2026-10-13T08:00:00+08:00');
  const scores = [...typed([25, 11, 12], friday), { ...tuesday, student_id: learners[3] }];
  // With the claim and a moment on each entry, the fitting scores are stored and the rest are
  // named. Entry 0 fails for its 25 and entry 3 for its moment, and the message joins both
  // reasons.
  expect(await save(scores, { keeps_refused: true, source: 'android' })).toMatchObject({
    status: 200,
    refused: {
      entries: [0, 3].map((at) => ({ student_id: learners[at], grade_item_id: id })),
      message: `${message} Sampaguita had another teacher when this was entered.`,
    },
  });
  expect(stored()).toEqual([11, 12]);
  server.close();
});

it('tells of a late score whose learner is in a class by now that has released the term', async () => {
  const { server, own, asOffice, newTeacher, giveTo, openRecord } = await openClass(2);
  const { db, clock } = server;
  // Gives Rosal the base name Sampaguita before the quiz is added, so that the shared quiz gets a
  // row in Rosal as well.
  db.run("UPDATE sections SET base_name = 'Sampaguita' WHERE section_name = 'Rosal'");
  const { send, path } = await openRecord(own.teacher_id);
  const { id } = (await send('POST', `${path}/items`, { ...quiz, item_scope: 'shared' })).data;
  // Finds Rosal's record of the quiz and two of its learners, those with the lowest and the
  // highest id: one will change class, the other stays.
  const rosal = db.get<{ load: number; learner: number; other: number }>(
    `SELECT r.id AS load, MIN(p.learner_id) AS learner, MAX(p.learner_id) AS other FROM grade_items i
     JOIN class_records r ON r.id = i.load_id JOIN sections s ON s.id = r.section_id AND s.section_name = 'Rosal'
     JOIN class_places p ON p.section_id = s.id WHERE i.id = ?`,
    [id],
  );
  if (!rosal) throw new Error('The quiz is not shared.');
  const next = newTeacher('Liza');
  await giveTo(next, '2026-10-12');
  clock.set('2026-10-12T07:00:00+08:00');
  const move = { section_id: own.section_id, enrollment_date: '2026-10-12', grade_level: null };
  // The learner joins Sampaguita on the very day on which the next teacher takes over.
  const moved = await asOffice('PUT', `/tavrel/students/${rosal.learner}`, move);
  expect(moved).toMatchObject({ status: 200 });
  const asNext = await openRecord(next);
  const exam = { ...quiz, component: 'quarterly_exam', exam_type: 'term_exam', title: 'Term Examination' };
  await asNext.send('POST', `${path}/items`, exam);
  // Releases term 2 in Sampaguita only. Rosal's term stays open, so whether a late score is taken
  // depends on the class in which the learner is by now.
  const released = await asNext.send('PUT', `${path}/finalization`, { period: 2, finalized: true });
  expect(released).toMatchObject({ status: 200 });

  db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [own.teacher_id]);
  const typed = (student_id: number, score: number) => ({
    student_id,
    grade_item_id: id,
    score,
    recorded_at: friday,
  });
  const scores = [typed(rosal.learner, 7), typed(rosal.other, 8)];
  // Both scores go to Rosal's record with the same moment. The learner who moved is refused and
  // the one who stayed is accepted, so the reply is still 200.
  const reply = await send('PUT', `/tavrel/class-records/${rosal.load}/scores`, { period: 2, scores });
  expect(reply).toMatchObject({
    status: 200,
    refused: {
      entries: [{ student_id: rosal.learner, grade_item_id: id }],
      message: '“Quiz 9”: the learner’s grades of Term 2 are finalized in Sampaguita.',
    },
  });
  // Only the score of the learner who stayed has been stored; the refused one left no row.
  expect(db.all('SELECT learner_id, score FROM grade_scores WHERE item_id = ?', [id])).toEqual([
    { learner_id: rosal.other, score: 8 },
  ]);
  server.close();
});

it('tells a former teacher who has the class now, and shows no other term in its place', async () => {
  const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
  const [next, stranger] = [newTeacher('Liza'), newTeacher('Mario')];
  const { send, path } = await openRecord(own.teacher_id);
  // Keeps the path and the sign-in of the first teacher and changes only whom the account stands
  // for.
  const openAs = (teacher: number) => {
    server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [teacher]);
    return send('GET', `${path}?period=2`);
  };
  const isWith = (name: string) => ({
    status: 403,
    message: `${name} has Science 7 of Sampaguita in Term 2 now.`,
  });
  await giveTo(next, '2026-10-12');
  server.clock.set('2026-10-12T07:00:00+08:00');
  expect(await openAs(own.teacher_id)).toMatchObject(isWith('Liza Abueva'));
  await giveTo(own.teacher_id, '2026-10-19');
  server.clock.set('2026-10-19T07:00:00+08:00');
  // After the class has gone back, the second teacher is the former one and gets the first
  // teacher's name.
  expect(await openAs(next)).toMatchObject(isWith('Jose Rafael I. Santiago'));
  server.clock.set('2026-10-20T07:00:00+08:00');
  const typed = { period: 2, scores: [] };
  // The account still stands for the second teacher. Even an empty list of scores is refused, with
  // the same message as opening the record.
  expect(await send('PUT', `${path}/scores`, typed)).toMatchObject(isWith('Jose Rafael I. Santiago'));
  // A teacher who never had the class gets a plain 404 and isn't told who has it.
  expect((await openAs(stranger)).status).toBe(404);
  server.close();
});

/** Term 2 with all its scores, and who may release it or take it back once it is over. */
async function openTermToRelease() {
  const school = await openClass(2);
  const { server, own, openRecord } = school;
  const { send, path } = await openRecord(own.teacher_id);
  const exam = { ...quiz, component: 'quarterly_exam', exam_type: 'term_exam', title: 'Term Examination' };
  expect((await send('POST', `${path}/items`, exam)).status).toBe(200);
  // Gives `done` or the message of the refusal, so that a test can check either with one
  // comparison. It signs in anew on each call, since the tests move the clock by weeks or months
  // between calls.
  const setReleased = async (teacher: number, finalized: boolean, period = 2) => {
    server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [teacher]);
    const { status, message } = await (await school.signIn('teacher'))('PUT', `${path}/finalization`, {
      period,
      finalized,
    });
    return status === 200 ? 'done' : message;
  };
  return { ...school, setReleased };
}

it('leaves the terms of a teacher who has left the school to whoever has the subject for good', async () => {
  const { server, signIn, own, newTeacher, giveTo, lendTo, openRecord, setReleased } =
    await openTermToRelease();
  const { db, clock } = server;
  const [next, helper, third] = [newTeacher('Liza'), newTeacher('Mario'), newTeacher('Nena')];
  // Term 3 goes to one teacher for good, and a helper stands in for her on a single day,
  // 2027-01-05. Term 2 remains with the first teacher, so the test can tell the three apart.
  await giveTo(next, undefined, 3);
  await lendTo(helper, 3, '2027-01-05', '2027-01-05', next);
  clock.set('2027-01-04T09:00:00+08:00');
  const isWith = (name: string, term = 2) => `${name} has Science 7 of Sampaguita in Term ${term} now.`;
  // As long as he is there, it is his.
  expect(await setReleased(next, true)).toBe(isWith('Jose Rafael I. Santiago'));
  // The resignation takes effect before the clock's present day, 2027-01-04; from here on the same
  // request that was just refused goes through.
  db.run(
    "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-12-31' WHERE id = ?",
    [own.teacher_id],
  );
  expect(await setReleased(next, true)).toBe('done');
  // The load still names the teacher who left, although the next one may release it: the right
  // passes on without the load changing its owner.
  const { record } = await openRecord(next);
  expect(record).toMatchObject({
    load: { teacher_id: own.teacher_id },
    is_finalized: true,
    can_finalize: true,
  });
  const [learner] = record.students;
  const asAdviser = await signIn('adviser');
  const form = `/tavrel/reports/sf9?section_id=${own.section_id}&student_id=${learner.id}`;
  const science = (await asAdviser('GET', form)).data.subjects.find(
    ({ id }: { id: number }) => id === record.load.subject_id,
  );
  // The grade that the next teacher released reaches the adviser's form exactly as it stands in
  // the class record.
  expect(science.grades).toMatchObject({ 2: learner.term_grades[2] });

  clock.set('2027-01-05T09:00:00+08:00');
  // On the one day of the loan the helper does hold the class, yet the ended term belongs to the
  // teacher who has it for good, and the refusal names her.
  expect(await setReleased(helper, false)).toBe(isWith('Liza Abueva'));
  // The right covers term 1 as well; it is released again at once, so that the school is left as
  // before.
  expect(await setReleased(next, false, 1)).toBe('done');
  expect(await setReleased(next, true, 1)).toBe('done');

  clock.set('2027-01-06T09:00:00+08:00');
  await giveTo(third, '2027-01-11', 3);
  clock.set('2027-01-11T09:00:00+08:00');
  // Once the subject has moved on for good, the right to the ended terms moves with it, away from
  // the teacher who released them.
  expect(await setReleased(next, false)).toBe(isWith('Nena Abueva'));
  expect(await setReleased(third, false)).toBe('done');
  const { send, path } = await openRecord(third);
  const quizzes = record.items.filter((one: { source_type: string }) => one.source_type === 'manual');
  const scores = [{ student_id: learner.id, grade_item_id: quizzes[0].id, score: 1 }];
  // After the release is taken back, the third teacher may also change scores of term 2, not just
  // its release.
  expect(await send('PUT', `${path}/scores`, { period: 2, scores })).toMatchObject({
    status: 200,
    data: { can_edit: true },
  });
  server.close();
});

it.each([
  ['who has left', true],
  ['who leaves during that time', false],
])('leaves a class to whoever replaces a teacher %s until the last day of the term', async (_, hasLeft) => {
  const { server, own, newTeacher, lendTo, setReleased } = await openTermToRelease();
  const next = newTeacher('Liza');
  const leave = () =>
    server.db.run(
      "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-10-12' WHERE id = ?",
      [own.teacher_id],
    );
  // The teacher leaves either before the loan is saved or after it; both orders must give the same
  // rights.
  if (hasLeft) leave();
  await lendTo(next, 2, '2026-10-12', '2026-12-27');
  if (!hasLeft) leave();
  server.clock.set('2026-10-13T09:00:00+08:00');
  // While the loan runs, the replacement may already take back the release of term 1, which ended
  // before she came.
  expect(await setReleased(next, false, 1)).toBe('done');
  // The day after the loan's last day. Her right to both terms outlasts it, because nobody has had
  // the class since.
  server.clock.set('2026-12-28T09:00:00+08:00');
  expect(await setReleased(next, true)).toBe('done');
  expect(await setReleased(next, true, 1)).toBe('done');
  server.close();
});

it('lets a colleague release the grades for whom the office adds a class to the ended term', async () => {
  const { server, signIn, own, newTeacher, setReleased } = await openTermToRelease();
  const { db, clock } = server;
  const colleague = newTeacher('Liza');
  db.run(
    "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-12-24' WHERE id = ?",
    [own.teacher_id],
  );
  clock.set('2026-12-28T09:00:00+08:00');
  // The colleague has no part in the class yet. Only the fact of the refusal matters here, so its
  // message isn't compared.
  expect(await setReleased(colleague, true)).not.toBe('done');
  const { section_id, subject_id } = own;
  // An hour in term 2, added when that term is already over. That alone makes the colleague the
  // one who may release it.
  const hour = { semester: 2, day_of_week: 'Saturday', time_start: '15:00', time_end: '16:00' };
  const added = { ...hour, section_id, subject_id, teacher_id: colleague };
  const asOffice = await signIn('superadmin');
  expect((await asOffice('POST', '/tavrel/class-program/schedules', added)).status).toBe(200);
  expect(await setReleased(colleague, true)).toBe('done');
  server.close();
});

it('lets a substitute release a term over whose end the leave goes on', async () => {
  const { server, own, newTeacher, lendTo, setReleased } = await openTermToRelease();
  const [substitute, helper] = [newTeacher('Liza'), newTeacher('Mario')];
  // The break from 12-24 to 01-03 fills the gap between the two loans, 12-14 to 12-23 and 01-04 to
  // 01-15, so that they count as one leave that runs across the end of term 2.
  server.db.run(
    `INSERT INTO calendar_events (school_id, school_year_id, event_date, end_date, title, event_type, class_session, section_ids)
     VALUES (1, 2, '2026-12-24', '2027-01-03', 'Christmas break', 'no_class', 'none', '[]')`,
  );
  await lendTo(substitute, 2, '2026-12-14', '2026-12-23');
  await lendTo(substitute, 3, '2027-01-04', '2027-01-15');
  // A separate loan of one day, well after the term's end.
  await lendTo(helper, 3, '2027-01-18', '2027-01-18');
  server.clock.set('2027-01-04T09:00:00+08:00');
  expect(await setReleased(substitute, true)).toBe('done');
  // The substitute's right doesn't replace that of the teacher on leave: he can take back what she
  // released.
  expect(await setReleased(own.teacher_id, false)).toBe('done');
  server.clock.set('2027-01-18T09:00:00+08:00');
  // The helper's day doesn't reach back over the end of term 2, so the term is still the
  // teacher's, and the message names him.
  expect(await setReleased(helper, true)).toBe(
    'Jose Rafael I. Santiago has Science 7 of Sampaguita in Term 2 now.',
  );
  server.close();
});
