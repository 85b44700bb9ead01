/*
 * Draws one month for one learner as a grid of days, with the events and totals beneath.
 * anecdotalMonthGrid works out the cells once, and the grid, the list of events and the totals are
 * all taken from them, so they agree with each other.
 */
import { monthTitle, weekdays } from '@/app/dates/calendarDates';
import type { EvidenceMonth, EvidenceSelection } from '../records';
import {
  anecdotalMonthGrid,
  countEvidenceDays,
  type EvidenceDay,
  evidenceStatusLetter,
  evidenceStatusName,
} from './monthGrid';

type Props = {
  block: EvidenceMonth;
  learner: EvidenceMonth['students'][number];
  name: string;
  selection: EvidenceSelection;
};

/**
 * An event's title takes the place of the status name, while the letter and `data-mark` still
 * follow the status.
 */
function Day({ number, date, status, event }: EvidenceDay) {
  return (
    <li className="evidence-day" data-mark={status}>
      <time dateTime={date}>{number}</time>
      <strong>{evidenceStatusLetter(status)}</strong>
      <small>{event || evidenceStatusName(status)}</small>
    </li>
  );
}

/** One learner's attendance in one month. */
export function EvidenceCalendar({ block, learner, name, selection }: Props) {
  // Begins with a null for each place before the first of the month. These become empty list
  // items, which keep the days below their weekdays.
  const cells = anecdotalMonthGrid(block, learner, selection);
  const { selected, absent, late, halfDays } = countEvidenceDays(cells);
  // An event outside the selection keeps its title in its cell but isn't listed below. The filter
  // also drops the nulls, though the type still allows them, hence the `cell?.` in the list.
  const events = cells.filter((cell) => cell?.event && cell.status !== 'outside');
  return (
    <section className="evidence-calendar">
      <header>
        <h4>{name}</h4>
        <p>
          {monthTitle(block.month)} · {block.section.section_name} · LRN {learner.lrn}
        </p>
      </header>
      <div className="evidence-calendar__weekdays" aria-hidden>
        {weekdays.map((weekday) => (
          <span key={weekday}>{weekday}</span>
        ))}
      </div>
      <ol className="evidence-calendar__days">
        {cells.map((cell, place) =>
          // biome-ignore lint/suspicious/noArrayIndexKey: a place before the first has nothing but its number
          cell ? <Day key={cell.date} {...cell} /> : <li key={place} aria-hidden />,
        )}
      </ol>
      {events.length > 0 && (
        // Narrow cells have no room for these names; who listens has heard them with the days.
        <ul className="evidence-calendar__events" aria-hidden>
          {events.map((cell) => (
            <li key={cell?.date}>
              <strong>{cell?.number}</strong> {cell?.event}
            </li>
          ))}
        </ul>
      )}
      <p className="evidence-totals">
        Selected class days: {selected} · Full-day absences: {absent} · Late: {late} · Half days: {halfDays}
      </p>
    </section>
  );
}
