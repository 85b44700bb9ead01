import type { ExamResponses } from '../records';

/** Fields of the learning system are named `q12:3_answer`: the usage, the question's slot, and the field's own name. */
const fieldName = /^(q\d+:(\d+))_/;
const bookkeeping = /_(:sequencecheck|:?flagged)$/;

export const questionOf = (name: string): string | undefined => fieldName.exec(name)?.[1];

/** What the learning system notes about a question, in fields beside the answer. */
export const isBookkeeping = (name: string): boolean =>
  questionOf(name) !== undefined && bookkeeping.test(name);

/** Puts the answers of the shown questions in place of what was known of them, also where one was taken back. */
export function withAnswers(known: ExamResponses, shown: ExamResponses): ExamResponses {
  const questions = new Set(Object.keys(shown).map(questionOf));
  const others = Object.entries(known).filter(([name]) => !questions.has(questionOf(name) ?? name));
  return { ...Object.fromEntries(others), ...shown };
}

/** As the learning system wants them: with the list of the questions that they belong to. */
export function withSlots(responses: ExamResponses): ExamResponses {
  const slots = Object.keys(responses).map((name) => Number(fieldName.exec(name)?.[2] ?? 0));
  const distinct = [...new Set(slots)].filter((slot) => slot > 0).sort((a, b) => a - b);
  return distinct.length ? { ...responses, slots: distinct.join(',') } : { ...responses };
}

export function countAnsweredQuestions(responses: ExamResponses): number {
  const answered = Object.entries(responses)
    .filter(([name, value]) => !isBookkeeping(name) && String(value).trim() !== '')
    .map(([name]) => questionOf(name));
  return new Set(answered.filter((question) => question !== undefined)).size;
}
