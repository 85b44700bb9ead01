import type { HealthPermissions } from '../../src/health/records.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { distinct } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { type ReachedLearner, requireLearner } from '../directory/learnerInReach.ts';
import {
  hasOffice,
  isOfOffice,
  learnerIdsOfFamily,
  officeSections,
  presentAdvisory,
  reachesSchool,
  type SectionRow,
} from '../directory/reach.ts';

type Asking = Pick<Call, 'db' | 'viewer'>;
type SchoolYear = { label: string; start_date: string; end_date: string; is_current: number };

export function schoolYearOf(db: Database, id: number): SchoolYear {
  const year = db.get<SchoolYear>(
    'SELECT label, start_date, end_date, is_current FROM school_years WHERE id = ?',
    [id],
  );
  if (!year) throw notFound('This school year was not found.');
  return year;
}

export function requirePastDay({ now }: Call, field: string, day: string): void {
  if (day > manilaDate(now)) throw invalid({ [field]: ['This date is still to come.'] });
}

export function isDayOfYear({ db, viewer }: Asking, day: string): boolean {
  const { start_date, end_date } = schoolYearOf(db, viewer.school_year_id);
  return start_date <= day && day <= end_date;
}

/** Until the next year begins: in summer classes learners need the clinic too. */
export function isDayOfCare({ db, viewer }: Asking, day: string): boolean {
  const begun = db.get<{ id: number }>(
    'SELECT id FROM school_years WHERE start_date <= ? ORDER BY start_date DESC LIMIT 1',
    [day],
  );
  return begun?.id === viewer.school_year_id;
}

/** What a learner has on record for a school year has happened in it. */
export function requireDayOfYear(call: Call, field: string, day: string, belongs = isDayOfYear): void {
  requirePastDay(call, field, day);
  if (belongs(call, day)) return;
  const { label } = schoolYearOf(call.db, call.viewer.school_year_id);
  throw invalid({ [field]: [`This date lies outside of the school year ${label}.`] });
}

/**
 * The clinic and the school's heads, each for the own part of the school. Other offices, guidance among them, reach its
 * learners, but not their health records: who has one and advises a class knows those of the class.
 */
const keepsClinic = ({ viewer }: Asking) => viewer.flags.has('manage_health') && hasOffice(viewer);

/** Their figures are those of the school; those of others say of which classes they are. */
export const answersForSchool = (call: Asking): boolean => keepsClinic(call) && reachesSchool(call.viewer);

/** An adviser without a class this year has nobody's health records. */
export const hasHealthScope = (call: Asking): boolean =>
  call.viewer.viewerMode !== 'staff' || keepsClinic(call) || presentAdvisory(call.db, call.viewer).length > 0;

/** For those who look at one learner, what they may do with that learner's record. */
export function permissionsOf(call: Asking, learner?: ReachedLearner): HealthPermissions {
  const { db, viewer } = call;
  const { flags, viewerMode, school_year_id } = viewer;
  const isPresentYear = schoolYearOf(db, school_year_id).is_current === 1;
  const keeps = learner ? keepsHealthOf(call, learner) : flags.has('edit_health_scope');
  const manages = keeps && flags.has('manage_health');
  return {
    personal_view: viewerMode === 'student',
    family_view: viewerMode === 'family',
    teacher_view: viewerMode === 'staff' && !keepsClinic(call),
    can_self_measure: viewerMode === 'student' && flags.has('self_measure_health') && isPresentYear,
    can_edit_scoped: keeps,
    // Advisers measure their classes themselves.
    can_override_height: keeps,
    can_review_measurements: manages,
    can_manage_health: manages,
    can_view_statistics: flags.has('view_health_statistics'),
  };
}

/** The learner, for the clinic, the school's heads, the adviser and the family. */
export function requireHealthOf(call: Call, id?: number): ReachedLearner {
  const learner = requireLearner(call, id);
  const isKnown =
    learnerIdsOfFamily(call.db, call.viewer).includes(learner.id) ||
    advises(call, learner) ||
    (keepsClinic(call) && isAtSchool(call, learner));
  if (!isKnown) throw forbidden('The health record of this learner is outside your authorized scope.');
  return learner;
}

/** Whether the viewer writes the learner's record: not that of the own child in another class. */
export const keepsHealthOf = (call: Asking, learner: ReachedLearner): boolean =>
  (call.viewer.flags.has('edit_health_scope') && advises(call, learner)) ||
  (keepsClinic(call) && isAtSchool(call, learner));

const advises = ({ db, viewer }: Asking, { section_id }: ReachedLearner) =>
  presentAdvisory(db, viewer).some(({ id }) => id === section_id);

/** Who has gone to another school in the course of the year is cared for there. */
const isAtSchool = ({ db, viewer }: Asking, { section_id }: ReachedLearner) =>
  db.get(`SELECT 1 FROM sections s WHERE s.id = ? AND s.school_id = ? AND ${isOfOffice(viewer)}`, [
    section_id,
    viewer.school_id,
  ]) !== undefined;

/**
 * The classes whose health records a member of staff knows and writes, closed ones among them: a finished year keeps its
 * learners. Who only teaches them isn't told.
 */
export function healthSections(call: Asking): SectionRow[] {
  const { db, viewer } = call;
  if (viewer.viewerMode !== 'staff') return [];
  const office = keepsClinic(call) ? officeSections(db, viewer, { ofClosedToo: true }) : [];
  return distinct([...office, ...presentAdvisory(db, viewer)], ({ id }) => id);
}
