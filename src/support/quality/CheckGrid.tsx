/*
 * Draws the checks of the report as tiles with their counts, and a click passes the check on as a
 * drilldown of kind "check".
 */
import { grouped } from '@/app/ui/counted';
import type { DataQualityReport } from '../dataQuality';
import type { OpenDrilldown } from './drilldown';
import { QualityTile } from './QualityTile';
import { dataQualityRuleIcon } from './rules';

type Props = { report: DataQualityReport; onOpen: OpenDrilldown };

/**
 * The report may lack either list; without checks the section stays empty.
 */
export function CheckGrid({ report: { checks = [], issues = [] }, onOpen }: Props) {
  // Findings are matched by category: an issue filed under health_term_1 counts for the check with
  // that key, and one whose category fits no check appears in no tile.
  return (
    <section className="quality-tiles" aria-label="Validation checks">
      {checks.map((check) => (
        <QualityTile
          key={check.key}
          icon={dataQualityRuleIcon(check.key)}
          label={check.label}
          status={check.status}
          score={check.score}
          onOpen={() => onOpen({ kind: 'check', check })}
        >
          <span>
            {grouped(check.present)} of {grouped(check.expected)} required fields present ·{' '}
            {grouped(check.missing)} missing
          </span>
          <span>{grouped(issues.filter(({ category }) => category === check.key).length)} findings</span>
        </QualityTile>
      ))}
    </section>
  );
}
