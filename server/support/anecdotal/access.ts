import type { AnecdotalPermissions } from '../../../src/support/anecdotal/records.ts';
import { schoolsInReach } from '../../app/viewer.ts';
import { holders } from '../../core/callers.ts';
import type { Database, SqlValue } from '../../core/database.ts';
import type { Call } from '../../core/request.ts';
import type { Standing } from '../../core/viewer.ts';
import { classesWithinScope, idList, isWithinScope, learnerIdsOfFamily } from '../../directory/reach.ts';
import type { StoredRecord } from './storedRecords.ts';

/** Who opens the register at all. A record of theirs may also come from those who don't, such as the librarian. */
export const readers = holders('anecdotal.create', 'anecdotal.manage', 'anecdotal.dashboard.family');

type Reader = Pick<Call, 'db' | 'viewer'>;

/** In SQL, of a record `r` of the year `y`: whether the viewer advises one of its learners now, in whatever class. */
export const isAdvised = `(y.is_current AND EXISTS (SELECT 1 FROM anecdotal_learners mine WHERE mine.record_id = r.id
  AND mine.learner_id IN (SELECT value FROM json_each(:advised))))`;

/**
 * In SQL, of such a record: whether the viewer may know of it. Those are the learners and their families, who reported
 * it or took a step with it, the learners' present advisers, whom it was endorsed to, and the school's heads.
 */
export const isKnown = `r.archived_at IS NULL AND (
  EXISTS (SELECT 1 FROM anecdotal_learners own WHERE own.record_id = r.id
    AND own.learner_id IN (SELECT value FROM json_each(:family)))
  OR (r.school_id IN (SELECT value FROM json_each(:schools)) AND (
    r.reported_by = :user OR ${isAdvised}
    OR ((:leads OR (:counsels AND r.endorsed_to IS NOT NULL))
      AND (:classes IS NULL OR r.section_id IN (SELECT value FROM json_each(:classes))))
    OR EXISTS (SELECT 1 FROM anecdotal_steps taken WHERE taken.record_id = r.id AND taken.user_id = :user))))`;

export function readerValues({ db, viewer }: Reader): Record<string, SqlValue> {
  const { account, capabilities, reach, viewerMode } = viewer;
  const isStaff = viewerMode === 'staff';
  return {
    family: idList(isStaff ? [] : learnerIdsOfFamily(db, viewer)),
    schools: idList(isStaff ? schoolsInReach(db, account, viewer).map(({ id }) => id) : []),
    user: account.id,
    leads: leads(viewer),
    counsels: capabilities.has('anecdotal.manage'),
    classes: classesWithinScope(db, viewer),
    advised: idList(isStaff && reach.has('advisory') ? advisedLearners(db, account.teacher_id) : []),
  };
}

function advisedLearners(db: Database, teacher: number | null): number[] {
  const rows = db.all<{ id: number }>(
    `SELECT e.learner_id AS id FROM sections s JOIN school_years y ON y.id = s.school_year_id
     JOIN class_places e ON e.section_id = s.id WHERE y.is_current AND s.adviser_id = ?`,
    [teacher],
  );
  return rows.map(({ id }) => id);
}

/** The heads of the school. */
export const leads = ({ capabilities }: Pick<Standing, 'capabilities'>) =>
  capabilities.has('governance.manage');

/** The learners of a record whom the viewer may read of: parents are told nothing of other children. */
export function ownLearners({ db, viewer }: Reader): (learner: number) => boolean {
  if (viewer.viewerMode === 'staff') return () => true;
  const own = learnerIdsOfFamily(db, viewer);
  return (learner) => own.includes(learner);
}

/** Nothing more becomes of it, and its paper stays as it is. */
export const isSettled = ({ status }: Pick<StoredRecord, 'status'>) =>
  status === 'resolved' || status === 'closed';

/** A record waits for the adviser, then for guidance if it needs more; whoever has it may settle it. */
export function permissionsOf({ db, viewer }: Reader, record: StoredRecord): AnecdotalPermissions {
  const { status, endorsed_to } = record;
  const isStaff = viewer.viewerMode === 'staff';
  const isWithin = isWithinScope(db, viewer, record.section_id);
  const heads = isWithin && leads(viewer);
  const counsels = isStaff && isWithin && viewer.capabilities.has('anecdotal.manage');
  const reported = isStaff && Boolean(record.is_current) && record.reported_by === viewer.account.id;
  const answers = isStaff && (heads || record.is_advised === 1);
  const isOwnMajor = Boolean(record.has_been_major) && record.reported_by === viewer.account.id;
  const isOpen = !isSettled(record);
  // What advisers report of their own class counts as read at once.
  const isUnread =
    !record.has_others_steps &&
    (status === 'pending' ||
      (status === 'reviewed' && record.is_advised === 1 && record.reviewed_at === record.created_at));
  return {
    can_update: isOpen && (counsels || (reported && !endorsed_to)),
    can_acknowledge: answers && status === 'pending',
    can_endorse: answers && status === 'reviewed',
    can_resolve: endorsed_to
      ? counsels && isOpen
      : answers && status === 'reviewed' && record.incident_level === 'minor',
    // Somebody else has to have read of a major incident before it leaves the register.
    can_archive: !isOwnMajor && ((counsels && (heads || !isOpen)) || (reported && isUnread)),
  };
}
