import type { HistoryRecord } from '../api';
import { dateRangeOf } from '../dateRanges';
import type { AttendanceMark } from '../marks';
import { defaultTimeIn, periodTimeWindows } from '../timeWindows';
import type { FormerMarks } from './formerMarks';
import type { AttendanceView } from './selection';

/** The records that a view of the history shows around a date. */
export function recordsInView(
  records: readonly HistoryRecord[],
  view: AttendanceView,
  date: string,
): HistoryRecord[] {
  if (view === 'month') return [...records];
  const { start, end } = view === 'day' ? { start: date, end: date } : dateRangeOf(date, 'week');
  return records.filter((record) => record.date >= start && record.date <= end);
}

/** What a press on a mark makes of a record: remarks stay with the mark that they were written for. */
export function remarked(record: HistoryRecord, mark: AttendanceMark, former: FormerMarks): HistoryRecord {
  return {
    ...record,
    status: mark,
    time_in: former.times[mark] || defaultTimeIn(record, mark, periodTimeWindows(record.time_start)),
    ...(record.remarks !== undefined && { remarks: (mark !== 'present' && former.reasons[mark]) || '' }),
  };
}

/** Tells the records of a history apart. */
export const recordKey = (record: Pick<HistoryRecord, 'date' | 'id' | 'schedule_id'>) =>
  `${record.date}:${record.id ?? ''}:${record.schedule_id ?? ''}`;
