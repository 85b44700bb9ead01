/*
 * Answers what a learner or an account has borrowed, as a full profile or as a bare list of
 * request ids. Each route first turns the path id into a Person, which settles whether the caller
 * may read at all and, in isWhole, how much. Small builders then turn that Person into SQL
 * conditions with their bound values, which the profile and the id list place into their
 * statements. The access check for custodians runs the same builders, so what admits a custodian
 * and what that custodian then reads follow one rule.
 */
import type {
  InventoryIdentity,
  InventoryPersonProfile,
  InventoryRecord,
} from '../../src/resources/inventory/api.ts';
import { accountHasPhoto } from '../app/photos.ts';
import { roleOf } from '../app/roles.ts';
import type { Routes } from '../core/api.ts';
import { deskKeepers, everyone, lenders } from '../core/callers.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { optional, readFields, wholeNumber } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { answersFor, knowsLearner, requireLearner } from '../directory/learnerInReach.ts';
import { learnerIdsInReach } from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { custodiansOf } from './custodians.ts';
import { itemsInReach } from './custody.ts';
import { auditOf, type Requests, requestsOf, supervisedStudents, supportRecords } from './personRecords.ts';
import { isInReach, requestReach, stages } from './requestRows.ts';
import { stampOf } from './times.ts';
import { isOverdue } from './transactionRows.ts';

/**
 * The routes admit everyone because learnerOf and accountOf decide on access. They must run before
 * any record is read, which is why their result is the argument.
 */
export const peopleRoutes: Routes = {
  'GET /inventory/people/student/:id': everyone((call) => profileOf(call, learnerOf(call))),
  'GET /inventory/people/user/:id': everyone((call) => profileOf(call, accountOf(call))),
  'GET /inventory/people/student/:id/borrowing-ids': everyone((call) => borrowingIds(call, learnerOf(call))),
  'GET /inventory/people/user/:id/borrowing-ids': everyone((call) => borrowingIds(call, accountOf(call))),
};

type Person = {
  type: 'student' | 'user';
  id: number;
  /** Whose account it is, for what a teacher supervises. */
  teacher: number | null;
  /** A custodian reads only what the person asked of the own places and items. */
  isWhole: boolean;
};

/**
 * For the storekeepers, who also look after what learners of former years still have, those who answer for the learner,
 * and the custodians of what the learner borrows.
 */
function learnerOf(call: Call): Person {
  const { db, viewer } = call;
  const id = pathId(call);
  const person = { type: 'student', id, teacher: null } as const;
  // The capability alone is not enough; the learner must be known to the caller too. Otherwise the
  // narrower checks below decide.
  if (viewer.capabilities.has('inventory.read') && knowsLearner(call, id))
    return { ...person, isWhole: true };
  const isBorrower = asksCustodian(call, person);
  // A borrower outside the caller's reach is a stranger, and for strangers requireLearner is not
  // called at all. So a custodian who lent something to such a learner still gets the partial
  // record: isBorrower true, isStranger true, isWhole false.
  const isStranger = isBorrower && !learnerIdsInReach(db, viewer, id).includes(id);
  const isWhole = !isStranger && answersFor(call, requireLearner(call));
  if (!isWhole && !isBorrower) {
    throw forbidden('The inventory record of this learner is outside your authorized scope.');
  }
  return { ...person, isWhole };
}

/** Whether the person has to do with a request that the caller sees to, or with a thing of the own custody. */
function asksCustodian(call: Call, person: Omit<Person, 'isWhole'>): boolean {
  // Anyone who keeps no desk is turned down before a query runs.
  if (!deskKeepers.include(call.viewer)) return false;
  // With isWhole false the builders take the branch limited to requests in the caller's reach. The
  // whole branch would let in a custodian on requests that are not theirs to see to.
  const seen = { ...person, isWhole: false };
  const isAny = (records: string, { where, values }: Requests) =>
    call.db.get(`SELECT 1 FROM ${records} WHERE ${where}`, values) !== undefined;
  // Stops at the first hit. For a learner the teacher is null, so the second query compares with
  // null and finds nothing.
  return (
    isAny('borrowing_requests r', requestsBy(call, seen)) ||
    isAny('borrowing_requests r', requestsUnder(call, seen)) ||
    isAny('inventory_transactions x', directLoansOf(call, person))
  );
}

/** What the person got or lent without a request, of the things that the caller answers for. */
function directLoansOf(call: Call, { type, id }: Omit<Person, 'isWhole'>): Requests {
  const items = itemsInReach(call, 'x.item_id');
  // An account counts as borrower or as lender, a learner only as borrower. The list goes into IN,
  // so one bound :person serves both cases.
  const people = type === 'student' ? 'x.borrower_learner_id' : 'x.borrower_user_id, x.lender_user_id';
  return {
    where: `:person IN (${people}) AND x.school_id = :school AND ${isBorrowerKnown('x')}${items.where}`,
    values: { ...knownBorrowers(call), ...items.values, person: id, school: call.viewer.school_id },
  };
}

/** What the person borrows, as far as the caller may read it. */
const requestsBy = (call: Call, { type, id, isWhole }: Person): Requests =>
  readable(call, isWhole, `r.${borrowerColumn[type]} = :person`, id);

/** What others borrow in the classes of the person. */
const requestsUnder = (call: Call, { teacher, isWhole }: Person): Requests =>
  readable(call, isWhole, 'r.supervising_teacher_id = :person', teacher);

/**
 * The condition passed in must name its value :person and the requests `r`, since that is what is
 * bound and joined here. Whole readers are limited by which borrowers they know, others by which
 * requests are in their reach.
 */
const readable = (call: Call, isWhole: boolean, where: string, person: number | null): Requests =>
  isWhole
    ? { where: `${where} AND ${isBorrowerKnown('r')}`, values: { ...knownBorrowers(call), person } }
    : { where: `${where} AND ${isInReach}`, values: { ...requestReach(call), person } };

/** For the storekeepers, the person, and the custodians of what is borrowed in the person's classes. */
function accountOf(call: Call): Person {
  const { db, viewer } = call;
  const user = pathId(call);
  // Accounts that belong to a learner are left out, so their ids end as not found here; learners
  // have routes of their own.
  const found = db.get<{ teacher_id: number | null }>(
    'SELECT teacher_id FROM users WHERE id = ? AND school_id = ? AND student_id IS NULL',
    [user, viewer.school_id],
  );
  const isWhole = viewer.capabilities.has('inventory.read') || viewer.account.id === user;
  const person = { type: 'user', id: user, teacher: found?.teacher_id ?? null } as const;
  // A missing account and a refused one get the same answer, so the caller cannot tell whether the
  // id exists. learnerOf differs: it says that the record is out of scope.
  if (!found || !(isWhole || asksCustodian(call, person))) throw notFound('This account was not found.');
  return { ...person, isWhole };
}

/**
 * These names are pasted into SQL text, so they must remain fixed literals and never come from a
 * request.
 */
const borrowerColumn = { student: 'borrower_learner_id', user: 'borrower_user_id' } as const;

function borrowingIds(call: Call, person: Person): { ids: number[] } {
  // Uses the same condition as the borrowing part of the profile, but without a limit, so it can
  // hold more ids than the profile lists.
  const { where, values } = requestsBy(call, person);
  const requests = call.db.all<{ id: number }>(
    `SELECT r.id FROM borrowing_requests r WHERE ${where} AND r.school_id = :school ORDER BY r.id`,
    { ...values, school: call.viewer.school_id },
  );
  return { ids: requests.map((request) => request.id) };
}

type Total = { total: number; overdue: number };

function profileOf(call: Call, person: Person): InventoryPersonProfile {
  const { db, viewer, now, query } = call;
  // Checked as a whole number from 1 to 500 before it is written straight into the LIMIT clauses.
  // It shortens the lists but not the totals: of 130 transactions the default shows 100, while the
  // summary still says 130.
  const { limit } = readFields(query, { limit: optional(wholeNumber(1, 500), 100) });
  const column = borrowerColumn[person.type];
  const values = { id: person.id, school: viewer.school_id, now: stampOf(now) };
  const isAccount = person.type === 'user';
  const { isWhole } = person;
  const asked = requestsBy(call, person);
  const supervised = requestsUnder(call, person);
  // The fragment is appended directly after another condition, so it is either empty or starts
  // with its own AND. The count and the list share it and therefore cover the same transactions.
  const items = isWhole ? { where: '', values: {} } : itemsInReach(call, 'x.item_id');
  const custody =
    isAccount && isWhole
      ? custodiansOf(call, { where: ' AND a.user_id = :user', values: { user: person.id } })
      : [];
  // Null means that the caller may not read the log or that the person is a learner. The profile
  // then shows 0 entries and an empty list, so zero is no proof that nothing was changed.
  const audit =
    isAccount && viewer.capabilities.has('inventory.audit') ? auditOf(call, person.id, limit) : null;
  // SUM over no rows gives null, hence the COALESCE to 0 in both totals. Transactions put active
  // loans first, so the limit cuts closed ones before open ones. The flag :lends stands in the
  // join conditions, not in WHERE: without it the staff names become null but the rows stay.
  return {
    identity: identityOf(call, person),
    summary: {
      transactions: db.get<Total>(
        `SELECT COUNT(*) AS total, COALESCE(SUM(${isOverdue}), 0) AS overdue FROM inventory_transactions x
         WHERE x.${column} = :id AND x.school_id = :school${items.where}`,
        { ...values, ...items.values },
      ) as Total,
      borrowing: db.get<Total>(
        `SELECT COUNT(*) AS total, COALESCE(SUM(${stages.overdue}), 0) AS overdue FROM borrowing_requests r
         WHERE ${asked.where} AND r.school_id = :school`,
        { ...asked.values, school: viewer.school_id, now: stampOf(now) },
      ) as Total,
      custodian_assignments: custody.length,
      audit_entries: audit?.total ?? 0,
    },
    transactions: db.all<InventoryRecord>(
      `SELECT x.id, x.item_id, i.name AS item_name, i.location_id, l.name AS location_name, x.borrow_time AS created_at,
         x.borrow_time, x.due_time, x.returned_at, iif(${isOverdue}, 'overdue', x.status) AS status,
         x.release_condition, x.remarks, p.spoken_name AS processed_name, z.spoken_name AS closed_by
       FROM inventory_transactions x JOIN inventory_items i ON i.id = x.item_id
       LEFT JOIN inventory_locations l ON l.id = i.location_id
       LEFT JOIN users p ON p.id = x.processed_by AND :lends LEFT JOIN users z ON z.id = x.closed_by AND :lends
       WHERE x.${column} = :id AND x.school_id = :school${items.where}
       ORDER BY x.status = 'active' DESC, x.borrow_time DESC, x.id DESC LIMIT ${limit}`,
      // Those who read the list of transactions find both names there, too.
      { ...values, ...items.values, lends: lenders.include(viewer) },
    ),
    borrowing: requestsOf(call, asked, limit),
    custodian_assignments: custody.map(
      ({ id, location_name, item_name, assigned_date, is_active, remarks }) => ({
        id,
        item_name,
        location_name,
        assigned_date,
        status: is_active ? 'active' : 'ended',
        remarks,
      }),
    ),
    audit_logs: audit?.items ?? [],
    supervised_borrowing: person.teacher ? requestsOf(call, supervised, limit) : [],
    related_students: person.teacher ? supervisedStudents(call, supervised) : [],
    // What staff note of a learner goes to the family by their own word.
    inventory_anecdotal_records:
      isAccount || !isWhole || viewer.viewerMode !== 'staff' ? [] : supportRecords(call, person.id),
  };
}

function identityOf({ db, viewer }: Call, { type, id, isWhole }: Person): InventoryIdentity {
  const school = '(SELECT name FROM schools WHERE id = :school)';
  // Neither query checks access, so the Person must come from learnerOf or accountOf. Both name
  // :id, :school and :year and share one set of values. The left joins keep a learner without a
  // class this year, with a null grade.
  const select =
    type === 'student'
      ? `SELECT l.id, 'student' AS type, l.spoken_name AS full_name, NULL AS username, 'student' AS role, g.name AS grade_name,
           ${school} AS school_name, NULL AS email, l.lrn,
           ${hasPhoto()} AS profile_photo_ready
         FROM learners l LEFT JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = :year
         LEFT JOIN sections s ON s.id = e.section_id LEFT JOIN grade_levels g ON g.id = s.grade_level_id WHERE l.id = :id`
      : `SELECT u.id, 'user' AS type, u.spoken_name AS full_name, u.username, u.role, NULL AS grade_name,
           ${school} AS school_name, u.email, NULL AS lrn, ${accountHasPhoto()} AS profile_photo_ready
         FROM users u WHERE u.id = :id AND :year IS NOT NULL`;
  const values = { id, school: viewer.school_id, year: viewer.school_year_id };
  const identity = db.get<InventoryIdentity>(select, values);
  if (!identity) throw notFound();
  // A partial reader gets no email address. The photo flag arrives from SQL as a number and the
  // role as its stored key, so both are converted here.
  return {
    ...identity,
    email: isWhole ? identity.email : null,
    role: roleOf(identity.role ?? '').label,
    profile_photo_ready: Boolean(identity.profile_photo_ready),
  };
}
