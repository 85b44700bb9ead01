import { momentText } from '@/app/dates/clock';
import { mayPass } from '@/app/http/retryable';
import { readSnapshot } from '@/app/offline/snapshots';
import { type AttendanceOptions, getSharedAttendanceOptions } from '../api';

/** The sections and terms of the user; without connection, those of the last daily download. */
export async function readOptions(
  actorId: number,
  identity: string,
  say: (message: string) => void,
): Promise<AttendanceOptions> {
  try {
    return await getSharedAttendanceOptions();
  } catch (failure) {
    const kept = mayPass(failure)
      ? await readSnapshot<{ attendance_options?: AttendanceOptions }>('bootstrap', actorId, identity)
      : null;
    if (!kept?.data.attendance_options) throw failure;
    say(`Offline attendance workspace · secured ${momentText(kept.cached_at)}`);
    return kept.data.attendance_options;
  }
}
