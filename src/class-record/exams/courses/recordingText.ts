import type { ExamTaker } from '../records';

/** Where the result of a learner is on record. */
export function recordingText({ recording_status, receipt_id }: ExamTaker): string {
  if (recording_status === 'verified') return `Verified #${receipt_id}`;
  return recording_status === 'quillet_only' ? 'Quillet result · legacy/no Tavrel receipt' : '—';
}
