import type { AccessFlags } from '@/app/access/types';

/** Offers learners to check in, and staff to confirm them. Shows nothing until attendance is taken here. */
export function SelfAttendancePrompt(_props: { access: AccessFlags }) {
  return null;
}
