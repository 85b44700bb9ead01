/**
 * Holds the fixed list of modules that the guide teaches, grouped into areas, together with the
 * shapes of its entries. Each entry is written as a route, a title, a summary and three steps, and
 * its id is worked out from the route while the list is built on load. The total is then summed
 * from the finished list. The projection filters the areas by role and reuses the titles and
 * steps, and the flowchart prints the total. Roles refer to areas by id and to modules by route,
 * as plain strings, so renaming either can change what a role is shown.
 */
export type CatalogueModule = {
  /**
   * Worked out from the route and not written by hand: '/reports/sf9b' becomes 'reports-sf9b'.
   * Changing a route therefore changes the id with it. It must be distinct across the whole
   * catalogue and not just within one area, which the projection test checks by collecting the ids
   * in a set.
   */
  id: string;
  /** Its page in the client. */
  route: string;
  /**
   * Besides being a heading, it is put in lower case into the second step for readers who may only
   * view the module: 'Library Inventory' gives 'Review the available library inventory records'. A
   * new title should still read well inside that sentence. The test pins the wording that comes
   * from 'SF9 Report Card'.
   */
  title: string;
  /**
   * No rule of the projection reads it, so it can be reworded without changing which roles are
   * shown the module or in which mode.
   */
  summary: string;
  /**
   * The steps of someone who manages the module. Students, beadles and families get other steps
   * from roleModuleSteps, so a change here does not reach them. The type allows a list of any
   * length, but moduleRecord accepts exactly three, and the tests expect three in the modes they
   * cover.
   */
  steps: readonly string[];
};

/**
 * Serves both for the full catalogue and for the copy cut down to one role, which areasOfRole
 * returns in the same shape. The order of the areas matters: the table in the projection test
 * counts modules by position, so an area that is inserted or moved shifts its columns for every
 * role.
 */
export type OperationalArea = {
  /**
   * Matched against the groups of a role. A role that names 'learning-resources' there is shown
   * its three modules without listing their routes. Two rules come before this match: the official
   * forms have their own list of roles, and the class record stays hidden from learners and
   * families. When an id is renamed, the roles that name it must follow, or the area disappears
   * for them; a test compares the two.
   */
  id: string;
  /**
   * Only the id takes part in matching, so the title can change freely without touching the roles.
   */
  title: string;
  /**
   * Copied unchanged when the area is cut down to a role, so it describes the whole area even
   * where few of its modules are left. A student is shown one of the seven official reports, yet
   * receives the same summary as an adviser who is shown all seven.
   */
  summary: string;
  /**
   * Complete in the catalogue, but only the visible ones in the result of areasOfRole, which
   * builds a new array and leaves this one as it is. A new module in the official reports must
   * also be added to officialFormRoutes. Otherwise it follows the ordinary rules of groups and
   * routes, and the restriction to the keepers of the forms does not apply to it.
   */
  modules: readonly CatalogueModule[];
};

/**
 * Builds one entry from arguments given by position. The first three are all strings, so the
 * compiler does not notice a title and a summary that have changed places. The tuple type does
 * catch a missing or a fourth step. The route is not checked here: it must begin with a slash for
 * the id to come out right, and it must lead to a real page, which the projection test verifies
 * against the route table.
 */
export function moduleRecord(
  route: string,
  title: string,
  summary: string,
  steps: readonly [string, string, string],
): CatalogueModule {
  // The root needs a name of its own, because cutting its slash would leave an empty id. For the
  // others the first slash is dropped and each further one becomes a hyphen:
  // '/tracking/year-over-year' gives 'tracking-year-over-year'. Hyphens already in a route are
  // kept, so '/health/services' and a route '/health-services' would end up with the same id. A
  // route written without its leading slash would lose its first letter: 'rooms' would give
  // 'ooms'.
  const id = route === '/' ? 'overview' : route.slice(1).replaceAll('/', '-');
  // The array of steps is kept as it was passed, not copied, and roleModuleSteps hands the same
  // array on to its callers in manage mode. The readonly types are what keep a caller from
  // altering the catalogue by way of that result.
  return { id, route, title, summary, steps };
}

/** What the system does, in the order of its menu; a list of its own, which only teaches. */
// biome-ignore format: one module a line
export const moduleCatalogue: readonly OperationalArea[] = [
  {
    id: 'teaching-attendance',
    title: 'Teaching & Attendance',
    summary: 'Plan classes, encode assessment and record daily attendance.',
    modules: [
      moduleRecord('/', 'Overview', 'Shows the figures, alerts and next tasks of the signed-in role.', ['Load authorized school context', 'Review role-scoped metrics and alerts', 'Open the required workspace']),
      moduleRecord('/class-record', 'Tavrel Record', 'Keeps the scores and grades of each class and saves them while they are typed.', ['Choose a class and subject', 'Encode scores and review the computed grades', 'Finalize the grades of the term']),
      moduleRecord('/class-program', 'Class & Teacher Program', 'Shows the weekly schedule of sections and teachers.', ['Choose a section or teacher', 'Review periods, rooms and conflicts', 'Print the class program']),
      moduleRecord('/attendance', 'Daily Attendance', 'Records who is present in each class period.', ['Select date and scheduled period', 'Verify roster authority and attendance window', 'Record P, A, L, or accountable C status']),
      moduleRecord('/attendance/beadles', 'Section Beadles', 'Names the learners who help to take the attendance of a section.', ['Find the advisory section', 'Review the learners who may be nominated', 'Assign or end the work of a beadle']),
      moduleRecord('/attendance/calendar', 'School Calendar', 'Lists class days, holidays, half-days and school events.', ['Choose the month', 'Review class days and events', 'Add or correct an event']),
    ],
  },
  {
    id: 'official-reports',
    title: 'Official Reports',
    summary: 'Prepare school forms, report cards, permanent records and certificates.',
    modules: [
      moduleRecord('/attendance/sf2', 'SF2 Attendance Report', 'Builds the monthly attendance report of a section from its daily records.', ['Choose the section and month', 'Review the marks and totals of each learner', 'Print School Form 2']),
      moduleRecord('/reports/sf4', 'SF4 Monthly Consolidation', 'Adds up the monthly attendance and movement of all sections.', ['Choose the reporting month', 'Review section and subsection contributions', 'Print the SF4 or download the filled Excel template']),
      moduleRecord('/reports/sf3', 'SF3 Books Issued', 'Reports the textbooks that a section has received and returned.', ['Choose the section and term', 'Review issued and returned books', 'Print School Form 3']),
      moduleRecord('/reports/sf9', 'SF9 Report Card', 'Shows the grades and attendance of a learner as the official report card.', ['Choose the section and learner', 'Review grades, attendance and remarks', 'Print School Form 9']),
      moduleRecord('/reports/sf9b', 'SF9B Division Template', 'Prints the report card of Senior High School in the layout of the division.', ['Choose the section and learner', 'Check the card against the division layout', 'Print the division report card']),
      moduleRecord('/reports/sf10', 'SF10 Permanent Record', 'Brings together the school years of a learner in one permanent record.', ['Find the learner', 'Review each school year on record', 'Print School Form 10']),
      moduleRecord('/certificates/attendance', 'Certificates', 'Issues attendance certificates that can be verified by their code.', ['Choose the section and period', 'Validate who qualifies', 'Issue and print the certificates']),
    ],
  },
  {
    id: 'learning-resources',
    title: 'Learning Resources',
    summary: 'Manage library titles, textbook accountability and short-term loans.',
    modules: [
      moduleRecord('/library', 'Library Inventory', 'Lists the titles and copies of the library.', ['Find a title', 'Review its copies and their condition', 'Save the corrected record']),
      moduleRecord('/library/assignments', 'Textbook Assignments', 'Keeps account of the textbooks that learners hold for the school year.', ['Choose the section and title', 'Record the copy of each learner', 'Print the receipt to be signed']),
      moduleRecord('/library/borrowing', 'Borrowing & Returns', 'Records short-term loans of the library.', ['Find the borrower and the title', 'Validate the copy and its due date', 'Release the loan or record its return']),
    ],
  },
  {
    id: 'assets-inventory',
    title: 'Assets & Inventory',
    summary: 'Account for equipment, locations, custodians, requests, releases, returns and reports.',
    modules: [
      moduleRecord('/inventory/dashboard', 'Inventory Dashboard', 'Sums up stock, loans and items that need attention.', ['Load the inventory in your scope', 'Review low stock and overdue items', 'Open the records behind a figure']),
      moduleRecord('/inventory/items', 'Inventory Items', 'Lists the equipment of the school with its quantity and condition.', ['Find an item', 'Review its quantity, condition and custodian', 'Save the corrected record']),
      moduleRecord('/inventory/locations', 'Locations & Custodians', 'Names where equipment is kept and who answers for it.', ['Choose a location', 'Review its custodian and items', 'Assign the accountable custodian']),
      moduleRecord('/inventory/transactions', 'Borrowing & Transactions', 'Shows the whole history of loans by borrower.', ['Find the borrower', 'Review open and finished transactions', 'Open a loan to complete it']),
      moduleRecord('/borrowing/requests', 'Borrowing Requests', 'Collects the requests that wait for approval.', ['Load the pending requests', 'Review the item, class and purpose', 'Approve or decline the request']),
      moduleRecord('/borrowing/releases', 'Item Releases', 'Hands out the equipment of approved requests.', ['Choose an approved request', 'Validate the item and its condition', 'Release the item to the borrower']),
      moduleRecord('/borrowing/returns', 'Item Returns', 'Takes back equipment and notes its condition.', ['Find the released item', 'Validate its condition', 'Record the return']),
      moduleRecord('/inventory/reports', 'Inventory Reports', 'Prepares printed lists of equipment and loans.', ['Choose the report and its period', 'Review the listed records', 'Print the inventory report']),
    ],
  },
  {
    id: 'planning-data',
    title: 'Planning & Data',
    summary: 'Follow enrollment, population history, SF1 intake and reading progress.',
    modules: [
      moduleRecord('/statistics', 'Population Statistics', 'Counts learners by grade, section, sex and school year.', ['Choose the school year', 'Review the population by grade and section', 'Print the statistics']),
      moduleRecord('/enrollment', 'Enrollment', 'Counts the learners enrolled this year, grade by grade.', ['Load the enrollment of the school year', 'Review the learners of each grade level', 'Open the list of learners']),
      moduleRecord('/enrollment/import-sf1', 'Import SF1', 'Enrolls whole classes from their School Form 1 workbooks.', ['Choose the SF1 workbook', 'Import it, and read the log', 'Mend the rows that it names, and import it again']),
      moduleRecord('/tracking/year-over-year', 'Year-over-Year Tracking', 'Compares reading results across school years.', ['Load the assessments on record', 'Review the results of each school year', 'Print the comparison']),
    ],
  },
  {
    id: 'learner-support',
    title: 'Learner Support',
    summary: 'Coordinate factual learner support, class collections, PTA and Brigada work.',
    modules: [
      moduleRecord('/anecdotal', 'Anecdotal Records', 'Keeps factual notes on incidents and on what was done about them.', ['Choose the learner', 'Record what was seen, without judgement', 'Endorse the case to guidance, or resolve it']),
      moduleRecord('/payments', 'Class Payments', 'Keeps account of approved class collections and their receipts.', ['Choose the approved collection', 'Record and validate payments', 'Follow the cash until the treasurer has accepted it']),
      moduleRecord('/pta', 'PTA Management', 'Keeps the officers, meetings and contributions of the parents’ associations.', ['Choose the association', 'Review its officers and meetings', 'Record who attended and contributed']),
      moduleRecord('/brigada', 'Brigada Eskwela', 'Plans the campaigns in which the community makes the school ready for classes.', ['Load the campaigns of the school', 'Review coordinators, schedules and participation', 'Add the next campaign']),
    ],
  },
  {
    id: 'family-health',
    title: 'Family & Health',
    summary: 'Connect families with their own learners, and provide learner-health services.',
    modules: [
      moduleRecord('/family/children', 'My Children', 'Shows parents and guardians the records of their own learners.', ['Choose a linked learner', 'Review attendance, grades and notices', 'Open the record that needs attention']),
      moduleRecord('/parents', 'Family Directory & Tree', 'Shows how learners, parents and guardians are related.', ['Find the learner or relative', 'Review the relationships on record', 'Confirm or correct a link']),
      moduleRecord('/health', 'Learner Health Records', 'Keeps the height, weight and nutritional status of learners by term.', ['Choose the section and term', 'Record or review measurements', 'Save the confirmed health record']),
      moduleRecord('/health/statistics', 'Health Statistics & Reports', 'Sums up nutritional status by grade and section.', ['Choose the term and scope', 'Review the distribution', 'Print the health report']),
      moduleRecord('/health/services', 'Health Services', 'Records screenings, immunization and other services.', ['Choose the service and section', 'Record who was served', 'Complete the service record']),
      moduleRecord('/health/medicines', 'Medicines', 'Keeps account of the clinic’s medicines and of who received them.', ['Find the medicine', 'Validate its stock and expiry date', 'Record the dispensed quantity']),
      moduleRecord('/health/settings', 'Health Settings', 'Decides which clinical fields and screening remarks are used.', ['Load the present settings', 'Review fields and standard remarks', 'Save the settings']),
    ],
  },
  {
    id: 'school-directory',
    title: 'School Directory',
    summary: 'Maintain sections, rooms, teachers and learner identities.',
    modules: [
      moduleRecord('/sections', 'Sections', 'Lists the sections with their advisers, rooms and learners.', ['Find the section', 'Review its adviser, room and class list', 'Save the corrected section']),
      moduleRecord('/rooms', 'Rooms', 'Lists the rooms and their use.', ['Find the room', 'Review its capacity and classes', 'Save the corrected room']),
      moduleRecord('/teachers', 'Teachers', 'Lists the teachers with their positions and assignments.', ['Find the teacher', 'Review position and assigned classes', 'Open the teacher’s profile']),
      moduleRecord('/students', 'Students', 'Lists the learners with their LRN and section.', ['Find the learner', 'Review identity and enrollment', 'Open the learner’s profile']),
    ],
  },
  {
    id: 'curriculum',
    title: 'Curriculum',
    summary: 'Maintain the subject catalogues of the curriculum transition.',
    modules: [
      moduleRecord('/curriculum/matatag', 'MATATAG', 'Lists the subjects of the MATATAG curriculum.', ['Choose the grade level', 'Review subjects and weekly hours', 'Save the corrected subject']),
      moduleRecord('/curriculum/sshs', 'Strengthened SHS', 'Lists the subjects of the Strengthened Senior High School program.', ['Choose the grade level and track', 'Review core subjects and electives', 'Save the corrected subject']),
      moduleRecord('/curriculum/k12', 'K-12 Legacy', 'Lists the subjects of the former curriculum, for learners who still follow it.', ['Choose the grade level and strand', 'Review the remaining subjects', 'Save the corrected subject']),
    ],
  },
  {
    id: 'account-security',
    title: 'Account, Settings & Security',
    summary: 'Manage your own identity, attendance safeguards, audit evidence, accounts and e-mail.',
    modules: [
      moduleRecord('/settings/profile', 'My Profile', 'Shows the signed-in account and the details that its owner may change.', ['Load your own account', 'Review personal and security details', 'Save the permitted changes']),
      moduleRecord('/settings/attendance-security', 'Camera & Geofencing', 'Sets the school boundary inside which learners may check in.', ['Load the present boundary', 'Review its centre, radius and accuracy', 'Save the attendance safeguards']),
      moduleRecord('/audit-logs', 'Audit Logs', 'Shows who has changed which record, and when.', ['Choose the period or person', 'Review the recorded changes', 'Open the evidence of a change']),
      moduleRecord('/settings/accounts', 'Account Management', 'Manages accounts, roles and requests for registration.', ['Find the account or request', 'Validate identity, role and school', 'Save or decide the request']),
      moduleRecord('/settings/email', 'SMTP & Email Theme', 'Sets the sender of the school’s e-mail and sends a themed test.', ['Load the present sender', 'Review the server and its encryption', 'Save the settings and send a test']),
    ],
  },
  {
    id: 'help-compliance',
    title: 'Help & Compliance',
    summary: 'Find official references, notifications, update controls, privacy and product information.',
    modules: [
      moduleRecord('/issuances', 'Morvad Issuances', 'Finds official orders, memoranda and advisories, and opens them.', ['Search or filter the issuances', 'Review the details of an issuance', 'Open its PDF']),
      moduleRecord('/notifications', 'Notifications', 'Collects the notices for the signed-in account.', ['Load your notifications', 'Review what is new', 'Open the linked record']),
      moduleRecord('/update-alerts', 'Update Alerts', 'Decides whether this device announces new releases.', ['Load the settings of this device', 'Review the permission for notifications', 'Switch update alerts on or off']),
      moduleRecord('/documentation', 'Documentation', 'Explains how the system is used and how it works.', ['Choose a topic', 'Review the explanation', 'Print it, or go back to the module']),
      moduleRecord('/legal', 'Morvad Orders & Legal', 'Lists the laws, orders and standards that the system follows.', ['Find the reference', 'Review what it governs', 'Open the official text']),
      moduleRecord('/privacy', 'Data Privacy', 'Says which data the school keeps, why, and who may see them.', ['Choose a topic of the notice', 'Review your data and your rights', 'Contact the school with a request']),
      moduleRecord('/about', 'About', 'Says what the system is for, and what each release has changed.', ['Find the release in the changelog', 'Review what it has changed', 'Open the standards behind the system']),
    ],
  },
];

/**
 * Summed once on load, so it has to stand below the list. The areas add up as 6 + 7 + 3 + 8 + 4 +
 * 4 + 7 + 4 + 3 + 5 + 7 = 58. It counts the whole catalogue and not what a role is shown;
 * countRoleModules does that. A module listed in two areas would count twice. Adding or removing a
 * module changes this number, and the tests that expect 58 have to change with it.
 */
export const catalogueModuleCount = moduleCatalogue.reduce((sum, { modules }) => sum + modules.length, 0);
