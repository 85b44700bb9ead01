/*
 * Keeps the school's book titles and works out how many copies of each can be given out.
 * Availability isn't stored: `booksOf` derives it from the total and the open assignments and
 * borrowings, and `requireBook`, `requireCopy` and the routes build on that result. The total
 * changes through an edit of the title or through `loseCopy` and `findCopy`, which must go
 * together with a change of the loan's status.
 */
import type { LibraryBook, LibrarySummary } from '../../src/resources/library/api.ts';
import type { Routes } from '../core/api.ts';
import { lenders } from '../core/callers.ts';
import { changeRow, insertRow } from '../core/changeRow.ts';
import { changesOf } from '../core/changes.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import { id, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNow, removable } from '../core/undoable.ts';
import { condition } from './inspection.ts';

export const bookRoutes: Routes = {
  'POST /library/books': removable(lenders(addBook), isNow('library_books', 'is_active = 0')),
  'PUT /library/books/:id': lenders(changeBook),
  'DELETE /library/books/:id': lenders(archiveBook),
};

/**
 * Both subqueries refer to `b`, so they work only inside a query that gives `library_books` that
 * alias. A borrowing whose return is merely requested still counts as out.
 */
const counted = {
  assigned: "SELECT COUNT(*) FROM library_assignments a WHERE a.book_id = b.id AND a.status = 'assigned'",
  borrowed: `SELECT COUNT(*) FROM library_borrowings l
    WHERE l.book_id = b.id AND l.status IN ('borrowed', 'return_requested')`,
};

/** The titles with their copies: a copy that nobody has out is available. */
export function booksOf(db: Database, schoolId: number, only: number | null = null): LibraryBook[] {
  // With `only` null the last condition lets every active title of the school through; with an id
  // it leaves one or none. Archived titles are left out, so `requireBook` doesn't find them
  // either.
  const books = db.all<Omit<LibraryBook, 'available_copies' | 'status'>>(
    `SELECT b.id, b.title, b.author, b.isbn, b.publisher, b.category_id, c.name AS category_name, b.accession_number,
       b.call_number, b.subject_area, b.grade_level_id, g.level AS grade_level, b.location, b.condition_status,
       b.total_copies, (${counted.assigned}) AS assigned_copies, (${counted.borrowed}) AS borrowed_copies
     FROM library_books b LEFT JOIN inventory_categories c ON c.id = b.category_id
     LEFT JOIN grade_levels g ON g.id = b.grade_level_id
     WHERE b.school_id = :school AND b.is_active = 1 AND (:only IS NULL OR b.id = :only) ORDER BY b.title, b.id`,
    { school: schoolId, only },
  );
  return books.map((book) => {
    // Of 10 copies with 7 assigned and 2 borrowed, 1 is available. If more are out than the total
    // says, the result is 0 and not a negative number.
    const available_copies = Math.max(0, book.total_copies - book.assigned_copies - book.borrowed_copies);
    return { ...book, available_copies, status: available_copies > 0 ? 'available' : 'all_out' };
  });
}

export function summaryOf(books: LibraryBook[]): LibrarySummary {
  // Availability is added up title by title, after the floor at zero. A title with 2 copies and 3
  // out adds 0 and one with 4 copies and none out adds 4, so the sum is 4, not 6 less 3. An empty
  // list gives zeros.
  const sum = (field: 'total_copies' | 'available_copies' | 'assigned_copies' | 'borrowed_copies') =>
    books.reduce((total, book) => total + book[field], 0);
  return {
    titles: books.length,
    copies: sum('total_copies'),
    available: sum('available_copies'),
    assigned: sum('assigned_copies'),
    borrowed: sum('borrowed_copies'),
  };
}

export function requireBook({ db, viewer }: Call, bookId: number): LibraryBook {
  const [book] = booksOf(db, viewer.school_id, bookId);
  if (!book) throw notFound('This title was not found.');
  return book;
}

/** Refuses a copy that isn't there to be given. */
export function requireCopy(call: Call, bookId: number, number: string | null): void {
  const book = requireBook(call, bookId);
  if (book.available_copies < 1) throw invalid({ book_id: [`No copy of “${book.title}” is available.`] });
  // Either kind of loan blocks the copy. Letter case is ignored, but "12" and "012" differ here. A
  // null number equals nothing in SQL, so for it only the count above decides.
  const isOut = call.db.get(
    `SELECT 1 FROM library_assignments
       WHERE book_id = :book AND book_number = :number COLLATE NOCASE AND status = 'assigned'
     UNION ALL SELECT 1 FROM library_borrowings
       WHERE book_id = :book AND book_number = :number COLLATE NOCASE AND status IN ('borrowed', 'return_requested')`,
    { book: bookId, number },
  );
  if (isOut) throw invalid({ book_number: [`Copy ${number} of this title is still with a learner.`] });
}

/** The school has one copy less. */
export function loseCopy(db: Database, bookId: number): void {
  // The caller also moves the loan out of 'assigned', so availability stays the same: 10 copies
  // with 3 out leave 7, and after a loss 9 with 2 out still leave 7.
  db.run('UPDATE library_books SET total_copies = total_copies - 1 WHERE id = ? AND total_copies > 0', [
    bookId,
  ]);
}

/** The lost or damaged one counts again. */
export function findCopy(db: Database, bookId: number): void {
  // This is meant for a loan that `loseCopy` was called for before; on one still out it would add
  // a copy that was never taken off.
  db.run('UPDATE library_books SET total_copies = total_copies + 1 WHERE id = ?', [bookId]);
}

// What is available follows from who has the copies, whatever the body says of it.
const fields = {
  title: text(),
  author: optional(text()),
  isbn: optional(text(40)),
  publisher: optional(text()),
  category_id: optional(id),
  accession_number: optional(text(60)),
  call_number: optional(text(60)),
  subject_area: optional(text()),
  grade_level_id: optional(id),
  location: optional(text()),
  condition_status: condition,
  total_copies: wholeNumber(0, 100_000),
};

function addBook(call: Call): LibraryBook {
  // `is_active` isn't set here, so `requireBook` finds the new title only if the column defaults
  // to 1.
  const bookId = insertRow(call, 'library_books', {
    ...readFields(call.body, fields),
    school_id: call.viewer.school_id,
  });
  return requireBook(call, bookId);
}

function changeBook(call: Call): LibraryBook {
  const book = requireBook(call, pathId(call));
  const changes = changeRow({ ...call, body: changesOf(call, book) }, 'library_books', book.id, fields);
  const out = book.assigned_copies + book.borrowed_copies;
  // When the total isn't among the changes, `out` is compared with itself and passes. With 12
  // copies out, a total of 11 is refused and 12 is accepted, leaving none available.
  if (Number(changes.total_copies ?? out) < out) {
    throw invalid({ total_copies: [`${out} copies are with learners; the school has at least these.`] });
  }
  // The title is read anew because availability and status follow from the new total.
  return requireBook(call, book.id);
}

/** Its history stays. */
function archiveBook(call: Call): null {
  const book = requireBook(call, pathId(call));
  const out = book.assigned_copies + book.borrowed_copies;
  // Once archived, the title can't be found by `requireBook`, so copies still out would vanish
  // from the list and the summary. Archiving it a second time ends in "not found" above.
  if (out > 0) throw invalid({ id: [`Learners still have ${out} of its copies. Take them back first.`] });
  call.db.run('UPDATE library_books SET is_active = 0 WHERE id = ?', [book.id]);
  return null;
}
