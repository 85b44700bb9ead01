/*
 * Shows whom an attendance alert concerns and what it says, and adds a warning when the alert is
 * no longer active.
 */
import { Notice } from '@/app/ui/Notice';
import type { AttendanceAlert } from './records';

export function AttendanceFollowUp({ alert }: { alert: AttendanceAlert }) {
  return (
    <Notice title={`Attendance follow-up · ${alert.student_name}`}>
      {alert.description}
      {!alert.active &&
        ' This attendance threshold no longer applies after a correction. Review the current SF2 record.'}
    </Notice>
  );
}
