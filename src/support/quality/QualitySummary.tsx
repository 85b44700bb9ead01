/*
 * Opens the page with the overall completeness score, a ready or attention mark and the size of
 * the scope. It also owns confidenceOf, the one place where a report without a confidence gets its
 * fallback.
 */
import { CircleAlert, CircleCheck } from 'lucide-react';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { ProgressRing } from '@/app/ui/ProgressRing';
import type { DataQualityReport, EvidenceConfidence } from '../dataQuality';
import { checkedAt, percent } from './texts';

/**
 * Stands in when the report has no confidence, and is deliberately the weakest verdict: score 0
 * and strength limited, which selects the guardrail that withholds conclusions.
 */
const unknownConfidence: EvidenceConfidence = {
  label: 'Low',
  strength: 'limited',
  score: 0,
  message: 'Complete the required evidence before presenting conclusions.',
};

export const confidenceOf = ({ summary }: DataQualityReport) => summary.confidence ?? unknownConfidence;

/**
 * Statuses that are not listed here, or a missing one, read "Attention required".
 */
const statusTexts: Record<string, string> = { verified: 'Ready to use', stale: 'Refresh required' };

export function QualitySummary({ report }: { report: DataQualityReport }) {
  const { summary, scope, generated_at } = report;
  // Number turns a missing score into NaN, which || replaces by 0, and the bounds keep the ring
  // between empty and full. So undefined gives 0, 87.5 stays, and 130 becomes 100.
  const score = Math.min(100, Math.max(0, Number(summary.score) || 0));
  // Only verified gets the check mark. A stale report has its own wording but still shows the
  // alert icon.
  const isReady = summary.status === 'verified';
  const status = statusTexts[summary.status ?? ''] ?? 'Attention required';
  const StatusIcon = isReady ? CircleCheck : CircleAlert;
  return (
    <Card className="quality-summary" label="Data quality summary">
      <ProgressRing value={score}>
        <strong>{percent(score)}</strong>
      </ProgressRing>
      <div className="quality-summary__text">
        <p className="eyebrow">{scope?.label || 'Current authorized scope'}</p>
        <h2>
          Evidence completeness{' '}
          <span className="quality-summary__status" data-ready={isReady} title={status}>
            <StatusIcon size={18} aria-hidden />
            <span className="spoken-only">{status}</span>
          </span>
        </h2>
        <p>{confidenceOf(report).message}</p>
      </div>
      <FactList
        facts={[
          ['Learners', grouped(scope?.learner_count ?? 0)],
          ['Sections', grouped(scope?.section_count ?? 0)],
          ['Last generated', checkedAt(generated_at)],
        ]}
      />
    </Card>
  );
}
