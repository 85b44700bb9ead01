import type { ReportSubject, SubjectTermSummary } from '../../src/forms/report-cards/api.ts';
import { gradesBy, readGradebook, releasedTerms } from '../class-record/gradebook.ts';
import { finalResult, type TermSummary } from '../class-record/grades.ts';
import { type Access, loadsOfSection, type OpenLoad } from '../class-record/reach.ts';
import type { Database } from '../core/database.ts';
import type { Viewer } from '../core/request.ts';

export type CardSubject = ReportSubject & { remarks_status: NonNullable<ReportSubject['remarks_status']> };

type Term = { summary: TermSummary; isFinal: boolean; isShown: boolean };

/** A learner's subjects with the grades of the class records, as far as this reader may see them. */
export function reportSubjects(
  db: Database,
  viewer: Viewer,
  sectionId: number,
  learnerId: number,
  access: Access,
): { subjects: CardSubject[]; isProvisional: boolean } {
  // A subject that another teacher took over has two class records.
  const all = loadsOfSection(db, viewer, sectionId, access);
  const first = all.filter(
    (load, at) => all.findIndex((other) => other.subject_id === load.subject_id) === at,
  );
  let isProvisional = false;
  const subjects = first.map((load): CardSubject => {
    const loads = all.filter((other) => other.subject_id === load.subject_id);
    const terms = yearOf(loads.flatMap((entry) => termsOf(db, entry, learnerId)));
    const shown = [...terms].filter(([, { isShown }]) => isShown);
    isProvisional ||= shown.some(([, { isFinal, summary }]) => !isFinal && summary.term_grade !== null);
    return {
      id: load.subject_id,
      name: load.subject_name,
      code: load.subject_code,
      teacher: loads.at(-1)?.teacher,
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

function termsOf(db: Database, load: OpenLoad, learnerId: number): [number, Term][] {
  const book = readGradebook(db, load);
  const shown = releasedTerms(book);
  const { terms } = gradesBy(book)(learnerId);
  return load.periods.flatMap((term) => {
    const summary = terms[term];
    return summary
      ? [[term, { summary, isFinal: book.finalized.includes(term), isShown: shown.includes(term) }]]
      : [];
  });
}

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
