/*
 * Holds the fixed tables of score components and kinds of examination, in the order in which a
 * reader of the arrays meets them, and makes short texts from them and from a set of weights.
 */
import type { ExamPartCode, GradeComponentCode, GradeWeights } from './types';

export const gradeComponents: readonly {
  code: GradeComponentCode;
  label: string;
  color: 'blue' | 'green' | 'gold';
}[] = [
  { code: 'written_work', label: 'Written / Oral Works', color: 'blue' },
  { code: 'performance_task', label: 'Product / Performance Tasks', color: 'green' },
  { code: 'quarterly_exam', label: 'Examinations', color: 'gold' },
];

/**
 * Weights of 40, 40 and 20 give “WW 40% · PT 40% · EX 20%”; the sum isn't checked.
 */
export const weightsLine = ({ written_work, performance_task, quarterly_exam }: GradeWeights) =>
  `WW ${written_work}% · PT ${performance_task}% · EX ${quarterly_exam}%`;

/** The kinds of examination, each with its share of the examination component. */
export const examParts: readonly { code: ExamPartCode; label: string; share: string }[] = [
  { code: 'summative_test_1', label: 'Summative Test 1', share: '30% of EXs' },
  { code: 'summative_test_2', label: 'Summative Test 2', share: '30% of EXs' },
  { code: 'term_exam', label: 'Term Examination', share: '40% of EXs' },
];

/**
 * Null, undefined and an unknown code give an empty text.
 */
export function examPartLabel(code: string | null | undefined): string {
  return examParts.find((part) => part.code === code)?.label ?? '';
}
