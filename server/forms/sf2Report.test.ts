/*
 * Runs the School Form 2 report through the HTTP routes of a test school that is opened anew for
 * each test. Most tests mark days for one learner as the adviser, or change the tables directly,
 * and then compare that learner's row or the sums of the class. The helpers use the shared session
 * and section set before each test, so a test that signs somebody else in changes the person for
 * whom report and mark act. The clock stands at 6 October 2026, 09:05, until a test moves it, and
 * what counts as today follows from it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asAdviser: Send;
let section_id: number;
let learner: number;

beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
  section_id = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  const account = school.server.db.get<{ student_id: number }>(
    "SELECT student_id FROM users WHERE username = 'learner'",
  );
  learner = account?.student_id ?? 0;
  // All marks of the learner start as present, so that the absences and remarks expected below
  // come from what the test itself marks.
  const clean = "UPDATE attendance_marks SET status = 'present', remarks = NULL WHERE learner_id = ?";
  school.server.db.run(clean, [learner]);
});
afterEach(() => school.server.close());

/**
 * Gives the whole report with the test learner's row beside it; further query parameters come in
 * through "also", such as "&term=1".
 */
async function report(month: string, also = '') {
  const { data } = await asAdviser(
    'GET',
    `/tavrel/attendance/sf2?section_id=${section_id}&month=${month}${also}`,
  );
  return { ...data, row: data.students.find(({ id }: { id: number }) => id === learner) };
}

/**
 * The session is looked up when the mark is made, not when this is defined, so that marks made
 * after a new sign-in use the new session.
 */
const mark = (date: string, pattern: string) =>
  asAdviser('PUT', '/tavrel/attendance/day-pattern', { section_id, date, pattern, student_ids: [learner] });

it('counts the half-days of a learner, and pairs them over the months when asked', async () => {
  // A pattern names the half that the learner attended: "afternoon" on 30 September comes out as
  // absent in the morning, and "morning" on 5 October as absent in the afternoon.
  await mark('2026-09-30', 'afternoon');
  // On 2 October there are classes in the morning only.
  await mark('2026-10-02', 'absent');
  await mark('2026-10-05', 'morning');
  // Class days up to today are 1, 2, 5 and 6 October, which makes 4 eligible days. The 1st counts
  // 1, the 2nd and the 5th count a half each, so present is 2 and absent 1, and the rate is 2 of
  // 3, or 66.7. Today is incomplete and stays out of these sums.
  const { row } = await report('2026-10');
  expect(row).toMatchObject({
    days: {
      '2026-10-01': 'present',
      '2026-10-02': 'half_day_absent_morning',
      '2026-10-05': 'half_day_absent_afternoon',
    },
    // Two periods of today were over at 09:05 and aren't marked.
    incomplete_days: ['2026-10-06'],
    unmarked: 2,
    eligible_class_days: 4,
    present: 2,
    absent: 1,
    half_day_count: 2,
    full_day_absent: 0,
    attendance_rate: 66.7,
    remarks: 'Half-day absent Oct 2 AM and Oct 5 PM',
  });
  // With the earlier months known, 30 September opens the first pair and takes 2 October as its
  // partner, which leaves 5 October alone. The absences counted for October stay at 1, as the
  // earlier day serves the remarks and not the sums.
  expect((await report('2026-10', '&cumulative=1')).row).toMatchObject({
    absent: 1,
    remarks: 'Half-day absent Sep 30 AM and Oct 2 AM; Half-day absent Oct 5 PM',
  });
});

it('calls nobody present before the first class of the day', async () => {
  // At 05:30 no period of the day is over, so there is no missing mark to point at yet; the day
  // must still be listed as incomplete instead of passing for one that was attended.
  school.server.clock.set('2026-10-06T05:30:00+08:00');
  expect((await report('2026-10')).row.incomplete_days).toContain('2026-10-06');
});

it('lets the adviser alone replace the remark by an official reason, and take it back', async () => {
  await mark('2026-10-01', 'absent');
  const body = { section_id, student_id: learner, month: '2026-10' };
  const save = async (who: string, reason_code: string | null, reason_note: string | null = null) =>
    (await school.signIn(who))('PUT', '/tavrel/attendance/sf2/remark', { ...body, reason_code, reason_note });
  // The first request fails on the right to sign and the second on the missing note of reason f,
  // so neither leaves a remark behind.
  expect((await save('teacher', 'b.1')).status).toBe(403);
  expect((await save('adviser', 'f')).status).toBe(422);
  await save('adviser', 'f', 'Regional athletic meet');
  // The attendance remark is still sent beside the official one, so the form can show what would
  // come back if the reason were withdrawn.
  expect((await report('2026-10')).row).toMatchObject({
    remarks: 'f. Regional athletic meet',
    automatic_remarks: 'Absent Oct 1',
    remark_override: { reason_code: 'f', reason_note: 'Regional athletic meet' },
  });
  // A form that was opened before must not replace it unseen.
  const outdated = formerValues({ reason_code: '', reason_note: '' });
  // The former values say that the form was opened when no reason was stored. By now reason f is
  // stored, so the two differ and the save is refused with 409.
  const late = { ...body, reason_code: 'b.1', reason_note: null };
  expect((await asAdviser('PUT', '/tavrel/attendance/sf2/remark', late, outdated)).status).toBe(409);
  await save('adviser', null);
  expect((await report('2026-10')).row).toMatchObject({ remarks: 'Absent Oct 1', remark_override: null });
});

it('tells an adviser which periods are the own ones in a class of somebody else', async () => {
  // In September a term ends and another begins.
  const scope = async (section: number) =>
    (await asAdviser('GET', `/tavrel/attendance/sf2?section_id=${section}&month=2026-09`)).data.sf2_scope;
  // In the advisory class the viewer is recorded as its adviser, not as a subject teacher, so no
  // periods are listed.
  expect(await scope(section_id)).toEqual({ assignments: [] });
  // The report covers two terms and several weeks, so the same weekly period turns up many times
  // in its days. One entry for each weekday shows that the repeats were folded together.
  const taught = await scope(14);
  expect(taught.mode).toBe('subject_teacher');
  expect(
    taught.assignments.map((one: { subject_name: string; day: string }) => [one.subject_name, one.day]),
  ).toEqual(['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'].map((day) => ['English 8', day]));
});

it('limits a report to one term, and says when that part may be printed', async () => {
  const first = await report('2026-09', '&term=1');
  const second = await report('2026-09', '&term=2');
  const days = (found: typeof first) => found.dates.map(({ date }: { date: string }) => date);
  expect(first.term_segment).toMatchObject({ term: 1, start: '2026-09-01', ready_to_print: true });
  // Put one after the other, the two parts must give exactly the dates of the whole month: no day
  // is lost where the terms meet, and none is in both.
  expect([...days(first), ...days(second)]).toEqual(days(await report('2026-09')));
  // This part has no gap to complain of first: it reaches beyond 6 October, and a part may be
  // printed only after its last day has passed.
  expect((await report('2026-10', '&term=2')).term_segment.ready_to_print).toBe(false);
  // A day without marks would be printed as one on which the learner came.
  school.server.db.run("DELETE FROM attendance_marks WHERE learner_id = ? AND date = '2026-09-02'", [
    learner,
  ]);
  expect((await report('2026-09', '&term=1')).term_segment.ready_to_print).toBe(false);
});

it('keeps the absences of another term out of the remarks, and all of them in the row of School Form 4', async () => {
  await mark('2026-09-09', 'morning');
  await mark('2026-09-10', 'absent');
  await mark('2026-09-17', 'absent');
  await mark('2026-09-18', 'afternoon');
  // The second term starts after 10 September, so the full absence on that day drops out. The
  // half-day of the 9th stays, because it is paired with that of the 18th, and a pair is named
  // when either of its days lies in the part.
  const second = await report('2026-09', '&term=2&cumulative=1');
  expect(second.row.remarks).toBe('Absent Sep 17; Half-day absent Sep 9 PM and Sep 18 AM');
  // School Form 4 works with whole months, so a report on one term must hand over the same figures
  // as the report on all of September.
  expect(second.sf4_contribution).toMatchObject((await report('2026-09')).sf4_contribution);
});

// Each case lists the days marked absent and the month that should count them. Over All Souls' Day
// the fifth absence is 4 November, so November counts, and the sixth on the 5th adds no other
// month. In the third case the fifth is 29 October; the run goes on into November, which must not
// count it again. In the last one the unmarked weeks between 30 October and 15 December break the
// run, so no month counts.
it.each([
  [
    'All Souls’ Day',
    ['2026-10-28', '2026-10-29', '2026-10-30', '2026-11-03', '2026-11-04', '2026-11-05'],
    '2026-11',
  ],
  [
    'the Christmas vacation',
    ['2026-12-16', '2026-12-17', '2026-12-18', '2027-01-04', '2027-01-05'],
    '2027-01',
  ],
  [
    'no month’s end',
    ['2026-10-23', '2026-10-26', '2026-10-27', '2026-10-28', '2026-10-29', '2026-10-30', '2026-11-03'],
    '2026-10',
  ],
  [
    'six weeks without any marks',
    ['2026-10-28', '2026-10-29', '2026-10-30', '2026-12-15', '2026-12-16'],
    undefined,
  ],
])('counts five absences in a row over %s once, in the month of the fifth', async (_what, dates, month) => {
  // The clock goes past the last date of the table, so that none of the marked days lies in the
  // future.
  school.server.clock.set('2027-01-08T17:00:00+08:00');
  school.server.db.run(
    `INSERT INTO calendar_events (school_id, school_year_id, event_date, end_date, title, event_type, class_session)
     VALUES (1, 2, '2026-12-19', '2027-01-03', 'Christmas vacation', 'no_class', 'none')`,
  );
  asAdviser = await school.signIn('adviser');
  // Each mark has to be accepted, or a refused one would shorten the run and the case would test
  // something else.
  for (const date of dates) expect((await mark(date, 'absent')).status).toBe(200);
  const months = ['2026-10', '2026-11', '2026-12', '2027-01'];
  const reports = await Promise.all(months.map((one) => report(one)));
  // The reports come back in the order of the months, so the same index fits both lists.
  expect(months.filter((_, at) => reports[at].summary.five_day_absences > 0)).toEqual(month ? [month] : []);
});

it('counts a day of classes in the morning only among five absences in a row, and as half a day in the sums', async () => {
  school.server.db.run(
    `INSERT INTO calendar_events (school_id, school_year_id, event_date, title, event_type, class_session)
     VALUES (1, 2, '2026-09-24', 'Learning Action Cell', 'activity', 'morning')`,
  );
  // Read after the event is added and before the marks, so that the difference below comes from
  // the five absences alone.
  const before = (await report('2026-09')).row.absent;
  for (const day of ['21', '22', '23', '24', '25']) await mark(`2026-09-${day}`, 'absent');
  const { summary, row } = await report('2026-09');
  expect(summary.five_day_absences).toBe(1);
  // Four whole days and the morning of the 24th make 4 + 0.5 = 4.5 days, though the run still
  // counts as five days.
  expect(row.absent - before).toBe(4.5);
});

it('counts a day in the average once half of the class has a mark', async () => {
  const { students } = await report('2026-09');
  // Leaves the marks of the first learners in place and deletes those of the others on 22
  // September. Nothing is put back, so the calls have to go from more marked learners to fewer.
  const averageWith = async (marked: number) => {
    const others = students.slice(marked).map(({ id }: { id: number }) => id);
    school.server.db.run(
      "DELETE FROM attendance_marks WHERE date = '2026-09-22' AND learner_id IN (SELECT value FROM json_each(?))",
      [JSON.stringify(others)],
    );
    return (await report('2026-09')).summary.average_daily_attendance;
  };
  const half = Math.ceil(students.length / 2);
  const [ofHalf, ofFewer, ofNobody] = [
    await averageWith(half),
    await averageWith(half - 1),
    await averageWith(0),
  ];
  // Just below half, the day is left out of the average as if nobody had been marked. At half it
  // counts, and the learners without a mark pull the average down.
  expect(ofFewer).toBe(ofNobody);
  expect(ofHalf).toBeLessThan(ofNobody);
});

it('takes a learner who transferred out off the register, and names the move', async () => {
  const asPrincipal = await school.signIn('principal');
  const { sections } = (await asPrincipal('GET', '/tavrel/attendance/options')).data;
  const { id } = sections.find(({ name }: { name: string }) => name === 'Molave');
  const { data } = await asPrincipal('GET', `/tavrel/attendance/sf2?section_id=${id}&month=2026-06`);
  const leaver = data.students.find(({ lastname }: { lastname: string }) => lastname === 'Zamora');
  expect(leaver.remarks).toContain('Transferred out Jun 19');
  expect(data.sf4_contribution.transferred_out.month).toEqual({ male: 1, female: 0, total: 1 });
  // The leaver still has a row in June, the month of the move, but is no longer among the learners
  // counted at its end; in July the row is gone too.
  expect(data.summary.learners).toBe(data.students.length - 1);
  const later = await asPrincipal('GET', `/tavrel/attendance/sf2?section_id=${id}&month=2026-07`);
  expect(later.data.students).toHaveLength(data.students.length - 1);
});

it('names the reason of a dropout to those who sign the form', async () => {
  const dropped = (reason: string, note: string | null = null) =>
    dataOf(
      asAdviser('PUT', `/tavrel/sections/${section_id}/learners/${learner}/attendance-scope`, {
        attendance_start_date: '2026-06-01',
        entry_type: 'regular',
        attendance_end_date: '2026-09-30',
        exit_type: 'dropped_out',
        exit_reason_code: reason,
        exit_reason_note: note,
      }),
    );
  // Reason b.6 is shown by its code, while for reason f the note is printed after the letter.
  await dropped('b.6');
  expect((await report('2026-09')).row.remarks).toBe('Dropped out Sep 30 (b.6)');
  await dropped('f', 'Works at sea');
  expect((await report('2026-09')).row.remarks).toBe('Dropped out Sep 30 (f. Works at sea)');
  // A subject teacher sees that the learner dropped out and when, but not why.
  asAdviser = await school.signIn('teacher');
  expect((await report('2026-09')).row.remarks).toBe('Dropped out Sep 30');
});

it('tells in a month nothing of who came back after it', async () => {
  // Read before the changes, because the saved scope has to repeat the learner's present enrolment
  // date.
  const { row } = await report('2026-07');
  const asRegistrar = await school.signIn('registrar');
  await dataOf(
    asRegistrar('PUT', `/tavrel/sections/${section_id}/learners/${learner}/attendance-scope`, {
      attendance_start_date: row.enrollment_date,
      entry_type: 'regular',
      attendance_end_date: '2026-08-05',
      exit_type: 'transferred_out',
    }),
  );
  await dataOf(
    asRegistrar('PUT', `/tavrel/students/${learner}`, {
      section_id,
      grade_level: null,
      enrollment_status: 'transferred_in',
      enrollment_date: '2026-10-06',
    }),
  );
  // The learner leaves in August and returns on 6 October. July lies before both, so its row must
  // not mention the return, which October names.
  const classified = async (month: string) => (await report(month)).row.late_enrollment_remark;
  expect([await classified('2026-07'), await classified('2026-10')]).toEqual([null, 'Transferred in Oct 6']);
});
