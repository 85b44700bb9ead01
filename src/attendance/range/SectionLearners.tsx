import { useMediaQuery } from '@/app/ui/useMediaQuery';
import type { AttendanceRange, RangeLearner } from '../api';
import { SectionCards } from './SectionCards';
import { SectionTable } from './SectionTable';

export type SectionProps = {
  data: AttendanceRange;
  onOpenLearner: (learner: RangeLearner, date?: string) => void;
  onSelectDate: (date: string) => void;
};

/** Every learner of a section with the marks of each date. */
export function SectionLearners(props: SectionProps) {
  return useMediaQuery('tablet') ? <SectionCards {...props} /> : <SectionTable {...props} />;
}
