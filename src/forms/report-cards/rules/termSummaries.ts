import { numberIn } from '@/class-record/gradeRules';
import type { ReportSubject, SubjectTermSummary } from '../api';
import { terms } from './cardSubjects';

/** The terms of a subject that have a grade, the first one first. */
export function gradedTerms({ period_summaries }: ReportSubject): (SubjectTermSummary & { term: number })[] {
  return terms.flatMap((term) => {
    const summary = period_summaries?.[term];
    return summary && numberIn(summary.term_grade) !== undefined ? [{ ...summary, term }] : [];
  });
}
