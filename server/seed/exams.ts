/*
 * Turns the fixed plans into rows of exams and of their questions. Each plan gets its id and
 * subject once, in placed, and both sets of rows are built from that, so a question's exam_id
 * matches its exam. The highest grade is the sum of the questions' points. Without perPage, an
 * examination isn't sequential and its questions all land on page 0.
 */
import { manilaDate } from '../core/clock.ts';
import { addDays } from '../core/dates.ts';
import type { Question } from '../exams/questions.ts';
import { english, mathematics, science } from './examQuestions.ts';
import { subjects } from './subjects.ts';

type Plan = {
  subject: string;
  questions: Question[];
  /** From page to page, with so many questions on each. */
  perPage?: number;
  atSchool?: boolean;
};

const plans: Plan[] = [
  { subject: 'MATH7', questions: mathematics },
  { subject: 'SCI7', questions: science, perPage: 3 },
  { subject: 'ENG7', questions: english, atSchool: true },
];

/** Three examinations that Grade 7 may take for two weeks; their ids follow those of the past ones. */
export function buildExams(past: number, term: number, now: Date) {
  // With past = 40, the plans get the ids 41, 42 and 43, in the order of the list.
  const placed = plans.map((plan, index) => ({
    ...plan,
    id: past + index + 1,
    subject_id: subjects.find(({ code }) => code === plan.subject)?.id ?? 0,
  }));
  // Both limits are wall times in Manila but stored in UTC: an opening at 00:00 on 1 July is
  // written as 16:00Z on 30 June.
  const today = manilaDate(now);
  const at = (date: string, time: string) => new Date(`${date}T${time}:00+08:00`).toISOString();
  return {
    exams: placed.map(({ id, subject_id, questions, perPage, atSchool }) => ({
      id,
      school_year_id: 2,
      subject_id,
      term,
      title: 'Term Examination',
      max_grade: questions.reduce((sum, { points }) => sum + points, 0),
      is_sequential: perPage !== undefined,
      available_from: at(today, '00:00'),
      available_until: at(addDays(today, 14), '17:00'),
      requires_school_location: Boolean(atSchool),
      location_radius_meters: atSchool ? 300 : null,
    })),
    exam_questions: placed.flatMap(({ id, questions, perPage = questions.length }) =>
      questions.map((question, index) => ({
        exam_id: id,
        slot: index + 1,
        page: Math.floor(index / perPage),
        question: JSON.stringify(question),
      })),
    ),
  };
}
