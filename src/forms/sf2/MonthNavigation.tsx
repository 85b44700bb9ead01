import { ChevronLeft, ChevronRight } from 'lucide-react';
import { clampMonth, monthTitle, shiftMonth } from '@/app/dates/calendarDates';
import { IconButton } from '@/app/ui/IconButton';
import type { Sf2Report } from '../api';
import '../Sf2MonthCalendar.css';

type Props = {
  /** YYYY-MM */
  month: string;
  window: Sf2Report['reporting_window'];
  /** Without it the month can't be changed. */
  onMonth?: (month: string) => void;
};

/** Leads to the months beside the shown one. It also stands where a month has nothing to show, or there is no way back. */
export function MonthNavigation({ month, window, onMonth }: Props) {
  const { min_month: min, max_month: max } = window ?? {};
  const previous = shiftMonth(month, -1);
  const next = shiftMonth(month, 1);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a field set is for a form's fields
    <div
      className="student-calendar-navigation sf2-calendar__navigation"
      role="group"
      aria-label="Attendance month navigation"
    >
      {onMonth && (
        <IconButton
          icon={ChevronLeft}
          label="Previous month"
          disabled={Boolean(min && previous < min)}
          onClick={() => onMonth(clampMonth(previous, min, max))}
        />
      )}
      <strong aria-live="polite">{monthTitle(month)}</strong>
      {onMonth && (
        <IconButton
          icon={ChevronRight}
          label="Next month"
          disabled={Boolean(max && next > max)}
          onClick={() => onMonth(clampMonth(next, min, max))}
        />
      )}
    </div>
  );
}
