/*
 * Builds the page of accounts that a manager works with, together with the waiting registrations,
 * the choices for its forms and the totals. Most of it is assembled from pieces of SQL that count
 * on the alias `u` for users. accountsInReach gives the condition for what the viewer may see, and
 * the list, the totals and the lookup of a single account all use it, so they agree on who is
 * visible. Viewers who don't manage accounts get the registrations and the totals of their own
 * learners only.
 */
import type { AccountDirectory, AccountRecord } from '../../../src/home/accounts/records.ts';
import { withClass } from '../../app/accounts.ts';
import { everyRole, roleOf } from '../../app/roles.ts';
import { schoolsInReach } from '../../app/viewer.ts';
import type { SqlValue } from '../../core/database.ts';
import { notFound } from '../../core/errors.ts';
import { id, oneOf, optional, readFields } from '../../core/fields.ts';
import { limitOf, pageOf } from '../../core/pages.ts';
import type { Call } from '../../core/request.ts';
import type { Account } from '../../core/viewer.ts';
import { columnsHold } from '../../core/wordSearch.ts';
import { hasLeft } from '../../directory/employment.ts';
import { editableSections } from '../../directory/learners.ts';
import { amongPresent, idList, inPresentYear, learnersWithinScope } from '../../directory/reach.ts';
import { chosenRoles, managesAccounts, mayManage, roleChoices, sameRoles } from './rights.ts';
import { requestsInScope } from './shownRequests.ts';

/** In SQL, of an account `u`: whose it is. One without a record of its person is the system's. */
const identityType = `CASE WHEN u.student_id IS NOT NULL THEN 'learner' WHEN u.teacher_id IS NOT NULL THEN 'staff'
  WHEN u.parent_id IS NOT NULL THEN 'family' WHEN u.role IN ('student', 'parent', 'guardian', 'superadmin', 'admin')
  THEN 'system' ELSE 'staff' END`;

/** By account, the main role of those whom the list of sections makes an adviser. */
function advisersByClass({ db }: Call): string {
  // Only advisers of the current year's sections are looked at. `withClass` hands back the very
  // same object if the class changes nothing, so comparing by identity tells who gets another main
  // role. The result is a JSON object from account number to role, which SQL reads with a path
  // such as `$.12` for account 12.
  const teachers = db.all<Account>(
    `SELECT * FROM users WHERE teacher_id IN (
       SELECT s.adviser_id FROM sections s JOIN school_years y ON y.id = s.school_year_id WHERE y.is_current = 1)`,
  );
  const advisers = teachers.flatMap((account) => {
    const present = withClass(db, account);
    return present === account ? [] : [[account.id, present.role]];
  });
  return JSON.stringify(Object.fromEntries(advisers));
}

/** In SQL, of an account `u`: the main role that `advisersByClass` gives it, if any. */
const roleByClass = "(:advisers ->> ('$.' || u.id))";

/**
 * Sorting goes by the label that people read, not by the stored slug. It needs `:advisers` to be
 * bound, as every use of `roleByClass` does.
 */
const roleLabel = `CASE COALESCE(${roleByClass}, u.role) ${everyRole.map((slug) => `WHEN '${slug}' THEN '${roleOf(slug).label}'`).join(' ')} END`;

/**
 * Parents may have this as their main role or as a further one in the JSON list `roles`.
 */
const isParent = "(u.role = 'parent' OR 'parent' IN (SELECT value FROM json_each(u.roles)))";
/** Whether someone can come in with it: a teacher who has left may still do so as a parent. */
const isOpen = `(u.is_active AND (${isParent} OR NOT ${hasLeft()}))`;

/**
 * Accounts without a school or teacher record stay in, thanks to the left joins. A photo may
 * belong to the learner, the teacher, the parent or the account itself: the parent's counts only
 * without a teacher record, and the account's only without any record. A pair with NULL in it
 * matches no photo, which rules out the kinds that don't apply.
 */
const select = `SELECT u.*, ${identityType} AS identity_type, s.name AS school_name,
    COALESCE(t.position, u.position) AS shown_position,
    ${hasLeft()} AS has_left, t.employment_status_date AS left_on, ${isParent} AS is_parent,
    EXISTS (SELECT 1 FROM photos p WHERE (p.owner_type, p.owner_id) IN (
      VALUES ('student', u.student_id), ('school_photo', u.student_id), ('teacher', u.teacher_id),
        ('parent', iif(u.teacher_id, NULL, u.parent_id)),
        ('account', iif(COALESCE(u.student_id, u.teacher_id, u.parent_id), NULL, u.id)))) AS has_photo
  FROM users u LEFT JOIN schools s ON s.id = u.school_id LEFT JOIN teachers t ON t.id = u.teacher_id`;

/**
 * SQLite has no booleans, so the flags arrive as 0 or 1 and are converted in `presented`.
 */
type Row = Account & {
  identity_type: AccountRecord['identity_type'];
  school_name: string | null;
  shown_position: string | null;
  has_left: number;
  left_on: string | null;
  is_parent: number;
  has_photo: number;
};

/**
 * The keys are the only values accepted for `sort`, and the SQL put into ORDER BY comes from here,
 * not from the query. By status, ascending order puts closed accounts first.
 */
const sorts = {
  name: 'u.sort_name',
  username: 'u.username',
  identity_type: identityType,
  role: roleLabel,
  school: 's.name',
  status: isOpen,
};

/** Whoever waits for approval is a request, not yet an account. */
const isAccount = "u.access_state = 'active'";

/**
 * The accounts that a manager sees: of the schools in reach, and for all schools those of none. Who manages a part of the
 * school sees the learners and parents of that part; whose an account will be that opens no record yet, nobody knows.
 */
function accountsInReach(call: Call) {
  // A null `:known` means no limit to a part of the school. Otherwise staff stay visible, learners
  // must be among the known ones, and parents must be linked to one of them. A learner's or
  // parent's account without a record is then left out. Alternatives stand in brackets, so callers
  // can append further conditions with AND.
  const { db, viewer } = amongPresent(call);
  const schools = schoolsInReach(db, viewer.account, viewer);
  return {
    schools,
    where: `${isAccount} AND (u.school_id IN (SELECT value FROM json_each(:schools)) OR (:global AND u.school_id IS NULL))
      AND (:known IS NULL OR u.teacher_id IS NOT NULL
        OR (COALESCE(u.student_id, u.parent_id) IS NULL AND u.role NOT IN ('student', 'parent', 'guardian'))
        OR u.student_id IN (SELECT value FROM json_each(:known))
        OR u.parent_id IN (SELECT parent_id FROM family_links WHERE learner_id IN (SELECT value FROM json_each(:known))))`,
    values: {
      schools: idList(schools.map((school) => school.id)),
      global: viewer.reach.has('everywhere'),
      known: learnersWithinScope(db, viewer),
    },
  };
}

export function accountDirectory(call: Call): AccountDirectory {
  const { db, viewer } = call;
  const registration_requests = requestsInScope(call);
  const pending_registrations = registration_requests.length;
  const forms = { registration_requests, school_year_id: viewer.school_year_id };
  // Keeps the shape of the full answer, so the page can read the same fields for both kinds of
  // viewers.
  if (!managesAccounts(viewer)) {
    return {
      ...forms,
      items: [],
      pagination: pageOf({}, 0),
      roles: [],
      schools: [],
      grade_levels: [],
      sections: [],
      summary: { ...countLearners(call), pending_registrations },
      permissions: { can_manage_accounts: false, can_reset_passwords: false },
    };
  }
  // Worked out once and shared, so the list, the choice of schools and sections, and the totals
  // follow the same limits.
  const reach = accountsInReach(call);
  // The page must be read before the sections, because those held by its accounts are added to the
  // choice. One of another year gets its label, as in "Ilang-Ilang (2027-2028)", so that it isn't
  // taken for a present one.
  const page = accountPage(call, reach);
  return {
    ...forms,
    ...page,
    roles: roleChoices(viewer),
    schools: reach.schools,
    grade_levels: db.all('SELECT id, level FROM grade_levels ORDER BY level'),
    sections: db.all(
      // An account may be limited to sections that are closed or of another year: they can be taken away from it.
      `SELECT s.id, s.section_name || iif(s.school_year_id = :year, '', ' (' || y.label || ')') AS name,
         g.level AS grade_level, s.school_id
       FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id JOIN school_years y ON y.id = s.school_year_id
       WHERE s.id IN (SELECT value FROM json_each(:held))
         OR (s.is_active = 1 AND s.school_year_id = :year AND s.school_id IN (SELECT value FROM json_each(:schools)))
       ORDER BY s.school_year_id = :year DESC, g.level, s.section_name`,
      {
        year: viewer.school_year_id,
        schools: reach.values.schools,
        held: idList(page.items.flatMap(({ section_ids }) => section_ids)),
      },
    ),
    summary: { ...countAccounts(call, reach), pending_registrations },
    permissions: { can_manage_accounts: true, can_reset_passwords: true },
  };
}

/**
 * The names bound in `values` must cover the placeholders in `where`; conditions are joined by
 * merging both.
 */
type Condition = { where: string; values: Record<string, SqlValue> };

function accountPage(call: Call, reach: Condition) {
  const { db, query } = call;
  const asked = readFields(query, {
    identity_type: optional(oneOf('learner', 'family', 'staff', 'system')),
    status: optional(oneOf('active', 'inactive', 'all'), 'active'),
    school_id: optional(id),
    sort: optional(oneOf(...(Object.keys(sorts) as (keyof typeof sorts)[])), 'name'),
    direction: optional(oneOf('asc', 'desc'), 'asc'),
  });
  // The columns carry the aliases of `select`, so this condition works only in a query built on
  // it.
  const search = columnsHold(
    ['u.search_text', 'u.username', 'u.email', 't.position', 'u.position'],
    query.q ?? '',
  );
  // Each filter has a value that switches it off: '[]' for the role, null for type and school,
  // 'all' for the status. Advisers by class are found as such even if their stored role is
  // another. The status compares two truth values: for 'inactive' the right side is 0, which
  // leaves the accounts that aren't open.
  const where = `${reach.where} AND ${search.where}
    AND (:role = '[]' OR u.role IN (SELECT value FROM json_each(:role))
      OR (${roleByClass} IS NOT NULL AND 'class_adviser' IN (SELECT value FROM json_each(:role)))
      OR EXISTS (SELECT 1 FROM json_each(u.roles) r WHERE r.value IN (SELECT value FROM json_each(:role))))
    AND (:identity IS NULL OR ${identityType} = :identity) AND (:school IS NULL OR u.school_id = :school)
    AND (:status = 'all' OR ${isOpen} = (:status = 'active'))`;
  const values = {
    ...reach.values,
    ...search.values,
    advisers: advisersByClass(call),
    role: JSON.stringify(query.role ? sameRoles(query.role) : []),
    identity: asked.identity_type,
    school: asked.school_id,
    status: asked.status,
  };
  // Counted first, since the page is worked out from the total. It uses the same joins and values
  // as the rows, so both filter alike.
  const found = db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM (${select} WHERE ${where})`, values);
  const pagination = pageOf(query, found?.n ?? 0);
  // Name and number break ties. Without them, accounts with equal values could appear on two pages
  // or on none.
  const rows = db.all<Row>(
    `${select} WHERE ${where}
     ORDER BY ${sorts[asked.sort]} ${asked.direction}, u.sort_name, u.id ${limitOf(pagination)}`,
    values,
  );
  return { items: rows.map((row) => presented(call, row)), pagination };
}

function presented({ db, viewer }: Call, row: Row): AccountRecord {
  const { identity_type } = row;
  // The order matters for accounts with several records: the learner's comes before the teacher's.
  // A parent's account is shown under its own number.
  const [photo_type, photo_id] = row.student_id
    ? ['student', row.student_id]
    : row.teacher_id
      ? ['teacher', row.teacher_id]
      : ['account', row.id];
  // The role of learners and families follows from whose account it is, so the form gets it as
  // fixed. An empty `role_lock` leaves the choice open.
  const isLocked = identity_type === 'learner' || identity_type === 'family';
  return {
    id: row.id,
    username: row.username,
    email: row.email,
    full_name: row.spoken_name,
    firstname: row.firstname,
    middlename: row.middlename,
    lastname: row.lastname,
    suffix: row.suffix,
    ...chosenRoles(row),
    role_label: roleOf(withClass(db, row).role).label,
    role_lock: isLocked ? chosenRoles(row).role : '',
    identity_type,
    school_id: row.school_id,
    school_name: row.school_name,
    is_active: Boolean(row.is_active),
    left: row.has_left ? { on: row.left_on, is_parent: Boolean(row.is_parent) } : null,
    position: row.shown_position,
    grade_level_ids: JSON.parse(row.grade_scope),
    section_ids: JSON.parse(row.section_scope),
    sso_provider: row.sso_provider,
    sso_status: row.sso_provider ? 'linked' : null,
    photo_type,
    photo_id,
    profile_photo_ready: Boolean(row.has_photo),
    is_own: row.id === viewer.account.id,
    can_edit: mayManage(viewer, row),
  };
}

/** An account as its form shows it, and as it is stored; not found beyond the manager's schools. */
export function accountInReach(call: Call, account: number): { shown: AccountRecord; stored: Account } {
  // An account out of reach gives the same answer as one that doesn't exist, and so does one that
  // still waits for approval.
  const { where, values } = accountsInReach(call);
  const stored = call.db.get<Row>(`${select} WHERE ${where} AND u.id = :account`, { ...values, account });
  if (!stored) throw notFound('This account was not found.');
  return { shown: presented(call, stored), stored };
}

/**
 * SUM over no rows is NULL, so COALESCE makes it 0. With 5 accounts of which 3 are open,
 * `inactive` is 2. There is no join here, so `isOpen` must get by with `u` alone.
 */
const counts = `SELECT COUNT(*) AS total, COALESCE(SUM(${isOpen}), 0) AS active,
  COUNT(*) - COALESCE(SUM(${isOpen}), 0) AS inactive FROM users u`;
type Counts = { total: number; active: number; inactive: number };

/**
 * The filters of the list don't apply: these totals cover all accounts in reach. An aggregate
 * without grouping gives exactly one row, so the result is never undefined.
 */
const countAccounts = ({ db }: Call, { where, values }: Condition) =>
  db.get<Counts>(`${counts} WHERE ${where}`, values) as Counts;

/** For those who let learners in: the accounts of the learners whose class lists they keep. */
function countLearners(call: Call): Counts {
  // A learner on several of these lists counts once, since IN only asks whether they are on one.
  // Without any sections the totals are 0.
  const sections = idList(editableSections(inPresentYear(call)).map((section) => section.id));
  return call.db.get<Counts>(
    `${counts} WHERE ${isAccount} AND u.student_id IN (
       SELECT learner_id FROM class_lists WHERE section_id IN (SELECT value FROM json_each(?)))`,
    [sections],
  ) as Counts;
}
