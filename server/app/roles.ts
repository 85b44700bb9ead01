/*
 * Defines what each role may see and do: a label and a description, the side of the program it
 * opens, how far it reaches, and its flags and capabilities. Lists of rights build on one another,
 * so that adding a right to a small list passes it on to the lists and roles made from it. Callers
 * look a role up by its slug with roleOf, which answers an unknown slug with a role without
 * rights. Roles share lists and even whole objects, so they must be read and not changed.
 */
import { type Capability, everyFlag, type Flag, type Reach, type ViewerMode } from '../core/viewer.ts';

type Role = {
  label: string;
  does: string;
  viewer: ViewerMode;
  reach: Reach[];
  /** A role that this one includes, under the name by which menus know it. */
  also?: string;
  /**
   * Readonly, so that lists declared `as const` fit as well as plain ones.
   */
  flags: readonly Flag[];
  capabilities: Capability[];
};

/**
 * The flags that all work at a school starts from: teaching, nursing and counseling spread them,
 * and a right added here reaches every known staff role.
 */
const personnel: Flag[] = ['view_audit_logs', 'view_issuances'];
const teaching: Flag[] = [
  ...personnel,
  'view_tavrel_record',
  'view_certificates',
  'view_lac_certificates',
  'view_payments',
  'view_statistics',
  'view_family_links',
];
/**
 * An adviser has all that a teacher has and the work with one class besides.
 */
const advising: Flag[] = [
  ...teaching,
  'view_school_forms',
  'view_sf9',
  'verify_certificates',
  'view_sf2',
  'manage_beadles',
  'manage_section_enrollment',
  // Teachers know the health records of their advisory class alone.
  'view_health',
  'view_health_services',
  'view_health_statistics',
  'edit_health_scope',
];
/**
 * These don't include the flags of personnel, so a role that takes them adds both.
 */
const planning: Flag[] = ['view_statistics', 'view_enrollment', 'view_year_over_year'];
/**
 * Taken away from the full list instead of written out: a new flag goes to superadmin, admin and
 * principal by itself. Only learners have the one left out.
 */
const leading = everyFlag.filter((flag) => flag !== 'self_measure_health');
const nursing: Flag[] = [
  ...personnel,
  'view_family_links',
  'view_health',
  'view_health_statistics',
  'manage_health',
  'edit_health_scope',
  'view_health_services',
];

const encoding: Capability[] = [
  'tavrel.encode',
  'anecdotal.create',
  'anecdotal.view_own',
  'anecdotal.record.read_own',
  'anecdotal.dashboard.subject_teacher',
];
/**
 * It contains encoding, because an adviser also teaches and records grades.
 */
const adviserWork: Capability[] = [
  ...encoding,
  'anecdotal.receive',
  'anecdotal.view_adviser',
  'anecdotal.dashboard.adviser',
  'tavrel.section_enrollment.write',
  'tavrel.registrations.review',
];
const caseWork: Capability[] = ['anecdotal.manage', 'anecdotal.dashboard.guidance'];
const lending: Capability[] = [
  'inventory.read',
  'inventory.assigned.write',
  'inventory.borrowing.release_return',
  'inventory.reports',
];
/**
 * Lending is the smaller part of this, and this is part of administration. A capability added to
 * lending thus reaches the librarian, both storekeeping roles and the three leading ones.
 */
const storekeeping: Capability[] = [...lending, 'inventory.write', 'inventory.audit'];
/**
 * Unlike the flags of these roles, this list is written out, so a new capability must be added by
 * hand. It leaves out encoding: who leads the school doesn't get tavrel.encode by that.
 */
const administration: Capability[] = [
  ...storekeeping,
  ...caseWork,
  'inventory.accounts',
  'inventory.settings',
  'tavrel.accounts.write',
  'tavrel.registrations.review',
  'tavrel.settings.write',
  'tavrel.master_data.write',
  'tavrel.schedules.write',
  'tavrel.section_enrollment.write',
  'payments.read',
  'governance.manage',
  'statistics.read',
];

/**
 * Fixes the viewer as staff for all roles made here. It has no place for `also`, which the table
 * adds by spreading a finished role.
 */
function staff(
  label: string,
  does: string,
  reach: Reach[],
  flags: readonly Flag[],
  capabilities: Capability[],
): Role {
  return { label, does, viewer: 'staff', reach, flags, capabilities };
}

const school: Reach[] = ['school'];
/**
 * `as const` keeps the added name a literal; otherwise the list would widen to plain strings and
 * not fit the type of flags.
 */
const supervising = [...teaching, 'view_enrollment'] as const;
const scheduling: Capability[] = [...encoding, 'tavrel.schedules.write'];
const counseling = [...personnel, 'view_family_links', 'view_payments'] as const;
/**
 * Planning is already inside, but personnel isn't; the registrar's entry adds it.
 */
const registering: Flag[] = [
  ...planning,
  'import_sf1',
  'view_family_links',
  'manage_section_enrollment',
  'view_school_forms',
  'view_sf9',
];
const registry: Capability[] = [
  'tavrel.master_data.write',
  'tavrel.section_enrollment.write',
  'tavrel.registrations.review',
  'statistics.read',
];

/**
 * Parent and guardian are this same object, so a change here holds for both.
 */
const family: Role = {
  label: 'Parent / Guardian',
  does: 'The school records of your children',
  viewer: 'family',
  reach: ['children'],
  // The class record shows families and learners the released grades only.
  flags: ['view_tavrel_record', 'view_certificates', 'view_family_links', 'view_payments', 'view_health'],
  capabilities: ['anecdotal.dashboard.family'],
};
/**
 * Learners share the family's anecdotal dashboard, but alone have borrowing for themselves and
 * measuring their own health.
 */
const student: Role = {
  label: 'Student',
  does: 'Your own classes, attendance and grades',
  viewer: 'student',
  reach: ['self'],
  flags: [
    'view_tavrel_record',
    'view_certificates',
    'view_sf9',
    // Of School Form 2, learners see their own days.
    'view_sf2',
    'view_family_links',
    'view_payments',
    'view_health',
    'self_measure_health',
  ],
  capabilities: ['inventory.self.borrow', 'anecdotal.dashboard.family'],
};
/**
 * The table uses this as it stands for teacher, and as copies for subject_teacher and
 * master_teacher. The copies name teacher in `also`, and the second has its own label.
 */
const subjectTeacher = staff(
  'Subject Teacher',
  'Class records and attendance of the classes you teach',
  ['classes'],
  teaching,
  encoding,
);
/**
 * Reaches both the classes taught and the advisory class. Its two entries in the table differ in
 * slug alone.
 */
const classAdviser = staff(
  'Class Adviser',
  'Your advisory class, its forms and its families',
  ['classes', 'advisory'],
  advising,
  adviserWork,
);

// biome-ignore format: one role a line
const roles: Record<string, Role> = {
  superadmin: staff('Superadministrator', 'All schools and every setting', ['everywhere'], leading, administration),
  admin: staff('Administrator', 'Accounts, settings and records of the school', school, leading, administration),
  psds: staff('District Supervisor', 'The schools of the district', ['district'], [...personnel, ...planning], ['statistics.read']),
  principal: staff('Principal', 'The whole school', school, leading, administration),
  head_teacher: staff('Head Teacher', 'The work of your department', school, supervising, scheduling),
  glc: staff('Grade Level Coordinator', 'The classes of your grade', school, supervising, scheduling),
  registrar: staff('Registrar', 'Enrollment and the school directory', school, [...personnel, ...registering], registry),
  admin_officer: staff('Administrative Officer', 'Personnel and property of the school', school, [...personnel, ...planning], storekeeping),
  admin_assistant: staff('Administrative Assistant', 'Office records of the school', school, personnel, []),
  disbursing_officer: staff('Disbursing Officer', 'Payments of the school', school, [...personnel, 'view_payments'], ['payments.read']),
  nurse: staff('School Nurse', 'Health records, services and medicines', school, nursing, []),
  guidance_counselor: staff('Guidance Counselor', 'Anecdotal cases and learner support', school, counseling, caseWork),
  disciplinarian: staff('Disciplinarian', 'Anecdotal cases of the school', school, counseling, caseWork),
  librarian: staff('Librarian', 'Library titles, textbooks and loans', school, personnel, lending),
  property_custodian: staff('Property Custodian', 'Equipment, its releases and returns', school, personnel, storekeeping),
  teacher: subjectTeacher,
  subject_teacher: { ...subjectTeacher, also: 'teacher' },
  master_teacher: { ...subjectTeacher, label: 'Master Teacher', also: 'teacher' },
  adviser: { ...classAdviser, also: 'teacher' },
  class_adviser: { ...classAdviser, also: 'teacher' },
  parent: family,
  guardian: family,
  student,
};

/**
 * The slugs in the order of the table, so a role added there appears here without further work.
 */
export const everyRole = Object.keys(roles);

/**
 * Its viewer is staff, but with empty lists for reach, flags and capabilities it opens nothing.
 */
const unknownRole = staff('Nimbra User', '', [], [], []);

/**
 * The check for an own key matters for slugs such as constructor, which a plain lookup would find
 * on the object's prototype and return in place of a role.
 */
export function roleOf(slug: string): Role {
  return Object.hasOwn(roles, slug) ? (roles[slug] ?? unknownRole) : unknownRole;
}
