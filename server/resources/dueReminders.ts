import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { notify } from '../app/notify.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import { bringBack } from './requestNews.ts';
import { isWithBorrower, itemsSummary, requestPath } from './requestRows.ts';
import { clockTime, dayAndTime, minutesAfter, stampOf } from './times.ts';
import { directLoanPath } from './transactionRows.ts';

/** How many minutes before something is due its borrower is reminded. */
const ahead = 15;

const learner = '(SELECT student_id FROM users WHERE id = :user)';
const own = `(borrower_user_id = :user OR borrower_learner_id = ${learner})`;

/** In SQL: what the caller has to bring back. */
const loans = {
  inventory_transactions: `SELECT x.id, i.name AS what, l.name AS place, x.due_time AS due, x.reminded
    FROM inventory_transactions x JOIN inventory_items i ON i.id = x.item_id
    LEFT JOIN inventory_locations l ON l.id = i.location_id WHERE x.status = 'active' AND ${own}`,
  borrowing_requests: `SELECT r.id, ${itemsSummary} AS what, l.name AS place, r.return_due_date AS due, r.reminded
    FROM borrowing_requests r LEFT JOIN inventory_locations l ON l.id = r.location_id
    WHERE ${isWithBorrower} AND ${own}`,
};

/** In SQL: what the caller was reminded of, and whether that is still to be brought back. */
const remindedOf = {
  inventory_transactions: `SELECT x.id, i.name AS what, x.status = 'active' AS is_out
    FROM inventory_transactions x JOIN inventory_items i ON i.id = x.item_id WHERE x.reminded > 0 AND ${own}`,
  borrowing_requests: `SELECT r.id, ${itemsSummary} AS what, ${isWithBorrower} AS is_out
    FROM borrowing_requests r WHERE r.reminded > 0 AND ${own}`,
  library_borrowings: `SELECT a.id, b.title AS what, a.status = 'borrowed' AS is_out
    FROM library_borrowings a JOIN library_books b ON b.id = a.book_id
    WHERE a.reminded > 0 AND a.learner_id = ${learner}`,
};
type Table = keyof typeof remindedOf;

/** Where a reminder leads. */
const pathOf = ({ viewer }: Call, table: Table, id: number): string =>
  ({
    inventory_transactions: directLoanPath(viewer.account.student_id),
    borrowing_requests: requestPath(id),
    library_borrowings: '/library/borrowing',
  })[table];

type Due = { id: number; what: string; place: string | null; due: string };

/** Reminds the caller of borrowed things: once shortly before they are due, and once when they are late. */
export function remindOfLoans(call: Call): void {
  settleReminders(call);
  remindOfBooks(call);
  const { db, viewer, now } = call;
  const user = viewer.account.id;
  const present = stampOf(now);
  const soon = minutesAfter(present, ahead);
  for (const [table, select] of Object.entries(loans) as [keyof typeof loans, string][]) {
    const due = db.all<Due>(
      `SELECT * FROM (${select}) WHERE due < :soon AND reminded < iif(due < :present, 2, 1)`,
      { user, present, soon },
    );
    for (const loan of due) {
      const isLate = loan.due < present;
      db.run(`UPDATE ${table} SET reminded = ? WHERE id = ?`, [isLate ? 2 : 1, loan.id]);
      const path = pathOf(call, table, loan.id);
      const news = isLate
        ? {
            title: `Overdue: ${loan.what}`,
            body: `It was due by ${dayAndTime(loan.due)}. ${bringBack(loan.place)}.`,
          }
        : { title: `Due soon: ${loan.what}`, body: `${bringBack(loan.place)} by ${clockTime(loan.due)}.` };
      notify(call, { user }, { ...news, path, tone: isLate ? 'danger' : 'warning' });
    }
  }
}

/**
 * Reminders of what is no longer with the caller count as read. What comes back to them, since its return was rejected, is
 * reminded of anew.
 */
function settleReminders(call: Call): void {
  const { db, viewer, now } = call;
  const user = viewer.account.id;
  for (const [table, select] of Object.entries(remindedOf) as [Table, string][]) {
    const loans = db
      .all<{ id: number; what: string; is_out: number }>(select, { user })
      .map((loan) => ({ ...loan, path: pathOf(call, table, loan.id) }));
    for (const { id, what, path } of loans.filter(({ is_out }) => !is_out)) {
      db.run(`UPDATE ${table} SET reminded = 0 WHERE id = ?`, [id]);
      // Another one of the kind is still out, and its reminders read the same.
      if (loans.some((other) => other.is_out && other.what === what && other.path === path)) continue;
      // All learners have the path of the library: the plus keeps SQLite from going through everyone's.
      db.run(
        `UPDATE notifications SET read_at = :now WHERE user_id = :user AND read_at IS NULL AND +path = :path
           AND title IN ('Overdue: ' || :what, 'Due soon: ' || :what, 'Due today: ' || :what)`,
        { now: now.toISOString(), user, path, what },
      );
    }
  }
}

/** A library book is due on a day, not at a time; a late one may cost a fine. */
function remindOfBooks(call: Call): void {
  const { db, viewer, now } = call;
  const user = viewer.account.id;
  const today = manilaDate(now);
  const due = db.all<{ id: number; title: string; due_date: string }>(
    `SELECT a.id, b.title, a.due_date FROM library_borrowings a JOIN library_books b ON b.id = a.book_id
     WHERE a.learner_id = ${learner} AND a.status = 'borrowed' AND a.due_date <= :today
       AND a.reminded < iif(a.due_date < :today, 2, 1)`,
    { user, today },
  );
  for (const { id, title, due_date } of due) {
    const isLate = due_date < today;
    db.run('UPDATE library_borrowings SET reminded = ? WHERE id = ?', [isLate ? 2 : 1, id]);
    const news = isLate
      ? {
          title: `Overdue: ${title}`,
          body: `It was due on ${dateLabel(due_date)}. Bring it back to the library.`,
        }
      : { title: `Due today: ${title}`, body: 'Bring it back to the library.' };
    const path = pathOf(call, 'library_borrowings', id);
    notify(call, { user }, { ...news, path, tone: isLate ? 'danger' : 'warning' });
  }
}
