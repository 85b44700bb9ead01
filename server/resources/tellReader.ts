/*
 * Sends a learner news about a library book and marks it read once it no longer holds, finding it
 * again by its exact text.
 */
import { notify } from '../app/notify.ts';
import type { Call } from '../core/request.ts';

export function tellReader(
  call: Call,
  learner: number,
  title: string,
  bookId: number,
  { path = '/library/borrowing', more = '' } = {},
): void {
  notify(call, { learner }, { title, body: bodyOf(call, bookId, more), path });
}

/** Unread news that no longer hold, such as a fine that is paid by now. */
export function settleReaderNews(call: Call, learner: number, bookId: number, more: string): void {
  call.db.run(
    `UPDATE notifications SET read_at = ? WHERE read_at IS NULL AND body = ?
       AND user_id IN (SELECT id FROM users WHERE student_id = ?)`,
    [call.now.toISOString(), bodyOf(call, bookId, more), learner],
  );
}

/**
 * Sending and settling must both use this: 'Algebra' with 'Fine due' gives 'Algebra. Fine due',
 * and an empty part leaves no dot.
 */
function bodyOf({ db }: Call, bookId: number, more: string): string {
  const book = db.get<{ title: string }>('SELECT title FROM library_books WHERE id = ?', [bookId]);
  return [book?.title, more].filter(Boolean).join('. ');
}
