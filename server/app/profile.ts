import type { ProfileRecord } from '../../src/home/api.ts';
import type { LearnerProfile } from '../../src/home/dashboard/records.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import type { Call, Viewer } from '../core/request.ts';
import { advisorySections, beadleSectionIds, linkedLearnerIds } from '../directory/reach.ts';
import { standing } from '../directory/stays.ts';
import { workModesOf } from './accounts.ts';
import { badgesOf } from './context.ts';
import { hasPhoto } from './photos.ts';
import { roleOf } from './roles.ts';

export const profileRoutes: Routes = {
  'GET /tavrel/profile': everyone(ownProfile),
};

/** Who the signed-in person is, with the counts and the activity that the profile dialog shows. */
function ownProfile({ db, viewer, query }: Call): ProfileRecord & Record<string, unknown> {
  const { account } = viewer;
  const beadleOf = beadleSectionIds(db, viewer);
  const advisory = advisorySections(db, viewer);
  const teacher = db.get<{ position: string; subject_area: string | null }>(
    'SELECT position, subject_area FROM teachers WHERE id = ?',
    [account.teacher_id],
  );
  const count = (sql: string, id: number | null) => db.get<{ n: number }>(sql, [id])?.n ?? 0;
  const canViewAudit = viewer.flags.has('view_audit_logs');
  const activity = activityOf(db, account.id, query);

  return {
    id: account.id,
    profile_type: profileType(viewer),
    firstname: account.firstname,
    middlename: account.middlename,
    lastname: account.lastname,
    suffix: account.suffix,
    birthdate: account.birthdate,
    username: account.username,
    email: account.email,
    roles: viewer.roles.map((slug) => roleOf(slug).label),
    school: db.get('SELECT id, name AS school_name FROM schools WHERE id = ?', [account.school_id]) ?? null,
    school_id: account.school_id,
    school_year_id: viewer.school_year_id,
    student_id: account.student_id,
    teacher_id: account.teacher_id,
    position: teacher?.position ?? null,
    subject_areas: teacher?.subject_area ? [teacher.subject_area] : [],
    profile_photo_ready: hasPhoto(db, account),
    student_completion: account.student_id
      ? learnerRecord(db, account.student_id, viewer.school_year_id)
      : null,
    active_work_mode: viewer.workMode,
    work_modes: workModesOf(account),
    can_view_audit_logs: canViewAudit,
    can_manage_accounts: viewer.capabilities.has('tavrel.accounts.write'),
    student_badges: badgesOf(db, viewer, beadleOf),
    metrics: {
      beadle_sections: beadleOf.length,
      linked_learners: linkedLearnerIds(db, viewer).length,
      teaching_loads: count(
        'SELECT COUNT(*) AS n FROM teaching_loads WHERE teacher_id = ?',
        account.teacher_id,
      ),
      advisory_sections: advisory.length,
      advisory_learners: advisory.reduce(
        (sum, section) => sum + count('SELECT COUNT(*) AS n FROM stays_now WHERE section_id = ?', section.id),
        0,
      ),
      audit_entries: activity.activity_pagination.total,
    },
    ...(canViewAudit ? activity : {}),
  };
}

function profileType({ viewerMode, account }: Viewer): string {
  if (viewerMode === 'student') return 'student';
  if (viewerMode === 'family') return 'parent';
  return account.teacher_id ? 'teacher' : 'staff';
}

export function learnerRecord(db: Database, learnerId: number, schoolYearId: number) {
  return db.get<NonNullable<LearnerProfile['student_completion']>>(
    `SELECT l.lrn, l.sex, l.birthdate, g.level AS grade_level, e.section_id,
       ${standing} AS enrollment_status, e.enrolled_on AS enrollment_date
     FROM learners l
     LEFT JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = ?
     LEFT JOIN sections s ON s.id = e.section_id
     LEFT JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE l.id = ?`,
    [schoolYearId, learnerId],
  );
}

function activityOf(db: Database, userId: number, query: Record<string, string>) {
  const total =
    db.get<{ n: number }>('SELECT COUNT(*) AS n FROM audit_events WHERE user_id = ?', [userId])?.n ?? 0;
  const { activity_page = '', activity_per_page = '' } = query;
  const shown = pageOf({ page: activity_page, per_page: activity_per_page }, total, 8);
  const recent_activity = db.all(
    `SELECT id, created_at, action, details, client_source FROM audit_events
     WHERE user_id = ? ORDER BY id DESC ${limitOf(shown)}`,
    [userId],
  );
  const { current_page: page, last_page: pages, per_page } = shown;
  return { recent_activity, activity_pagination: { page, pages, total, per_page } };
}
