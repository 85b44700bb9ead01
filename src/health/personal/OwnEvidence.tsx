/*
 * Tells the learner in words what the approved measurements show: the latest category, the one
 * before it if a comparison is given, and any flags. The texts of the flags and the model status
 * are shown as they arrive.
 */
import { Card } from '@/app/ui/Card';
import type { ScreeningEvidence } from '../records';
import { formatHealthDate } from '../texts';

/**
 * A null category still gets its date, as "No category" followed by the date in brackets.
 */
const resultAt = (category: string | null, date: string) =>
  `${category ?? 'No category'} (${formatHealthDate(date)})`;

/**
 * Each flag serves as its own React key, so the flags must differ from one another.
 */
export function OwnEvidence({
  evidence: { latest, comparison, review_flags, model_status },
}: {
  evidence: ScreeningEvidence;
}) {
  return (
    <Card title="Screening evidence" className="personal-health__evidence">
      <p>
        {latest
          ? `Latest approved category: ${resultAt(latest.category, latest.date)}`
          : 'No approved measurement is available yet.'}
      </p>
      {comparison && (
        <p>
          Previous approved category: {resultAt(comparison.previous_category, comparison.previous_date)}. A
          change should be reviewed with the school nurse.
        </p>
      )}
      {review_flags.map((flag) => (
        <p key={flag}>{flag}</p>
      ))}
      <small>{model_status}. BMI-for-age is a screening result, not a diagnosis.</small>
    </Card>
  );
}
