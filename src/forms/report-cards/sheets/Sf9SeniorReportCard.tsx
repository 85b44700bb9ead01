/*
 * Puts the cover and the progress page in order, as two separate sheets without a wrapping
 * element.
 */
import type { SchoolFormReport } from '../api';
import { Sf9CoverPage } from './Sf9CoverPage';
import { Sf9ProgressPage } from './Sf9ProgressPage';

/**
 * blankGrades reaches the progress page alone, since the cover shows no grades.
 */
type Props = { data: SchoolFormReport; blankGrades?: boolean };

/** The report card of the twelfth grade. */
export function Sf9SeniorReportCard({ data, blankGrades = false }: Props) {
  return (
    <>
      <Sf9CoverPage data={data} />
      <Sf9ProgressPage data={data} blankGrades={blankGrades} />
    </>
  );
}
