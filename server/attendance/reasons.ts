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

/** A teacher or beadle is shown what they wrote themselves, also where other reasons stay hidden. */
export const wroteReason = ({ account }: Viewer, mark: Reason): boolean => mark.remarks_by === account.id;

/**
 * The reason that stands with a mark from now on. Whoever is shown the former one takes it away by giving none. For others
 * it stays, whatever they mark. Where nobody was asked for one (`given` is missing), it goes with the former mark.
 */
export function reasonAfter(
  viewer: Viewer,
  isShown: boolean,
  former: (Reason & { status: MarkStatus | null }) | undefined,
  { status, remarks: given }: { status: MarkStatus | null; remarks?: string | null },
): Reason {
  const knows = !former || isShown || wroteReason(viewer, former);
  const stored = { remarks: former?.remarks ?? null, remarks_by: former?.remarks_by ?? null };
  if (given && status && status !== 'present') {
    return knows && given === stored.remarks ? stored : { remarks: given, remarks_by: viewer.account.id };
  }
  const stays = !knows || (given === undefined && status === former?.status);
  return stays ? stored : { remarks: null, remarks_by: null };
}
