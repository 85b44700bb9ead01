/*
 * Lists the calendar's events in a paged table that can be narrowed by a search text and by event
 * type. The type choices are gathered from the events themselves, one hook holds the filters and
 * the page number, and the filtered rows feed both the count in the title and the table. Nothing
 * is written from here: a row's buttons call `show` and `remove` of the calendar state that the
 * page hands in, so what is open or being deleted stays shared with the other parts of the page.
 */
import { Pencil, Trash2 } from 'lucide-react';
import { dateLabel } from '@/app/dates/calendarDates';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { Toolbar } from '@/app/ui/Toolbar';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { type CalendarEvent, classSessionLabel, classSessionOf } from '../calendarModel';
import { draftOf } from './eventDraft';
import { eventTypesIn, filterEvents } from './eventLists';
import { lastDateOf, spaced } from './eventTexts';
import type { SchoolCalendarState } from './useSchoolCalendar';
import './EventDirectory.css';

/**
 * The keys are the values that `classSessionOf` returns, so a session that is added there needs a
 * tone here too. `as const` keeps the tones as literal types instead of plain strings.
 */
const sessionTones = {
  full_day: 'success',
  morning: 'warning',
  afternoon: 'warning',
  none: 'danger',
} as const;

/**
 * Stands outside the component, so the table gets the same array at each render.
 */
const columns: RecordColumn<CalendarEvent>[] = [
  { label: 'Date', cell: (event) => <EventDates event={event} />, className: 'event-directory__date' },
  {
    label: 'Event',
    className: 'event-directory__event',
    leadsCard: true,
    // Notes that are null or empty leave no second line under the title.
    cell: ({ title, notes }) => (
      <>
        <strong>{title}</strong>
        {notes && <small>{notes}</small>}
      </>
    ),
  },
  { label: 'Type', cell: ({ event_type }) => spaced(event_type) },
  {
    label: 'Class schedule',
    // Tone and label both go through the model's helpers instead of reading `class_session`
    // directly.
    cell: (event) => <Badge tone={sessionTones[classSessionOf(event)]}>{classSessionLabel(event)}</Badge>,
  },
  { label: 'Scope', cell: (event) => <EventScope event={event} /> },
];

type Props = { page: SchoolCalendarState; events: CalendarEvent[]; canManage: boolean };

/** Every event of the school year, to be searched. */
export function EventDirectory({ page: calendar, events, canManage }: Props) {
  // Taken from the unfiltered events, so that choosing one type does not remove the others from
  // the choices.
  const types = eventTypesIn(events);
  // `page` is the page number here; that is why the prop of the same name is taken in as
  // `calendar`.
  const { filters, set, page, setPage } = useAddressFilters({ search: '', type: '' }, { type: types });
  const found = filterEvents(events, filters);

  // A failure appears above the table only while neither a date nor an event is open. Whoever may
  // not manage the calendar gets no `actions` function at all, rather than one that returns
  // nothing.
  return (
    <Card className="event-directory" eyebrow="Event directory" title={`Calendar events (${found.length})`}>
      <Toolbar>
        <TextField
          label="Search events"
          type="search"
          placeholder="Title, notes or date"
          value={filters.search}
          onChange={(search) => set({ search })}
        />
        <ChoiceField
          label="Event type"
          blank="All types"
          choices={types.map((type) => ({ value: type, label: spaced(type) }))}
          value={filters.type}
          onChange={(type) => set({ type })}
        />
      </Toolbar>
      {calendar.failure && !calendar.chosen && !calendar.editing && (
        <Notice tone="danger">{calendar.failure}</Notice>
      )}
      <RecordTable
        columns={columns}
        rows={found}
        keyOf={(event) => event.id}
        page={page}
        onPage={setPage}
        actions={canManage ? (event) => <EventActions event={event} calendar={calendar} /> : undefined}
        empty={{ title: 'No matching calendar events', message: 'Try another search or event type.' }}
      />
    </Card>
  );
}

type ActionsProps = { event: CalendarEvent; calendar: SchoolCalendarState };

function EventActions({ event, calendar }: ActionsProps) {
  // Holds for managers as well: such an event shows this text in place of both buttons. Otherwise
  // the editor is given a draft made from the event, not the event itself, and only deleting is
  // barred while the calendar is busy.
  if (event.read_only) return 'Read only';
  return (
    <span className="event-directory__actions">
      <IconButton
        icon={Pencil}
        label={`Edit ${event.title}`}
        onClick={() => calendar.show({ event: draftOf(event) })}
      />
      <IconButton
        icon={Trash2}
        label={`Delete ${event.title}`}
        disabled={calendar.busy}
        onClick={() => calendar.remove(event)}
      />
    </span>
  );
}

function EventDates({ event }: { event: CalendarEvent }) {
  // Without a last date, the start date stands alone.
  const lastDate = lastDateOf(event);
  return (
    <>
      {dateLabel(event.event_date)}
      {lastDate && <small>to {dateLabel(lastDate)}</small>}
    </>
  );
}

function EventScope({ event }: { event: CalendarEvent }) {
  // Absent sections count as an empty list, which reads as school-wide: an event of term 2 without
  // sections gives “Term 2 · School-wide”.
  const sections = event.sections ?? [];
  return (
    <>
      {event.term && `Term ${event.term} · `}
      {sections.length === 0 ? (
        'School-wide'
      ) : (
        <details>
          <summary>
            {sections.length} {sections.length === 1 ? 'section' : 'sections'}
          </summary>
          <ul>
            {sections.map(({ id, grade_level, name }) => (
              <li key={id}>
                G{grade_level} {name}
              </li>
            ))}
          </ul>
        </details>
      )}
    </>
  );
}
