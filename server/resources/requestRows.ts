import type { BorrowedItem, BorrowingRequest } from '../../src/resources/borrowing/api.ts';
import { accountHasPhoto } from '../app/photos.ts';
import { roleOf } from '../app/roles.ts';
import { lenders } from '../core/callers.ts';
import type { SqlValue } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';
import { isBorrowerKnown, knownBorrowers } from './borrowerReach.ts';
import { isKeptBy } from './custody.ts';
import { readChecklist } from './inspection.ts';
import { listPage, matches, ofYear, withTime } from './lists.ts';
import { lastCondition } from './pieces.ts';
import { stampOf } from './times.ts';

/** In SQL a request is `r`; of its borrower the learner is `b` and the account `u`. `:now` is the present time. */
export const requestBorrower = `COALESCE(b.spoken_name, u.spoken_name)`;

/** What its borrower still has to bring back. A return that waits to be checked is the custodian's. */
export const isWithBorrower = "(r.return_status = 'active' AND r.return_request_status IS NOT 'pending')";
/** What is reported as lost is unreturned, too, though nobody is reminded to bring it back. */
export const isUnreturned = `(${isWithBorrower} OR (r.return_status = 'active' AND r.return_request_condition IS 'lost'))`;

/** The stages of a request, as its lists, counts and charts know them. What is overdue is still active. */
export const stages = {
  pending: "r.approval_status = 'pending'",
  approved: "r.release_status = 'pending'",
  released: "r.release_status = 'released'",
  active: "r.return_status = 'active'",
  pending_return: "(r.return_status = 'active' AND r.return_request_status = 'pending')",
  overdue: `(${isUnreturned} AND r.return_due_date < :now)`,
  returned: "r.return_status = 'returned'",
  lost: "r.return_status = 'lost'",
} as const;

/** In one word, how far a request has come. */
export const requestStatus = `CASE WHEN ${stages.overdue} THEN 'overdue' ELSE COALESCE(r.return_status,
  iif(r.release_status = 'discarded', 'discarded', r.approval_status)) END`;

/** Where borrowers read of their request. */
export const requestPath = (id: number) => `/inventory/transactions?transaction=${id}`;

const itemsOf = `FROM borrowing_request_items q JOIN inventory_items i ON i.id = q.item_id WHERE q.request_id = r.id`;
export const itemsSummary = `(SELECT group_concat(i.name || iif(q.quantity > 1, ' × ' || q.quantity, ''), ', ') ${itemsOf})`;

const columns = `r.id, r.slip_token, ${requestBorrower} AS borrower_name, b.lrn AS borrower_lrn, b.lrn,
  r.borrower_learner_id AS borrower_student_id, r.borrower_user_id, u.username, u.role,
  iif(b.id IS NULL, ${accountHasPhoto()}, ${hasPhoto('b.id')}) AS profile_photo_ready, g.name AS grade_name, s.section_name,
  j.name AS subject_name, a.id AS supervising_teacher_user_id, t.spoken_name AS supervising_teacher_name,
  ${accountHasPhoto('a')} AS supervising_teacher_profile_photo_ready,
  r.custodian_user_id, k.spoken_name AS custodian_name, r.signatory_choice, r.location_id, l.name AS location_name,
  r.purpose, r.created_at, r.borrow_date, r.usage_start_at, r.usage_end_at, r.return_due_date, r.approval_status,
  r.release_status, iif(${stages.overdue}, 'overdue', r.return_status) AS return_status, r.return_request_status,
  r.released_at, o.spoken_name AS releaser_name, r.release_remarks, r.returned_at, e.spoken_name AS returner_name,
  r.return_remarks, r.return_request_condition, r.return_request_condition AS borrower_return_condition,
  r.return_request_remarks, r.return_request_remarks AS borrower_return_remarks,
  (SELECT COUNT(*) ${itemsOf}) AS item_count, ${itemsSummary} AS items_summary,
  (SELECT i.name ${itemsOf} ORDER BY q.id LIMIT 1) AS item_name,
  (SELECT q.equipment_number ${itemsOf} ORDER BY q.id LIMIT 1) AS equipment_number,
  (SELECT q.serial_number ${itemsOf} ORDER BY q.id LIMIT 1) AS serial_number,
  (SELECT (${lastCondition}) ${itemsOf} ORDER BY q.id LIMIT 1) AS suggested_release_condition`;

export const fromRequests = `FROM borrowing_requests r
  LEFT JOIN learners b ON b.id = r.borrower_learner_id LEFT JOIN users u ON u.id = r.borrower_user_id
  LEFT JOIN sections s ON s.id = r.section_id LEFT JOIN grade_levels g ON g.id = s.grade_level_id
  LEFT JOIN inventory_locations l ON l.id = r.location_id LEFT JOIN subjects j ON j.id = r.subject_id
  LEFT JOIN teachers t ON t.id = r.supervising_teacher_id`;
const fromDetails = `${fromRequests} LEFT JOIN users a ON a.id = (SELECT MIN(id) FROM users WHERE teacher_id = t.id)
  LEFT JOIN users k ON k.id = r.custodian_user_id
  LEFT JOIN users o ON o.id = r.released_by LEFT JOIN users e ON e.id = r.returned_by`;

/** The school's requests that concern the caller: lenders all, custodians what is asked of their places and items, learners their own. */
export const isInReach = `(r.school_id = :school AND (:lends AND ${isBorrowerKnown('r')} OR r.borrower_learner_id = :learner
  OR EXISTS (SELECT 1 ${itemsOf} AND ${isKeptBy(':account')})))`;
export const requestReach = (call: Call) => ({
  ...knownBorrowers(call),
  school: call.viewer.school_id,
  lends: lenders.include(call.viewer),
  learner: call.viewer.account.student_id,
  account: call.viewer.account.id,
});

/** Those of the selected year, and what is still out since earlier ones. */
export const requestsInScope = `${isInReach} AND ${withTime}
  AND ${ofYear('r', stages.active)}`;
export const requestScope = (call: Call) => ({
  ...requestReach(call),
  year: call.viewer.school_year_id,
  now: stampOf(call.now),
});

/** Whether the number of a request or a piece is searched for, such as "#82". An LRN may have it, too. */
const isNumberSearch = (search: string) => /^#\d+$/.test(search);

const hasNumber = `('#' || r.id = :q
  OR EXISTS (SELECT 1 ${itemsOf} AND q.equipment_number || ' ' LIKE '%' || :q || ' %'))`;
const hasWords = matches(
  ...[requestBorrower, 'b.lrn', 'u.username', 'l.name', "'#' || r.id"],
  `(SELECT group_concat(concat_ws(' ', i.name, q.equipment_number, q.serial_number), ' ') ${itemsOf})`,
);
/** In SQL: whether the request has what is searched for, which is bound as `:q`. */
export const requestMatches = (search: string | null) =>
  search && isNumberSearch(search) ? hasNumber : hasWords;

type Conditions = { where: string; values: Record<string, SqlValue> };

/** The newest first. What is said of each is looked up for this page alone: a school has thousands. */
export function requestPage(call: Call, { where, values }: Conditions, size = 30) {
  const { items, pagination } = listPage<{ id: number }>(
    call,
    {
      columns: 'r.id',
      from: `${fromRequests} WHERE ${requestsInScope}${where}`,
      orderBy: 'r.id DESC',
      values: { ...requestScope(call), ...values },
    },
    size,
  );
  const rows = call.db.all<BorrowingRequest>(
    `SELECT ${columns} ${fromDetails} WHERE r.id IN (SELECT value FROM json_each(:ids)) ORDER BY r.id DESC`,
    { ids: idList(items.map(({ id }) => id)), now: stampOf(call.now) },
  );
  return { items: rows.map(present), pagination };
}

const present = (row: BorrowingRequest): BorrowingRequest => ({
  ...row,
  role: row.role && roleOf(row.role).label,
  profile_photo_ready: Boolean(row.profile_photo_ready),
  supervising_teacher_profile_photo_ready: Boolean(row.supervising_teacher_profile_photo_ready),
});

type Schedule = NonNullable<BorrowingRequest['schedule']>;

/** The whole request, of whichever year. The teacher whom it names reads it too, and may do nothing with it. */
export function readRequest(
  call: Call,
  id: number,
  signer: number | null = null,
): { request: BorrowingRequest } {
  const { db, now } = call;
  const row = db.get<BorrowingRequest>(
    `SELECT ${columns} ${fromDetails} WHERE r.id = :id
       AND (${isInReach} OR r.school_id = :school AND r.supervising_teacher_id = :signer)`,
    { ...requestReach(call), id, signer, now: stampOf(now) },
  );
  if (!row) throw notFound('This borrowing request was not found.');
  const schedule = db.get<Schedule>(
    `SELECT p.day AS day_of_week, p.time_start, p.time_end, j.name AS subject_name, t.spoken_name AS teacher_name,
       t.firstname AS teacher_firstname, t.middlename AS teacher_middlename, t.lastname AS teacher_lastname,
       t.suffix AS teacher_suffix
     FROM borrowing_requests r JOIN schedule_entries p ON p.id = r.schedule_entry_id
     JOIN subjects j ON j.id = p.subject_id LEFT JOIN teachers t ON t.id = r.supervising_teacher_id WHERE r.id = ?`,
    [id],
  );
  return { request: { ...present(row), schedule: schedule ?? null, items: requestItems(call, id) } };
}

function requestItems({ db }: Call, request: number): BorrowedItem[] {
  const rows = db.all<BorrowedItem>(
    `SELECT q.id, q.item_id AS inventory_item_id, i.name AS item_name, i.code AS inventory_code, q.equipment_number,
       q.serial_number, q.quantity, i.unit, i.icon, i.image_url, c.name AS category_name, q.release_condition,
       q.release_condition_checklist, q.return_condition, r.return_request_condition AS borrower_return_condition,
       q.return_condition_checklist
     FROM borrowing_request_items q JOIN borrowing_requests r ON r.id = q.request_id
     JOIN inventory_items i ON i.id = q.item_id
     LEFT JOIN inventory_categories c ON c.id = i.category_id WHERE q.request_id = ? ORDER BY q.id`,
    [request],
  );
  return rows.map((row) => ({
    ...row,
    release_condition_checklist: readChecklist(row.release_condition_checklist),
    return_condition_checklist: readChecklist(row.return_condition_checklist),
  }));
}
