import type { DecisionForm } from './api';
import type { SourceScheduleRecord } from './records';

export function sourceRecordLabel(record?: SourceScheduleRecord): string {
  if (!record) return 'Source record';
  return `${record.subject_name || 'Unidentified subject'} · ${record.teacher_name || 'No teacher'}`;
}

/** What is right can't be the record to reject as well: then that has to be chosen anew. */
export const withAuthoritative = (
  authoritative_record_id: string,
  { secondary_record_id }: Pick<DecisionForm, 'secondary_record_id'>,
) => ({
  authoritative_record_id,
  secondary_record_id: secondary_record_id === authoritative_record_id ? '' : secondary_record_id,
});
