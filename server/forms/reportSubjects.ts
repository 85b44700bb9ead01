import type { ReportSubject, SubjectTermSummary } from '../../src/forms/report-cards/api.ts';
import { broughtGrades } from '../class-record/formerClasses.ts';
import { gradesBy, readGradebook, releasedTerms } from '../class-record/gradebook.ts';
import { finalResult, type TermSummary } from '../class-record/grades.ts';
import { type Access, loadsOfSection, type OpenLoad } from '../class-record/reach.ts';
import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import type { Viewer } from '../core/request.ts';
import type { SectionRow } from '../directory/reach.ts';
import { termsOf as yearTerms } from '../directory/schoolYear.ts';
import { sectionAt, sectionsIn, staysOf } from '../directory/stays.ts';

export type CardSubject = ReportSubject & { remarks_status: NonNullable<ReportSubject['remarks_status']> };

type SubjectRecord = { load: OpenLoad; terms: [number, Term][] };
type Term = { summary: TermSummary; isFinal: boolean; isShown: boolean };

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
  const present = loadsOfSection(db, viewer, section.id, access).map((load) => ({
    load,
    termsOf: termsBy(db, load, only),
  }));
  const taken = new Set(present.map(({ load }) => load.subject_id));
  return (learnerId) => {
    const records = present.map(({ load, termsOf }) => ({ load, terms: termsOf(learnerId) }));
    const former = formerRecords(db, section, learnerId, access);
    return reportOf([...records, ...former.filter(({ load }) => !taken.has(load.subject_id))]);
  };
}

function reportOf(records: SubjectRecord[]): Report {
  // A subject that another teacher took over has two class records.
  const bySubject = groupedBy(records, ({ load }) => load.subject_id);
  let isProvisional = false;
  const subjects = [...bySubject.values()].map((own): CardSubject => {
    const [{ load }] = own as [SubjectRecord];
    const terms = yearOf(own.flatMap((record) => record.terms));
    const shown = [...terms].filter(([, { isShown }]) => isShown);
    isProvisional ||= shown.some(([, { isFinal, summary }]) => !isFinal && summary.term_grade !== null);
    return {
      id: load.subject_id,
      name: load.subject_name,
      code: load.subject_code,
      teacher: own.at(-1)?.load.teacher,
      subject_type: load.subject_type,
      category: load.subject_category,
      curriculum: load.curriculum,
      offered_terms: [...terms.keys()],
      grades: Object.fromEntries(shown.map(([term, { summary }]) => [term, summary.term_grade])),
      period_summaries: Object.fromEntries(shown.map(([term, { summary }]) => [term, termFigures(summary)])),
      ...yearResult([...terms.values()]),
    };
  });
  return { subjects, isProvisional };
}

function termsBy(db: Database, load: OpenLoad, only?: number): (learnerId: number) => [number, Term][] {
  const book = readGradebook(db, load);
  const shown = releasedTerms(book);
  const brought = broughtGrades(db, load, only);
  const gradesOf = gradesBy(book, brought);
  return (learnerId) => {
    const { terms } = gradesOf(learnerId);
    return load.periods.flatMap((term) => {
      const summary = terms[term];
      if (!summary) return [];
      const isReleased = summary === brought.get(learnerId)?.[term];
      const isFinal = isReleased || book.finalized.includes(term);
      return [[term, { summary, isFinal, isShown: isReleased || shown.includes(term) }]];
    });
  };
}

/** What a learner was taught in other sections this year, with the grades of the terms that ended there. */
function formerRecords(
  db: Database,
  section: SectionRow,
  learnerId: number,
  access: Access,
): SubjectRecord[] {
  const stays = staysOf(db, section, [learnerId]).get(learnerId) ?? [];
  const ends = new Map(yearTerms(db, section.school_year_id).map(({ term, end_date }) => [term, end_date]));
  return sectionsIn(stays)
    .filter((id) => id !== section.id)
    .flatMap((id) => loadsOfSection(db, section, id, access).map((load) => ({ id, load })))
    .map(({ id, load }) => ({
      load,
      terms: termsBy(
        db,
        load,
        learnerId,
      )(learnerId).map(([number, term]): [number, Term] =>
        sectionAt(stays, ends.get(number) ?? '') === id ? [number, term] : [number, withoutGrade(term)],
      ),
    }))
    .filter(({ terms }) => terms.some(([, { isShown, summary }]) => isShown && summary.term_grade !== null));
}

const withoutGrade = ({ summary, ...term }: Term): Term => ({
  ...term,
  summary: { ...summary, term_grade: null },
  isShown: false,
});

const weightOf = ({ summary, isFinal }: Term) => (summary.term_grade === null ? 0 : 2) + (isFinal ? 1 : 0);

/** After a change of teachers both class records can have a term: the one with the learner's grade counts. */
function yearOf(records: [number, Term][]): Map<number, Term> {
  const terms = new Map<number, Term>();
  for (const [term, record] of records.sort(([a], [b]) => a - b)) {
    const other = terms.get(term);
    if (!other || weightOf(record) >= weightOf(other)) terms.set(term, record);
  }
  return terms;
}

function yearResult(
  terms: Term[],
): Pick<CardSubject, 'final_grade' | 'temporary_grade' | 'remarks' | 'remarks_status'> {
  const allFinal = terms.every(({ isFinal }) => isFinal);
  const { final_grade, final_remarks } = finalResult(
    terms.map(({ summary }) => summary.term_grade),
    allFinal,
  );
  if (final_grade !== null) {
    return { final_grade, temporary_grade: null, remarks: final_remarks, remarks_status: 'final' };
  }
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
