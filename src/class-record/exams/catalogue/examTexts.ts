import { momentText } from '@/app/dates/clock';
import { counted } from '@/app/ui/counted';
import type { ExamListEntry } from '../records';

/** When an examination closes, in the school's time. */
export function formatManilaDateTime(moment: string): string {
  return Number.isNaN(Date.parse(moment)) ? 'Date unavailable' : momentText(moment);
}

/** How long it is and until when it is open. */
export function extentText({ question_count, available_until }: ExamListEntry): string {
  const questions = question_count
    ? counted(question_count, 'question')
    : 'Question count managed in Quillet';
  return available_until ? `${questions} · Closes ${formatManilaDateTime(available_until)} (PHT)` : questions;
}
