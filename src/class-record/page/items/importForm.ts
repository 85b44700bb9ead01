import { manilaDate } from '@/app/dates/clock';
import type { QuilletExam, ScoreImport } from '../../api';
import type { ExamPartCode } from '../../types';

/** The import as its form holds it. */
export type ImportForm = {
  /** Null while scores are entered by hand. */
  examId: number | null;
  examPart: ExamPartCode;
  title: string;
  description: string;
  highestScore: string;
  dateGiven: string;
  timeGiven: string;
  /** Scores by hand, as JSON. */
  scores: string;
};

export function newImportForm(): ImportForm {
  return {
    examId: null,
    examPart: 'term_exam',
    title: '',
    description: 'Imported from Quillet LMS',
    highestScore: '100',
    dateGiven: manilaDate(),
    timeGiven: '',
    scores: '[]',
  };
}

/** An examination brings its title and highest possible score. */
export function withExam(form: ImportForm, exam: QuilletExam | undefined): ImportForm {
  return {
    ...form,
    examId: exam?.id ?? null,
    title: exam?.title || form.title,
    highestScore: exam?.max_grade ? String(exam.max_grade) : form.highestScore,
  };
}

/** The import as it is sent, or the text that says what is wrong with it. */
export function importOf(form: ImportForm): ScoreImport | string {
  const title = form.title.trim();
  if (!form.examId && !title) return 'Select a Quillet exam or enter a manual exam title.';
  const scores = form.examId ? [] : scoresIn(form.scores);
  if (typeof scores === 'string') return scores;
  return {
    exam_id: form.examId ?? undefined,
    title: title || undefined,
    description: form.description.trim() || undefined,
    highest_possible_score: Number(form.highestScore || 100),
    date_given: form.dateGiven || undefined,
    time_given: form.timeGiven || undefined,
    exam_type: form.examPart,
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
