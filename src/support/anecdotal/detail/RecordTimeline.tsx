import { momentText } from '@/app/dates/clock';
import { StatePanel } from '@/app/ui/StatePanel';
import type { AnecdotalRecordDetail } from '../records';

export function RecordTimeline({ timeline = [] }: Partial<Pick<AnecdotalRecordDetail, 'timeline'>>) {
  if (timeline.length === 0) {
    return <StatePanel type="empty" compact message="No workflow events are available." />;
  }
  return (
    <ol className="anecdotal-timeline">
      {timeline.map(({ type, label, by, at }) => (
        <li key={`${type} ${at}`} className="anecdotal-cell">
          <strong>{label}</strong>
          <small>
            {by || 'Nimbra workflow'} · {at ? momentText(at) : 'Time not recorded'}
          </small>
        </li>
      ))}
    </ol>
  );
}
