import { fullDateLabel, weekdayName } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { SchoolPicture } from './SchoolPicture';
import { schoolWeek } from './schoolWeek';
import './SchoolMorning.css';

/** Beside the sign-in: the school at flag ceremony, and the day that is about to be recorded. */
export function SchoolMorning() {
  const date = manilaDate();
  return (
    <div className="school-morning">
      <time className="school-morning__date" dateTime={date}>
        {weekdayName(date)}
        <span>{fullDateLabel(date)}</span>
      </time>
      <ol className="school-morning__week" aria-hidden>
        {schoolWeek(date).map(({ letter, dayOfMonth, today }) => (
          <li key={letter} data-today={today || undefined}>
            <span>{letter}</span>
            {dayOfMonth}
          </li>
        ))}
      </ol>
      <SchoolPicture />
    </div>
  );
}
