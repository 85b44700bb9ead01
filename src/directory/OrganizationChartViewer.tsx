import { StatePanel } from '@/app/ui/StatePanel';
import type { OrganizationChart } from './api';

type Props = { data: OrganizationChart; fileName?: string };

/** No chart can be drawn yet: this says what a school without one sees. */
export function OrganizationChartViewer(_: Props) {
  return <StatePanel type="empty" compact title="No organization chart published yet" />;
}
