import { notifyStaff, settleNotices } from '../app/staffNotices.ts';
import { lenders } from '../core/callers.ts';
import type { Call } from '../core/request.ts';
import type { Standing } from '../core/viewer.ts';
import { isWithinScope } from '../directory/reach.ts';

/** What waits for the library: where it is seen to, and in SQL, which of its records do. */
const waiting = {
  request: {
    title: 'A learner asks for a book',
    path: '/library/borrowing?status=requested',
    // The lists have those of a former year no more.
    records: `library_borrowings a WHERE a.status = 'requested'
      AND a.school_year_id = (SELECT id FROM school_years WHERE is_current = 1)`,
  },
  loanReturn: {
    title: 'A learner brings a book back',
    path: '/library/borrowing?status=return_requested',
    records: "library_borrowings a WHERE a.status = 'return_requested'",
  },
  approval: {
    title: 'Textbooks wait for approval',
    path: '/library/assignments?status=pending',
    records: "library_assignments a WHERE a.status = 'assigned' AND a.approval_status = 'pending'",
  },
  textbookReturn: {
    title: 'Textbooks are brought back',
    path: '/library/assignments?status=return_requested',
    records: "library_assignments a WHERE a.status = 'assigned' AND a.return_status = 'pending'",
  },
};

type Borrower = { id: number; section_id: number | null };

/** Tells those who lend. Whoever hasn't read the last such news has it once: advisers issue textbooks to whole classes. */
export function tellLibrary(call: Call, kind: keyof typeof waiting, { id, section_id }: Borrower): void {
  const { db, viewer } = call;
  const { title, path } = waiting[kind];
  const learner = db.get<{ name: string }>('SELECT spoken_name AS name FROM learners WHERE id = ?', [id]);
  const lends = (standing: Standing) => lenders.include(standing) && isWithinScope(db, standing, section_id);
  notifyStaff(call, viewer.school_id, lends, {
    ...{ title, path, body: learner?.name ?? '', tone: 'warning' },
    together: { title, path, body: 'Several wait for the library.' },
  });
}

/** The library has seen to one of them; its news is over with the last. */
export function settleLibrary(call: Call): void {
  for (const { path, records } of Object.values(waiting)) {
    const left = `SELECT 1 FROM ${records} AND a.book_id IN (SELECT id FROM library_books WHERE school_id = ?) LIMIT 1`;
    if (!call.db.get(left, [call.viewer.school_id])) settleNotices(call, path);
  }
}
