/*
 * Shows how the findings spread over the statuses, one pressable row each, with a count, a bar and
 * a share. Rows follow the order of chartedStatuses, and a status without findings keeps its row
 * at zero. Pressing a row opens the findings that have this status.
 */
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import type { DataQualityReport } from '../dataQuality';
import type { OpenDrilldown } from './drilldown';
import { chartedStatuses, dataQualityStatusLabel } from './statuses';
import { percent } from './texts';
import './statuses.css';
import './StatusProfile.css';

type Props = { report: DataQualityReport; onOpen: OpenDrilldown };

export function StatusProfile({ report: { summary }, onOpen }: Props) {
  const counts = summary.status_counts ?? {};
  // The sum runs over every reported status, including one that has no row, so the visible shares
  // can add up to less than 100%. At least 1 is used, because without findings the shares would
  // otherwise be 0 divided by 0.
  const total = Math.max(
    1,
    Object.values(counts).reduce<number>((sum, count) => sum + (count ?? 0), 0),
  );
  return (
    <Card
      eyebrow="Live validation profile"
      title="Findings by status"
      aside={<strong>{grouped(summary.issues)} active findings</strong>}
    >
      <p className="quality-note">Select a status to inspect its complete record list.</p>
      <div className="status-profile">
        {chartedStatuses.map((status) => {
          const label = dataQualityStatusLabel(status);
          const count = counts[status] ?? 0;
          // Serves as the printed share and as the width of the bar, so both always agree. With 3
          // of 12 findings it is 25 percent.
          const share = percent((count / total) * 100);
          return (
            <button
              key={status}
              type="button"
              className={`quality-status--${status}`}
              onClick={() =>
                onOpen({
                  kind: 'metric',
                  label,
                  count,
                  // Compares the raw code and not the label, so rewording a label does not change
                  // which findings are opened.
                  selects: (finding) => finding.status === status,
                })
              }
            >
              <span className="status-profile__dot" aria-hidden />
              <span className="status-profile__label">{label}</span>
              <span className="status-profile__bar" aria-hidden>
                <span style={{ inlineSize: share }} />
              </span>
              <strong>{grouped(count)}</strong>
              <span className="status-profile__share">{share}</span>
            </button>
          );
        })}
      </div>
    </Card>
  );
}
