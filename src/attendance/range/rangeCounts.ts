import type { AttendanceRange, RangeRecord } from '../api';
import { marksOf } from '../marks';

/** How many periods of these days have no mark: as the server says, else those that are listed without one. */
export const unmarkedIn = (records: readonly RangeRecord[]): number =>
  records.reduce(
    (sum, { unmarked, periods = [] }) => sum + (unmarked ?? periods.filter(({ status }) => !status).length),
    0,
  );

const isAway = (record: RangeRecord) =>
  marksOf(record).some(({ status }) => status === 'absent' || status === 'cutting_class');

/** Whom a section has to look after on a date: learners who missed a period, and periods without a mark. */
export function concernsOn(
  { students, date_scope }: Pick<AttendanceRange, 'students' | 'date_scope'>,
  date: string,
) {
  const records = students.flatMap((learner) => learner.records.filter((record) => record.date === date));
  return {
    away: records.filter(isAway).length,
    unmarked: date_scope?.[date]?.marks?.unmarked ?? unmarkedIn(records),
  };
}
