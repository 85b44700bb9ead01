/*
 * Builds the report of textbooks for one section and one term, and only reads. The term is turned
 * into a range of days, which picks both the roster and the books; one query then gives the books
 * in the order of the form, and these are grouped under their learners. The heading comes from
 * sectionDetails, the track and strand from placeOf.
 */
import type { Sf3Book, Sf3Report } from '../../src/resources/library/api.ts';
import type { Routes } from '../core/api.ts';
import { anyOf, holders, lenders } from '../core/callers.ts';
import { addDays } from '../core/dates.ts';
import { notFound } from '../core/errors.ts';
import { id, readFields, wholeNumber } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { idList, requireSection } from '../directory/reach.ts';
import { rosterOf } from '../directory/roster.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { sectionDetails } from '../directory/sectionDetails.ts';
import { isPlaceOn } from '../directory/stays.ts';
import { bookSubject } from './bookSubject.ts';

export const sf3Routes: Routes = {
  // The library reports its books, though it opens no other form.
  'GET /library/reports/sf3': anyOf(lenders, holders('view_school_forms'))(sf3Report),
};

/** The column that a book stands in. */
const titleOf = ({ subject, title }: Pick<Sf3Book, 'subject' | 'title'>) => `${subject} — ${title}`;

/** In SQL, of an assignment `a`: the day that decides on whose form it stands. Newcomers may get books before their first day. */
const dayOnForm = `max(a.assigned_date, (SELECT MIN(f.enrolled_on) FROM enrollments f
  WHERE f.learner_id = a.learner_id AND f.school_year_id = a.school_year_id))`;

/** School Form 3: the textbooks that a section's learners got in a term, and which of them came back. */
function sf3Report(call: Call): Sf3Report {
  const { db, viewer, query } = call;
  const asked = readFields(query, { section_id: id, term: wholeNumber(1, 3) });
  const section = requireSection(db, viewer, asked.section_id);
  const terms = termsOf(db, viewer.school_year_id);
  const own = terms.find(({ term }) => term === asked.term);
  if (!own) throw notFound('This school year has no such term.');
  const start = own.start_date;
  // A term runs on until the day before the next one starts, so that books given between two terms
  // still stand on a form. If the next starts on 2026-09-14, this one ends on 2026-09-13. The last
  // term has no next one, and its end sorts after every real date.
  const next = terms.find(({ term }) => term === asked.term + 1)?.start_date;
  const end = next ? addDays(next, -1) : '9999-12-31';
  // The same range as in the query below. The roster decides who is on the form; books of anybody
  // else are left out by the list of ids.
  const roster = rosterOf(db, asked.section_id, { start, end });
  // Term 1 has no lower limit, so books given before its first day stand there too. The window
  // function sees only rows that pass the WHERE, so a book's subject comes from its earliest
  // assignment on this report. A lost 'Algebra' with the remark 'paid' reads 'Lost (Algebra):
  // paid'; without a remark the COALESCE keeps the NULL from wiping out the whole text.
  const books = db.all<Sf3Book & { learner_id: number }>(
    `SELECT a.learner_id, b.title, a.assigned_date AS issued,
       -- A later copy may name another subject: a book stands in one column all the same.
       FIRST_VALUE(COALESCE(${bookSubject}, 'General')) OVER (PARTITION BY b.id ORDER BY a.id) AS subject,
       -- The remarks of all books share one cell, and most books are out all year: it says which one is lost.
       a.returned_date AS returned, CASE WHEN a.status IN ('lost', 'damaged') THEN upper(substr(a.status, 1, 1)) || substr(a.status, 2) ||
         ' (' || b.title || ')' || COALESCE(': ' || a.remarks, '') ELSE a.remarks END AS remarks
     FROM library_assignments a JOIN library_books b ON b.id = a.book_id LEFT JOIN subjects j ON j.id = a.subject_id
     -- Who has changed classes is on two lists of the term, but one adviser signs for a book.
     JOIN enrollments e ON e.learner_id = a.learner_id AND e.school_year_id = a.school_year_id
       AND e.section_id = :section AND ${isPlaceOn(dayOnForm)}
     WHERE a.learner_id IN (SELECT value FROM json_each(:learners)) AND a.school_year_id = :year
       AND a.approval_status = 'approved' AND (:term = 1 OR ${dayOnForm} >= :start) AND ${dayOnForm} <= :end
       -- Given in the neighbour's row, and taken back at once.
       AND NOT (a.status = 'returned' AND a.returned_date IS a.assigned_date AND a.received_at IS NULL
         AND a.return_condition IS NOT 'damaged' AND COALESCE(a.remarks, a.student_return_remarks) IS NULL)
     -- Of two copies the form shows the last: the one that is still out or lost, else the one that came back last.
     ORDER BY subject, b.title, a.returned_date IS NULL, a.returned_date, a.id`,
    {
      learners: idList(roster.map((learner) => learner.id)),
      section: section.id,
      year: viewer.school_year_id,
      term: asked.term,
      start,
      end,
    },
  );
  const booksOf = groupedBy(books, ({ learner_id }) => learner_id);
  // Takes the term's own last day, not `end`, which may lie in the year 9999.
  const { school, school_year, adviser, principal } = sectionDetails(db, section, own.end_date);
  // Each learner of the roster gets a row, with an empty list if there are no books. The Set keeps
  // the order of the query, so the columns run by subject, then title, and books alike in both
  // share one. `learner_id` served the grouping only and is dropped.
  return {
    school,
    school_year: school_year.label,
    principal,
    term: asked.term,
    section: {
      grade: section.grade_level,
      name: section.section_name,
      adviser,
      ...placeOf(call, section.id),
    },
    subject_titles: [...new Set(books.map(titleOf))],
    students: roster.map((learner) => ({
      id: learner.id,
      name: learner.name,
      sex: learner.sex.charAt(0) || null,
      books: (booksOf.get(learner.id) ?? []).map(({ learner_id: _, ...book }) => book),
    })),
    references: ['Morvad Order No. 14, s. 2012'],
  };
}

type Place = Pick<Sf3Report['section'], 'track' | 'strand'>;

/**
 * The section's own track goes first, then that of its strand: with no `track_id` but a strand of
 * track 2, the answer names track 2.
 */
function placeOf({ db }: Call, section: number): Place {
  const place = db.get<Place>(
    `SELECT k.name AS track, d.name AS strand FROM sections s
     LEFT JOIN strands d ON d.id = s.strand_id LEFT JOIN tracks k ON k.id = COALESCE(s.track_id, d.track_id)
     WHERE s.id = ?`,
    [section],
  );
  // A section without strand or track still gives a row of nulls through the LEFT JOINs; this
  // covers no row at all.
  return place ?? { track: null, strand: null };
}
