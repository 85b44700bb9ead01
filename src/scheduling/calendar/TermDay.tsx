/*
 * Draws one date of a term as a button with a caption, a sign and a tip. The events and the
 * weekend mark yield both the day's kind and its text lines, and the same lines serve the
 * accessible name, the title and the tip. A click hands the date to the caller.
 */
import { type FocusEvent, type PointerEvent, useState } from 'react';
import { dateLabel, isWeekend } from '@/app/dates/calendarDates';
import { type CalendarEvent, calendarDayKind } from '../calendarModel';
import { dayKinds } from './dayKinds';
import { breakable, dayLines } from './eventTexts';
import './TermDay.css';

type Props = {
  date: string;
  events: CalendarEvent[];
  isToday: boolean;
  onChoose: (date: string) => void;
};

export function TermDay({ date, events, isToday, onChoose }: Props) {
  // Mouse and focus share this flag: leaving with the mouse closes the tip even while the button
  // keeps its focus. A touch sets it to false on entering.
  const [pointedAt, setPointedAt] = useState(false);
  const weekend = isWeekend(date);
  const kind = calendarDayKind(events, weekend);
  // A date without events gets no sign, or every ordinary weekday would carry the one of
  // 'class-day'.
  const Sign = events.length > 0 ? dayKinds.find((entry) => entry.kind === kind)?.icon : undefined;
  const lines = dayLines(events, weekend);
  const shownDate = dateLabel(date);

  return (
    <div className="term-day">
      <button
        type="button"
        className="term-day__cell"
        data-day-kind={kind}
        aria-current={isToday ? 'date' : undefined}
        aria-label={`${shownDate}. ${lines.join('; ')}`}
        title={`${shownDate} — ${lines.join('; ')}`}
        onClick={() => onChoose(date)}
        onPointerEnter={({ pointerType }: PointerEvent) => setPointedAt(pointerType === 'mouse')}
        onPointerLeave={() => setPointedAt(false)}
        onFocus={({ target }: FocusEvent) => setPointedAt(target.matches(':focus-visible'))}
        onBlur={() => setPointedAt(false)}
      >
        <span className="term-day__top">
          <time dateTime={date}>{Number(date.slice(8))}</time>
          {Sign && <Sign size={14} aria-hidden />}
        </span>
        <span className="term-day__caption">
          {breakable(events[0]?.title ?? (weekend ? 'Weekend' : 'Class day'))}
        </span>
      </button>
      {pointedAt && (
        <span className="term-day__tip" role="tooltip">
          <strong>{shownDate}</strong>
          <span>{lines.join('\n')}</span>
          <small>Click for details</small>
        </span>
      )}
    </div>
  );
}
