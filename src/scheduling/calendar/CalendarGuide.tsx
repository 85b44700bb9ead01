/*
 * Lists the kinds of day with their labels and signs; the list comes from dayKinds, and a kind
 * without an icon shows its sign empty.
 */
import { dayKinds } from './dayKinds';
import './CalendarGuide.css';

export function CalendarGuide() {
  return (
    <section className="calendar-guide" aria-label="Calendar color guide" data-print="hide">
      <h2>Calendar color guide</h2>
      <ul>
        {dayKinds.map(({ kind, label, icon: Icon }) => (
          <li key={kind}>
            <span className="calendar-guide__sign" data-day-kind={kind}>
              {Icon && <Icon size={14} aria-hidden />}
            </span>
            {label}
          </li>
        ))}
      </ul>
    </section>
  );
}
