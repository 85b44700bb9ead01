import type { ExamQuestion, ExamSession } from '../records';

/** What the page shows of an attempt, and how it counts the questions. */
export type ExamView = {
  questions: ExamQuestion[];
  /** Questions before the first shown one. */
  offset: number;
  total: number;
  /** More pages come after this one, and there is no way back. */
  hasNextPage: boolean;
};

export function viewOf({ pages, navigation }: ExamSession): ExamView {
  const questions = pages.flatMap((page) => page.questions);
  const isSequential = navigation?.method === 'sequential';
  return {
    questions,
    offset: (isSequential && Number(navigation.question_offset)) || 0,
    total: Number(navigation?.question_count) || questions.length,
    hasNextPage: isSequential && navigation.has_next_page === true,
  };
}

export const questionNumber = ({ offset, total }: ExamView, position: number): number =>
  Math.min(offset + position + 1, total);
