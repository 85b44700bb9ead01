import { ShownError, unwrapResponseData } from '@/app/http/reply';
import type { Reply } from '@/app/http/send';
import type { DailyAttendanceReply } from './api';

/** Another mark stands, made by a colleague or on another device, and what was sent was not taken. */
export class MarkedElsewhere extends ShownError {
  constructor() {
    super('Marked elsewhere meanwhile: that mark stays.');
  }
}

/** For whoever sends a single mark, or the reason of one. */
export function requireTaken(reply: Reply | undefined): void {
  const { kept = [] } = unwrapResponseData<Partial<DailyAttendanceReply>>(reply);
  if (kept.length > 0) throw new MarkedElsewhere();
}
