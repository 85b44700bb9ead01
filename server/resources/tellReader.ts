import { notify } from '../app/notify.ts';
import type { Call } from '../core/request.ts';

export function tellReader(
  call: Call,
  learner: number,
  title: string,
  bookId: number,
  { path = '/library/borrowing', more = '' } = {},
): void {
  const book = call.db.get<{ title: string }>('SELECT title FROM library_books WHERE id = ?', [bookId]);
  notify(call, { learner }, { title, body: [book?.title, more].filter(Boolean).join('. '), path });
}
