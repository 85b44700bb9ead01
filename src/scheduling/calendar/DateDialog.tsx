/*
 * Shows what the calendar holds for one date of one term, and lets those who may manage it add,
 * edit or delete events there. The dialog keeps no state: events, permission, failure and progress
 * are read from the page state it is given. Its buttons go back to that state too, closing with an
 * empty view, opening the editor with a draft, or asking for a removal.
 */
import { CalendarPlus, Pencil, Trash2 } from 'lucide-react';
import { dateLabel, isWeekend } from '@/app/dates/calendarDates';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { type CalendarEvent, calendarDayKind, classSessionLabel, eventsOn } from '../calendarModel';
import { blankCalendarEvent, draftOf } from './eventDraft';
import { dayLines, lastDateOf, spaced } from './eventTexts';
import type { ChosenDate, SchoolCalendarState } from './useSchoolCalendar';
import './DateDialog.css';

/** The events of one date. */
export function DateDialog({ page, chosen }: { page: SchoolCalendarState; chosen: ChosenDate }) {
  const { date, term } = chosen;
  // Undefined while there is no calendar, which hides the buttons just as false does. An event
  // marked read-only stays without Edit and Delete even for a manager.
  const canManage = page.calendar?.can_manage;
  // Only the events of the chosen term are searched, so a date is looked up together with its term
  // and never by itself.
  const events = eventsOn(page.calendar?.terms.find((entry) => entry.term === term)?.events, date);
  const weekend = isWeekend(date);
  // Gives "1 calendar event" or "3 calendar events". It is used only when there are some; an empty
  // date gets its status from dayLines, where the weekend counts.
  const count = `${events.length} calendar ${events.length === 1 ? 'event' : 'events'}`;

  return (
    <ModalDialog
      open
      eyebrow={`Term ${term}`}
      title={dateLabel(date)}
      onClose={() => page.show({})}
      footer={<Button onClick={() => page.show({})}>Close</Button>}
    >
      <p className="date-dialog__status" data-day-kind={calendarDayKind(events, weekend)}>
        {events.length > 0 ? count : dayLines(events, weekend)}
      </p>
      {page.failure && <Notice tone="danger">{page.failure}</Notice>}
      {events.length === 0 && <p>No special event is recorded for this date.</p>}
      {events.map((event) => (
        <article key={event.id} className="date-event">
          <h3>{event.title}</h3>
          <EventFacts event={event} />
          {event.notes && <p className="date-event__notes">{event.notes}</p>}
          {canManage && !event.read_only && (
            <div className="date-event__actions">
              <Button size="sm" icon={Pencil} onClick={() => page.show({ event: draftOf(event) })}>
                Edit
              </Button>
              <Button
                size="sm"
                variant="danger"
                icon={Trash2}
                busy={page.busy}
                onClick={() => page.remove(event)}
              >
                Delete
              </Button>
            </div>
          )}
        </article>
      ))}
      {canManage && (
        <Button
          className="date-dialog__add"
          icon={CalendarPlus}
          onClick={() =>
            page.show({ event: { ...blankCalendarEvent(), event_date: date, end_date: date, term } })
          }
        >
          Add event on this date
        </Button>
      )}
    </ModalDialog>
  );
}

function EventFacts({ event }: { event: CalendarEvent }) {
  // Falsy when there is no separate last date to print; the schedule then shows the first date
  // alone, without a dash.
  const lastDate = lastDateOf(event);
  // Each section becomes a text such as "Grade 11 Rizal". Without sections, whether the list is
  // empty or absent, the joined text is empty and the scope reads "School-wide".
  const sections = (event.sections ?? []).map(({ grade_level, name }) => `Grade ${grade_level} ${name}`);
  return (
    <FactList
      facts={[
        ['Schedule', dateLabel(event.event_date) + (lastDate ? ` – ${dateLabel(lastDate)}` : '')],
        ['Type', spaced(event.event_type)],
        ['Class schedule', classSessionLabel(event)],
        ['Scope', sections.join(', ') || 'School-wide'],
      ]}
    />
  );
}
