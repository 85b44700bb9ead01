/*
 * Renders one source record as a list item with a title, a detail line, its status and a button
 * whose effect is left to onReview.
 */
import { Button } from '@/app/ui/Button';
import type { FreshnessSourceRecord } from './records';
import { recordedText, statusText } from './states';

type Props = { record: FreshnessSourceRecord; isProfile: boolean; onReview: () => void };

export function SourceRecordRow({ record, isProfile, onReview }: Props) {
  // A profile is titled by name, or by student number when it has none, with its completion
  // beneath. Other records join number and name, and filter(Boolean) drops a missing name together
  // with its separator: id 4 gives 'Record #4 · Cruz, Ana' with a name and 'Record #4' without.
  const { id, student_id, name, recorded_at, status, completion_percent = 0, missing = [] } = record;
  return (
    <li>
      <div>
        <strong>
          {isProfile ? name || `Student #${student_id}` : [`Record #${id}`, name].filter(Boolean).join(' · ')}
        </strong>
        <small>
          {isProfile
            ? `${completion_percent}% complete${missing.length > 0 ? ` · Missing: ${missing.join(', ')}` : ''}`
            : recordedText(recorded_at, 'No timestamp')}
        </small>
      </div>
      <span>{statusText(status)}</span>
      <Button size="sm" onClick={onReview}>
        Review / fix
      </Button>
    </li>
  );
}
