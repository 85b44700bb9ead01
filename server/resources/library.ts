/*
 * Answers two reads about library books in learners' hands: the textbooks assigned to them and the
 * books they borrowed. Each route supplies its own SELECT and the date column to sort by, and
 * `recordsOf` adds the filter by school year and learner and the order. A query passed to it must
 * therefore call its main table `a` and stop before any WHERE.
 */
import type { LibraryAssignment, LibraryBorrowing } from '../../src/resources/api.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { id, optional, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { idList, learnerIdsInReach } from '../directory/reach.ts';

export const libraryRoutes: Routes = {
  'GET /library/assignments': everyone((call) => ({
    items: recordsOf<LibraryAssignment>(
      call,
      `SELECT a.id, a.learner_id AS student_id, b.title AS book_title, a.book_number, a.assigned_date,
         a.return_due_date, a.status, s.name AS subject_name, t.spoken_name AS issuing_teacher_name
       FROM library_assignments a JOIN library_books b ON b.id = a.book_id
       LEFT JOIN subjects s ON s.id = a.subject_id LEFT JOIN teachers t ON t.id = a.issuing_teacher_id`,
      'a.assigned_date',
    ),
  })),
  'GET /library/borrowings': everyone((call) => ({
    items: recordsOf<LibraryBorrowing>(
      call,
      `SELECT a.id, a.learner_id AS student_id, b.title AS book_title, a.borrow_date, a.due_date, a.return_date,
         a.status, s.name AS subject_name, t.spoken_name AS released_to_teacher_name
       FROM library_borrowings a JOIN library_books b ON b.id = a.book_id
       LEFT JOIN subjects s ON s.id = a.subject_id LEFT JOIN teachers t ON t.id = a.released_to_teacher_id`,
      'a.borrow_date',
    ),
  })),
};

/** What learners in the viewer's reach hold this year, the newest first; with `student_id` that one learner's. */
function recordsOf<Item>(call: Call, select: string, date: string): Item[] {
  // `select` and `date` go into the SQL text as they stand, so they must be fixed strings like the
  // two above. What a request sends belongs among the bound values.
  const { db, viewer, query } = call;
  const { student_id } = readFields(query, { student_id: optional(id) });
  // The learner ids travel as one JSON list that `json_each` unpacks, so a single placeholder
  // serves however many there are. Records of the same date are ordered by id, which keeps their
  // order stable between calls.
  return db.all<Record<string, unknown>>(
    `${select} WHERE a.school_year_id = ? AND a.learner_id IN (SELECT value FROM json_each(?))
     ORDER BY ${date} DESC, a.id DESC`,
    [viewer.school_year_id, idList(learnerIdsInReach(db, viewer, student_id ?? undefined))],
  ) as Item[];
}
