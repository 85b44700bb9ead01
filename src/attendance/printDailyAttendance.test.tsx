/*
 * Prints the daily sheet into a test frame and reads back the texts of its cells, once with a
 * scheduled period and once without, so that header, learner rows and signatures are checked as
 * the page holds them.
 */
import { expect, test } from 'vitest';
import { printIntoFrame } from '@/papers/testPrintWindow';
import type { DailyRoster } from './dailyRoster';
import { printDailyAttendance } from './printDailyAttendance';

const frame = printIntoFrame();

const texts = (scope: ParentNode, selector: string) =>
  [...scope.querySelectorAll(selector)].map((element) => element.textContent);

test.each<[string, DailyRoster['selected_schedule'], string[], string[]]>([
  [
    'a period',
    { subject_name: 'Math & Art', teacher: 'Ana L. Reyes', time_start: '07:30', time_end: '08:30' },
    ['Math & Art', 'Ana L. Reyes', '07:30-08:30 · —'],
    ['ANA L. REYES', 'CLASS ADVISER'],
  ],
  ['no period', null, ['Unscheduled attendance', '', '—'], ['SUBJECT TEACHER', 'CLASS ADVISER']],
])('the daily sheet of %s', async (_what, selected_schedule, period, signatures) => {
  await printDailyAttendance(
    {
      section: { grade_name: 'Grade 7', section_name: 'Narra' },
      term: 2,
      selected_schedule,
      students: [
        { id: 1, name: 'Cruz <Ana>', sex: 'Female', lrn: '12', status: 'cutting_class', time_in: '07:40' },
        { id: 2, name: 'Diaz, Eva', sex: 'Female', status: null, remarks: 'Ill' },
        { id: 3, name: 'Gone, Mia', sex: 'Female', status: null, in_attendance_scope: false },
      ],
    },
    '2026-10-06',
  );
  const page = frame().contentDocument as Document;
  // The schedule names no room, so a dash follows the times.
  expect(texts(page, '.meta td')).toEqual(['2026-10-06', 'Grade 7 - Narra', '2', ...period]);
  // Mia is outside the attendance scope and gets no row. The name with angle brackets reads back
  // whole, which shows that it was escaped and not parsed as a tag. The MALE heading stays without
  // learners.
  expect([...page.querySelectorAll('.records tbody tr')].map((row) => texts(row, 'td'))).toEqual([
    ['MALE'],
    ['FEMALE'],
    ['1', 'Cruz <Ana>', '12', 'Female', 'C', '07:40', '—', ''],
    ['2', 'Diaz, Eva', '', 'Female', '', '—', 'Ill', ''],
  ]);
  // Where no name is known, the line shows the position in capitals.
  expect(texts(page, '.signature .line')).toEqual(signatures);
});
