/*
 * Lists events in a card as links to their own pages, in the order in which they arrive. Each link
 * shows an icon for its kind, the day with an optional time, the title and a line of details.
 */
import { ArrowRight, CalendarDays, PhilippinePeso } from 'lucide-react';
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { Card } from '@/app/ui/Card';
import type { DashboardEvent } from '../events';
import './EventsPanel.css';

function EventLink({ event }: { event: DashboardEvent }) {
  // Every kind other than a meeting gets the peso icon.
  const Icon = event.kind === 'meeting' ? CalendarDays : PhilippinePeso;
  // Overdue replaces the date but not the time, which is cut to five characters: 14:30:00 is shown
  // as 14:30 after either.
  const day = event.overdue ? 'Overdue' : dateLabel(event.date);
  // The trim removes the space left over when the event is not overdue.
  return (
    <Link className={`event-link ${event.overdue ? 'event-link--overdue' : ''}`.trim()} to={event.path}>
      <Icon size={18} aria-hidden />
      <span className="event-link__text">
        <small className="event-link__day">
          {day}
          {event.time && ` · ${event.time.slice(0, 5)}`}
        </small>
        <strong>{event.title}</strong>
        <small>{event.meta}</small>
      </span>
      <ArrowRight size={16} aria-hidden />
    </Link>
  );
}

export function EventsPanel({ events }: { events: readonly DashboardEvent[] }) {
  return (
    <Card className="events-panel" title="Current events and due dates">
      <p className="events-panel__scope">
        Upcoming PTA meetings and contribution deadlines within your authorized scope.
      </p>
      <ul className="events-panel__list">
        {events.map((event) => (
          <li key={event.id}>
            <EventLink event={event} />
          </li>
        ))}
      </ul>
    </Card>
  );
}
