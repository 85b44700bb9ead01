/*
 * Lists textbook assignments and takes each from handing out to taking back. `assign` stores a row
 * that counts as out at once; if the viewer can't manage the library, it waits for `approve`
 * before `act` accepts anything on it. `act` then confirms receipt, notes a requested return, or
 * closes the row as returned, lost or damaged, keeping the title's number of copies in step.
 * `approve` and `act` both load their row through `openAssignment`, which decides whether it may
 * still be changed.
 */
import { digestOf } from '../../src/app/http/formerValues.ts';
import type { LibraryAssignment } from '../../src/resources/library/api.ts';
import type { Routes } from '../core/api.ts';
import { anyOf, encoders, everyone, lenders } from '../core/callers.ts';
import { insertRow, updateRow } from '../core/changeRow.ts';
import { manilaDate } from '../core/clock.ts';
import { forbidden, invalid, notFound, RequestError } from '../core/errors.ts';
import { date, id, oneOf, optional, readFields, recentDate, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNow, undoable } from '../core/undoable.ts';
import { requireInYear, yearSpan } from '../scheduling/yearLimits.ts';
import { subjectOfBook } from './bookSubject.ts';
import { checklist, condition, readChecklist, returnCondition } from './inspection.ts';
import { findCopy, loseCopy, requireBook, requireCopy } from './libraryBooks.ts';
import { circulationList } from './libraryLists.ts';
import { copyText } from './libraryLoanSteps.ts';
import { settleLibrary, tellLibrary } from './libraryNews.ts';
import { isReaderKnown, libraryPermissions, requireReader } from './libraryRights.ts';
import { newSlipToken } from './slipToken.ts';
import { tellReader } from './tellReader.ts';

const givers = anyOf(lenders, encoders);

/** Where learners read of their own: the library's list of textbooks is for those who give them out. */
const textbooksOf = (learner: number) => `/students/${learner}?tab=library`;

/**
 * Approval is for lenders alone, while `givers` opens the other two changes to encoders as well.
 * `act` therefore has to check again before it closes an assignment.
 */
export const assignmentRoutes: Routes = {
  'GET /library/assignments': everyone(listAssignments),
  'POST /library/assignments': undoable(givers(assign), isNow('library_assignments', "status <> 'assigned'")),
  'POST /library/assignments/:id/review': lenders(approve),
  'POST /library/assignments/:id/action': givers(act),
};

function listAssignments(call: Call) {
  const { can_manage, can_assign } = libraryPermissions(call.viewer);
  // The SQL pieces are written for the alias `a`, and `columns` can name `t`, `i`, `p` and `o`
  // only because `joins` defines them. The left joins keep a row that has no approver or closer
  // yet, with null for the name.
  return circulationList<LibraryAssignment>(
    call,
    {
      table: 'library_assignments',
      date: 'a.assigned_date',
      open: "a.status = 'assigned'",
      status: 'a.status',
      approval: 'a.approval_status',
      isBroughtBack: "a.status = 'assigned' AND a.return_status = 'pending'",
      columns: `a.slip_token, t.spoken_name AS issuing_teacher_name, i.spoken_name AS issued_by,
        p.spoken_name AS approved_by, p.spoken_name AS librarian_name, o.spoken_name AS closed_by,
        a.assigned_date, a.return_due_date, a.received_at, a.returned_date, a.return_status, a.release_condition, a.release_condition_checklist,
        a.release_remarks, a.student_return_condition, a.student_return_remarks, a.return_condition,
        a.return_condition_checklist, a.remarks`,
      joins: `LEFT JOIN teachers t ON t.id = a.issuing_teacher_id LEFT JOIN users i ON i.id = a.issued_by
        LEFT JOIN users p ON p.id = a.approved_by LEFT JOIN users o ON o.id = a.closed_by`,
    },
    (row) => {
      // The flags tell the client which steps to offer. A manager isn't offered a return request
      // because they can close the row directly; `act` still accepts one from them, but then sends
      // the library no notice.
      const isOut = row.status === 'assigned';
      const isApproved = row.approval_status === 'approved';
      return {
        ...row,
        subject_name: subjectOfBook(call.db, row),
        profile_photo_ready: Boolean(row.profile_photo_ready),
        release_condition_checklist: readChecklist(row.release_condition_checklist),
        return_condition_checklist: readChecklist(row.return_condition_checklist),
        can_review: can_manage && isOut && !isApproved,
        can_receive: can_assign && isOut && isApproved && !row.received_at,
        can_request_return:
          can_assign && !can_manage && isOut && isApproved && row.return_status !== 'pending',
        // What was lost turns up or is paid for, and a slip is put right.
        can_close: can_manage && isApproved && row.status !== 'returned',
      };
    },
  );
}

/**
 * The refusals come before the insert, so a refused request stores no assignment and tells nobody.
 * `given` is spread into the row as it is, so its names must be column names; `student_id` is
 * taken out because the column is `learner_id`.
 */
function assign(call: Call): { id: number } {
  const { db, viewer } = call;
  const { can_manage } = libraryPermissions(viewer);
  const { student_id, ...given } = readFields(call.body, {
    book_id: id,
    book_number: text(60),
    student_id: id,
    issuing_teacher_id: id,
    subject_id: optional(id),
    assigned_date: recentDate(call.now),
    return_due_date: optional(date),
    release_condition: condition,
    release_condition_checklist: checklist('book'),
    release_remarks: optional(text(2_000)),
  });
  const reader = requireReader(call, student_id);
  // A book due back on the very day it is issued is accepted, and so is one without a due date.
  if (given.return_due_date && given.return_due_date < given.assigned_date) {
    throw invalid({ return_due_date: ['The return is due before the book is issued.'] });
  }
  // Searching within the viewer's school keeps a teacher id of another school from being stored.
  if (
    !db.get('SELECT 1 FROM teachers WHERE id = ? AND school_id = ?', [
      given.issuing_teacher_id,
      viewer.school_id,
    ])
  ) {
    throw invalid({ issuing_teacher_id: ['This teacher was not found.'] });
  }
  // With a former year chosen, a book of today would stand in that year's School Form 3 alone.
  const year = yearSpan(db, viewer.school_year_id);
  // As long as the chosen year hasn't ended, this check is skipped. After its end, the one issue
  // date is passed as both start and end, since a span is expected.
  if (manilaDate(call.now) > year.end) {
    requireInYear(year, 'assigned_date', { start: given.assigned_date, end: given.assigned_date });
  }
  // This runs before `requireCopy`, which would often refuse the same entry too, but without
  // naming the colleague who made the first one.
  refuseEnteredTwice(call, reader.id, given);
  requireCopy(call, given.book_id, given.book_number);
  // Status 'assigned' takes the copy out of the available ones right away, even while approval is
  // pending, so the same copy can't be promised twice. The section is stored too, and `act` later
  // passes it on when a return is requested.
  const assignmentId = insertRow(call, 'library_assignments', {
    ...given,
    learner_id: reader.id,
    section_id: reader.section_id,
    school_year_id: viewer.school_year_id,
    status: 'assigned',
    approval_status: can_manage ? 'approved' : 'pending',
    issued_by: viewer.account.id,
    approved_by: can_manage ? viewer.account.id : null,
    slip_token: newSlipToken('LIB'),
  });
  tellReader(call, reader.id, 'A textbook was issued to you', given.book_id, {
    path: textbooksOf(reader.id),
  });
  // The title is read with `requireBook`, as `requireCopy` would now find the copy just given out
  // and refuse it.
  call.event.details = copyText(requireBook(call, given.book_id).title, given.book_number, 'given out');
  if (!can_manage) tellLibrary(call, 'approval', reader);
  return { id: assignmentId };
}

/** "12", "012" and "MATH-012" are one copy. */
const copyNumber = (text: string | null) => /(\d+)\D*$/.exec(text ?? '')?.[1]?.replace(/^0+/, '');

/** Adviser and library may both enter a book that was handed out. Another copy is no mistake: a lost one is replaced. */
function refuseEnteredTwice(
  { db, viewer }: Call,
  learner: number,
  { book_id, book_number }: { book_id: number; book_number: string },
): void {
  // The last run of digits counts, without its leading zeros: "MATH-012" gives "012" and then
  // "12", and "12A" gives "12" too. A number without digits gives undefined, which the search
  // below never treats as a match.
  const number = copyNumber(book_number);
  // `IS NOT` also finds rows without an issuer, which `<>` would drop because a comparison with
  // null is never true. The viewer's own entries are left to `requireCopy`.
  const entered = db
    .all<{ book_number: string | null; name: string | null }>(
      `SELECT a.book_number, i.spoken_name AS name FROM library_assignments a LEFT JOIN users i ON i.id = a.issued_by
       WHERE a.learner_id = ? AND a.book_id = ? AND a.status = 'assigned' AND a.issued_by IS NOT ?`,
      [learner, book_id, viewer.account.id],
    )
    .find((one) => number !== undefined && copyNumber(one.book_number) === number);
  if (!entered) return;
  const problem = `${entered.name ?? 'A colleague'} has entered this book for this learner already, as copy ${entered.book_number}. If this is another copy, have that one taken back first.`;
  throw invalid({ book_number: [problem] });
}

/**
 * The query in `openAssignment` selects `a.*`, so rows carry more than is listed here. A further
 * column has to be added to this type before the steps below can use it.
 */
type Stored = {
  id: number;
  book_id: number;
  title: string;
  book_number: string | null;
  learner_id: number;
  section_id: number | null;
  status: string;
  approval_status: string;
  received_at: string | null;
  returned_date: string | null;
  remarks: string | null;
};

/**
 * The assignment of the path, if its learner is in the viewer's reach and the book is still out. Who leaves the school has
 * to bring it back, too. Whoever has read that it is lost or damaged may correct that.
 */
function openAssignment(call: Call): Stored {
  const found = call.db.get<Stored>(
    `SELECT a.*, b.title FROM library_assignments a JOIN library_books b ON b.id = a.book_id
     WHERE a.id = ? AND b.school_id = ?`,
    [pathId(call), call.viewer.school_id],
  );
  // An assignment out of the viewer's reach gets the same answer as one that doesn't exist.
  if (!found || !isReaderKnown(call, found.learner_id))
    throw notFound('This textbook assignment was not found.');
  // The caller must have seen the status that is stored now. If they read 'assigned' and a
  // colleague has since recorded 'lost', the digests differ and the request is refused instead of
  // overwriting that. 'returned' can't be corrected here at all.
  const corrects = found.status !== 'returned' && call.formerValues.get('status') === digestOf(found.status);
  if (found.status !== 'assigned' && !corrects)
    throw new RequestError(422, 'This textbook has been taken back already.');
  return found;
}

function approve(call: Call) {
  readFields(call.body, { decision: oneOf('approve') });
  const { id, approval_status, title, book_number } = openAssignment(call);
  // Refusing a second approval keeps the first approver on record.
  if (approval_status !== 'pending') throw new RequestError(422, 'This assignment is approved already.');
  // No copy is counted here: the row has held its copy since `assign`.
  updateRow(call, 'library_assignments', id, {
    approval_status: 'approved',
    approved_by: call.viewer.account.id,
  });
  settleLibrary(call);
  call.event.details = copyText(title, book_number, 'approved');
  return { id };
}

function act(call: Call) {
  const former = openAssignment(call);
  const { id, book_id, learner_id, section_id, approval_status, received_at } = former;
  const { can_manage } = libraryPermissions(call.viewer);
  if (approval_status !== 'approved')
    throw new RequestError(422, 'The library has yet to approve this assignment.');
  const sent = readFields(call.body, {
    action: oneOf('receive', 'request_return', 'returned', 'lost', 'damaged'),
    condition: optional(returnCondition, 'good'),
    condition_checklist: checklist('book'),
    remarks: optional(text(2_000)),
  });
  call.event.details = copyText(former.title, former.book_number, sent.action);
  const change = (changes: Parameters<typeof updateRow>[3]) =>
    updateRow(call, 'library_assignments', id, changes);
  if (sent.action === 'receive') {
    if (received_at) throw new RequestError(422, 'Its receipt is confirmed already.');
    change({ received_at: call.recordedAt });
  } else if (sent.action === 'request_return') {
    // The status stays 'assigned', so the copy still counts as out until the library closes the
    // row. The learner's condition and remarks have columns of their own, but the checklist shares
    // one with the closing step, which overwrites it.
    change({
      return_status: 'pending',
      student_return_condition: sent.condition,
      return_condition_checklist: sent.condition_checklist,
      student_return_remarks: sent.remarks,
    });
    if (!can_manage) tellLibrary(call, 'textbookReturn', { id: learner_id, section_id });
  } else {
    // From here on the row is closed or corrected, which changes the stock, so being one of the
    // `givers` isn't enough.
    if (!can_manage) throw forbidden('Only the library takes textbooks back.');
    // A book that is reported lost doesn't come back as returned, whichever field says so.
    const status = sent.condition === 'lost' ? 'lost' : sent.action;
    // A row that isn't 'assigned' is lost or damaged at this point, and its copy was taken off the
    // total earlier. It is put back first and taken off again if the new status calls for it. With
    // 9 copies left after a loss, 'returned' makes 10, while 'damaged' goes to 10 and back to 9.
    if (former.status !== 'assigned') findCopy(call.db, book_id);
    if (status !== 'returned') loseCopy(call.db, book_id);
    // `closed_by` changes only with the status, so a corrected remark keeps the name of whoever
    // closed the row. A date already stored survives a change from damaged to returned, and a lost
    // book has none. Old remarks are dropped when the status changes, because they described the
    // former one.
    change({
      status,
      ...(status !== former.status && { closed_by: call.viewer.account.id }),
      return_status: null,
      returned_date:
        status === 'lost' ? null : (former.returned_date ?? manilaDate(new Date(call.recordedAt))),
      return_condition: status === 'returned' ? sent.condition : status,
      return_condition_checklist: sent.condition_checklist,
      remarks: sent.remarks ?? (status === former.status ? former.remarks : null),
    });
    // Only what was noted of it is new.
    if (status === former.status) return { id };
    // The learner hears of a new status only; a repeated one has already left the method above.
    tellReader(
      call,
      learner_id,
      status === 'returned' ? 'Your textbook is returned' : `Your textbook is recorded as ${status}`,
      book_id,
      { path: textbooksOf(learner_id) },
    );
    settleLibrary(call);
  }
  return { id };
}
