import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { LegalReferenceNote } from '@/directory/LegalReferenceNote';
import { OrganizationChartViewer } from '@/directory/OrganizationChartViewer';
import type { PtaChart } from './records';

const emptyChart = { chart_type: 'pta', officers: [], class_presidents: [] };

type Props = { chart?: PtaChart | null; onManage?: () => void };

export function PtaChartView({ chart, onManage }: Props) {
  return (
    <Card
      eyebrow="School PTA governance"
      title="PTA Organization Chart"
      actions={onManage && <Button onClick={onManage}>Manage officers</Button>}
    >
      <OrganizationChartViewer data={chart ?? emptyChart} fileName="pta-organization-chart" />
      {chart?.legal_reference && <LegalReferenceNote {...chart.legal_reference} />}
    </Card>
  );
}
