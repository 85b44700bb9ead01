/*
 * Draws the strip of headline counts, each of which opens the findings behind it. One table
 * couples a summary count with its label, icon and predicate, so a new tile needs only a new row.
 */
import { CircleCheck, CircleDashed, CloudUpload, GitCompare, ListChecks, SearchCheck } from 'lucide-react';
import { grouped } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import type { DataQualityFinding, DataQualityReport } from '../dataQuality';
import type { OpenDrilldown } from './drilldown';

type Props = { report: DataQualityReport; onOpen: OpenDrilldown };

/**
 * Builds the predicate for one status. It compares the code exactly, so the text must equal the
 * one used in the findings.
 */
const withStatus = (status: string) => (finding: DataQualityFinding) => finding.status === status;

/**
 * Each key is also the name of a field in the summary, and as const keeps it a literal type so
 * that summary[key] is checked. Verified fields are not findings, hence the predicate that selects
 * nothing.
 */
const metrics = [
  { key: 'verified', label: 'Verified fields', icon: CircleCheck, selects: () => false },
  { key: 'issues', label: 'Total findings', icon: ListChecks, selects: () => true },
  { key: 'conflicts', label: 'Conflicts', icon: GitCompare, selects: withStatus('conflicting') },
  { key: 'needs_review', label: 'Needs review', icon: SearchCheck, selects: withStatus('needs_review') },
  { key: 'incomplete', label: 'Incomplete', icon: CircleDashed, selects: withStatus('incomplete') },
  { key: 'awaiting_sync', label: 'Awaiting sync', icon: CloudUpload, selects: withStatus('awaiting_sync') },
] as const;

export const MetricCards = ({ report: { summary }, onOpen }: Props) => (
  <div className="metric-strip quality-metrics">
    {metrics.map(({ key, label, icon, selects }) => {
      // A count absent from the summary is shown as zero and passed on as zero to the drilldown.
      const count = summary[key] ?? 0;
      return (
        <MetricTile
          key={key}
          icon={icon}
          label={label}
          value={grouped(count)}
          onSelect={() => onOpen({ kind: 'metric', label, count, selects })}
        />
      );
    })}
  </div>
);
