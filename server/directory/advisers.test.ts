/*
 * Checks whom the papers of a month, day or term name as adviser after one was replaced or has
 * left. Before each test a school is opened, the superadmin signs in and the id of one section is
 * looked up; `school`, `asOffice` and `section` carry that state. The tests change the adviser or
 * the teacher by request, then read the name back from SF2, SF4, daily attendance, the
 * organization chart or the class program. Those that set the clock sign in again before they go
 * on.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

/** The papers of past months name who was adviser then. It is 6 October; the year began in June. */
let school: ReturnType<typeof openTestSchool>;
let asOffice: Send;
let section: number;

beforeEach(async () => {
  school = openTestSchool();
  asOffice = await school.signIn('superadmin');
  const sections = "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2";
  // Without such a section this is 0, and the requests would then ask for section 0 instead of
  // failing here.
  section = school.server.db.get<{ id: number }>(sections)?.id ?? 0;
});
afterEach(() => school.server.close());

const teacher = (lastname: string) =>
  school.server.db.get<{ id: number }>('SELECT id FROM teachers WHERE lastname = ?', [lastname])?.id ?? 0;
/**
 * A day without `adviser_id` keeps the present adviser and moves only their first day, as
 * `adviserChanged` takes an undefined id for no change of person.
 */
const advise = (change: { adviser_id?: number | null; adviser_since?: string }) =>
  asOffice('PUT', `/tavrel/sections/${section}`, change);

/**
 * June opens the year and October is the present month, so a handover dated today shows in the
 * last entry alone.
 */
const months = ['2026-06', '2026-08', '2026-09', '2026-10'];
const advisers = (of = months) =>
  Promise.all(
    of.map(async (month) => {
      const sf2 = await asOffice('GET', `/tavrel/attendance/sf2?section_id=${section}&month=${month}`);
      const sf4 = await asOffice('GET', `/tavrel/reports/sf4?month=${month}`);
      const row = sf4.data.rows.find(({ section: name }: { section: string }) => name === 'Sampaguita');
      // SF2 and SF4 must agree for the month, also when both name nobody, before the last name is
      // returned.
      expect(row.adviser).toBe(sf2.data.section.adviser_name);
      return sf2.data.section.adviser_lastname;
    }),
  );

it('a new adviser signs from the present month on, unless an earlier day is given', async () => {
  expect(await advisers()).toEqual(['Reyes', 'Reyes', 'Reyes', 'Reyes']);
  await advise({ adviser_id: teacher('Santiago') });
  // A handover on 6 October keeps the former adviser until 5 October, which covers the end of
  // September but not that of October.
  expect(await advisers()).toEqual(['Reyes', 'Reyes', 'Reyes', 'Santiago']);
  // It was September already.
  await advise({ adviser_since: '2026-09-14' });
  // Now the former one is kept until 13 September: the end of August is covered, that of September
  // is not.
  expect(await advisers()).toEqual(['Reyes', 'Reyes', 'Santiago', 'Santiago']);
  await advise({ adviser_since: '2026-10-01' });
  expect(await advisers()).toEqual(['Reyes', 'Reyes', 'Reyes', 'Santiago']);
  // The first one was entered by mistake.
  await advise({ adviser_id: teacher('Magbanua'), adviser_since: '2026-06-08' });
  expect(await advisers()).toEqual(['Magbanua', 'Magbanua', 'Magbanua', 'Magbanua']);
  expect(await advise({ adviser_since: '2026-10-07' })).toMatchObject({
    status: 422,
    errors: { adviser_since: ['Choose today or an earlier day.'] },
  });
});

// Each row holds the last day of service and who signs September, October and November. For a
// month that ends on 31 October, `lastClassDays` asks for service until the 24th, so leaving on
// the 20th is too early and the 30th is enough.
it.each([
  ['2026-10-07', ['Reyes', null, null]],
  // Nine class days were still to come.
  ['2026-10-20', ['Reyes', null, null]],
  // The last class day of October is a Friday.
  ['2026-10-30', ['Reyes', 'Reyes', null]],
  // It is November: who leaves later still signs.
  ['2026-12-01', ['Reyes', 'Reyes', 'Reyes']],
])('an adviser without a successor, who leaves on %s, signs until then', async (day, expected) => {
  const leaving = { employment_status: 'resigned', employment_status_date: day };
  await asOffice('PUT', `/tavrel/teachers/${teacher('Reyes')}`, leaving);
  school.server.clock.set('2026-11-10T09:05:00+08:00');
  asOffice = await school.signIn('superadmin');
  expect(await advisers(['2026-09', '2026-10', '2026-11'])).toEqual(expected);
  const chart = await asOffice('GET', `/tavrel/sections/${section}/organization-chart`);
  // The chart tells of the present day, 10 November, and so has to agree with the last month of
  // the row.
  expect(chart.data.section.adviser?.name.split(' ').at(-1) ?? null).toBe(expected[2]);
  const signedOn = async (date: string) => {
    const { data } = await asOffice('GET', `/tavrel/attendance/daily?section_id=${section}&date=${date}`);
    return data.section.adviser_name?.lastname ?? null;
  };
  expect(await signedOn('2026-10-07')).toBe('Reyes');
  // The day of leaving still counts as served. ISO dates compare as text in the order of the
  // calendar.
  expect(await signedOn('2026-10-08')).toBe(day > '2026-10-08' ? 'Reyes' : null);
});

it('the attendance of a day names no subject teacher who had left by then', async () => {
  const signersOn = async (date: string) => {
    const daily = `/tavrel/attendance/daily?section_id=${section}&date=${date}`;
    const { schedules } = (await asOffice('GET', daily)).data;
    // The period is still found by its teacher after they left, since the schedule keeps the id;
    // what changes is whom the selected period names.
    const { class_schedule_id: id } = schedules.find(
      (period: { teacher_id: number }) => period.teacher_id === teacher('Reyes'),
    );
    const { selected_schedule } = (await asOffice('GET', `${daily}&class_schedule_id=${id}`)).data;
    return [selected_schedule.teacher, selected_schedule.signatory?.lastname];
  };
  const leaving = { employment_status: 'resigned', employment_status_date: '2026-09-30' };
  await asOffice('PUT', `/tavrel/teachers/${teacher('Reyes')}`, leaving);
  expect(await signersOn('2026-09-30')).toEqual(['Maria Lourdes S. Reyes', 'Reyes']);
  expect(await signersOn('2026-10-01')).toEqual([null, undefined]);
});

it('who left after the last class day has signed for it; who is chosen after the year takes no paper from those before', async () => {
  const leave = (day: string) =>
    asOffice('PUT', `/tavrel/teachers/${teacher('Reyes')}`, {
      employment_status: 'resigned',
      employment_status_date: day,
    });
  school.server.clock.set('2027-05-10T09:05:00+08:00');
  asOffice = await school.signIn('superadmin');
  const lastMonths = ['2027-02', '2027-03', '2027-04'];
  await leave('2027-04-05');
  expect(await advisers(lastMonths)).toEqual(['Reyes', 'Reyes', 'Reyes']);
  await leave('2027-03-10');
  // Leaving on 10 March covers February, which asks for service until the 21st, but not March,
  // which asks until the 24th.
  expect(await advisers(lastMonths)).toEqual(['Reyes', null, null]);
  // The first one was entered by mistake.
  for (const next of ['Magbanua', 'Santiago']) {
    await advise({ adviser_id: teacher(next) });
    // Both successors start on 10 March, the day the post fell vacant, because `vacantSince` finds
    // it through the former adviser's row that ends on the 9th.
    expect(await advisers(lastMonths)).toEqual(['Reyes', next, next]);
  }
});

it('who is chosen in the holidays, before the next year is open, takes no paper from the adviser of the year', async () => {
  school.server.clock.set('2027-05-10T09:05:00+08:00');
  asOffice = await school.signIn('superadmin');
  await advise({ adviser_id: teacher('Magbanua') });
  // Nobody has left, so the change counts from today, 10 May, and the former adviser is kept until
  // the 9th, beyond the end of the year.
  expect(await advisers(['2026-09', '2027-03', '2027-04'])).toEqual(['Reyes', 'Reyes', 'Reyes']);
});

it('a change in a year that is over is a correction of all its forms', async () => {
  const former = school.server.db.get<{ id: number }>('SELECT id FROM sections WHERE school_year_id = 1')?.id;
  const inYear = 'school_year_id=1';
  const adviser = async () => {
    const path = `/tavrel/attendance/sf2?section_id=${former}&month=2025-09&${inYear}`;
    return (await asOffice('GET', path)).data.section.adviser_lastname;
  };
  expect(await adviser()).not.toBe('Magbanua');
  await asOffice('PUT', `/tavrel/sections/${former}?${inYear}`, { adviser_id: teacher('Magbanua') });
  // With no handover or departure on record, `lastHandover` gives the first day of the year. The
  // eve of it lies before the year, so no former adviser is kept.
  expect(await adviser()).toBe('Magbanua');
});

it('has the class program of a finished term signed by the adviser of its last day', async () => {
  await advise({ adviser_id: teacher('Santiago') });
  const signed = [1, 2, 3].map(async (term) => {
    const program = `/tavrel/class-program/sections/${section}?period=${term}`;
    return (await asOffice('GET', program)).data.section.adviser.name.split(' ').at(-1);
  });
  // The former adviser is kept until 5 October, so the first term, which was over by then, stays
  // with them.
  expect(await Promise.all(signed)).toEqual(['Reyes', 'Santiago', 'Santiago']);
});
