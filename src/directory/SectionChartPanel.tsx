import { StatePanel } from '@/app/ui/StatePanel';

type Props = { type: 'sslg' | 'section'; sectionId?: number; schoolYearId?: number };

/** The officers of the learner government or of one class; none can be published yet. */
export function SectionChartPanel(_: Props) {
  return <StatePanel type="empty" compact title="No organization chart published yet" />;
}
