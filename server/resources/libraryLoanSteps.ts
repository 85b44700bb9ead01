/*
 * Moves one loan through its stages, from request to release, return or loss, and to the settling
 * of a fine. takeLoanStep loads the loan, checks who acts and whether the stage fits, has
 * changesOf turn the form into column values, stores them, and then brings the audit text and the
 * notices up to date. `loan` keeps the values from before the step, which the later texts about
 * fines rely on. A loan recorded as lost may be closed again as a correction, outside the usual
 * stages.
 */
import { digestOf } from '../../src/app/http/formerValues.ts';
import { pesoText } from '../../src/payments/money.ts';
import { requireLocation } from '../attendance/boundary.ts';
import { nameLearner } from '../core/audit.ts';
import { updateRow } from '../core/changeRow.ts';
import { requireSeen } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import type { SqlValue } from '../core/database.ts';
import { forbidden, invalid, notFound, RequestError } from '../core/errors.ts';
import { date, flag, number, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { checklist, condition, returnCondition } from './inspection.ts';
import { findCopy, loseCopy, requireCopy } from './libraryBooks.ts';
import { settleLibrary, tellLibrary } from './libraryNews.ts';
import { isReaderKnown, libraryPermissions } from './libraryRights.ts';
import { settleReaderNews, tellReader } from './tellReader.ts';

type Stored = {
  id: number;
  book_id: number;
  title: string;
  /**
   * Null while a learner's request waits, since a copy is named at the release.
   */
  book_number: string | null;
  learner_id: number;
  learner_name: string;
  section_id: number | null;
  status: string;
  received_at: string | null;
  /**
   * Whoever lent, released, rejected or closed the loan last; settling a fine leaves it as it is.
   */
  processed_by: number | null;
  released_by: number | null;
  remarks: string | null;
  fine_amount: number;
  fine_paid: number;
};

/** Whose step it is, and at which stages of the loan. */
const steps = {
  receive: { by: 'reader', from: ['borrowed'] },
  request_return: { by: 'reader', from: ['borrowed'] },
  cancel: { by: 'reader', from: ['requested'] },
  release: { by: 'library', from: ['requested'] },
  reject: { by: 'library', from: ['requested'] },
  returned: { by: 'library', from: ['borrowed', 'return_requested'] },
  lost: { by: 'library', from: ['borrowed', 'return_requested'] },
  settle_fine: { by: 'library', from: ['returned', 'lost'] },
} as const;

/**
 * The stage check also stops repeats: a second 'returned' on a returned loan gets a 422 before
 * anything is written or told.
 */
export function takeLoanStep(call: Call) {
  const { db, viewer, body } = call;
  const { can_manage } = libraryPermissions(viewer);
  const loan = db.get<Stored>(
    `SELECT a.*, b.title, l.list_name AS learner_name FROM library_borrowings a
     JOIN library_books b ON b.id = a.book_id JOIN learners l ON l.id = a.learner_id
     WHERE a.id = ? AND b.school_id = ?`,
    [pathId(call), viewer.school_id],
  );
  const isOwn = loan !== undefined && loan.learner_id === viewer.account.student_id;
  // A loan outside the viewer's reach gets the same answer as one that doesn't exist.
  if (!loan || !(isOwn || (can_manage && isReaderKnown(call, loan.learner_id))))
    throw notFound('This loan was not found.');
  const { action } = readFields(body, {
    action: oneOf(...(Object.keys(steps) as (keyof typeof steps)[])),
  });
  // A new action needs its own branch in changesOf as well, or it falls through to the code for
  // returns and losses.
  const { by, from } = steps[action];
  if (by === 'reader' ? !isOwn : !can_manage) throw forbidden();
  // Whoever has read that a book is lost may correct that: it turns up, or another one was meant.
  const corrects =
    loan.status === 'lost' &&
    (action === 'returned' || action === 'lost') &&
    call.formerValues.get('status') === digestOf('lost');
  if (!corrects && !(from as readonly string[]).includes(loan.status)) {
    throw new RequestError(422, 'This loan is no longer at the stage that this step needs.');
  }
  // The form sends the fine along: one that was paid meanwhile would be owed again.
  if (corrects) requireSeen(call, { fine_amount: loan.fine_amount, fine_paid: loan.fine_paid });
  requireLocation(call, 'borrowing');
  // This does more than work out values: for a loss or its correction it also calls loseCopy and
  // findCopy on the title.
  const changes = changesOf(call, action, loan);
  // Has to come before settleLibrary, which looks in the tables for records that still wait and
  // would otherwise find this one at its old stage.
  updateRow(call, 'library_borrowings', loan.id, changes);
  call.event.details = copyText(loan.title, changes.book_number ?? loan.book_number, action);
  // A 'returned' whose condition is 'lost' is stored as lost, so the reader gets the news of a
  // loss. Actions without an entry in newsOf send none.
  const news = newsOf[changes.status === 'lost' ? 'lost' : action];
  const fine = changes.fine_paid ? 0 : Number(changes.fine_amount ?? 0);
  if (corrects) {
    const owed = loan.fine_paid ? 0 : loan.fine_amount;
    settleReaderNews(call, loan.learner_id, loan.book_id, textOfFine(owed));
  }
  if (news) tellReader(call, loan.learner_id, news, loan.book_id, { more: textOfFine(fine) });
  if (action === 'settle_fine') {
    // Uses the fine from before this step, the amount the reader was told, even if another one was
    // settled.
    settleReaderNews(call, loan.learner_id, loan.book_id, textOfFine(loan.fine_amount));
    nameLearner(call.event, [loan.learner_id]);
    const amounts = settledText(loan.fine_amount, Number(changes.fine_amount));
    call.event.details = `${loan.title}: fine ${amounts} · ${loan.learner_name}`;
  }
  if (action === 'request_return') {
    tellLibrary(call, 'loanReturn', { id: loan.learner_id, section_id: loan.section_id });
  } else settleLibrary(call);
  return { id: loan.id };
}

/** A loan in the audit log, where the copy tells whose it was to whoever may open the loan. */
export const copyText = (title: string, copy: SqlValue | undefined, step: string): string =>
  `${[title, copy].filter(Boolean).join(', ')}: ${step.replace('_', ' ')}`;

/**
 * Empty when nothing is owed, so a paid or absent fine adds no sentence to the news.
 */
const textOfFine = (fine: number) => (fine > 0 ? `Fine to pay: ${pesoText(fine)}.` : '');

/** "₱500.00 → ₱5.00, paid", or "₱500.00 → ₱0.00" when it was waived. */
const settledText = (owed: number, settled: number) =>
  [...new Set([owed, settled].map(pesoText))].join(' → ') + (settled > 0 ? ', paid' : '');

const fineAmount = number(0, 100_000);

const newsOf: Partial<Record<keyof typeof steps, string>> = {
  release: 'Your book is ready',
  reject: 'Your request for a book was not approved',
  returned: 'Your library book is returned',
  lost: 'Your library book is recorded as lost',
};

function changesOf(call: Call, action: keyof typeof steps, loan: Stored): Record<string, SqlValue> {
  const { body, viewer, recordedAt, db } = call;
  const processed_by = viewer.account.id;
  if (action === 'receive') {
    if (loan.received_at) throw new RequestError(422, 'You have confirmed its receipt already.');
    return { received_at: recordedAt };
  }
  if (action === 'cancel') return { status: 'cancelled' };
  if (action === 'settle_fine') {
    // A waived fine is stored as 0 and unpaid, so a second attempt to settle it ends here too.
    if (!loan.fine_amount || loan.fine_paid) throw new RequestError(422, 'No fine is owed for this loan.');
    // A slip of the pen at the return is corrected now; a fine of nothing is none.
    const { fine_amount } = readFields(body, { fine_amount: optional(fineAmount, loan.fine_amount) });
    return { fine_amount, fine_paid: fine_amount > 0 };
  }
  const { remarks, condition_checklist } = readFields(body, {
    remarks: optional(text(2_000)),
    condition_checklist: checklist('book'),
  });
  // What was noted at the steps before stays: whether a page was missing at the release decides about a fine.
  const noted: Record<string, SqlValue> = remarks
    ? { remarks: [loan.remarks, remarks].filter(Boolean).join(' · ') }
    : {};
  if (action === 'reject') return { ...noted, status: 'rejected', processed_by };
  if (action === 'release') {
    const copy = readFields(body, {
      book_number: text(60),
      due_date: date,
      condition: optional(condition, 'good'),
    });
    // The day in a learner's request was only a wish; the loan runs from the day of release, and a
    // due date of that same day passes.
    const borrow_date = manilaDate(call.now);
    if (copy.due_date < borrow_date) throw invalid({ due_date: ['The due date has passed.'] });
    requireCopy(call, loan.book_id, copy.book_number);
    return {
      ...noted,
      book_number: copy.book_number,
      due_date: copy.due_date,
      release_condition: copy.condition,
      release_condition_checklist: condition_checklist,
      borrow_date,
      status: 'borrowed',
      processed_by,
    };
  }
  const { condition: found } = readFields(body, { condition: optional(returnCondition, 'good') });
  // A learner's own report on the condition is kept with the return request, until the library's
  // finding replaces it at the closing.
  const state = { return_condition: found, return_condition_checklist: condition_checklist, ...noted };
  if (action === 'request_return') return { ...state, status: 'return_requested' };
  const status = found === 'lost' ? 'lost' : action;
  // At the first closing processed_by still names who handed the book out; at a correction it
  // names who recorded the loss. If user 4 lends, 9 records the loss and 7 corrects it,
  // released_by stays 4 and processed_by goes from 9 to 7.
  const wasLost = loan.status === 'lost';
  // Lost corrected to lost runs both calls, in this order; lost to returned runs findCopy alone,
  // and borrowed to lost loseCopy alone.
  if (wasLost) findCopy(db, loan.book_id);
  if (status === 'lost') loseCopy(db, loan.book_id);
  // A fine left out of the form becomes 0 and unpaid, also at a correction, where it replaces the
  // stored one.
  const owed = readFields(body, { fine_amount: optional(fineAmount, 0), fine_paid: optional(flag, false) });
  const return_date = status === 'lost' ? null : manilaDate(call.now);
  // The later keys must follow the spreads to override them: a fine of 0 is never stored as paid,
  // and 'lost' sent without a condition would otherwise keep the default 'good'.
  return {
    ...state,
    ...owed,
    fine_paid: owed.fine_paid && owed.fine_amount > 0,
    return_condition: status === 'lost' ? 'lost' : found,
    status,
    return_date,
    released_by: wasLost ? loan.released_by : loan.processed_by,
    processed_by,
  };
}
