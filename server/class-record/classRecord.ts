/*
 * Puts together the class record that a viewer opens for one load and term. classRecord takes the
 * gradebook from gradedBook and hands the same book on, so that items, scores and finalized terms
 * agree with one another. The release of the term decides whether items and scores are filled in,
 * and the kind of access decides which learners, groups and rights are given. arrangements has to
 * run before the answer is built, since the count of scores in other classes rests on the roster
 * it returns. The smaller functions turn rows into lookups by learner or item.
 */
import type {
  ClassRecord,
  ClassRecordLearner,
  TeachingLoad as LoadRecord,
} from '../../src/class-record/types.ts';
import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { gradedTermOf } from '../directory/gradedTerms.ts';
import { keeps } from '../directory/learners.ts';
import { idList, learnerIdsOfFamily } from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { teacherWhoSigns } from '../directory/sectionDetails.ts';
import { wayOut } from '../directory/stays.ts';
import { meetingsOf, type TeachingLoad } from '../scheduling/loads.ts';
import { learnersOf } from './formerClasses.ts';
import { type Gradebook, pendingEvidence, releasedTerms, rulesIn, ungradedLearners } from './gradebook.ts';
import type { GradeItem } from './items.ts';
import { type Access, finalizedSections, type OpenLoad } from './reach.ts';
import { placesOf } from './sharedItems.ts';
import { gradedBook, isGradedHere, type YearGrades, yearGrades } from './subjectYear.ts';
import { termClassOf } from './termClasses.ts';

/**
 * Nests the flat columns of a load into a section and a subject, while section_id and subject_id
 * stay beside them.
 */
export function loadRecord(load: TeachingLoad): LoadRecord {
  const { id, period, section_id, subject_id, teacher, teacher_id, school_year } = load;
  // base is null unless it differs from the name: 'Rosal' with the base 'Rosal' gives null, while
  // 'Rosal A' with the base 'Rosal' keeps it.
  const section = {
    level: load.grade_level,
    grade: load.grade_name,
    base: load.base_name === load.section_name ? null : load.base_name,
    name: load.section_name,
  };
  const subject = { id: subject_id, name: load.subject_name, code: load.subject_code };
  return { id, period, section_id, section, subject_id, subject, teacher, teacher_id, school_year };
}

/**
 * The teacher and other staff get the same mode, so the right to edit has to be read from can_edit
 * and not from viewer_mode. The Record type makes a new kind of access fail to compile until it
 * has a mode here.
 */
const viewerModes: Record<Access, ClassRecord['viewer_mode']> = {
  teacher: 'staff',
  staff: 'staff',
  adviser: 'adviser',
  family: 'released',
};

/** The class record of a load and term with all its grades, as far as the viewer may see them. */
export function classRecord(call: Call, load: OpenLoad): ClassRecord {
  const { db } = call;
  const record = gradedBook(db, load);
  const { book, gradesOf } = record;
  const termItems = book.items.filter((item) => item.period === load.period);
  const missing = pendingEvidence(book, load.period);
  const released = releasedTerms(book);
  const isReleased = released.includes(load.period);
  // While the term isn't released this map is empty, which leaves rubric scores out of both the
  // students and the section roster.
  const rubricScores: RubricScores = isReleased ? rubricScoresOf(db, termItems) : new Map();
  const gradesOfYear = yearGrades(record);
  const roster = learnersOf(db, load);
  const teacher = teacherWhoSigns(db, load.teacher_id);
  // What is taken from graded, such as the terms of the year and the provisional grades, rests on
  // the learners that the viewer may see. arrangements gets the full roster instead.
  const graded = visibleLearners(call, load, roster).map((learner) => ({
    learner,
    grades: gradesOf(learner.id),
    inYear: gradesOfYear(learner.id),
  }));
  // Joins the terms of the load with those of its learners' year. A load with term 2 alone and a
  // learner with terms 1 and 2 give [1, 2]. sort() compares as text, which is enough for term
  // numbers of one digit.
  const yearPeriods = [
    ...new Set([...load.periods, ...graded.flatMap(({ inYear }) => inYear.periods)]),
  ].sort();
  const isTeacher = load.access === 'teacher';
  // Once this is true, even the teacher can't edit. can_finalize doesn't depend on it.
  const isFinalized = book.finalized.includes(load.period);
  const arranged = arrangements(call, load, book, roster, rubricScores);
  const away = timesAway(db, load.section_id);
  // A term that isn't released still lists its learners, but with empty scores and no summary. If
  // term 1 of a learner is final in inYear and not finalized in this book, finalized_elsewhere is
  // [1]. awaited_elsewhere names the terms that aren't graded here and have no entry in
  // inYear.terms yet.
  return {
    load: loadRecord(load),
    school: schoolOf(db, call.viewer.school_id),
    period: { number: load.period, label: `Term ${load.period}`, uses_terms: true },
    periods: load.openPeriods,
    year_periods: yearPeriods,
    weights: rulesIn(book, load.period).weights,
    period_weights: Object.fromEntries(yearPeriods.map((period) => [period, rulesIn(book, period).weights])),
    policy: rulesIn(book, load.period).policy,
    items: isReleased
      ? termItems.map((item) => ({
          ...itemFor(load, item),
          ...(isTeacher &&
            item.item_scope === 'shared' && {
              scores_elsewhere: scoresElsewhere(load, arranged.section_roster, book.scores.get(item.id)),
            }),
        }))
      : [],
    students: graded.map(({ learner, grades, inYear }) => ({
      ...learner,
      times_away: away.get(learner.id),
      scores: isReleased ? scoresOf(learner.id, termItems, book.scores) : {},
      highest_scores: isReleased ? scoresOf(learner.id, termItems, book.highest) : {},
      rubric_scores: rubricScores.get(learner.id) ?? {},
      brought_scores:
        (isReleased &&
          isGradedHere(record, learner.id, load.period) &&
          book.brought.get(load.period)?.[learner.id]) ||
        [],
      summary: (isReleased && grades.terms[load.period]) || null,
      finalized_elsewhere: inYear.terms
        .filter(({ isFinal, period }) => isFinal && !book.finalized.includes(period))
        .map(({ period }) => period),
      awaited_elsewhere: inYear.periods.filter(
        (period) =>
          !isGradedHere(record, learner.id, period) && inYear.terms.every((term) => term.period !== period),
      ),
      ...figuresOfYear(inYear),
    })),
    ...arranged,
    attendance_periods: meetingsOf(db, load),
    signatories: {
      prepared_by: teacher,
      prepared_by_position: teacher?.position,
    },
    viewer_mode: viewerModes[load.access],
    can_view_other_information: keeps(call).of({ section_id: load.section_id }),
    can_edit: isTeacher && !isFinalized && Boolean(load.is_active),
    is_closed: !load.is_active,
    can_finalize: isTeacher,
    is_finalized: isFinalized,
    finalized_periods: book.finalized,
    can_publish_partial_grades: isTeacher,
    show_partial_grades: book.shown.includes(load.period),
    shown_periods: book.shown,
    has_provisional_grades: graded.some(({ inYear }) =>
      inYear.terms.some(({ isProvisional, summary }) => isProvisional && summary.term_grade !== null),
    ),
    // A subject of one term has its final grade in that term's view.
    final_view_applicable: yearPeriods.length > 1,
    component_complete: missing.length === 0,
    completion_requirements: missing,
    ungraded_learners: isTeacher
      ? ungradedLearners(
          graded.filter(({ learner }) => isGradedHere(record, learner.id, load.period)),
          gradedTermOf(call, load.period),
          book.released.get(load.period),
        )
      : [],
  };
}

/** Of learners who have left the class and come back, and of those who had left the school and are in another class. */
function timesAway(db: Database, section: number) {
  // Pairs a stay that ended in this section with later enrollments of the same learner, year and
  // school. A stay that is still open has no exit date, so the comparison fails and it gives no
  // row. MIN keeps the first return: an exit on 1 July with enrollments on 3 August and 6 October
  // in this section gives one row, back on 3 August. Grouping by is_elsewhere, too, lets one stay
  // give a row for this class and another for a different one.
  const rows = db.all<NonNullable<ClassRecordLearner['times_away']>[number] & { learner_id: number }>(
    `SELECT e.learner_id, e.exit_date AS last, MIN(n.enrolled_on) AS back, n.section_id <> e.section_id AS is_elsewhere
     FROM enrollments e JOIN sections s ON s.id = e.section_id
     JOIN enrollments n ON n.learner_id = e.learner_id AND n.school_year_id = e.school_year_id AND n.enrolled_on > e.exit_date
     JOIN sections ns ON ns.id = n.section_id AND ns.school_id = s.school_id
     WHERE e.section_id = ? AND (n.section_id = e.section_id OR ${wayOut} IN ('dropped_out', 'transferred_out'))
     GROUP BY e.id, is_elsewhere`,
    [section],
  );
  // Who was never away has no entry, so times_away is undefined for them.
  return groupedBy(rows, ({ learner_id }) => learner_id);
}

/**
 * A family's list is cut from the roster of this class, so a child of theirs in another class
 * doesn't appear.
 */
function visibleLearners({ db, viewer }: Call, load: OpenLoad, roster: RosterLearner[]): RosterLearner[] {
  if (load.access !== 'family') return roster;
  const own = learnerIdsOfFamily(db, viewer);
  return roster.filter(({ id }) => own.includes(id));
}

/** Families don't learn who works with whom. */
function itemFor(load: OpenLoad, item: GradeItem): GradeItem {
  return load.access === 'family' ? { ...item, assignment_groups: [] } : item;
}

/** Whoever changes a shared item here changes it in these classes, too. */
function scoresElsewhere(
  { id, classes }: OpenLoad,
  learners: { id: number; section_name: string }[],
  scores: Record<string, number> = {},
) {
  // Learners are matched to a class by its section name, and count once they have an entry for the
  // item, even a score of 0. With entries for learners 11, 12 and 30, of whom only 30 is listed in
  // the other class, that class gets 1.
  return classes
    .filter(({ load_id }) => load_id !== id)
    .map(({ section_name }) => ({
      section_name,
      scores: learners.filter((one) => one.section_name === section_name && one.id in scores).length,
    }));
}

function scoresOf(
  learnerId: number,
  items: GradeItem[],
  scores: Gradebook['scores'],
): Record<string, number> {
  return Object.fromEntries(
    items.flatMap(({ id }) => {
      // Only a missing score is left out, and a 0 stays. Scores of 18 and 0 for items 4 and 5 and
      // none for item 6 give { 4: 18, 5: 0 }.
      const score = scores.get(id)?.[learnerId];
      return score === undefined ? [] : [[id, score]];
    }),
  );
}

/**
 * periods is taken off here so that it doesn't reach the student. Whatever else YearGrades holds
 * is passed on through final, so a field added there shows up in the class record as well.
 */
function figuresOfYear({ terms, periods: _, ...final }: YearGrades) {
  return {
    term_grades: Object.fromEntries(terms.map(({ period, summary }) => [period, summary.term_grade])),
    period_summaries: Object.fromEntries(
      terms.map(({ period, summary: { components, initial_grade } }) => [
        period,
        {
          written_work_ws: components.written_work.weighted_score,
          performance_task_ws: components.performance_task.weighted_score,
          quarterly_exam_ws: components.quarterly_exam.weighted_score,
          initial_grade,
        },
      ]),
    ),
    ...final,
  };
}

/** By learner, then by item, then by criterion. */
type RubricScores = Map<number, NonNullable<ClassRecordLearner['rubric_scores']>>;

function rubricScoresOf(db: Database, items: GradeItem[]): RubricScores {
  const found: RubricScores = new Map();
  // Items whose rubric is switched off are not asked for, even if rubric scores are still stored
  // with them.
  const rows = db.all<{ item_id: number; learner_id: number; rubric_scores: string }>(
    `SELECT item_id, learner_id, rubric_scores FROM grade_scores
     WHERE rubric_scores IS NOT NULL AND item_id IN (SELECT value FROM json_each(?))`,
    [idList(items.filter(({ rubric_enabled }) => rubric_enabled).map(({ id }) => id))],
  );
  for (const { item_id, learner_id, rubric_scores } of rows) {
    // Spreads what the learner has so far, or else a second item would replace the first. Rows for
    // items 4 and 6 of learner 11 end as one entry with both keys.
    found.set(learner_id, { ...found.get(learner_id), [item_id]: JSON.parse(rubric_scores) });
  }
  return found;
}

/** What the teacher needs to arrange pairs and groups, also over several subsections. */
function arrangements(
  { db, viewer }: Call,
  load: OpenLoad,
  book: Gradebook,
  roster: RosterLearner[],
  rubricScores: RubricScores,
) {
  const arranges = load.access === 'teacher' || load.access === 'staff';
  const { items } = book;
  // Groups of any released term can serve as a template, whereas together holds only the items of
  // the open term that have groups.
  const shown = releasedTerms(book);
  const together = items.filter(
    ({ period, assignment_groups }) => period === load.period && assignment_groups.length > 0,
  );
  // In a former term, who has moved to another subsection since is still listed here.
  const own = new Set(roster.map(({ id }) => id));
  // Viewers who don't arrange groups get no rosters, and so an empty section_roster. Learners of
  // the open class are dropped from the other lists: one who moved from A to B after term 1 is in
  // both rosters when A is opened for term 1, and is kept under A.
  const rosters = !arranges
    ? []
    : load.classes.map((one) => ({
        ...one,
        away: timesAway(db, one.section_id),
        learners:
          one.section_id === load.section_id
            ? roster
            : rosterOf(db, one.section_id).filter(({ id }) => !own.has(id)),
      }));
  // Which class grades a learner matters only for items with groups, so without such items no
  // learners are looked up.
  const ids = together.length > 0 ? rosters.flatMap(({ learners }) => learners.map(({ id }) => id)) : [];
  const gradedIn = termClassOf(db, viewer, ids, load.period);
  // A colleague's class that has one of them, too, may grade a learner who has come from there.
  const released = finalizedSections(
    db,
    load,
    together.flatMap((item) => placesOf(db, item, load).others),
  );
  return {
    section_scope: {
      sharing_permitted: load.classes.length > 1,
      base_name: load.base_name,
      subsections: load.classes.map(({ section_name }) => ({ name: section_name })),
    },
    section_roster: rosters.flatMap(({ section_id, section_name, away, learners }) =>
      learners.map(({ id, name, lrn, exit_type, attendance_end_date }) => {
        // A learner for whom no grading class is found counts as graded where they are listed.
        // is_released is sent only if that class isn't the open one, and scores only for learners
        // listed in another class, as students has those of this one.
        const grading = gradedIn.get(id) ?? section_id;
        return {
          id,
          name,
          lrn,
          section_name,
          ...(attendance_end_date && { exit_type, attendance_end_date }),
          times_away: away.get(id),
          ...(section_id !== load.section_id &&
            together.length > 0 && {
              scores: scoresOf(id, together, book.scores),
              rubric_scores: rubricScores.get(id) ?? {},
            }),
          ...(grading !== load.section_id && together.length > 0 && { is_released: released.has(grading) }),
        };
      }),
    ),
    group_templates: !arranges
      ? []
      : items
          .filter(({ period, assignment_groups }) => shown.includes(period) && assignment_groups.length > 0)
          .map(({ id, title, period, date_given, assignment_mode, group_size_limit, assignment_groups }) => ({
            item_id: id,
            title,
            period,
            date_given,
            assignment_mode,
            group_size_limit,
            assignment_groups,
          })),
  };
}

/**
 * The school_id in the result is the school's code and not the id that is passed in. A school
 * without a matching district gives no row.
 */
function schoolOf(db: Database, id: number): ClassRecord['school'] {
  return db.get<NonNullable<ClassRecord['school']>>(
    `SELECT s.name AS school_name, s.school_code AS school_id, d.name AS city_name, s.province_name
     FROM schools s JOIN districts d ON d.id = s.district_id WHERE s.id = ?`,
    [id],
  );
}
