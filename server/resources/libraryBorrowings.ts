/*
 * Serves the library's loans to learners: their list, the opening of a loan, and the route by
 * which takeLoanStep moves it on. Staff and learners share these routes, and the rights from
 * libraryPermissions decide what either side may do. A loan opened by staff starts as 'borrowed'
 * with a copy number; one opened by a learner starts as 'requested' without a copy, which the
 * release adds. The list gives each row flags for the steps its viewer can take, while
 * takeLoanStep checks right and stage on its own.
 */
import type { LibraryBorrowing } from '../../src/resources/library/api.ts';
import { requireLocation } from '../attendance/boundary.ts';
import type { Routes } from '../core/api.ts';
import { anyOf, everyone, holders, lenders } from '../core/callers.ts';
import { insertRow } from '../core/changeRow.ts';
import { manilaDate } from '../core/clock.ts';
import { invalid } from '../core/errors.ts';
import { date, id, optional, readFields, recentDate, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { isNow, undoable } from '../core/undoable.ts';
import { isPresentYear } from '../directory/schoolYear.ts';
import { requireInYear, yearSpan } from '../scheduling/yearLimits.ts';
import { condition, readChecklist } from './inspection.ts';
import { requireBook, requireCopy } from './libraryBooks.ts';
import { circulationList } from './libraryLists.ts';
import { copyText, takeLoanStep } from './libraryLoanSteps.ts';
import { tellLibrary } from './libraryNews.ts';
import { libraryPermissions, requireReader } from './libraryRights.ts';
import { tellReader } from './tellReader.ts';

const borrowers = anyOf(lenders, holders('inventory.self.borrow'));

const isOver = "status IN ('returned', 'lost', 'rejected', 'cancelled')";

export const loanRoutes: Routes = {
  'GET /library/borrowings': everyone(listBorrowings),
  'POST /library/borrowings': undoable(borrowers(lend), isNow('library_borrowings', isOver)),
  'POST /library/borrowings/:id/action': borrowers(takeLoanStep),
};

/**
 * A book whose return is merely announced still counts as out until the library closes the loan.
 * Through ofYear this also keeps unfinished loans of earlier years in the list. The alias `a` is
 * the one that circulationList gives the record.
 */
const isOut = "a.status IN ('borrowed', 'return_requested')";

function listBorrowings(call: Call) {
  const { viewer, now } = call;
  const { can_manage, can_request } = libraryPermissions(viewer);
  // 'overdue' is worked out here, not stored: a loan due on the 10th is still 'borrowed' on the
  // 10th and 'overdue' on the 11th. The status filter compares with this shown value, so asking
  // for 'borrowed' leaves the late ones out.
  return circulationList<LibraryBorrowing>(
    call,
    {
      table: 'library_borrowings',
      date: 'a.borrow_date',
      open: isOut,
      status: `iif(a.status = 'borrowed' AND a.due_date < '${manilaDate(now)}', 'overdue', a.status)`,
      approval: `CASE a.status WHEN 'requested' THEN 'pending' WHEN 'rejected' THEN 'rejected'
        WHEN 'cancelled' THEN NULL ELSE 'approved' END`,
      columns: `t.spoken_name AS released_to_teacher_name, a.borrow_date, a.due_date, a.return_date, a.received_at,
        o.spoken_name AS released_by, p.spoken_name AS processed_by, a.fine_amount, a.fine_paid, a.release_condition,
        a.release_condition_checklist, a.return_condition, a.return_condition_checklist, a.remarks`,
      joins: `LEFT JOIN teachers t ON t.id = a.released_to_teacher_id LEFT JOIN users o ON o.id = a.released_by
        LEFT JOIN users p ON p.id = a.processed_by`,
    },
    (row) => {
      // The row carries the shown status, so a stored 'borrowed' may arrive as 'overdue'; both
      // must count, or late books would lose their steps.
      const isWithReader = row.status === 'borrowed' || row.status === 'overdue';
      const isOwn = can_request && row.student_id === viewer.account.student_id;
      // These flags follow the stages in `steps` of takeLoanStep and have to change with them. A
      // lost loan can be closed again because its record may be corrected.
      return {
        ...row,
        profile_photo_ready: Boolean(row.profile_photo_ready),
        fine_paid: Boolean(row.fine_paid),
        release_condition_checklist: readChecklist(row.release_condition_checklist),
        return_condition_checklist: readChecklist(row.return_condition_checklist),
        can_receive: isOwn && isWithReader && !row.received_at,
        can_review: can_manage && row.status === 'requested',
        can_request_return: isOwn && isWithReader,
        can_cancel: isOwn && row.status === 'requested',
        can_close: can_manage && (isWithReader || ['return_requested', 'lost'].includes(row.status)),
        // Many learners pay some days after the return.
        can_settle:
          can_manage &&
          ['returned', 'lost'].includes(row.status) &&
          Number(row.fine_amount) > 0 &&
          !row.fine_paid,
      };
    },
  );
}

/** The library lends a copy; a learner asks for a title. */
function lend(call: Call): { id: number } {
  const { db, viewer } = call;
  const { can_manage } = libraryPermissions(viewer);
  // For a learner, book_number and student_id ignore what the body says and become null and the
  // account's own learner, so a request can't name a copy or somebody else.
  const { book_number, student_id, ...given } = readFields(call.body, {
    book_id: id,
    book_number: can_manage ? text(60) : () => ({ value: null }),
    student_id: can_manage ? id : () => ({ value: viewer.account.student_id ?? 0 }),
    released_to_teacher_id: optional(id),
    subject_id: optional(id),
    // A learner may ask for a day to come.
    borrow_date: can_manage ? recentDate(call.now) : date,
    due_date: date,
    release_condition: condition,
    remarks: optional(text(2_000)),
  });
  // With a former year chosen, a loan of today would stand in that year alone.
  if (!isPresentYear(db, viewer.school_year_id)) {
    const day = given.borrow_date;
    requireInYear(yearSpan(db, viewer.school_year_id), 'borrow_date', { start: day, end: day });
  }
  requireLocation(call, 'borrowing');
  const reader = requireReader(call, student_id);
  // Due on the day of borrowing is allowed; a day earlier is refused.
  if (given.due_date < given.borrow_date) {
    throw invalid({ due_date: ['The book is due before it is borrowed.'] });
  }
  if (can_manage) requireCopy(call, given.book_id, book_number);
  else {
    requireBook(call, given.book_id);
    // Only a request still waiting blocks another for the same title; once it is cancelled,
    // rejected or released, the learner may ask again.
    const asked = db.get(
      `SELECT 1 FROM library_borrowings WHERE learner_id = ? AND book_id = ? AND status = 'requested'`,
      [reader.id, given.book_id],
    );
    if (asked) throw invalid({ book_id: ['You have asked for this title already.'] });
  }
  // processed_by stays null on a request until the library acts on it. For a direct loan it names
  // the lender, whom the closing step later copies to released_by.
  const loan = insertRow(call, 'library_borrowings', {
    ...given,
    book_number,
    learner_id: reader.id,
    section_id: reader.section_id,
    school_year_id: viewer.school_year_id,
    status: can_manage ? 'borrowed' : 'requested',
    processed_by: can_manage ? viewer.account.id : null,
  });
  call.event.details = copyText(
    requireBook(call, given.book_id).title,
    book_number,
    can_manage ? 'lent' : 'requested',
  );
  if (can_manage) tellReader(call, reader.id, 'A library book was lent to you', given.book_id);
  else tellLibrary(call, 'request', reader);
  return { id: loan };
}
