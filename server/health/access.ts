import type { HealthPermissions } from '../../src/health/records.ts';
import type { Database } from '../core/database.ts';
import { forbidden, notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { answersFor, type ReachedLearner, requireLearner } from '../directory/learnerInReach.ts';
import { presentAdvisory, reachesSchool, type SectionRow, sectionsInReach } from '../directory/reach.ts';

type SchoolYear = { label: string; start_date: string; end_date: string; is_current: number };

export function schoolYearOf(db: Database, id: number): SchoolYear {
  const year = db.get<SchoolYear>(
    'SELECT label, start_date, end_date, is_current FROM school_years WHERE id = ?',
    [id],
  );
  if (!year) throw notFound('This school year was not found.');
  return year;
}

export function permissionsOf({ db, viewer }: Pick<Call, 'db' | 'viewer'>): HealthPermissions {
  const { flags, viewerMode, school_year_id } = viewer;
  const isPresentYear = schoolYearOf(db, school_year_id).is_current === 1;
  const manages = flags.has('manage_health');
  return {
    personal_view: viewerMode === 'student',
    family_view: viewerMode === 'family',
    teacher_view: viewerMode === 'staff' && !reachesSchool(viewer),
    can_self_measure: viewerMode === 'student' && flags.has('self_measure_health') && isPresentYear,
    can_edit_scoped: flags.has('edit_health_scope'),
    can_override_height: manages,
    can_review_measurements: manages,
    can_manage_health: manages,
    can_view_statistics: flags.has('view_health_statistics'),
  };
}

/** The learner, for the clinic, the school's heads, the adviser and the family. */
export function requireHealthOf(call: Call, id?: number): ReachedLearner {
  const learner = requireLearner(call, id);
  if (answersFor(call, learner)) return learner;
  throw forbidden('The health record of this learner is outside your authorized scope.');
}

/** The classes whose health records a member of staff keeps. Who only teaches them isn't told. */
export function healthSections({ db, viewer }: Pick<Call, 'db' | 'viewer'>): SectionRow[] {
  if (viewer.viewerMode !== 'staff') return [];
  return reachesSchool(viewer) ? sectionsInReach(db, viewer) : presentAdvisory(db, viewer);
}
