/*
 * Checks which first day a learner gets in a class, and when a stay in a former class gives way to
 * a corrected one. Each test begins with empty class lists on June 9, 2026, and moves the clock
 * with on(), which also signs the registrar in again. Learners are put on lists, marked and moved
 * through requests, and staysOf then reads the stays straight from the table. The outcome hangs on
 * three things: when the list was entered, what the former class recorded, and how long ago that
 * was.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

/** Two classes of which nobody has a list yet. Classes have begun on June 1. */
let school: ReturnType<typeof openTestSchool>;
let asRegistrar: Send;
const [sampaguita, rosal] = [12, 13];
let learners: number[];

beforeEach(async () => {
  school = openTestSchool();
  const { db } = school.server;
  // Read before the lists are emptied below: these are the learners that the tests put back on a
  // list.
  learners = db
    .all<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [sampaguita])
    .map(({ id }) => id);
  db.run('DELETE FROM attendance_marks');
  db.run('DELETE FROM grade_scores');
  db.run('DELETE FROM enrollments WHERE school_year_id = 2');
  await on('2026-06-09');
});
afterEach(() => school.server.close());

async function on(day: string) {
  // Eight in the morning in Manila, so that the server's day is the one named.
  school.server.clock.set(`${day}T08:00:00+08:00`);
  asRegistrar = await school.signIn('registrar');
}
/**
 * No date is sent, so the server has to work out the first day itself.
 */
const add = (student_ids: number[], section = sampaguita) =>
  asRegistrar('POST', `/tavrel/sections/${section}/learners`, { student_ids });
const takeRoll = async (date: string, student_ids: number[], pattern = 'day', section_id = sampaguita) => {
  // Signed in for each roll, since the clock may have moved since the last one.
  const asPrincipal = await school.signIn('principal');
  const day = { section_id, date, student_ids, pattern };
  expect(await asPrincipal('PUT', '/tavrel/attendance/day-pattern', day)).toMatchObject({ status: 200 });
};
/**
 * Oldest first, so that a test can compare the whole course of the year. An id of 0 stands in for
 * no learner and finds nothing.
 */
const staysOf = (learner?: number) =>
  school.server.db.all(
    `SELECT section_id AS section, enrolled_on AS first, exit_type AS exit FROM enrollments
     WHERE learner_id = ? AND school_year_id = 2 ORDER BY enrolled_on`,
    [learner ?? 0],
  );

describe('who is put on a class list in June', () => {
  // Five learners are listed and marked on the same day, which leaves the rest of the class to be
  // added later.
  const begunOn = async (day: string) => {
    await on(day);
    await add(learners.slice(0, 5));
    await takeRoll(day, learners.slice(0, 5));
  };
  const inTime = () => begunOn('2026-06-01');
  // Each row has a title, the steps before and the first day expected. The steps are functions
  // because the learners and the registrar's sign-in don't exist yet when the table is built. For
  // a list begun on Wednesday, June 3, Monday the 8th is the third class day after it and still
  // counts from June 1, while Tuesday the 9th is the fourth and doesn't.
  it.each<[string, () => Promise<unknown>, string]>([
    ['was there since the first day when the list is late', async () => {}, '2026-06-01'],
    [
      'was there when the roll on paper has been entered for half the class',
      async () => {
        // The list is made on June 9 but the roll is for June 1, so the late thing is the
        // paperwork and not the learners.
        await add(learners.slice(0, 5));
        await takeRoll('2026-06-01', learners.slice(0, 5));
        await on('2026-06-10');
      },
      '2026-06-01',
    ],
    [
      'was there when the list was begun on Wednesday, and is finished on Monday',
      () => begunOn('2026-06-03').then(() => on('2026-06-08')),
      '2026-06-01',
    ],
    [
      'comes late on the fourth class day after such a list was begun',
      () => begunOn('2026-06-03').then(() => on('2026-06-09')),
      '2026-06-09',
    ],
    [
      'comes late to a list that was there in time',
      () => inTime().then(() => on('2026-06-03')),
      '2026-06-03',
    ],
    [
      'comes late to a list of which nobody knows when it was made',
      async () => {
        await add(learners.slice(0, 5));
        await takeRoll('2026-06-01', learners.slice(0, 5));
        // Otherwise the same steps as for the roll on paper. Without the day of entry, the marks
        // of June 1 look like a list made in time, and the learner starts today.
        school.server.db.run('UPDATE enrollments SET entered_on = NULL');
      },
      '2026-06-09',
    ],
    ['comes late in July', () => on('2026-07-01'), '2026-07-01'],
  ])('%s', async (_, before, first) => {
    await before();
    // The last learner isn't among the five that the steps may have listed, so this is always a
    // first entry.
    expect(await add(learners.slice(-1))).toMatchObject({ status: 200 });
    expect(staysOf(learners.at(-1))).toEqual([{ section: sampaguita, first, exit: null }]);
  });

  it('comes on the day of entry from another school', async () => {
    const person = { lrn: '108240990001', lastname: 'Bago', firstname: 'Ana', sex: 'Female' };
    const body = { ...person, birthdate: '2013-09-01', enrollment_status: 'transferred_in' };
    const { data } = await asRegistrar('POST', `/tavrel/sections/${sampaguita}/learners/manual`, body);
    // On the same empty list anybody else would count from June 1. The status "transferred_in"
    // makes it the day of entry.
    expect(staysOf(data.id)).toMatchObject([{ first: '2026-06-09' }]);
  });
});

it('leaves no trace of a list of long ago that was entered into the wrong class yesterday', async () => {
  await on('2026-06-15');
  const late = learners.at(-1) ?? 0;
  await add(learners.slice(0, -1));
  // Here the date is given, so it is a statement about this learner and not a guess of the
  // server's.
  await asRegistrar('POST', `/tavrel/sections/${sampaguita}/learners`, {
    student_ids: [late],
    enrollment_date: '2026-06-15',
  });
  await takeRoll('2026-06-15', learners.slice(0, 9), 'absent');
  await on('2026-06-16');
  // Nine of these ten were marked absent and the tenth has no mark at all. Neither keeps the stay
  // in the wrong class.
  for (const id of learners.slice(0, 10)) {
    expect(await asRegistrar('PUT', `/tavrel/students/${id}`, { section_id: rosal })).toMatchObject({
      status: 200,
    });
    expect(staysOf(id)).toEqual([{ section: rosal, first: '2026-06-01', exit: null }]);
  }
  await asRegistrar('PUT', `/tavrel/students/${late}`, { section_id: rosal });
  // The stay moves to the right class with the date that was given, and isn't drawn back to June
  // 1.
  expect(staysOf(late)).toEqual([{ section: rosal, first: '2026-06-15', exit: null }]);
});

it.each([
  ['moved', (id?: number) => asRegistrar('PUT', `/tavrel/students/${id}`, { section_id: rosal })],
  [
    'taken off the list and put on another',
    async (id = 0) => {
      await asRegistrar('DELETE', `/tavrel/sections/${sampaguita}/learners/${id}`);
      return add([id], rosal);
    },
  ],
])(
  'keeps June of who is %s in July, in a class that marks hardly anybody but who is absent',
  async (_, change) => {
    // Added on June 9 to an empty list, so they all count from June 1.
    await add(learners);
    await on('2026-07-13');
    // Only the first two learners get marks here. The one who is moved has none, and must still
    // keep the stay.
    await takeRoll('2026-06-18', learners.slice(0, 2), 'absent');
    await takeRoll('2026-06-19', learners.slice(0, 1));
    expect(await change(learners[5])).toMatchObject({ status: 200 });
    // The move comes more than a month after the list was made, so the missing marks prove nothing
    // and both stays remain.
    expect(staysOf(learners[5])).toMatchObject([
      { section: sampaguita, first: '2026-06-01' },
      { section: rosal, first: '2026-07-13' },
    ]);
  },
);

describe('who has been on the wrong list since June 1, and is moved on June 10', () => {
  let learner: number;
  // Sends the first day alone, without a section. The default is evaluated at each call, so it
  // uses the sign-in that on() made last.
  const startOn = (enrollment_date: string, send = asRegistrar) =>
    send('PUT', `/tavrel/students/${learner}`, { enrollment_date });
  // Leaves the learner with a stay in Sampaguita that ends the day before the move and one in
  // Rosal from that day on. The only mark in Sampaguita is an absence on June 1, which doesn't
  // show that the learner was there.
  const found = async (enrollment_status = 'enrolled', day = '2026-06-10') => {
    learner = learners[0] ?? 0;
    await on('2026-06-01');
    await add(learners);
    await asRegistrar('PUT', `/tavrel/students/${learner}`, { enrollment_status });
    await takeRoll('2026-06-01', learners, 'absent');
    await on(day);
    const moved = { section_id: rosal, enrollment_date: day };
    expect((await asRegistrar('PUT', `/tavrel/students/${learner}`, moved)).status).toBe(200);
  };
  const was = 'The learner was in Sampaguita until Jun 9, 2026.';

  it.each([
    ['enrolled', { status: 'transferred_in', entry_type: null }],
    // School Form 4 still counts the transfer.
    ['promoted', { status: 'promoted', entry_type: 'transferred_in' }],
  ])('was in the right class all along, where the status says "%s"', async (there, kept) => {
    await found('transferred_in');
    // Set directly on the new stay, to have both cases from the same steps.
    school.server.db.run('UPDATE enrollments SET enrollment_status = ? WHERE section_id = ?', [there, rosal]);
    expect(await startOn('2026-06-01')).toMatchObject({ status: 200 });
    expect(staysOf(learner)).toEqual([{ section: rosal, first: '2026-06-01', exit: null }]);
    // A status that still says "transferred_in" needs no entry type beside it. "promoted" has
    // replaced it, so the transfer is kept as the entry type.
    expect(
      school.server.db.get(
        'SELECT enrollment_status AS status, entry_type FROM stays_now WHERE learner_id = ?',
        [learner],
      ),
    ).toEqual(kept);
    const rowIn = async (section: number) => {
      const path = `/tavrel/attendance/sf2?section_id=${section}&month=2026-06`;
      const { students } = (await asRegistrar('GET', path)).data;
      return students.find(({ id }: { id: number }) => id === learner);
    };
    expect(await rowIn(sampaguita)).toBeUndefined();
    // The absence that Sampaguita marked on June 1 isn't counted in Rosal.
    expect(await rowIn(rosal)).toMatchObject({ days_recorded: 0, remarks: '' });
  });

  it('stays where the class has marked them present, until that is corrected', async () => {
    await found();
    await takeRoll('2026-06-03', [learner]);
    const refusal = [`${was} If that is wrong, correct its attendance first.`];
    expect((await startOn('2026-06-01')).errors).toEqual({ enrollment_date: refusal });
    // The mark of presence was all that stood in the way: once it reads absent, the same request
    // passes.
    await takeRoll('2026-06-03', [learner], 'absent');
    expect((await startOn('2026-06-01')).status).toBe(200);
  });

  it('stays there if it is found after more than a month: many a class marks only who is absent', async () => {
    // Moved on July 2, so the last day in Sampaguita is July 1. No advice to correct the
    // attendance follows, as there is no presence to correct.
    await found('enrolled', '2026-07-02');
    expect((await startOn('2026-06-01')).errors).toEqual({
      enrollment_date: ['The learner was in Sampaguita until Jul 1, 2026.'],
    });
  });

  it('stays where the class has scores of them, or the user keeps one list only', async () => {
    await found();
    const { db } = school.server;
    // Has to come before the next update, which clears the adviser that is copied here. Afterwards
    // the adviser keeps Rosal but not Sampaguita.
    db.run('UPDATE sections SET adviser_id = (SELECT adviser_id FROM sections WHERE id = ?) WHERE id = ?', [
      sampaguita,
      rosal,
    ]);
    db.run('UPDATE sections SET adviser_id = NULL WHERE id = ?', [sampaguita]);
    const asAdviser = await school.signIn('adviser');
    expect((await startOn('2026-06-01', asAdviser)).errors).toEqual({ enrollment_date: [was] });
    // Finds the first graded item of a section. Both statements below use it, so the date and the
    // score belong to the same item.
    const item = `SELECT MIN(i.id) FROM grade_items i JOIN class_records r ON r.id = i.load_id WHERE r.section_id = ?`;
    db.run(`UPDATE grade_items SET date_given = '2026-06-03' WHERE id = (${item})`, [sampaguita]);
    db.run(
      `INSERT INTO grade_scores (item_id, learner_id, score, recorded_at) SELECT (${item}), ?, 5, '2026-06-03T08:00:00Z'`,
      [sampaguita, learner],
    );
    // This time the registrar asks, who could change both lists. Now the score of June 3 is what
    // holds the stay.
    expect((await startOn('2026-06-01')).errors).toEqual({ enrollment_date: [was] });
  });
});

it('leaves the days between two stays in one class to the class that had them', async () => {
  const [learner = 0] = learners;
  const moveTo = (section_id: number, enrollment_date: string) =>
    asRegistrar('PUT', `/tavrel/students/${learner}`, { section_id, enrollment_date });
  await on('2026-06-01');
  await add([learner], rosal);
  await takeRoll('2026-06-01', [learner], 'day', rosal);
  await on('2026-06-10');
  await moveTo(sampaguita, '2026-06-08');
  await takeRoll('2026-06-08', [learner], 'absent');
  // The stays are now Rosal from June 1, Sampaguita on June 8 and 9, and Rosal again from June 10.
  await moveTo(rosal, '2026-06-10');
  const stays = staysOf(learner);
  expect(stays).toHaveLength(3);
  // June 8 would take both days from Sampaguita. It is refused although the class marked the
  // learner absent, and the stays are as before.
  expect((await moveTo(rosal, '2026-06-08')).status).toBe(422);
  expect(staysOf(learner)).toEqual(stays);
});

it('refuses a first day after the one on which the learner is to leave the class', async () => {
  const [learner] = learners;
  await add([learner ?? 0]);
  const path = `/tavrel/students/${learner}`;
  // The clock says June 9, so this move is only planned: the stay in Sampaguita goes on until June
  // 14.
  const { data } = await asRegistrar('PUT', path, { section_id: rosal, enrollment_date: '2026-06-15' });
  expect(data.remark).toBe('The learner will be in Rosal from Jun 15, 2026 on.');
  const planned = staysOf(learner);
  const refusal = ['The last day in Sampaguita is Jun 14, 2026. The first one can’t be after it.'];
  // June 22 would put the first day eight days after the last one.
  expect((await asRegistrar('PUT', path, { enrollment_date: '2026-06-22' })).errors).toEqual({
    enrollment_date: refusal,
  });
  const scope = `/tavrel/sections/${sampaguita}/learners/${learner}/attendance-scope`;
  // The last day isn't in the body, so the server has to compare with the one on record.
  const withoutLastDay = { attendance_start_date: '2026-06-22', entry_type: 'regular' };
  expect((await asRegistrar('PUT', scope, withoutLastDay)).errors).toEqual({
    attendance_start_date: refusal,
  });
  // Neither refusal may leave half a change behind, and the planned move still stands.
  expect(staysOf(learner)).toEqual(planned);
});
