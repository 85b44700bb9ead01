import { StatePanel } from '@/app/ui/StatePanel';
import type { ChartTerm, OrganizationChart } from './chartRecords';

type Props = {
  data: OrganizationChart;
  /** Of the exported files, without their ending. */
  fileName?: string;
  /** Given, the viewer offers the terms; its owner loads the chart of the chosen one. */
  selectedTerm?: ChartTerm;
  onTermChange?: (term: ChartTerm) => void;
};

/** No chart can be drawn yet: this says what a school without one sees. */
export function OrganizationChartViewer(_: Props) {
  return <StatePanel type="empty" compact title="No organization chart published yet" />;
}
