/*
 * Draws one evidence source as a single button, so a click anywhere on the card calls onOpen. The
 * status picks the icon, the state's label and the CSS modifier, while the verdict and the message
 * are shown as the report words them.
 */
import { progressStyle } from '@/app/ui/completion';
import { grouped } from '@/app/ui/counted';
import type { FreshnessSource } from './records';
import { recordedText, stateOf } from './states';

type Props = { source: FreshnessSource; onOpen: () => void };

/** One source of evidence, with its age against the time for which it holds. */
export function FreshnessSourceCard({ source, onOpen }: Props) {
  // A null age_days reads 'Not available', but an age of 0 is a real age: the check is for a
  // number, not for truth, so 0 in a window of 30 reads '0 of 30 days'. The key matters only for
  // the wording of the coverage, which differs for 'profiles'.
  const { key, status, label, verdict, records, coverage_percent = 0, latest_at, age_days } = source;
  // A status that freshnessStates does not list gets an empty label and the clock icon, so the
  // card still renders and the verdict carries the meaning.
  const { icon: Icon, label: state } = stateOf(status);
  return (
    <button type="button" className={`freshness-source freshness--${status}`} onClick={onOpen}>
      <span className="freshness-source__state">
        <Icon size={16} aria-hidden /> {state}
      </span>
      <span className="freshness-source__label">{label}</span>
      <strong>{verdict}</strong>
      <span>{grouped(records)} authorized records</span>
      <span className="freshness-bar" style={progressStyle(coverage_percent)} aria-hidden>
        <span />
      </span>
      <span>
        {coverage_percent}% {key === 'profiles' ? 'student profile completion' : 'learner representation'}
      </span>
      <span>Latest information: {recordedText(latest_at, 'Not available')}</span>
      <span>
        Age / window:{' '}
        {typeof age_days === 'number' ? `${age_days} of ${source.freshness_days} days` : 'Not available'}
      </span>
      {source.unverified_records > 0 && (
        <span className="freshness-source__unverified">
          {grouped(source.unverified_records)} record(s) require verification
        </span>
      )}
      <small>{source.message}</small>
    </button>
  );
}
