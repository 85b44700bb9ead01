/*
 * Stores notifications for active accounts, choosing the recipients within the insert itself;
 * tellReader uses it for news about a library book.
 */
import type { Call } from '../core/request.ts';

type News = { title: string; body: string; path: string };

type Whom = {
  learner?: number | null;
  user?: number | null;
  /** The learner whose parents are told. */
  parentsOf?: number;
};

/** Tells people what became of something; a learner without an account reads it nowhere. */
export function notify(
  { db, now }: Call,
  { learner, user, parentsOf }: Whom,
  { title, body, path }: News,
): void {
  // Targets left out are bound as null, and a comparison with null matches nobody. An account that
  // fits several conditions still gets one row.
  db.run(
    `INSERT INTO notifications (user_id, title, body, path, created_at)
     SELECT id, :title, :body, :path, :now FROM users WHERE is_active = 1 AND (id = :user OR student_id = :learner
       OR parent_id IN (SELECT parent_id FROM family_links WHERE learner_id = :child))`,
    {
      title,
      body,
      path,
      now: now.toISOString(),
      user: user ?? null,
      learner: learner ?? null,
      child: parentsOf ?? null,
    },
  );
}

export function tellReader(call: Call, learner: number, title: string, bookId: number): void {
  // Only the title is needed; if the book is gone, the body stays empty.
  const book = call.db.get<{ title: string }>('SELECT title FROM library_books WHERE id = ?', [bookId]);
  notify(call, { learner }, { title, body: book?.title ?? '', path: '/library/borrowing' });
}
