import { manilaDate } from '@/app/dates/clock';
import type { QuilletExam, ScoreImport } from '../../api';
import { examParts } from '../../gradeComponents';
import { ownPeriodsOf } from '../../gradingPeriods';
import type { ClassRecord, ExamPartCode } from '../../types';

/** The import as its form holds it. */
export type ImportForm = {
  /** Null while scores are entered by hand. */
  exam_id: number | null;
  exam_type: ExamPartCode;
  title: string;
  description: string;
  highest_possible_score: string;
  date_given: string;
  time_given: string;
  /** Scores by hand, as JSON. */
  scores: string;
};

/** An examination of a term that is over wasn't given today: by that day, some who took it had left. */
export function newImportForm(termEnd = ''): ImportForm {
  const today = manilaDate();
  return {
    exam_id: null,
    exam_type: 'term_exam',
    title: '',
    description: 'Imported from Quillet LMS',
    highest_possible_score: '100',
    date_given: termEnd && termEnd < today ? '' : today,
    time_given: '',
    scores: '[]',
  };
}

/** The examinations of a year often share one title: those of another term or section say so. */
export function examChoice(
  { title, subject_name, term, section_name }: QuilletExam,
  { period, load }: Pick<ClassRecord, 'period' | 'load'>,
): string {
  const isElsewhere = section_name && section_name !== load.section?.name && !title?.includes(section_name);
  return [
    subject_name || title,
    title,
    term && term !== period.number && `Term ${term}`,
    isElsewhere && section_name,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** An examination counts where it is imported, and the page opens with the term that runs now. */
export function otherTermText(
  { term }: QuilletExam,
  record: Pick<ClassRecord, 'period' | 'periods'>,
): string | null {
  const { number, label } = record.period;
  if (!term || term === number) return null;
  const counts = `An examination of Term ${term}. This is the class record of ${label}: the scores would count there, not in Term ${term}.`;
  return ownPeriodsOf(record).includes(term)
    ? `${counts} For that one, choose “Term ${term}” above first.`
    : counts;
}

/** An examination brings its title and highest possible score, and the kind and the day as far as they are known. */
export function withExam(form: ImportForm, exam: QuilletExam | undefined, termEnd?: string): ImportForm {
  // What the examination chosen before has brought doesn't count for this one.
  const { exam_type, date_given } = form.exam_id === null ? form : newImportForm(termEnd);
  const title = exam?.title?.toLowerCase() ?? '';
  const named = examParts.find(({ label }) => title.includes(label.toLowerCase()));
  const lastDay = exam?.available_until && manilaDate(new Date(exam.available_until));
  return {
    ...form,
    exam_id: exam?.id ?? null,
    exam_type: named?.code ?? exam_type,
    date_given: lastDay && lastDay < manilaDate() ? lastDay : date_given,
    title: exam?.title || form.title,
    highest_possible_score: exam?.max_grade ? String(exam.max_grade) : form.highest_possible_score,
  };
}

/** The import as it is sent, or what is wrong with a field of the form. */
export function importOf(form: ImportForm): ScoreImport | { refused: Record<string, string> } {
  const { exam_id, exam_type } = form;
  const title = form.title.trim();
  if (!exam_id && !title)
    return { refused: { title: 'Select a Quillet exam or enter a manual exam title.' } };
  const scores = exam_id ? [] : scoresIn(form.scores);
  if (typeof scores === 'string') return { refused: { scores } };
  return {
    exam_id: exam_id ?? undefined,
    title: title || undefined,
    description: form.description.trim() || undefined,
    highest_possible_score: Number(form.highest_possible_score || 100),
    date_given: form.date_given || undefined,
    time_given: form.time_given || undefined,
    exam_type,
    scores,
  };
}

function scoresIn(typed: string): unknown[] | string {
  let list: unknown;
  try {
    list = JSON.parse(typed.trim() || '[]');
  } catch {
    return 'Manual score JSON is not valid.';
  }
  return Array.isArray(list) ? list : 'Manual score JSON must be an array.';
}
