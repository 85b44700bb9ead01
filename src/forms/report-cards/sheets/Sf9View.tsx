import type { SchoolFormReport } from '../api';
import { LearnerProgress } from '../progress/LearnerProgress';
import { Sf9SeniorReportCard } from './Sf9SeniorReportCard';
import { Sf9Sheet } from './Sf9Sheet';

export const isSeniorCard = ({ section }: SchoolFormReport) => Number(section.grade_level) === 12;

/** Learners don't see the paper, but a list of their grades that fits their phone. */
export const isOwnProgress = ({ viewer_mode }: SchoolFormReport) => viewer_mode === 'student';

export function Sf9View({ data }: { data: SchoolFormReport }) {
  if (isOwnProgress(data)) return <LearnerProgress data={data} />;
  return isSeniorCard(data) ? <Sf9SeniorReportCard data={data} /> : <Sf9Sheet data={data} />;
}
