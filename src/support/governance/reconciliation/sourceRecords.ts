import type { DecisionForm } from './api';
import type { SourceScheduleRecord } from './records';

export function sourceRecordLabel(record?: SourceScheduleRecord): string {
  if (!record) return 'Source record';
  return `${record.subject_name || 'Unidentified subject'} · ${record.teacher_name || 'No teacher'}`;
}

/** When and where it meets, which tells two schedules of one subject apart. */
export const meetingText = ({
  section_name,
  day_of_week,
  time_start,
  time_end,
  room,
}: SourceScheduleRecord) =>
  [section_name, `${day_of_week} ${time_start.slice(0, 5)}–${time_end.slice(0, 5)}`, room || 'No room']
    .filter(Boolean)
    .join(' · ');

/** What is right can't be the record to reject as well: then that has to be chosen anew. */
export const withAuthoritative = (
  authoritative_record_id: string,
  { secondary_record_id }: Pick<DecisionForm, 'secondary_record_id'>,
) => ({
  authoritative_record_id,
  secondary_record_id: secondary_record_id === authoritative_record_id ? '' : secondary_record_id,
});
