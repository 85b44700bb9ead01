import type { ExamResponses } from '../records';
import { isBookkeeping, questionOf } from './responses';

type Field = HTMLElement & { name?: string; value?: string; disabled?: boolean };

const isChoice = (field: Field): field is HTMLInputElement =>
  field instanceof HTMLInputElement && (field.type === 'radio' || field.type === 'checkbox');

const fieldsIn = (questions: HTMLElement) => [...questions.querySelectorAll<Field>('[name]')];

/** What a form with these fields would send. */
export function collectExamResponses(questions: HTMLElement): ExamResponses {
  const responses: ExamResponses = {};
  for (const field of fieldsIn(questions)) {
    const name = field.getAttribute('name');
    if (!name || field.disabled || (isChoice(field) && !field.checked)) continue;
    responses[name] = field.value ?? '';
  }
  return responses;
}

/** Puts kept answers back into the fields; a question of which nothing was kept stays as it came. */
export function fillExamFields(questions: HTMLElement, kept: ExamResponses): void {
  const known = new Set(Object.keys(kept).map(questionOf));
  for (const field of fieldsIn(questions)) {
    const name = field.getAttribute('name') ?? '';
    const isHidden = field instanceof HTMLInputElement && field.type === 'hidden';
    if (isHidden || isBookkeeping(name) || !known.has(questionOf(name))) continue;
    if (isChoice(field)) field.checked = kept[name] === field.value;
    else if ('value' in field) field.value = kept[name] ?? '';
  }
}

/** Those in which a learner chooses or writes something. */
const openFieldsIn = (questions: HTMLElement) =>
  fieldsIn(questions).filter((field) => {
    const isHidden = field instanceof HTMLInputElement && field.type === 'hidden';
    return !isHidden && !isBookkeeping(field.getAttribute('name') ?? '');
  });

const isAnswered = (field: Field): boolean =>
  isChoice(field) ? field.checked && field.value !== '-1' : Boolean(field.value?.trim());

/** The slots of the questions in which the learner has chosen or written something. */
export function answeredQuestions(questions: HTMLElement): Set<number> {
  const answered = openFieldsIn(questions).filter(isAnswered);
  return new Set(answered.map((field) => Number(field.closest<HTMLElement>('[data-slot]')?.dataset.slot)));
}

/** The answered questions as a teacher reads them, such as “Question 3: 20”. */
export function answersInWords(questions: HTMLElement): string[] {
  return [...questions.querySelectorAll<HTMLElement>('[data-slot]')].flatMap((question) => {
    const fields = openFieldsIn(question);
    if (!fields.some(isAnswered)) return [];
    // Of several gaps, a blank one keeps its place.
    const words = fields.filter((field) => !isChoice(field) || isAnswered(field)).map(wordsIn);
    return `${question.querySelector('h2')?.textContent}: ${words.join(' · ')}`;
  });
}

function wordsIn(field: Field): string {
  if (!isAnswered(field)) return '—';
  const shown = isChoice(field)
    ? field.labels?.[0]?.textContent
    : field instanceof HTMLSelectElement && field.selectedOptions[0]?.text;
  return (shown || field.value || '').trim();
}
