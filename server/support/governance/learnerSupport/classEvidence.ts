/*
 * Reads four kinds of evidence from school life: attendance, released grades, library books, and
 * participation with reading support. SQL does the grouping, so each learner comes back as one row
 * with lists packed as JSON, which the code unpacks into a summary and signs. Attendance needs a
 * second query for learners without marks, and grades need to know who has moved between classes.
 * The limits on what counts, such as the days of patience for a book, are applied in the queries,
 * so the signs hold only what passed them.
 */
import { dateLabel } from '../../../../src/app/dates/calendarDates.ts';
import { counted } from '../../../../src/app/ui/counted.ts';
import { passingGrade } from '../../../../src/class-record/gradeRules.ts';
import { termClassesOfMovers } from '../../../class-record/termClasses.ts';
import type { Database } from '../../../core/database.ts';
import { addDays } from '../../../core/dates.ts';
import { manyRows } from '../../../core/manyRows.ts';
import { idList, sectionRows } from '../../../directory/reach.ts';
import { countedInSql, isCounted } from '../../../scheduling/countedPeriods.ts';
import { loadsTaughtBy } from '../../../scheduling/loads.ts';
import type { Evidence, EvidenceReader } from './evidence.ts';

/**
 * Cutting a class weighs the same as an absence. The text is put into SQL, so the query around it
 * must call the marks `m`.
 */
const missed = "m.status IN ('absent', 'cutting_class')";

export const attendanceEvidence: EvidenceReader = {
  none: 'No absence in the last four weeks',
  uses: ['sections', 'recent'],
  // A learner ends up in one of three ways: with marks other than present, without any marks, or
  // with present marks alone. The last are left out of the map and get the `none` text.
  read(db, { sections, recent }) {
    const classes = sectionRows(db, JSON.parse(sections));
    const values = { sections, ...recent, counted: countedInSql(db, classes, recent) };
    // The inner query makes one row per learner and date, so several missed periods on a day are
    // one missed day, while late marks are added up. Absent in two periods and late in a third on
    // the same date gives one missed day and one lateness. The `IS NOT 'present'` test lets empty
    // statuses through, so the WHERE has to remove them.
    const days = manyRows<{ id: number; days: number; missed: string; late: number }>(
      db,
      ['id', 'days', 'missed', 'late'],
      `SELECT id, COUNT(*) AS days, json_group_array(date) FILTER (WHERE missed) AS missed, SUM(late) AS late FROM (
         SELECT m.learner_id AS id, m.date, MAX(${missed}) AS missed, SUM(m.status = 'late') AS late
         FROM json_each(:sections) s CROSS JOIN attendance_marks m
           ON m.section_id = s.value AND m.status IS NOT 'present' AND m.date BETWEEN :start AND :end
         WHERE m.status IS NOT NULL AND ${isCounted} GROUP BY m.learner_id, m.date ORDER BY m.learner_id, m.date)
       GROUP BY id`,
      values,
    );
    const found = new Map(
      days.map((row): [number, Evidence] => {
        const dates: string[] = JSON.parse(row.missed);
        const summary = [
          dates.length > 0 && `Missed classes on ${counted(dates.length, 'day')}`,
          row.late > 0 && `Late ${counted(row.late, 'time')}`,
        ];
        return [
          row.id,
          {
            summary: `${summary.filter(Boolean).join(' · ')} in the last four weeks`,
            records: row.days,
            signs: { 'missed-days': dates.map((date) => dateLabel(date)) },
          },
        ];
      }),
    );
    // Nobody here is in the map yet: both queries count marks by the same rule over the same
    // dates, and a learner in the first one has at least one.
    for (const { id, isUnusual } of unmarked(db, values)) {
      found.set(id, {
        summary: 'No marks in the last four weeks',
        records: 0,
        signs: isUnusual ? { 'no-marks': [`None since ${dateLabel(recent.start)}`] } : {},
      });
    }
    return found;
  },
};

/**
 * Who has no mark. That is unusual for those who have been in a class all the time while others of the class have marks:
 * whole classes are compared.
 */
function unmarked(db: Database, values: Record<'sections' | 'start' | 'end' | 'counted', string>) {
  // The mark is looked for by learner and not by section, so marks from a class that they have
  // left since still count. `stayed` is 1 if they enrolled on or before the first day of the
  // period.
  const rows = manyRows<{ id: number; section: number; stayed: number; marked: number }>(
    db,
    ['id', 'section', 'stayed', 'marked'],
    `SELECT e.learner_id AS id, e.section_id AS section, e.enrolled_on <= :start AS stayed,
       EXISTS (SELECT 1 FROM attendance_marks m
         WHERE m.learner_id = e.learner_id AND m.status IS NOT NULL AND m.date BETWEEN :start AND :end
           AND ${isCounted}) AS marked
     FROM json_each(:sections) s CROSS JOIN stays_now e ON e.section_id = s.value`,
    values,
  );
  // One marked learner is enough for a class to count as marked. If 28 of 30 have marks, the other
  // two are unusual, except one who enrolled after the start; if nobody has any, no learner of the
  // class is.
  const markedClasses = new Set(rows.filter(({ marked }) => marked).map(({ section }) => section));
  return rows
    .filter(({ marked }) => !marked)
    .map(({ id, section, stayed }) => ({ id, isUnusual: Boolean(stayed) && markedClasses.has(section) }));
}

export const assessmentEvidence: EvidenceReader = {
  none: 'No released grades this year',
  isOpen: ({ opens }) => opens.grades,
  uses: ['learners', 'sections', 'gradesOf'],
  read(db, { learners, sections, gradesOf }) {
    // The first section stands for the school year in the lookups below, so the sections must all
    // belong to one year. Without a section there is nothing to read, and the learners get the
    // `none` text.
    const [year] = sectionRows(db, JSON.parse(sections).slice(0, 1));
    if (!year) return new Map();
    const moved = JSON.stringify(termClassesOfMovers(db, year, JSON.parse(learners)));
    // An empty `gradesOf` leaves `own` empty too, and the query then sets no limit by teacher.
    // Otherwise it holds the ids of the classes that this teacher has.
    const own = gradesOf && idList(loadsTaughtBy(db, year, gradesOf).map(({ id }) => id));
    // Grades are stored as one JSON object per class and term, keyed by learner. SQLite takes a
    // plain column from the row that holds the MAX, so `grade` belongs to the latest released
    // term: 70 in Term 1 and 85 in Term 2 leaves 85. For a mover, a term's grade counts from the
    // class named for that term, or from another class if the named one doesn't have the subject.
    // A teacher limited to their own classes also gets a mover's grades from elsewhere in subjects
    // they teach the learner now.
    const rows = manyRows<{ id: number; subjects: number; low: string }>(
      db,
      ['id', 'subjects', 'low'],
      // A term is released subject by subject: until then, the grade of the term before counts.
      `WITH moved AS MATERIALIZED (SELECT value ->> 'learner' AS learner, value ->> 'term' AS term,
         value ->> 'section' AS section FROM json_each(:moved))
       SELECT id, COUNT(*) AS subjects, json_group_array(json_array(subject, term)) FILTER (WHERE grade < ${passingGrade}) AS low
       FROM (
         SELECT CAST(j.key AS INTEGER) AS id, b.name AS subject, MAX(f.period) AS term, j.value AS grade
         FROM class_records t JOIN finalized_terms f ON f.load_id = t.id JOIN subjects b ON b.id = t.subject_id,
           json_each(f.grades) j
         WHERE t.section_id IN (SELECT value FROM json_each(:sections))
           AND (concat_ws(' ', j.key, f.period, t.section_id) IN (SELECT concat_ws(' ', learner, term, section) FROM moved)
             OR concat_ws(' ', j.key, f.period, b.id) NOT IN (SELECT concat_ws(' ', m.learner, m.term, o.subject_id)
               FROM moved m CROSS JOIN class_records o ON o.section_id = m.section))
           AND (:own IS NULL OR t.id IN (SELECT value FROM json_each(:own))
             OR concat_ws(' ', j.key, b.id) IN (SELECT concat_ws(' ', m.learner, o.subject_id) FROM moved m
               CROSS JOIN stays_now n ON n.learner_id = m.learner
               CROSS JOIN class_records o ON o.section_id = n.section_id AND o.id IN (SELECT value FROM json_each(:own))))
         GROUP BY j.key, b.id ORDER BY j.key, b.id)
       GROUP BY id`,
      { moved, sections, own },
    );
    return new Map(
      rows.map(({ id, subjects, low }): [number, Evidence] => {
        // Each entry is a subject with the term of its grade. The list is empty when nothing is
        // below the limit, and the summary then speaks of 0 subjects.
        const failing: [string, number][] = JSON.parse(low);
        return [
          id,
          {
            summary: `The last released grade is below ${passingGrade} in ${failing.length} of ${counted(subjects, 'subject')}`,
            records: subjects,
            signs: { 'failing-grades': failing.map(([subject, term]) => `${subject}, Term ${term}`) },
          },
        ];
      }),
    );
  },
};

/**
 * A book is long overdue once more than this many days have passed. With today as 2026-10-20 the
 * limit is 2026-10-06: due on the 5th is listed, due on the 6th isn't yet.
 */
const patience = 14;
// What the reader has brought back waits for the library, and isn't late.
const booksOut = `SELECT o.learner_id, o.book_id, iif(o.status = 'borrowed', o.due_date, NULL) AS due FROM library_borrowings o
    WHERE o.school_year_id = :year AND o.status IN ('borrowed', 'return_requested')
  UNION ALL SELECT o.learner_id, o.book_id, iif(o.return_status IS 'pending', NULL, o.return_due_date) FROM library_assignments o
    WHERE o.school_year_id = :year AND o.status = 'assigned'`;

export const libraryEvidence: EvidenceReader = {
  none: 'No books out',
  uses: ['year', 'learners', 'today'],
  read(db, { year, learners, today }) {
    // Books that wait for the library have no due date here. Comparing that with the limit isn't
    // true, so they count as out but never as late.
    const rows = manyRows<{ id: number; books: number; late: string }>(
      db,
      ['id', 'books', 'late'],
      `SELECT o.learner_id AS id, COUNT(*) AS books,
         json_group_array(json_array(b.title, o.due)) FILTER (WHERE o.due < :latest) AS late
       FROM (${booksOut}) o JOIN library_books b ON b.id = o.book_id
       WHERE o.learner_id IN (SELECT value FROM json_each(:learners)) GROUP BY o.learner_id`,
      { year, learners, latest: addDays(today, -patience) },
    );
    return new Map(
      rows.map(({ id, books, late }): [number, Evidence] => {
        const overdue: [string, string][] = JSON.parse(late);
        return [
          id,
          {
            summary: `${counted(books, 'book')} out${overdue.length ? `, ${overdue.length} long overdue` : ''}`,
            records: books,
            signs: { 'overdue-books': overdue.map(([title, due]) => `${title}, due ${dateLabel(due)}`) },
          },
        ];
      }),
    );
  },
};

type Participation = {
  id: number;
  sessions: number;
  offices: number;
  certificates: number;
  level: string | null;
};

export const participationEvidence: EvidenceReader = {
  none: 'Nothing on record this year',
  isOpen: ({ opens }) => opens.grades,
  uses: ['year', 'learners', 'sections'],
  read(db, { year, learners, sections }) {
    // Separate subqueries keep the counts from multiplying each other, as joins of several lists
    // would. Each learner gets a row even when all counts are 0, and `level` is the latest one
    // assessed this year, or null.
    const rows = manyRows<Participation>(
      db,
      ['id', 'sessions', 'offices', 'certificates', 'level'],
      `SELECT l.value AS id,
         (SELECT COUNT(*) FROM reading_support r WHERE r.learner_id = l.value AND r.school_year_id = :year) AS sessions,
         (SELECT COUNT(*) FROM beadles b WHERE b.learner_id = l.value AND b.ended_at IS NULL
            AND b.section_id IN (SELECT value FROM json_each(:sections))) AS offices,
         (SELECT COUNT(*) FROM certificates c WHERE c.learner_id = l.value AND c.school_year_id = :year
            AND c.revoked_at IS NULL) AS certificates,
         (SELECT r.level FROM reading_levels r JOIN reading_periods p ON p.id = r.period_id
            WHERE r.learner_id = l.value AND p.school_year_id = :year ORDER BY r.assessed_at DESC LIMIT 1) AS level
       FROM json_each(:learners) l`,
      { year, learners, sections },
    );
    return new Map(
      rows.map(({ id, sessions, offices, certificates, level }): [number, Evidence] => {
        const parts = [
          offices > 0 && 'Class beadle',
          certificates > 0 && counted(certificates, 'certificate'),
          sessions > 0 && counted(sessions, 'reading session'),
        ].filter(Boolean);
        // One reading session this year is enough to drop the sign, whatever the level. A learner
        // without a level gets none either.
        const needsReading = sessions === 0 && ['below_word', 'word', 'sentence'].includes(level ?? '');
        // Since every learner is in the map, the `none` text has to be filled in here: the caller
        // uses it only for those who are missing.
        return [
          id,
          {
            summary: parts.join(' · ') || participationEvidence.none || '',
            records: sessions + offices + certificates,
            signs: needsReading ? { 'reading-support': ['The last reading level'] } : {},
          },
        ];
      }),
    );
  },
};
