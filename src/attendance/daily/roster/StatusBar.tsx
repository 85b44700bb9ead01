import { SavingIcon } from '@/app/saving/SavingIcon';
import { Button } from '@/app/ui/Button';
import type { DailyAttendance } from '../dailyAttendance';
import './StatusBar.css';

/** Stays in sight while the list scrolls: whether the marks are safe, and who has none yet. */
export function StatusBar({ page }: { page: DailyAttendance }) {
  const { state, label, text } = page.saving;
  const left = page.unmarked.length;
  const marking = page.canEdit && page.selection.view === 'day';
  const tellsState = marking || state !== 'saved';
  if (!tellsState && !text) return null;
  return (
    <div className="status-bar" data-print="hide">
      <p className={`status-bar__state status-bar__state--${state}`} role="status" aria-live="polite">
        {tellsState && <SavingIcon state={state} size={18} />}
        <span>
          {tellsState && <strong>{label}</strong>}
          {text && <span className="status-bar__text">{text}</span>}
        </span>
      </p>
      {state === 'failed' && (
        <Button size="sm" onClick={() => void page.saveNow()}>
          Send again
        </Button>
      )}
      {marking &&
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
