/*
 * Finds borrowed books and assigned textbooks that are out past their due date. Both kinds run
 * through overdue, which picks its statement from booksOut by kind, groups the books by learner
 * and then walks the learners of the scope. Books of learners outside the scope are read but never
 * counted.
 */
import { dateLabel } from '../../../src/app/dates/calendarDates.ts';
import { groupedBy } from '../../core/lists.ts';
import { manyRows } from '../../core/manyRows.ts';
import { classLearners } from './classLearners.ts';
import { type Checked, type Found, type Rule, type Scope, tally } from './rule.ts';

type BookOut = { id: number; learner_id: number; title: string; due: string | null };

/**
 * Both statements must return id, learner_id, title and due, the columns that overdue names. The
 * keys also begin the finding ids, which keeps loan 12 and textbook 12 apart as borrowing-12 and
 * assignment-12.
 */
const booksOut = {
  // What the reader has brought back waits for the library, and isn't late.
  borrowing: `SELECT o.id, o.learner_id, b.title, iif(o.status = 'borrowed', o.due_date, NULL) AS due FROM library_borrowings o
    JOIN library_books b ON b.id = o.book_id
    WHERE o.school_year_id = :year AND o.status IN ('borrowed', 'return_requested')`,
  assignment: `SELECT o.id, o.learner_id, b.title, iif(o.return_status IS 'pending', NULL, o.return_due_date) AS due FROM library_assignments o
    JOIN library_books b ON b.id = o.book_id WHERE o.school_year_id = :year AND o.status = 'assigned'`,
};

function overdue(scope: Scope, kind: keyof typeof booksOut): Checked {
  const { db, school_year_id: year, today } = scope;
  const sum = tally();
  const found: Found[] = [];
  const books = groupedBy(
    manyRows<BookOut>(db, ['id', 'learner_id', 'title', 'due'], booksOut[kind], { year }),
    ({ learner_id }) => learner_id,
  );
  for (const learner of classLearners(scope)) {
    const { id: learner_id, name, section_id, section_name } = learner;
    for (const { id, title, due } of books.get(learner_id) ?? []) {
      // A book due today is not late yet, and one without a due date never is.
      const isLate = due !== null && due < today;
      // Each book out is one check: a learner with three books, one of them late, adds 3 expected
      // and 2 present. A learner without books adds nothing.
      sum.add({ section_id }, 1, isLate ? 0 : 1);
      if (!isLate) continue;
      found.push({
        id: `${kind}-${id}`,
        entity: `${name} · ${title}`,
        explanation: `The book was due on ${dateLabel(due)}.`,
        path: `/students/${learner_id}`,
        section_id,
        section_name,
      });
    }
  }
  return { counts: sum.counts(), found };
}

/**
 * The const assertion keeps the status and severity as literals that fit Rule, but it also makes
 * roles read-only. That is why both rules copy the roles into an array of their own.
 */
const shared = {
  domain: 'library',
  status: 'needs_review',
  severity: 'low',
  reason: 'The book may be back on its shelf, or lost: the list of loans says neither.',
  roles: ['Librarian', 'Class adviser'],
} as const;

export const libraryRules: Rule[] = [
  {
    ...shared,
    roles: [...shared.roles],
    key: 'library_borrowing_returns',
    label: 'Borrowed books returned in time',
    title: 'Borrowed book overdue',
    source: 'loan',
    action: 'Ask the learner for the book, and record its return.',
    module: 'borrowing',
    check: (scope) => overdue(scope, 'borrowing'),
  },
  {
    ...shared,
    roles: [...shared.roles],
    key: 'library_assignment_returns',
    label: 'Textbooks returned in time',
    title: 'Textbook overdue',
    source: 'textbook',
    action: 'Ask the learner for the textbook, and record its return.',
    module: 'textbooks',
    check: (scope) => overdue(scope, 'assignment'),
  },
];
