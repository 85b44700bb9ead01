import type { AttendanceRange, RangeRecord } from './api';

/** The mark of one learner for one scheduled period on one date. */
export type AttendanceMark = 'present' | 'absent' | 'late' | 'cutting_class';

/** Of the remark beside a mark, in characters. */
export const longestRemark = 500;

export type DayPattern = 'morning' | 'afternoon' | 'day' | 'absent';

/** [code, letter, label]; everything built from marks follows this order. */
export const palcMarks = [
  ['present', 'P', 'Present'],
  ['absent', 'A', 'Absent'],
  ['late', 'L', 'Late'],
  ['cutting_class', 'C', 'Cutting class'],
] as const satisfies readonly (readonly [AttendanceMark, string, string])[];

type MarkTexts = Readonly<Record<AttendanceMark, string>>;

export const palcLetters = Object.fromEntries(palcMarks.map(([code, letter]) => [code, letter])) as MarkTexts;
export const palcLabels = Object.fromEntries(palcMarks.map(([code, , label]) => [code, label])) as MarkTexts;

/** What can be set at once for every scheduled period of a day; the server knows which period is of which half. */
export const dayPatterns: readonly { key: DayPattern; label: string; description: string }[] = [
  { key: 'morning', label: 'Morning', description: 'present in the morning and absent in the afternoon' },
  { key: 'afternoon', label: 'Afternoon', description: 'absent in the morning and present in the afternoon' },
  { key: 'day', label: 'Whole day', description: 'present for the whole day' },
  { key: 'absent', label: 'Absent', description: 'absent for the whole day' },
];

export type MarkCounts = Record<AttendanceMark, number>;

export function countMarks(records: Iterable<{ status: AttendanceMark | null } | undefined>): MarkCounts {
  const counts: MarkCounts = { present: 0, absent: 0, late: 0, cutting_class: 0 };
  for (const record of records) if (record?.status && record.status in counts) counts[record.status] += 1;
  return counts;
}

/** What a record of a day says: the mark of each period, or that of the whole day. */
export const marksOf = ({ periods, status }: RangeRecord): { status: AttendanceMark | null }[] =>
  periods?.length ? periods : [{ status }];

/** How many marks of each kind a section has on a date. One period doesn't speak for the rest of the day. */
export function palcCountsOn({ students }: Pick<AttendanceRange, 'students'>, date: string): MarkCounts {
  // A class may have marked somebody who had left it by then.
  const inClass = students.filter(({ excluded_dates }) => !excluded_dates?.includes(date));
  const records = inClass.flatMap((learner) => learner.records.filter((record) => record.date === date));
  return countMarks(records.flatMap(marksOf));
}
