import type { SchoolContext } from '@/app/access/types';
import { loadOrCopy } from '@/app/offline/loadOrCopy';
import { copyIdentity, sf2Identity } from '@/app/offline/snapshotIdentity';
import type { AttendanceOptions } from '@/attendance/api';
import { readAttendanceOptions } from '@/attendance/keptOptions';
import { getSf2Report } from '../api';
import { type ReportChoice, termsInMonth } from './reportChoice';

/** Who reads, in which school and year. */
type Reader = { actorId: number; context: SchoolContext };

/** What the user may choose from; without connection, as it was kept last. */
export async function readOptions({ actorId, context }: Reader): Promise<AttendanceOptions> {
  return (await readAttendanceOptions(actorId, copyIdentity(context))).data;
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
