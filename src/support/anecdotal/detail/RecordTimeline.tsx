/*
 * Draws the workflow events of a record in the order in which they are given, without sorting
 * them. Below an event stand the former texts that it replaced, each under its own label.
 */
import { momentText } from '@/app/dates/clock';
import { StatePanel } from '@/app/ui/StatePanel';
import { orDash } from '@/papers/orDash';
import type { AnecdotalRecordDetail } from '../records';

/**
 * The default makes a missing timeline an empty one, so both end in the same message. It stands in
 * for undefined only.
 */
export function RecordTimeline({ timeline = [] }: Partial<Pick<AnecdotalRecordDetail, 'timeline'>>) {
  if (timeline.length === 0) {
    return <StatePanel type="empty" compact message="No workflow events are available." />;
  }
  return (
    <ol className="anecdotal-timeline">
      {timeline.map(({ type, label, by, at, former = [] }) => (
        <li key={`${type} ${at}`} className="anecdotal-cell">
          <strong>{label}</strong>
          <small>
            {by || 'Nimbra workflow'} · {at ? momentText(at) : 'Time not recorded'}
          </small>
          {former.map((words) => (
            <p key={words.label} className="anecdotal-former">
              <b>{words.label} before:</b> {orDash(words.text)}
            </p>
          ))}
        </li>
      ))}
    </ol>
  );
}
