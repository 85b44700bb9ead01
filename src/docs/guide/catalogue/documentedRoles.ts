/** A role as the guide explains it. What an account really may do is for the server to say. */
export type DocumentedRole = {
  /**
   * The furtherNeed lookup matches this id as a plain string. Renaming one, say 'adviser', without
   * changing the lists there raises no type error, but its notes on closed pages would silently
   * disappear.
   */
  id: string;
  /**
   * This is the name a reader sees and the tests press, as in "Parent / Guardian" for the id
   * 'family'.
   */
  title: string;
  summary: string;
  /** The areas that are shown whole. */
  groups?: readonly string[];
  /** Single modules beside them. */
  routes?: readonly string[];
  /** Everything is shown. */
  all?: boolean;
};

/**
 * Spread into the learner, family and treasurer lists, which name no groups. The roles that do
 * name groups list 'help-compliance' and ownAccount instead, so an addition here does not reach
 * them by itself.
 */
export const routesForEveryRole = [
  '/settings/profile',
  '/notifications',
  '/update-alerts',
  '/documentation',
  '/legal',
  '/privacy',
  '/about',
];

/**
 * Student and beadle share this one array, so a change affects both. It holds 11 routes of its own
 * and the 7 common ones, 18 in all, the number that the page's test expects on the Student Views
 * button; adding or removing a route means changing that test too.
 */
const learnerRoutes = [
  ...['/', '/class-program', '/attendance', '/reports/sf9', '/library/borrowing', '/inventory/transactions'],
  ...['/anecdotal', '/payments', '/pta', '/parents', '/health'],
  ...routesForEveryRole,
];

/**
 * Differs from the learners' list by leaving out '/reports/sf9' and '/inventory/transactions' and
 * adding '/family/children'. That makes 10 routes and the 7 common ones, 17 in all.
 */
const familyRoutes = [
  ...['/', '/class-program', '/attendance', '/library/borrowing', '/anecdotal', '/payments', '/pta'],
  ...['/family/children', '/parents', '/health'],
  ...routesForEveryRole,
];

/**
 * Added to each role that is described by groups. '/audit-logs' is not among the routes for every
 * role, so learners, families and the treasurer are not shown it.
 */
const ownAccount = ['/settings/profile', '/audit-logs'];

/**
 * A role is described in one of three ways: by routes alone, by whole groups with single routes
 * beside them, or by the all flag. A route listed here may still be closed to an account with just
 * that role: the teacher's '/health' is shown, and furtherNeed adds that it opens "only with an
 * advisory section." When adding such a route, add its note there as well. The beadle differs from
 * the student in title and summary alone, and the three roles with the all flag need no lists.
 */
export const documentedRoles: readonly DocumentedRole[] = [
  {
    id: 'student',
    title: 'Student',
    summary: 'Views own school information and own SF9; enters only own attendance, borrowing and returns.',
    routes: learnerRoutes,
  },
  {
    id: 'beadle',
    title: 'Student Beadle',
    summary:
      'Has student access, and takes the attendance of the assigned section or subsection after own verification.',
    routes: learnerRoutes,
  },
  {
    id: 'family',
    title: 'Parent / Guardian',
    summary:
      'Views linked learners, without grade encoding and official forms, and keeps the own account secure.',
    routes: familyRoutes,
  },
  {
    id: 'teacher',
    title: 'Subject Teacher',
    summary:
      'Works on assigned classes, programs, assessment, attendance and learner support; forms stay with advisers.',
    groups: [
      'teaching-attendance',
      'learning-resources',
      'learner-support',
      'school-directory',
      'curriculum',
      'help-compliance',
    ],
    routes: ['/statistics', '/parents', '/health', '/health/services', ...ownAccount],
  },
  {
    id: 'adviser',
    title: 'Class Adviser',
    summary: 'Adds advisory rosters, reports, beadles and family coordination to the work of a teacher.',
    groups: [
      'teaching-attendance',
      'official-reports',
      'learning-resources',
      'learner-support',
      'family-health',
      'school-directory',
      'curriculum',
      'help-compliance',
    ],
    routes: ['/statistics', ...ownAccount],
  },
  {
    id: 'registrar',
    title: 'Registrar',
    summary:
      'Keeps enrollment, directory, curriculum and audit evidence in order; advisers prepare the official forms.',
    groups: ['planning-data', 'school-directory', 'curriculum', 'help-compliance'],
    routes: ['/', '/class-program', '/attendance/calendar', '/parents', ...ownAccount],
  },
  {
    id: 'librarian',
    title: 'Librarian',
    summary: 'Manages the library catalogue, textbook assignments, loans and the inventory linked to them.',
    groups: ['learning-resources', 'help-compliance'],
    routes: [
      '/',
      '/inventory/dashboard',
      '/inventory/items',
      '/inventory/transactions',
      '/borrowing/requests',
      '/borrowing/releases',
      '/borrowing/returns',
      '/inventory/reports',
      ...ownAccount,
    ],
  },
  {
    id: 'custodian',
    title: 'Property Custodian',
    summary: 'Answers for assigned equipment, its locations, loans, releases, returns and reports.',
    groups: ['assets-inventory', 'help-compliance'],
    routes: ['/', '/library', ...ownAccount],
  },
  {
    id: 'health',
    title: 'Health Personnel',
    summary: 'Keeps protected health measurements, services, medicines, settings and scoped reports.',
    groups: ['family-health', 'help-compliance'],
    routes: ['/', '/students', '/sections', '/attendance', ...ownAccount],
  },
  {
    id: 'guidance',
    title: 'Guidance / Discipline',
    summary: 'Works on anecdotal cases with the family context, the learner directory and support records.',
    groups: ['learner-support', 'help-compliance'],
    routes: ['/', '/parents', '/health', '/sections', '/teachers', '/students', ...ownAccount],
  },
  {
    id: 'gpta_treasurer_designate',
    title: 'GPTA Treasurer Designate',
    summary: 'Holds, reconciles and remits GPTA payments, and takes part in PTA governance.',
    routes: ['/', '/payments', '/pta', ...routesForEveryRole],
  },
  {
    id: 'principal',
    title: 'School Head',
    summary: 'Oversees academics, governance, support, resources and reports of the whole school.',
    all: true,
  },
  {
    id: 'admin',
    title: 'Administrator',
    summary: 'Configures the school, its accounts, records, operations, reports, privacy and audit.',
    all: true,
  },
  {
    id: 'superadmin',
    title: 'Superadministrator',
    summary: 'Has every administrative and governance function in all schools.',
    all: true,
  },
];
