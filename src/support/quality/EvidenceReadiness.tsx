/*
 * Tells how far the records support conclusions: an overall verdict, one tile per evidence domain
 * and a closing guardrail sentence. The verdict and the guardrail both come from confidenceOf,
 * which the summary card uses too, so the two cards cannot disagree. Pressing a tile opens a
 * metric drilldown that carries a predicate for picking that domain's findings.
 */
import { CircleCheck, Scale, ShieldAlert } from 'lucide-react';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import type { DataQualityReport } from '../dataQuality';
import type { OpenDrilldown } from './drilldown';
import { confidenceOf } from './QualitySummary';
import { QualityTile } from './QualityTile';
import { isOfDomain } from './rules';
import { percent } from './texts';

type Props = { report: DataQualityReport; onOpen: OpenDrilldown };

/**
 * Keyed by confidence strength. The limited entry must stay, because it is also the fallback for a
 * strength that has no entry here.
 */
const guardrails = {
  strong: { icon: CircleCheck, text: 'Conclusions may be presented' },
  qualified: { icon: Scale, text: 'Use qualified conclusions' },
  limited: { icon: ShieldAlert, text: 'Definitive conclusions are withheld' },
};

/** Whether the records allow conclusions, and in which domain something is missing. */
export function EvidenceReadiness({ report, onOpen }: Props) {
  const confidence = confidenceOf(report);
  // An unknown strength gets the most cautious wording, so a new value never promises that
  // conclusions may be presented. The data-strength attribute further down still carries the raw
  // value.
  const { icon: Icon, text } = guardrails[confidence.strength] ?? guardrails.limited;
  return (
    <Card
      eyebrow="Evidence readiness"
      title="Completeness before conclusions"
      aside={
        <p className="quality-verdict">
          <span>Overall evidence confidence</span>
          <strong>{confidence.label}</strong>
          <span>{percent(confidence.score)} complete</span>
        </p>
      }
    >
      <p className="quality-note">
        Scores reflect only the records available within your authorized role and school-year scope.
      </p>
      <div className="quality-tiles">
        {(report.summary.domain_scores ?? []).map((domain) => (
          <QualityTile
            key={domain.key}
            status={domain.status}
            label={domain.label}
            score={domain.score}
            onOpen={() =>
              onOpen({
                kind: 'metric',
                label: domain.label,
                count: domain.missing,
                // Findings are matched through their category, as they are not compared with the
                // domain key directly. The count beside it is the number of missing values, so it
                // need not equal the number of findings listed.
                selects: ({ category }) => isOfDomain(category, domain.key),
              })
            }
          >
            <span>
              {grouped(domain.present)} of {grouped(domain.expected)} verified
            </span>
            <span>
              {domain.missing > 0
                ? `${grouped(domain.missing)} required values need review`
                : 'Required evidence is complete'}
            </span>
          </QualityTile>
        ))}
      </div>
      <p className="quality-guardrail" data-strength={confidence.strength}>
        <Icon size={18} aria-hidden />
        <span>
          <strong>{text}</strong> {confidence.message}
        </span>
      </p>
    </Card>
  );
}
