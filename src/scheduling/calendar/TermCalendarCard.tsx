/*
 * Draws the months of one term as grids of days and hands a pressed date on together with its
 * term. When the card appears it also scrolls the page to the present month, or to the last one
 * when classes are over. Each card looks for that month only within itself, so the cards of a
 * calendar need not agree on which of them scrolls.
 */
import { memo, useCallback, useEffect, useRef } from 'react';
import { dateLabel, weekdays } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { useWorkspace } from '@/app/shell/workspace';
import { Card } from '@/app/ui/Card';
import { calendarDate, eventsOn, type SchoolTerm } from '../calendarModel';
import { TermDay } from './TermDay';
import { termMonthGrids } from './termMonths';
import type { ChosenDate } from './useSchoolCalendar';
import './TermCalendarCard.css';

type Props = { term: SchoolTerm; onChoose: (chosen: ChosenDate) => void };

/** The months of one term. A press on a date opens it. */
export const TermCalendarCard = memo(function TermCalendarCard({ term, onChoose }: Props) {
  const events = term.events ?? [];
  // The date in Manila, whatever the time zone of the device. It is compared as text with the
  // dates of the term and the cells.
  const today = manilaDate();
  const choose = useCallback((date: string) => onChoose({ date, term: term.term }), [onChoose, term.term]);
  const months = useRef<HTMLDivElement>(null);
  const { school_year } = useWorkspace().nimbraContext;
  // The last day itself is not over: with an end on September 4, this turns true on September 5. A
  // year without `is_current` counts as current.
  const isOver = school_year?.is_current !== false && calendarDate(term.end_date) < today;

  // The calendar opens at the present month, or once classes are over at the last one, after the frame has put it at its top.
  useEffect(() => {
    // `querySelector` checks the outer part of a selector against the whole document but returns
    // only elements inside `months`. So this finds a month in the last term's card and null in the
    // others.
    const last = '.term-calendar:last-child .term-month:last-child';
    const month = months.current?.querySelector(isOver ? last : '.term-month:has([aria-current])');
    const frame = requestAnimationFrame(() => {
      // A page that has already been scrolled is left where it is.
      if (!month || window.scrollY > 0) return;
      // Below the name of its term, unless the month then ends below the screen.
      month.closest('.term-calendar')?.scrollIntoView();
      // Measured after the first scroll, since the position of the month depends on it. If it
      // fits, “nearest” moves the page no further than needed; otherwise the month goes to the
      // top.
      const fits = month.getBoundingClientRect().bottom <= window.innerHeight;
      month.scrollIntoView({ block: fits ? 'nearest' : 'start', inline: 'start' });
    });
    // Drops the scroll if the card goes away before the frame comes.
    return () => cancelAnimationFrame(frame);
  }, [isOver]);

  // Cells without a date become empty elements, which hold their places so that the dates stay
  // under their weekdays.
  return (
    <Card className="term-calendar" eyebrow="School year calendar" title={`Term ${term.term}`}>
      <p className="term-calendar__dates">
        {dateLabel(term.start_date) || '—'} – {dateLabel(term.end_date) || '—'} · {events.length}{' '}
        {events.length === 1 ? 'event' : 'events'}
      </p>
      <div className="term-calendar__months" ref={months}>
        {termMonthGrids(term).map(({ month, label, cells }) => (
          <div key={month} className="term-month">
            <h3>{label}</h3>
            <div className="term-month__grid">
              {weekdays.map((weekday) => (
                <span key={weekday} className="term-month__weekday">
                  {weekday}
                </span>
              ))}
              {cells.map((date, place) =>
                date ? (
                  <TermDay
                    key={date}
                    date={date}
                    events={eventsOn(events, date)}
                    isToday={date === today}
                    onChoose={choose}
                  />
                ) : (
                  // biome-ignore lint/suspicious/noArrayIndexKey: a blank is its place
                  <span key={`blank-${place}`} />
                ),
              )}
            </div>
          </div>
        ))}
      </div>
    </Card>
  );
});
