import type { Call, Viewer } from '../core/request.ts';
import { learnerIdsOfFamily, officeAnswersFor, type SectionRow } from '../directory/reach.ts';
import type { Mark, MarkStatus } from './sectionAttendance.ts';

/** The learners whose reasons someone may read, whoever wrote them. */
export type ReasonsShown = (learnerId: number) => boolean;

/**
 * Whose reasons of absence the viewer may read. They tell of illness, marriage or drugs, so they are for the class
 * adviser, the guidance office, those who answer for School Form 2, and the learner's own family.
 */
export function reasonsFor({ db, viewer }: Pick<Call, 'db' | 'viewer'>, section: SectionRow): ReasonsShown {
  const { account, capabilities, flags, reach } = viewer;
  const advises = reach.has('advisory') && section.adviser_id === account.teacher_id;
  const isOffice = flags.has('view_sf2') || capabilities.has('anecdotal.dashboard.guidance');
  if (account.teacher_id && advises) return () => true;
  if (isOffice && officeAnswersFor(db, viewer, section.id)) return () => true;
  const family = learnerIdsOfFamily(db, viewer);
  return (learnerId) => family.includes(learnerId);
}

type Reason = Pick<Mark, 'remarks' | 'remarks_by'>;

/** The reason of a mark and, beneath it, one that its writer isn't shown. */
export type KeptReason = Reason & { covered_remarks: string | null; covered_remarks_by: number | null };

const none: KeptReason = {
  remarks: null,
  remarks_by: null,
  covered_remarks: null,
  covered_remarks_by: null,
};

/** A teacher or beadle is shown what they wrote themselves, also where other reasons stay hidden. */
export const wroteReason = ({ account }: Viewer, mark: Reason): boolean => mark.remarks_by === account.id;

/**
 * The reason that stands with a mark from now on. Whoever is shown the former one takes it away by giving none. For others
 * it stays, whatever they mark, and comes back when they take away what they wrote over it. Where nobody was asked for one
 * (`given` is missing), it goes with the former mark.
 */
export function reasonAfter(
  viewer: Viewer,
  isShown: boolean,
  former: KeptReason & { status: MarkStatus | null } = { status: null, ...none },
  { status, remarks: given }: { status: MarkStatus | null; remarks?: string | null },
): KeptReason {
  const { remarks, remarks_by, covered_remarks, covered_remarks_by } = former;
  const stored = { remarks, remarks_by, covered_remarks, covered_remarks_by };
  const isOwn = wroteReason(viewer, stored);
  if (given && status && status !== 'present') {
    if ((isShown || isOwn) && given === remarks) return stored;
    const written = { remarks: given, remarks_by: viewer.account.id };
    if (isShown) return { ...none, ...written };
    return isOwn || covered_remarks !== null
      ? { ...stored, ...written }
      : { ...written, covered_remarks: remarks, covered_remarks_by: remarks_by };
  }
  if (!(isShown || isOwn) || (given === undefined && status === former.status)) return stored;
  return isShown ? none : { ...none, remarks: covered_remarks, remarks_by: covered_remarks_by };
}
