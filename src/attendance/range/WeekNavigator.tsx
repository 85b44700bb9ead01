/*
 * Shows a button for each date of the week with its PALC counts, any missing marks and a way to
 * the daily roster. The counts come from the range data, while today's date in Manila decides
 * which days are still to come.
 */
import { monthDayLabel, weekdayName } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { Card } from '@/app/ui/Card';
import type { AttendanceRange } from '../api';
import { palcCountsOn } from '../marks';
import { DayButton } from './DayButton';
import { missingText } from './markTexts';
import { concernsOn } from './rangeCounts';
import './WeekNavigator.css';

type Props = { data: AttendanceRange; onSelectDate: (date: string) => void };

/** The days of a week, each a way to its roster. */
export function WeekNavigator({ data, onSelectDate }: Props) {
  const today = manilaDate();
  return (
    <Card
      eyebrow="Weekly attendance workspace"
      title="Take or review attendance by day"
      aside={<p>Select a day to open its complete editable daily roster.</p>}
    >
      <div className="week-navigator">
        {data.dates.map((date) => {
          const { present, absent, late, cutting_class } = palcCountsOn(data, date);
          const { unmarked } = concernsOn(data, date);
          // A date without a scope can be opened, as only an explicit false closes it.
          const scope = data.date_scope?.[date];
          // Dates compare as text, which works because YYYY-MM-DD sorts by time. With today at
          // "2026-10-07", "2026-10-08" is a future date and today itself is not.
          const isFuture = date > today;
          return (
            <DayButton
              key={date}
              disabled={isFuture || scope?.is_class_day === false}
              title={scope?.event_title ?? undefined}
              onClick={() => onSelectDate(date)}
            >
              <span>{weekdayName(date)}</span>
              <span>{monthDayLabel(date)}</span>
              <span>
                P {present} · A {absent} · L {late} · C {cutting_class}
                {unmarked > 0 && ` · ${missingText(unmarked)}`}
              </span>
              <strong>{isFuture ? 'Future date' : 'Open daily roster'}</strong>
            </DayButton>
          );
        })}
      </div>
    </Card>
  );
}
