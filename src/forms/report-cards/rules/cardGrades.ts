import { isFailingGrade, numberIn, passingGrade } from '@/class-record/gradeRules';
import type { GradeAccess, ReportSubject } from '../api';
import { isHomeroomOrAral, subjectsOfferedInTerm, type Term } from './cardSubjects';

/** The rounded mean, once every subject has its grade; one that is never graded doesn't hold it up. */
export function averageGrade(subjects: readonly ReportSubject[], of: Term | 'final'): number | null {
  const gradeOf = ({ final_grade, grades }: ReportSubject) =>
    numberIn(of === 'final' ? final_grade : grades?.[of]);
  const grades = subjects.map(gradeOf).filter((grade) => grade !== undefined);
  const isMissing = subjects.some((subject) => gradeOf(subject) === undefined && !isHomeroomOrAral(subject));
  if (isMissing || grades.length === 0) return null;
  return Math.round(grades.reduce((sum, grade) => sum + grade, 0) / grades.length);
}

/** The average of the year. Until the last term has its subjects, others are still to come. */
export const generalAverage = (subjects: readonly ReportSubject[]): number | null =>
  subjectsOfferedInTerm(subjects, 3).length > 0 ? averageGrade(subjects, 'final') : null;

export function averageRemark(average: number | null, withoutAverage = ''): string {
  if (average === null) return withoutAverage;
  return isFailingGrade(average) ? 'Failed' : 'Passed';
}

/** A subject's remark beside the grade of one term. */
export function termRemark({ remarks, remarks_status = 'final' }: ReportSubject) {
  return remarks_status === 'final' || remarks === 'Incomplete' ? remarks : 'Not yet final';
}

/** The scale that the cards explain themselves with. */
export const performanceDescriptors = [
  ['90–100', 'Outstanding', 'Passed'],
  ['85–89', 'Very Satisfactory', 'Passed'],
  ['80–84', 'Satisfactory', 'Passed'],
  [`${passingGrade}–79`, 'Fairly Satisfactory', 'Passed'],
  [`Below ${passingGrade}`, 'Did Not Meet Expectations', 'Failed'],
] as const;

/** Learners see their grades once they have a profile picture. */
export function gradesLocked(access: GradeAccess | null | undefined): boolean {
  return access?.requires_profile_photo === true && access.grades_visible === false;
}
