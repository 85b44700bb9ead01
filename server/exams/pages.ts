/*
 * Reads an examination's questions, renders the pages an attempt may see and tells where it
 * stands. The questions are loaded once and shared between pages and navigation.
 */
import type { ExamNavigation, ExamPage } from '../../src/class-record/exams/records.ts';
import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { type Question, renderQuestion } from './questions.ts';
import type { ExamRow } from './reach.ts';

type Placed = { slot: number; page: number; question: Question };

/**
 * The parsed questions still contain their answers, so they need rendering before they go to a
 * learner.
 */
export function questionsOf(db: Database, examId: number): Placed[] {
  return db
    .all<{ slot: number; page: number; question: string }>(
      'SELECT slot, page, question FROM exam_questions WHERE exam_id = ? ORDER BY slot',
      [examId],
    )
    .map(({ question, ...place }) => ({ ...place, question: JSON.parse(question) }));
}

/** Where an attempt stands. */
export function navigationOf(
  db: Database,
  exam: Pick<ExamRow, 'id' | 'is_sequential'>,
  attempt: { page: number },
  all = questionsOf(db, exam.id),
): ExamNavigation {
  if (!exam.is_sequential) {
    return { method: 'free', question_count: all.length, current_page: 0, has_next_page: false };
  }
  // With questions on pages 0, 0, 1 and 2, an attempt at page 1 has offset 2, count 4 and a next
  // page. Page numbers must run without gaps: only the page exactly one higher counts as next.
  return {
    method: 'sequential',
    question_offset: all.filter(({ page }) => page < attempt.page).length,
    question_count: all.length,
    current_page: attempt.page,
    has_next_page: all.some(({ page }) => page === attempt.page + 1),
  };
}

/** The page at which a sequential attempt stands; else all pages. */
export function shownPages(
  db: Database,
  exam: Pick<ExamRow, 'id' | 'is_sequential'>,
  attempt: { id: number; page: number },
) {
  const all = questionsOf(db, exam.id);
  const pages = groupedBy(all, ({ page }) => page);
  const rendered = (questions: Placed[]): ExamPage => ({
    questions: questions.map(({ slot, question }) => ({
      slot,
      html: renderQuestion(question, attempt.id, slot),
    })),
  });
  // A page without questions gives one empty page instead of failing.
  const shown = exam.is_sequential ? [pages.get(attempt.page) ?? []] : [...pages.values()];
  return { pages: shown.map(rendered), navigation: navigationOf(db, exam, attempt, all) };
}
