import { Check, CloudOff, type LucideIcon, PencilLine, TriangleAlert } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { Spinner } from '@/app/ui/Spinner';
import type { SaveStatus } from '../saveStatus';
import type { DailyAttendance } from '../useDailyAttendance';
import './StatusBar.css';

const icons: Partial<Record<SaveStatus['state'], LucideIcon>> = {
  waiting: PencilLine,
  saved: Check,
  queued: CloudOff,
  failed: TriangleAlert,
  refused: TriangleAlert,
};

/** Stays in sight while the list scrolls: whether the marks are safe, and who has none yet. */
export function StatusBar({ page }: { page: DailyAttendance }) {
  const { state, label, text } = page.saving;
  const Icon = icons[state];
  const left = page.unmarked.length;
  return (
    <div className="status-bar" data-print="hide">
      <p className={`status-bar__state status-bar__state--${state}`} role="status" aria-live="polite">
        {Icon ? <Icon size={18} aria-hidden /> : <Spinner size={18} />}
        <span>
          {page.canEdit && <strong>{label}</strong>}
          {text && <span className="status-bar__text">{text}</span>}
        </span>
      </p>
      {state === 'failed' && (
        <Button size="sm" onClick={() => void page.saveNow()}>
          Send again
        </Button>
      )}
      {page.canEdit &&
        (left > 0 ? (
          <Button
            size="sm"
            className="status-bar__left"
            title="Show the next one"
            onClick={page.showUnmarked}
          >
            {left} unmarked
          </Button>
        ) : (
          <span className="status-bar__complete">All marked</span>
        ))}
    </div>
  );
}
