/*
 * Presents one finding as a list of questions and answers, with a button to correct it and one to
 * record an intervention. Each answer prefers the finding's explainability data and falls back to
 * the finding's own fields or a fixed sentence. Correction is left to the caller through
 * onCorrect, while the intervention button navigates by itself, passing the finding's id
 * URL-encoded in the query.
 */
import { useNavigate } from 'react-router';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import type { DataQualityFinding } from '../dataQuality';
import { dataQualityActionLabel } from './rules';
import { StatusBadge } from './StatusBadge';
import { dataQualityStatusLabel } from './statuses';
import { checkedAt, entityText } from './texts';
import './FindingCard.css';

type Props = {
  finding: DataQualityFinding;
  /** When the report was made. */
  generatedAt: string | undefined;
  /** Some editor is being opened. */
  opening: boolean;
  /**
   * Takes no argument, so the caller has to bind the finding it belongs to.
   */
  onCorrect: () => void;
};

/** One finding, why it is one, and the way to mend it. */
export function FindingCard({ finding, generatedAt, opening, onCorrect }: Props) {
  const { id, category, title, status, severity = 'low', explanation, records = 1 } = finding;
  // With an empty object every answer can use its own fallback. Texts fall back with ||, so an
  // empty text counts as missing; the percentages use ??, so a reported 0 is kept and shown as 0%.
  const explained = finding.explainability ?? {};
  const navigate = useNavigate();
  // The plural is a plain s at the end, for every number but one: 3 records of the default source
  // read "3 authorized source records".
  const source = `${explained.source || 'authorized source record'}${records === 1 ? '' : 's'}`;
  return (
    <article className={`finding-card quality-severity--${severity}`}>
      <p className="finding-card__state">
        <StatusBadge status={status} /> <span>{dataQualityStatusLabel(severity)} priority</span>
      </p>
      <h3>{entityText(finding) || title}</h3>
      <FactList
        facts={[
          ['What was detected?', explained.detected || explanation],
          ['Why was it detected?', explained.reason || 'A validation rule matched this record.'],
          ['Which records contributed?', `${records} ${source}`],
          ['How recent?', explained.as_of ? `Checked ${checkedAt(explained.as_of)}` : checkedAt(generatedAt)],
          [
            'Confidence / completeness',
            `${explained.confidence_percent ?? 85}% confidence · ${explained.completeness_percent ?? 0}% complete`,
          ],
          ['Who can act?', explained.authorized_roles?.join(' · ') || 'Authorized record owner'],
          ['Recommended action', explained.recommended_action || 'Open and verify the source record.'],
        ]}
      />
      <div className="finding-card__actions">
        <Button variant="primary" disabled={opening} onClick={onCorrect}>
          {opening ? 'Opening editor…' : dataQualityActionLabel(category)}
        </Button>
        <Button onClick={() => void navigate(`/interventions?indicator=${encodeURIComponent(id)}`)}>
          Record intervention
        </Button>
      </div>
    </article>
  );
}
