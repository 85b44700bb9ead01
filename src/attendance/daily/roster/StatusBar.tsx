import { Component, type ReactNode } from 'react';
import { formatClockTime } from '@/app/dates/clockText';
import { useOnline } from '@/app/http/useOnline';
import { SavingIcon } from '@/app/saving/SavingIcon';
import { useStoredSoon } from '@/app/store';
import { Button } from '@/app/ui/Button';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { noteChange } from '@/app/ui/useRest';
import type { DailyAttendance } from '../dailyAttendance';
import { isUnmarked } from '../rosterMarks';
import { repeatsLabel, useSaveStatus } from '../saveStatus';
import type { Learners } from '../useRoster';
import type { RosterList } from '../useRosterList';
import './StatusBar.css';

/** Stays in sight while the list scrolls: whether the marks are safe, and who has none yet. */
export function StatusBar({ page }: { page: DailyAttendance }) {
  const { state, label, text, isSaved } = useSaveStatus(page.saving);
  const online = useOnline();
  // On a phone the bar alone stays in sight.
  const isPhone = useMediaQuery('phone');
  // Marks that merely wait go by themselves. On a phone the hour leaves its room to the button.
  const canSend = online && !isSaved && (state === 'refused' || (state === 'queued' && isPhone));
  const start = isPhone && !canSend && formatClockTime(page.roster.data?.selected_schedule?.time_start);
  const marking = page.canEdit && page.selection.view === 'day';
  const tellsState = marking || state !== 'saved';
  const bar = (tellsState || text) && (
    <div className="status-bar" data-print="hide">
      <p className={`status-bar__state status-bar__state--${state}`} role="status" aria-live="polite">
        {tellsState && <SavingIcon state={state} size={18} />}
        <span>
          {tellsState && <strong>{label}</strong>}{' '}
          <span className={repeatsLabel(text) ? 'status-bar__repeated' : 'status-bar__text'}>{text}</span>
        </span>
      </p>
      {canSend && (
        <Button size="sm" onClick={() => void page.saveNow()}>
          Send again
        </Button>
      )}
      {marking && page.learners && (
        <Unmarked period={start ? `${start} · ` : ''} learners={page.learners} list={page.list} />
      )}
    </div>
  );
  return <ListInPlace text={text}>{bar}</ListInPlace>;
}

const listTop = () => document.querySelector('.roster')?.getBoundingClientRect().top ?? 0;
const barOf = () => document.querySelector<HTMLElement>('.status-bar');

type Seen = { top: number; height: number };

/**
 * A text may need lines of its own. The page scrolls by as much, so that each learner stays under the thumb. At its top
 * it can't when the text goes: until it can, the bar stays as high as it was.
 */
class ListInPlace extends Component<{ text: string; children: ReactNode }> {
  override getSnapshotBeforeUpdate({ text }: { text: string }): Seen | null {
    const bar = barOf();
    if (text === this.props.text && !bar?.style.minHeight) return null;
    return { top: listTop(), height: bar?.offsetHeight ?? 0 };
  }

  override componentDidUpdate(_props: unknown, _state: unknown, seen: Seen | null): void {
    if (!seen) return;
    const bar = barOf();
    const follow = () => window.scrollBy({ top: listTop() - seen.top, behavior: 'instant' });
    if (bar) bar.style.minHeight = '';
    follow();
    if (bar && listTop() < seen.top - 1) {
      bar.style.minHeight = `${seen.height}px`;
      follow();
    }
    // At the end of the page there may be no room for a new text.
    if (Math.abs(listTop() - seen.top) > 1) noteChange([...document.querySelectorAll('.roster')]);
  }

  override render(): ReactNode {
    return this.props.children;
  }
}

type UnmarkedProps = { period: string; learners: Learners; list: RosterList };

/** How many have no mark yet, and the way to the first of them. */
function Unmarked({ period, learners, list }: UnmarkedProps) {
  const left = useStoredSoon(learners, (all) => all.filter(isUnmarked).length);
  if (left === 0) return <span className="status-bar__complete">{period}All marked</span>;

  function showNext() {
    const unmarked = new Set(learners.get().flatMap((learner) => (isUnmarked(learner) ? learner.id : [])));
    const at = list.inOrder.findIndex(({ id }) => unmarked.has(id));
    list.find('');
    list.showPage(Math.floor(at / list.shown.get().pageSize) + 1);
    // The row may have been hidden until now.
    requestAnimationFrame(() => {
      const row = document.getElementById(`learner-${list.inOrder[at]?.id}`);
      row?.scrollIntoView({ block: 'center' });
      row?.querySelector<HTMLElement>('[data-cell="mark"]')?.focus({ preventScroll: true });
    });
  }
  return (
    <Button size="sm" className="status-bar__left" title="Show the next one" onClick={showNext}>
      {period}
      {left} unmarked
    </Button>
  );
}
