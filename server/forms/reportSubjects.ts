/*
 * Builds the subject rows of a learner's report card from class records and tells whether a shown
 * grade is not final yet. The records of the present section are read once up front, and the
 * function handed back picks out one learner at a time. Subjects found only in the learner's other
 * sections are looked up per learner and appended. Each subject's terms then become one row with
 * term grades and a final, temporary or empty year result.
 */
import { isGradedLoad } from '../../src/class-record/gradedLoads.ts';
import type { ReportSubject, SubjectTermSummary } from '../../src/forms/report-cards/api.ts';
import { loadRecord } from '../class-record/classRecord.ts';
import { finalResult, type TermSummary } from '../class-record/grades.ts';
import { type Access, type OpenLoad, recordsOfSection } from '../class-record/reach.ts';
import { gradedBook, type LearnerTerm, learnerTerms } from '../class-record/subjectYear.ts';
import type { Database } from '../core/database.ts';
import { distinct, groupedBy } from '../core/lists.ts';
import type { Viewer } from '../core/request.ts';
import { gradedTerms, gradingStay } from '../directory/gradedTerms.ts';
import type { SectionRow } from '../directory/reach.ts';
import { sectionsIn, staysOf } from '../directory/stays.ts';

export type CardSubject = ReportSubject & { remarks_status: NonNullable<ReportSubject['remarks_status']> };

type SubjectRecord = { load: OpenLoad; terms: LearnerTerm[] };

type Report = { subjects: CardSubject[]; isProvisional: boolean };

/** A learner's subjects with the grades of the class records, as far as this reader may see them. */
export const reportSubjects = (
  db: Database,
  viewer: Viewer,
  section: SectionRow,
  learnerId: number,
  access: Access,
): Report => reportSubjectsBy(db, viewer, section, access, learnerId)(learnerId);

/** The same for many learners of a section, whose class records are read once; with an id, for that one alone. */
export function reportSubjectsBy(
  db: Database,
  viewer: Viewer,
  section: SectionRow,
  access: Access,
  only?: number,
): (learnerId: number) => Report {
  // Runs at once, not when a learner is asked for. If `only` is given, the books are read for that
  // learner, so the returned function must be called with the same id.
  const present = recordsOfSection(db, viewer, section.id, access).map((load) => ({
    load,
    termsOf: learnerTerms(gradedBook(db, load, only)),
  }));
  const taken = new Set(present.map(({ load }) => load.subject_id));
  return (learnerId) => {
    const records = present.map(({ load, termsOf }) => ({ load, terms: termsOf(learnerId) }));
    const former = formerRecords(db, section, learnerId, access);
    // A present record wins outright: a former one with the same subject_id is dropped whole, even
    // if the present class has no grade yet.
    return reportOf([...records, ...former.filter(({ load }) => !taken.has(load.subject_id))]);
  };
}

function reportOf(records: SubjectRecord[]): Report {
  let isProvisional = false;
  const subjects = records.map(({ load, terms }): CardSubject => {
    const shown = terms.filter(({ isShown }) => isShown);
    // One shown grade that isn't final makes the whole card provisional. The flag is set while the
    // rows are mapped, so it can only be read after the map.
    isProvisional ||= shown.some(({ isFinal, summary }) => !isFinal && summary.term_grade !== null);
    // Hidden terms stay in offered_terms but have no key in grades or period_summaries, while a
    // shown term without a grade has its key with null. An ungraded load gets the empty year
    // result unless it has a shown grade.
    return {
      id: load.subject_id,
      name: load.subject_name,
      code: load.subject_code,
      teacher: load.teacher,
      subject_type: load.subject_type,
      category: load.subject_category,
      curriculum: load.curriculum,
      offered_terms: terms.map(({ period }) => period),
      grades: Object.fromEntries(shown.map(({ period, summary }) => [period, summary.term_grade])),
      period_summaries: Object.fromEntries(
        shown.map(({ period, summary }) => [period, termFigures(summary)]),
      ),
      ...(terms.some(hasGrade) || isGradedLoad(loadRecord(load)) ? yearResult(terms) : neverGraded),
    };
  });
  return { subjects, isProvisional };
}

/** What a learner was taught in other sections this year, with the grades of the terms that ended there. */
function formerRecords(
  db: Database,
  section: SectionRow,
  learnerId: number,
  access: Access,
): SubjectRecord[] {
  const stays = staysOf(db, section, [learnerId], { forGrades: true }).get(learnerId) ?? [];
  // The section whose stay counts for the grade of each term. Without such a stay the value is
  // undefined, which matches no section_id, so the term's grade is blanked below.
  const classes = new Map(
    gradedTerms(db, section).map((days) => [days.term, gradingStay(db, stays, days)?.section_id]),
  );
  const records = sectionsIn(stays)
    .filter((id) => id !== section.id)
    .flatMap((id) => recordsOfSection(db, section, id, access))
    .map((load) => ({
      load,
      terms: learnerTerms(gradedBook(db, load, learnerId))(learnerId).map((term) =>
        classes.get(term.period) === load.section_id ? term : withoutGrade(term),
      ),
    }))
    .filter(({ terms }) => terms.some(hasGrade));
  // Of two former classes with the same subject, each has the terms that ended in it.
  return [...groupedBy(records, ({ load }) => load.subject_id).values()].map((own) => {
    // If one class has 85 for term 1 only and the other 88 for term 2 only, the graded entries
    // come first and are the ones kept, giving 85 and 88. Ungraded entries only fill periods that
    // neither class graded.
    const all = own.flatMap((record) => record.terms);
    const terms = distinct([...all.filter(hasGrade), ...all], ({ period }) => period);
    // With graded entries first, a graded term 2 can stand before an ungraded term 1.
    terms.sort((one, other) => one.period - other.period);
    return { load: (own.at(-1) ?? own[0]).load, terms };
  });
}

const hasGrade = ({ isShown, summary }: LearnerTerm) => isShown && summary.term_grade !== null;

/**
 * Returns a copy and leaves isFinal as it was, so the term still counts when yearResult asks
 * whether all terms are final.
 */
const withoutGrade = ({ summary, ...term }: LearnerTerm): LearnerTerm => ({
  ...term,
  summary: { ...summary, term_grade: null },
  isShown: false,
});

type YearResult = Pick<CardSubject, 'final_grade' | 'temporary_grade' | 'remarks' | 'remarks_status'>;

/** Homeroom waits for nothing: a permanent record must not say for years that its grade isn't final yet. */
const neverGraded: YearResult = {
  final_grade: null,
  temporary_grade: null,
  remarks: null,
  remarks_status: 'final',
};

/**
 * While there is no final grade, the rounded mean of the shown grades stands in as the temporary
 * one: 84, 87 and 88 make 259 / 3, so 86.
 */
function yearResult(terms: LearnerTerm[]): YearResult {
  const allFinal = terms.every(({ isFinal }) => isFinal);
  const { final_grade, final_remarks } = finalResult(
    terms.map(({ summary }) => summary.term_grade),
    allFinal,
  );
  if (final_grade !== null) {
    return { final_grade, temporary_grade: null, remarks: final_remarks, remarks_status: 'final' };
  }
  // A null grade becomes an empty list and drops out, instead of pulling the mean down as a zero
  // would.
  const soFar = terms.flatMap(({ isShown, summary }) => (isShown ? (summary.term_grade ?? []) : []));
  const temporary_grade = soFar.length
    ? Math.round(soFar.reduce((sum, grade) => sum + grade, 0) / soFar.length)
    : null;
  return allFinal
    ? { final_grade, temporary_grade, remarks: 'Incomplete', remarks_status: 'incomplete' }
    : { final_grade, temporary_grade, remarks: 'Not yet final', remarks_status: 'unfinalized' };
}

function termFigures({ term_grade, initial_grade, components }: TermSummary): SubjectTermSummary {
  const { written_work, performance_task, quarterly_exam } = components;
  return {
    term_grade,
    initial_grade,
    written_work_ps: written_work.percentage_score,
    written_work_ws: written_work.weighted_score,
    performance_task_ps: performance_task.percentage_score,
    performance_task_ws: performance_task.weighted_score,
    quarterly_exam_ps: quarterly_exam.percentage_score,
    quarterly_exam_ws: quarterly_exam.weighted_score,
  };
}
