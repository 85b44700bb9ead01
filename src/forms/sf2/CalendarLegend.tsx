/*
 * Explains the signs of the attendance calendar, taking letters and labels from the same functions
 * as the days themselves, so the two can't drift apart. The last two entries are shades without a
 * letter.
 */
import { calendarStatusLabel, calendarStatusLetter } from '../dayStatusTexts';
import '@/attendance/marks.css';
import './CalendarLegend.css';

const lettered = ['present', 'absent', 'late', 'cutting_class'] as const;

type Props = { withIncomplete: boolean };

export function CalendarLegend({ withIncomplete }: Props) {
  // `as const` keeps the added entry a literal; as a plain string it would widen the type of the
  // whole list.
  const letters = withIncomplete ? [...lettered, 'incomplete' as const] : lettered;
  return (
    <ul className="calendar-legend" aria-label="Attendance calendar legend">
      {letters.map((status) => (
        <li key={status}>
          <span className="calendar-legend__sign" data-mark={status}>
            {calendarStatusLetter(status)}
          </span>
          {calendarStatusLabel(status)}
        </li>
      ))}
      <li>
        <span className="calendar-legend__sign" data-mark="half_day_absent_morning" />
        Half-day shade
      </li>
      <li>
        <span className="calendar-legend__sign" data-mark="holiday" />
        Holiday / no class
      </li>
    </ul>
  );
}
