/*
 * Gathers roles, capabilities and standing flags from the signed-in user and the school context,
 * and turns them into one flat set of answers. Roles are normalised first, with the primary role
 * leading, and capabilities from several places are merged into one lower-case set; most answers
 * are then a lookup in one of these or in the standing. Adviser and teacher views are worked out
 * beforehand, because the label and the anecdotal answer build on them. Nothing is fetched or kept
 * between calls, so a changed user or context needs a new call.
 */
import type { AuthUser } from '@/app/session/types';
import { allRoles, normalizeRoleSlug, primaryRole, roleSets, studentIdOf, toList } from './roles';
import type { AccessFlags, SchoolContext, TavrelStanding } from './types';

const noStanding: TavrelStanding = {};

/** Reads what the server says about the user into the one record that menus, guards and pages go by. */
export function buildAccess(user: AuthUser | null, context: SchoolContext): AccessFlags {
  const role = primaryRole(user, context);
  const roles = allRoles(user, context, role);
  const standing = context.tavrel ?? noStanding;
  // Looks at every role held, so a second role opens a page as well as the primary one does.
  const has = (set: string[]) => roles.some((slug) => set.includes(slug));
  const allows = (flag: string) => Boolean(standing[flag]);

  const capabilities = capabilitySet(user, context);
  // One matching key is enough. Keys must be written in lower case here, since the set holds them
  // that way.
  const cap = (...keys: string[]) => keys.some((key) => capabilities.has(key));

  // The first field that is neither null nor undefined wins, even when it is an empty list; later
  // names are then not read.
  const advisorySections = toList(
    context.advisory_sections ??
      context.adviser_sections ??
      context.sections_advised ??
      context.advisory_section,
  );
  const taughtSections = toList(
    context.teacher?.subject_teacher_section_ids ?? context.subject_teacher_section_ids,
  );
  // Normalising lets a mode sent as "Subject Teacher" match 'subject_teacher' below.
  const dashboards = new Set(toList(context.teacher?.dashboard_modes).map(normalizeRoleSlug));

  // Any one sign suffices. The role test takes the primary role alone, so an adviser role held
  // second does not count by itself.
  const isAdviser =
    Boolean(context.is_adviser || user?.is_adviser) ||
    advisorySections.length > 0 ||
    roleSets.advisers.includes(role) ||
    cap('anecdotal.receive', 'anecdotal.view_adviser');
  // Wider than isAdviser: a dashboard mode opens the adviser view without changing the role label.
  const canViewAdviser = isAdviser || dashboards.has('adviser') || cap('anecdotal.dashboard.adviser');
  const canViewTeacher =
    taughtSections.length > 0 ||
    dashboards.has('subject_teacher') ||
    dashboards.has('teacher') ||
    cap(
      'anecdotal.create',
      'anecdotal.view_own',
      'anecdotal.dashboard.subject_teacher',
      'anecdotal.record.read_own',
    );
  const studentId = studentIdOf(user);
  // An empty mode falls back to the roles. A mode from the server is taken as it stands, so one
  // other than student, family or staff leaves isStudent, isFamily and isStaff all false.
  const viewerMode = standing.viewer_mode || viewerModeOf(roles);

  // Counts that are missing or unreadable become 0, and linked ids that give no number or 0 drop
  // out: ['12', 'x', 0] leaves [12]. Own attendance goes by the roles held, not by viewerMode, and
  // also needs a valid student id.
  return {
    role,
    roles,
    roleLabel: roleLabel(context.role_label, role, isAdviser),
    advisorySections,
    isAdviser,
    canViewAdviser,
    canViewTeacher,
    canViewLibrary: true,
    canViewNotifications: true,
    canViewInventory: cap('inventory.read', 'inventory.write'),
    canSelfBorrow: cap('inventory.self.borrow') && roles.includes('student'),
    canManageInventory: cap('inventory.write'),
    canManageAssignedInventory: cap('inventory.assigned.write'),
    canViewBorrowing: cap('inventory.borrowing.release_return'),
    canLendAssigned: cap('inventory.assigned.lend'),
    canViewReports: cap('inventory.reports'),
    canViewAuditLogs: cap('inventory.audit'),
    canManageAccounts: cap('tavrel.accounts.write', 'inventory.accounts'),
    canReviewRegistrations: cap('tavrel.registrations.review'),
    canManageSettings: cap('tavrel.settings.write', 'inventory.settings'),
    canManageRecords: cap('tavrel.master_data.write'),
    canManageSchedules: cap('tavrel.schedules.write'),
    canEncode: cap('tavrel.encode'),
    canViewClassProgram: has(roleSets.classProgramViewers),
    canViewAcademicStaff: has(roleSets.academicStaff),
    canViewFamilyLinks: allows('can_view_family_links') || has(roleSets.familyLinksViewers),
    canViewMyChildren: has(roleSets.family),
    studentId,
    canViewOwnAttendance: roles.includes('student') && studentId !== null,
    viewerMode,
    isStudent: viewerMode === 'student',
    isFamily: viewerMode === 'family',
    isStaff: viewerMode === 'staff',
    isBeadle: allows('is_beadle') || toList(standing.beadle_section_ids).length > 0,
    linkedStudentIds: toList(standing.linked_student_ids).map(Number).filter(Boolean),
    linkedStudentCount: Number(standing.linked_student_count) || 0,
    canViewTavrelRecord: allows('can_view_tavrel_record'),
    canViewSchoolForms: allows('can_view_school_forms'),
    canViewSf9: allows('can_view_sf9'),
    canVerifyCertificates: allows('can_verify_certificates'),
    canViewCertificates: allows('can_view_certificates'),
    canViewLacCertificates: allows('can_view_lac_certificates'),
    certificateCount: Number(standing.certificate_count) || 0,
    canViewSf2: allows('can_view_sf2'),
    canViewSf4: has(roleSets.sf4Viewers),
    canManageBeadles: allows('can_manage_beadles'),
    canViewTavrelAuditLogs: allows('can_view_audit_logs'),
    canViewAnecdotal:
      canViewAdviser ||
      canViewTeacher ||
      cap(
        'anecdotal.create',
        'anecdotal.manage',
        'anecdotal.dashboard.family',
        'anecdotal.dashboard.guidance',
      ),
    canViewPayments: cap('payments.read') || allows('can_view_payments'),
    canManageGovernance: cap('governance.manage') || allows('can_manage_governance'),
    canManageSectionEnrollment:
      cap('tavrel.section_enrollment.write') || allows('can_manage_section_enrollment'),
    canViewStatistics: cap('statistics.read') || allows('can_view_statistics'),
    canViewEnrollment: allows('can_view_enrollment'),
    canImportSf1: allows('can_import_sf1'),
    canViewYearOverYear: allows('can_view_year_over_year'),
    canViewIssuances: allows('can_view_issuances'),
    canViewHealth: allows('can_view_health'),
    canViewHealthStatistics: allows('can_view_health_statistics'),
    canManageHealth: allows('can_manage_health'),
    canEditHealthScope: allows('can_edit_health_scope'),
    canViewHealthServices: allows('can_view_health_services'),
    canSelfMeasureHealth: allows('can_self_measure_health'),
    isGuidance: has(roleSets.guidance),
  };
}

function capabilitySet(user: AuthUser | null, context: SchoolContext): Set<string> {
  // The sources add up: a capability switched off in one is still granted if another lists it.
  // Each may be a list or a record of flags, so { 'inventory.read': true, 'inventory.write': false
  // } yields 'inventory.read' alone.
  const sources = [
    context.capabilities,
    context.tavrel?.capabilities,
    context.inventory?.capabilities,
    context.permissions,
    user?.permissions,
  ];
  return new Set(sources.flatMap(toList).map((key) => String(key).toLowerCase()));
}

function viewerModeOf(roles: string[]): string {
  // Student is tested before family, so someone who is both gets 'student'. With no roles at all
  // the answer is 'staff'.
  if (roles.includes('student')) return 'student';
  return roles.some((role) => roleSets.family.includes(role)) ? 'family' : 'staff';
}

function roleLabel(given: unknown, role: string, isAdviser: boolean): string {
  if (given) return String(given);
  if (isAdviser && roleSets.teacherType.includes(role)) return 'Class Adviser / Subject Teacher';
  // Underscores go first, because they count as word characters and would hide the start of the
  // next word: 'head_teacher' becomes 'Head Teacher'. An empty role leaves no words and takes the
  // fallback.
  const words = role.replaceAll('_', ' ').replace(/\b\w/g, (letter) => letter.toUpperCase());
  return words || 'Nimbra User';
}
