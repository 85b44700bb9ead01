/*
 * Gathers from the database the evidence by which five kinds of records are judged: how many there
 * are, how many still wait, how recent the latest is, how much they cover and the details behind
 * it. Four readers write SQL for totals and details and leave running it to evidence, while
 * profiles counts its completions in code. The sources table ties each reader to its window and
 * its conditions.
 */
import type { FreshnessSourceRecord } from '../../../../src/support/governance/freshness/records.ts';
import type { SqlValue } from '../../../core/database.ts';
import { idList } from '../../../directory/reach.ts';
import { classLearners } from '../../dataQuality/classLearners.ts';
import { profileCompletions } from '../../dataQuality/learnerRules.ts';
import type { Scope } from '../../dataQuality/rule.ts';

/**
 * What one record is depends on the reader: a learner, a class, a class record, a measurement or a
 * loan. The unverified are a part of these records, so the two numbers can be compared.
 */
type Evidence = {
  records: number;
  unverified: number;
  latest_at: string | null;
  /** The share of the learners that it tells of, or of complete profiles. */
  coverage: number;
  details: FreshnessSourceRecord[];
};

export type Source = {
  key: string;
  label: string;
  /** For how many days a record tells what is so. */
  days: number;
  /** Each term needs records of its own. */
  eachTerm?: boolean;
  /** What makes it fresh again. */
  message: string;
  /**
   * A source without this test is open to every scope.
   */
  isOpen?: (scope: Scope) => boolean;
  read: (scope: Scope) => Evidence;
};

/** A list of thousands helps nobody: first what waits for someone, then the newest. */
const mostDetails = 300;

const values = (scope: Scope) => ({
  year: scope.school_year_id,
  sections: idList(scope.sections.map(({ id }) => id)),
});
/**
 * The ids travel as one JSON parameter, so the SQL text stays the same however many sections there
 * are.
 */
const ofSections = 'IN (SELECT value FROM json_each(:sections))';
/**
 * Rounds to one decimal: 2 of 3 gives 667 after rounding, hence 66.7. An empty whole gives 0.
 */
const share = (part: number, all: number) => (all > 0 ? Math.round((1000 * part) / all) / 10 : 0);

/**
 * SUM over no rows is null in SQL, unlike COUNT, so unverified can be null even when the query
 * returns a row.
 */
type Totals = { records: number; unverified: number | null; latest_at: string | null; learners: number };

/**
 * The totals query must name its columns as Totals does, and the details query must end where a
 * LIMIT can follow. Both run with the same parameters, so a reader passes its own when its SQL
 * does not use the year or needs other sections.
 */
function evidence(
  scope: Scope,
  totals: string,
  details: string,
  own: Record<string, SqlValue> = values(scope),
): Evidence {
  const found = scope.db.get<Totals>(totals, own);
  return {
    records: found?.records ?? 0,
    unverified: found?.unverified ?? 0,
    latest_at: found?.latest_at ?? null,
    coverage: share(found?.learners ?? 0, classLearners(scope).length),
    details: scope.db.all<FreshnessSourceRecord>(`${details} LIMIT ${mostDetails}`, own),
  };
}

/**
 * One missing item makes a learner's profile unverified, and coverage is the share of complete
 * profiles: 10 incomplete among 40 give 75.
 */
function profiles(scope: Scope): Evidence {
  const completions = profileCompletions(scope);
  const incomplete = completions.filter(({ missing }) => missing.length > 0);
  // The age comes from the latest enrolment or photo, whichever is later. MAX passes over nulls,
  // so sections without photos still get a date.
  const latest = scope.db.get<{ at: string | null }>(
    `SELECT MAX(at) AS at FROM (
       SELECT MAX(e.enrolled_on) AS at FROM stays_now e WHERE e.section_id ${ofSections}
       UNION ALL SELECT MAX(p.updated_at) FROM stays_now e
         JOIN photos p ON p.owner_type IN ('student', 'school_photo') AND p.owner_id = e.learner_id
         WHERE e.section_id ${ofSections})`,
    { sections: values(scope).sections },
  );
  return {
    records: completions.length,
    unverified: incomplete.length,
    latest_at: latest?.at ?? null,
    coverage: share(completions.length - incomplete.length, completions.length),
    details: completions.map(({ learner, percentage, missing }) => ({
      id: learner.id,
      student_id: learner.id,
      name: learner.name,
      status: missing.length > 0 ? 'incomplete' : 'complete',
      completion_percent: percentage,
      missing,
    })),
  };
}

/** The last day of each class on which its attendance was taken, as a register of the school would list it. */
const attendance = (scope: Scope): Evidence => {
  // Asked class by class, each answer is the end of an index; there are a million marks.
  const days = `SELECT s.id, s.section_name AS name, (
      SELECT MAX((SELECT MAX(m.date) FROM attendance_marks m WHERE m.schedule_id = e.id))
      FROM schedule_entries e WHERE e.section_id = s.id) AS recorded_at
    FROM sections s WHERE s.id ${ofSections}`;
  // A class without marks has no recorded_at, so it counts as unverified and its learners add
  // nothing to coverage. With classes of 30, 40 and 30 learners and the last one unmarked, 70 of
  // 100 are covered. SQLite sorts nulls first, which brings the unmarked classes to the top of the
  // details, before the limit cuts.
  return evidence(
    scope,
    `SELECT COUNT(*) AS records, SUM(recorded_at IS NULL) AS unverified, MAX(recorded_at) AS latest_at,
       SUM((SELECT COUNT(*) FROM stays_now n WHERE n.section_id = d.id AND d.recorded_at IS NOT NULL)) AS learners
     FROM (${days}) d`,
    `SELECT id, name, recorded_at, iif(recorded_at IS NULL, 'not_taken', 'taken') AS status FROM (${days})
     ORDER BY recorded_at, name`,
    { sections: values(scope).sections },
  );
};

/** The latest assessment of each class record. */
const assessments = (scope: Scope): Evidence => {
  // An assessment is dated by the day it was given, or by its entry where that day is not known. A
  // class record without assessments gets null.
  const loads = `SELECT t.id, t.section_id, b.name || ' · ' || s.section_name AS name,
      (SELECT MAX(COALESCE(i.date_given, i.recorded_at)) FROM grade_items i WHERE i.load_id = t.id) AS recorded_at
    FROM class_records t JOIN sections s ON s.id = t.section_id JOIN subjects b ON b.id = t.subject_id
    WHERE t.section_id ${ofSections}`;
  // Learners are counted by section, not by class record, because IN matches a section once
  // however often it is listed. Eight assessed class records in a section of 30 give 30 learners,
  // not 240.
  return evidence(
    scope,
    `SELECT COUNT(*) AS records, SUM(recorded_at IS NULL) AS unverified, MAX(recorded_at) AS latest_at,
       (SELECT COUNT(*) FROM stays_now n WHERE n.section_id IN (
          SELECT section_id FROM (${loads}) WHERE recorded_at IS NOT NULL)) AS learners
     FROM (${loads})`,
    `SELECT id, name, recorded_at, iif(recorded_at IS NULL, 'no_assessments', 'assessed') AS status
     FROM (${loads}) ORDER BY recorded_at, name`,
    { sections: values(scope).sections },
  );
};

const health = (scope: Scope): Evidence => {
  // Totals and details share this part, so a rejected measurement is missing from both and the
  // numbers agree with the list.
  const measured = `FROM health_measurements m JOIN stays_now e ON e.learner_id = m.learner_id
      AND e.section_id ${ofSections} JOIN learners l ON l.id = m.learner_id
    WHERE m.school_year_id = :year AND m.review_status <> 'rejected'`;
  // A learner measured three times counts as three records but as one learner covered. In SQLite a
  // comparison yields 0 or 1, so the pending measurements sort first and the limit drops checked
  // ones before them. The sections passed are those whose health records the reader may know, not
  // the whole scope.
  return evidence(
    scope,
    `SELECT COUNT(*) AS records, SUM(m.review_status = 'pending') AS unverified,
       MAX(m.measurement_date) AS latest_at, COUNT(DISTINCT m.learner_id) AS learners ${measured}`,
    `SELECT m.id, l.list_name AS name, m.review_status AS status, m.measurement_date AS recorded_at ${measured}
     ORDER BY m.review_status <> 'pending', m.measurement_date DESC, m.id`,
    { year: scope.school_year_id, sections: idList([...scope.healthSections]) },
  );
};

const library = (scope: Scope): Evidence => {
  const loans = `FROM library_borrowings o JOIN stays_now e ON e.learner_id = o.learner_id
      AND e.section_id ${ofSections} JOIN learners l ON l.id = o.learner_id JOIN library_books b ON b.id = o.book_id
    WHERE o.school_year_id = :year`;
  // Used for both the sum and the order, so that the loans counted as unverified are the ones
  // listed first.
  const waits = "o.status IN ('requested', 'return_requested')";
  // A loan without a return date is dated by its borrowing. This SQL names both the year and the
  // sections, so the default parameters fit.
  return evidence(
    scope,
    `SELECT COUNT(*) AS records, SUM(${waits}) AS unverified, MAX(COALESCE(o.return_date, o.borrow_date)) AS latest_at,
       COUNT(DISTINCT o.learner_id) AS learners ${loans}`,
    `SELECT o.id, l.list_name || ' · ' || b.title AS name, o.status, COALESCE(o.return_date, o.borrow_date) AS recorded_at,
       o.book_number, o.due_date, o.release_condition, o.remarks ${loans}
     ORDER BY NOT ${waits}, recorded_at DESC, o.id`,
  );
};

/**
 * The report lists the sources in this order. Where eachTerm is set, a record can be too old even
 * within its window: an assessment of 20 days ago lies within 21, but if the term began 5 days ago
 * it belongs to the former one.
 */
export const sources: Source[] = [
  {
    key: 'profiles',
    label: 'Learner profiles',
    days: 365,
    message: 'Families tell what is missing; advisers complete the profiles.',
    read: profiles,
  },
  {
    key: 'attendance',
    label: 'Attendance',
    days: 5,
    message: 'Each class is marked on every school day.',
    read: attendance,
  },
  {
    key: 'assessment',
    label: 'Class records',
    days: 21,
    eachTerm: true,
    message: 'Subject teachers enter their assessments as they give them.',
    read: assessments,
  },
  {
    key: 'health',
    label: 'Health measurements',
    days: 120,
    eachTerm: true,
    message: 'The clinic weighs and measures each class once a term.',
    // Without such sections the source is left out altogether; read anyway, it would find no
    // records and lower the score as awaiting verification.
    isOpen: ({ healthSections }) => healthSections.size > 0,
    read: health,
  },
  {
    key: 'library',
    label: 'Library borrowing',
    days: 30,
    message: 'The librarian answers requests and records what comes back.',
    read: library,
  },
];
