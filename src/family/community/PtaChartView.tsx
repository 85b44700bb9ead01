/*
 * Shows the organization chart of the association, or an empty one headed with the current school
 * and year when there is none. The button for managing officers and the legal note appear only if
 * their data is passed in.
 */
import { useMemo } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { LegalReferenceNote } from '@/directory/LegalReferenceNote';
import { OrganizationChartViewer } from '@/directory/OrganizationChartViewer';
import type { PtaChart } from './records';

type Props = { chart?: PtaChart | null; onManage?: () => void };

export function PtaChartView({ chart, onManage }: Props) {
  // These two are the dependencies of the memo below, so the empty chart stays the same object
  // across renders and is rebuilt only when the school or the year changes.
  const { school, school_year } = useWorkspace().nimbraContext;
  // The viewer fits each new chart into its frame.
  const emptyChart = useMemo(
    () => ({ chart_type: 'pta', school, school_year, officers: [], class_presidents: [] }),
    [school, school_year],
  );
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
