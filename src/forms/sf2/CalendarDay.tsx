/*
 * Shows one day of a learner's month as a list item with weekday, date, letter and caption. The
 * status worked out from learner and day drives the colour, the letter and the texts. The day
 * becomes a button when a handler is given and its status can be edited; otherwise it is plain
 * text with the same look.
 */
import { longDateLabel } from '@/app/dates/calendarDates';
import type { Sf2Learner } from '../api';
import { type CalendarDayStatus, calendarStatusLabel, calendarStatusLetter } from '../dayStatusTexts';
import { halfDayLabel, learnerCalendarDayStatus, noClassText } from './dayStatus';
import type { DayCell } from './monthGrid';
import '@/attendance/marks.css';
import './CalendarDay.css';

/**
 * Days with these statuses stay plain even when `onSelect` is given.
 */
const neverEditable: readonly CalendarDayStatus[] = [
  'upcoming',
  'excluded',
  'holiday',
  'weekend',
  'outside_term',
];

type Props = { cell: DayCell; learner: Sf2Learner; onSelect?: (date: string) => void };

export function CalendarDay({ cell, learner, onSelect }: Props) {
  const status = learnerCalendarDayStatus(learner, cell);
  const label = calendarStatusLabel(status);
  const noClass = noClassText(cell.report);
  // Must be an empty string on a day that isn't halved: the templates below print the outcome of
  // `half && …`, so undefined or false would appear as a word.
  const half = halfDayLabel(cell.report);
  // Shared by the button and the plain box, so both carry the same marks. An undefined
  // `data-half-day` leaves the attribute out, and a reason for having no class replaces the whole
  // title.
  const attributes = {
    className: 'calendar-day',
    'data-mark': status,
    'data-half-day': (cell.report?.is_class_day && half) || undefined,
    title: noClass || `${longDateLabel(cell.date)} — ${label}${half && ` · ${half} classes only`}`,
  };
  const content = (
    <>
      <span className="calendar-day__date">
        <span className="calendar-day__weekday">{cell.weekday}</span>
        <time dateTime={cell.date}>{cell.number}</time>
      </span>
      <span className="calendar-day__letter">{calendarStatusLetter(status)}</span>
      <span className="calendar-day__caption">{noClass || `${label}${half && ` · ${half} only`}`}</span>
    </>
  );
  return (
    <li>
      {onSelect && !neverEditable.includes(status) ? (
        <button type="button" {...attributes} onClick={() => onSelect(cell.date)}>
          {content}
        </button>
      ) : (
        <div {...attributes}>{content}</div>
      )}
    </li>
  );
}
