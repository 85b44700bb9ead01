/*
 * Chooses which view a report gets.
 */
import type { SchoolFormReport } from '../api';
import { LearnerProgress } from '../progress/LearnerProgress';
import { isOwnProgress, isSeniorCard } from '../rules/cardKind';
import { Sf9SeniorReportCard } from './Sf9SeniorReportCard';
import { Sf9Sheet } from './Sf9Sheet';

/**
 * The order matters: a learner's own progress is settled first, so it wins even when the data
 * would also count as a senior card. Grades are not blanked on this path.
 */
export function Sf9View({ data }: { data: SchoolFormReport }) {
  if (isOwnProgress(data)) return <LearnerProgress data={data} />;
  return isSeniorCard(data) ? <Sf9SeniorReportCard data={data} /> : <Sf9Sheet data={data} />;
}
