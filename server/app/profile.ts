/*
 * Answers with the signed-in person's own profile and passes changes of details and password on to
 * their handlers. ownProfile puts the reply together from a part for everyone, a part for
 * teachers, a part for learners, counts, and a page of the person's own audit events. What doesn't
 * apply is left out of the reply rather than sent empty, apart from counts, which are then 0.
 * Nothing here writes to the database; the reads go by the account and the selected school year of
 * the call.
 */
import { isGradedLoad } from '../../src/class-record/gradedLoads.ts';
import type { LearnerProfile } from '../../src/home/dashboard/records.ts';
import type { OwnProfile, ProfileType } from '../../src/home/my-profile/records.ts';
import { loadRecord } from '../class-record/classRecord.ts';
import type { Routes } from '../core/api.ts';
import { withTimeDone } from '../core/audit.ts';
import { everyone } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import type { Call, Viewer } from '../core/request.ts';
import { otherInformation } from '../directory/otherInformation.ts';
import { advisorySections, beadleSectionIds, idList, linkedLearnerIds } from '../directory/reach.ts';
import { standing } from '../directory/stays.ts';
import { areaCatalog, subjectAreasOf } from '../directory/subjectAreas.ts';
import { ownPayments } from '../payments/learnerPayments.ts';
import { loadsTaughtBy, type TeachingLoad } from '../scheduling/loads.ts';
import { workModesOf } from './accounts.ts';
import { badgesOf } from './context.ts';
import { isTeacherHere, personalDetails, serviceOptions, teacherDetails } from './ownDetails.ts';
import { changeOwnPassword } from './ownPassword.ts';
import { ownPictures, selfieChange } from './photos.ts';
import { roleOf } from './roles.ts';
import { saveOwnDetails } from './saveOwnDetails.ts';

export const profileRoutes: Routes = {
  'GET /tavrel/profile': everyone(ownProfile),
  'PUT /tavrel/profile': everyone(saveOwnDetails),
  'PUT /tavrel/profile/password': everyone(changeOwnPassword),
};

/** Who the signed-in person is, with the counts and the activity that the profile dialog shows. */
function ownProfile(call: Call): OwnProfile {
  // The pictures, badges and activity are each read once here, because the reply uses them in more
  // than one place. Where a part is spread, a condition that is false or null adds no keys at all.
  // Later keys win over earlier ones of the same name, so the order of the spreads counts. Without
  // the flag for audit logs, neither the events nor their number leave the server: the list is
  // left out and the count is 0.
  const { db, viewer, query } = call;
  const { account } = viewer;
  const pictures = ownPictures(db, account);
  const badges = badgesOf(db, viewer, beadleSectionIds(db, viewer));
  const canViewAudit = viewer.flags.has('view_audit_logs');
  const activity = activityOf(db, account.id, query);
  return {
    id: account.id,
    user_id: account.id,
    profile_type: profileType(viewer),
    ...personalDetails(call),
    username: account.username,
    role: viewer.role,
    // Two of a teacher's roles have one name.
    roles: [...new Set(viewer.roles.map((slug) => roleOf(slug).label))],
    school: db.get('SELECT id, name AS school_name FROM schools WHERE id = ?', [account.school_id]) ?? null,
    school_id: account.school_id,
    school_year_id: viewer.school_year_id,
    student_id: account.student_id,
    teacher_id: account.teacher_id,
    profile_photo_ready: pictures.photo !== null,
    profile_photo_updated_at: pictures.photo,
    signature_ready: pictures.signature !== null,
    ...(isTeacherHere(viewer) && teacherPart(call, Number(account.teacher_id))),
    ...(account.student_id && learnerPart(call, account.student_id, pictures.photo)),
    active_work_mode: viewer.workMode,
    work_modes: workModesOf(account),
    can_view_audit_logs: canViewAudit,
    can_manage_accounts: viewer.capabilities.has('tavrel.accounts.write'),
    student_badges: badges,
    metrics: {
      ...countsOf(call),
      sslg_positions: badges.sslg_officers.length,
      class_officer_positions: badges.class_officers.length,
      beadle_sections: badges.beadles.length,
      audit_entries: canViewAudit ? activity.activity_pagination.total : 0,
    },
    ...(canViewAudit && activity),
  };
}

function profileType({ viewerMode, account }: Viewer): ProfileType {
  // The mode is asked before the account: a teacher who is looking at the family's side gets
  // parent, and only in the other modes does teacher_id decide.
  if (viewerMode === 'student') return 'student';
  if (viewerMode === 'family') return 'parent';
  return account.teacher_id ? 'teacher' : 'staff';
}

/**
 * Call it only for an account that has a teacher: a missing id would arrive as 0, since
 * Number(null) is 0.
 */
function teacherPart(call: Call, teacher: number): Partial<OwnProfile> {
  const details = teacherDetails(call.db, teacher);
  const { position, highest_education } = details;
  const row = call.db.get<{ major_specialization: string | null }>(
    'SELECT major_specialization FROM teachers WHERE id = ?',
    [teacher],
  );
  // Position and education stand in the reply twice, among the details and again in role_profile,
  // and both come from the same reading. Areas keep only their key and sources; the catalog beside
  // them gives the names for the keys.
  return {
    ...details,
    ...serviceOptions(call, details),
    role_profile: { position, highest_education, major_specialization: row?.major_specialization ?? null },
    subject_areas: subjectAreasOf(call, teacher).map(({ key, sources }) => ({ key, sources })),
    subject_area_catalog: Object.entries(areaCatalog(call)).map(([key, name]) => ({ key, name })),
  };
}

/**
 * `photo` is the time when the selfie was taken, or null. The date of the next change comes from
 * the same function by which saveSelfie refuses, so what the profile shows and what the server
 * allows agree.
 */
function learnerPart(call: Call, learner: number, photo: string | null): Partial<OwnProfile> {
  return {
    profile_photo_change: selfieChange(photo, call.now),
    student_completion: learnerRecord(call.db, learner, call.viewer.school_year_id),
    payment_profile: ownPayments(call, learner),
  };
}

function countsOf({ db, viewer }: Call) {
  const { student_id } = viewer.account;
  // These serve two counts: the number of linked learners and, for someone who is no learner,
  // whose certificates are counted.
  const children = linkedLearnerIds(db, viewer);
  const advisory = advisorySections(db, viewer);
  // `sql` is a table with its condition and must hold exactly one placeholder. Lists of ids
  // therefore travel as one JSON text, which json_each unfolds; an empty list matches nothing and
  // counts 0.
  const count = (sql: string, value: number | string | null) =>
    db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM ${sql}`, [value])?.n ?? 0;
  // A learner's certificates are the learner's own, for instance those of learner 12 for the list
  // [12]; everyone else gets those of linked children, without the revoked ones. Loads are counted
  // by distinct id, so one that comes up twice counts once.
  return {
    linked_learners: children.length,
    certificates: count(
      'certificates WHERE revoked_at IS NULL AND learner_id IN (SELECT value FROM json_each(?))',
      idList(student_id ? [student_id] : children),
    ),
    teaching_loads: new Set(ownLoads(db, viewer).map(({ id }) => id)).size,
    advisory_sections: advisory.length,
    advisory_learners: count(
      'stays_now WHERE section_id IN (SELECT value FROM json_each(?))',
      idList(advisory.map(({ id }) => id)),
    ),
  };
}

/** The classes that this person grades in the selected year. */
function ownLoads(db: Database, viewer: Viewer): TeachingLoad[] {
  const { teacher_id } = viewer.account;
  // Without a teacher there is nobody to look up loads for, and the count becomes 0.
  if (!teacher_id) return [];
  // isGradedLoad judges the form that class records have, so each load is turned into that form
  // first.
  return loadsTaughtBy(db, viewer, teacher_id).filter((load) => isGradedLoad(loadRecord(load)));
}

/** What the record of a learner holds, for the count of what is still missing. */
export function learnerRecord(
  db: Database,
  learnerId: number,
  schoolYearId: number,
): LearnerProfile['student_completion'] {
  // The left joins keep a learner without a class in the chosen year: section, grade level and
  // enrollment date are then null. The year belongs in the join's condition; in WHERE it would
  // drop such a learner altogether. The placeholders take the year first and the learner second.
  const row = db.get<NonNullable<LearnerProfile['student_completion']> & { learner_tags: string }>(
    `SELECT l.lrn, l.sex, l.birthdate, g.level AS grade_level, e.section_id, l.learner_tags,
       ${standing} AS enrollment_status, e.enrolled_on AS enrollment_date
     FROM learners l
     LEFT JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = ?
     LEFT JOIN sections s ON s.id = e.section_id
     LEFT JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE l.id = ?`,
    [schoolYearId, learnerId],
  );
  // Null means that there is no such learner, not that the record is empty.
  if (!row) return null;
  // The tags serve only to tell whether the other information is complete; they don't go into the
  // reply themselves.
  const { learner_tags, ...record } = row;
  return { ...record, other_info_completed: otherInformation({ learner_tags }).completed };
}

function activityOf(db: Database, userId: number, query: Record<string, string>) {
  // The total covers all of this person's events, not only the page shown, and must be known
  // before the page can be worked out.
  const total =
    db.get<{ n: number }>('SELECT COUNT(*) AS n FROM audit_events WHERE user_id = ?', [userId])?.n ?? 0;
  // Parameters that are missing become empty text, and pageOf decides what page that means.
  const { activity_page = '', activity_per_page = '' } = query;
  const shown = pageOf({ page: activity_page, per_page: activity_per_page }, total, 8);
  // The highest id comes first. As an id occurs once, the order is fixed and no event stands on
  // two pages of the same list.
  const recent_activity = db
    .all<NonNullable<OwnProfile['recent_activity']>[number] & { recorded_at: string }>(
      `SELECT id, created_at, recorded_at, action, details, client_source FROM audit_events
     WHERE user_id = ? ORDER BY id DESC ${limitOf(shown)}`,
      [userId],
    )
    .map(withTimeDone);
  // The reply calls these page and pages, where pageOf has current_page and last_page.
  const { current_page: page, last_page: pages, per_page } = shown;
  return { recent_activity, activity_pagination: { page, pages, total, per_page } };
}
