import type { SchoolContext } from '@/app/access/types';
import { mayPass } from '@/app/http/retryable';
import { loadOrCopy } from '@/app/offline/loadOrCopy';
import { copyIdentity, sf2Identity } from '@/app/offline/snapshotIdentity';
import { readSnapshot } from '@/app/offline/snapshots';
import { type AttendanceOptions, getSharedAttendanceOptions } from '@/attendance/api';
import { getSf2Report } from '../api';
import { type ReportChoice, termsInMonth } from './reportChoice';

/** Who reads, in which school and year. */
type Reader = { actorId: number; context: SchoolContext };

/** What the user may choose from; without connection, as it was kept last. */
export async function readOptions({ actorId, context }: Reader): Promise<AttendanceOptions> {
  const identity = copyIdentity(context);
  try {
    return (await loadOrCopy('sf2-options', actorId, identity, getSharedAttendanceOptions)).data;
  } catch (failure) {
    // Who has never opened the report on this device has the options of the daily download.
    type Download = { attendance_options?: AttendanceOptions };
    const kept = mayPass(failure) ? await readSnapshot<Download>('bootstrap', actorId, identity) : null;
    if (!kept?.data.attendance_options) throw failure;
    return kept.data.attendance_options;
  }
}

/** The server's report, or the copy of the same report that the device has kept. */
export function readReport(
  { actorId, context }: Reader,
  { section, month, term, cumulative }: ReportChoice,
  terms: AttendanceOptions['terms'],
  signal: AbortSignal,
) {
  const isPart = Number(term) > 0 && termsInMonth(terms, month).length > 1;
  const identity = sf2Identity(context, {
    sectionId: section,
    month,
    // The daily download keeps whole months.
    term: isPart ? term : undefined,
    cumulative,
  });
  const query = {
    section_id: section,
    month,
    cumulative: cumulative ? 1 : 0,
    ...(Number(term) > 0 && { term: Number(term) }),
  } as const;
  return loadOrCopy('sf2', actorId, identity, () => getSf2Report(query, { signal }));
}
