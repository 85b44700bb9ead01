import { mayPass } from '@/app/http/retryable';
import { readSnapshot, saveSnapshot } from '@/app/offline/snapshots';
import { type AttendanceOptions, getSharedAttendanceOptions } from './api';

/** All pages of attendance share the copy, which the report was the first to keep. */
const namespace = 'sf2-options';

type Kept = { data: AttendanceOptions; cachedAt?: string };

/** The classes and terms of the user; without connection, as a visit or the daily download has kept them last. */
export async function readAttendanceOptions(actorId: number, identity: string): Promise<Kept> {
  try {
    const data = await getSharedAttendanceOptions();
    void saveSnapshot(namespace, actorId, identity, data);
    return { data };
  } catch (failure) {
    if (!mayPass(failure)) throw failure;
    const visit = await readSnapshot<AttendanceOptions>(namespace, actorId, identity);
    type Download = { attendance_options?: AttendanceOptions };
    const download = await readSnapshot<Download>('bootstrap', actorId, identity);
    const downloaded = download?.data.attendance_options;
    if (downloaded && !(visit && visit.cached_at > download.cached_at)) {
      return { data: downloaded, cachedAt: download.cached_at };
    }
    if (!visit) throw failure;
    return { data: visit.data, cachedAt: visit.cached_at };
  }
}
