import { Pencil, Trash2 } from 'lucide-react';
import { dateLabel } from '@/app/dates/calendarDates';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { paginateRows } from '@/app/ui/paginateRows';
import { StatePanel } from '@/app/ui/StatePanel';
import { TextField } from '@/app/ui/TextField';
import { Toolbar } from '@/app/ui/Toolbar';
import { ResponsiveRecordTable } from '@/directory/ResponsiveRecordTable';
import { type CalendarEvent, classSessionLabel, classSessionOf } from '../calendarModel';
import { draftOf } from './eventDraft';
import { eventTypesIn, filterEvents } from './eventLists';
import { lastDateOf, spaced } from './eventTexts';
import type { SchoolCalendarState } from './useSchoolCalendar';
import './EventDirectory.css';

const pageSize = 20;
const sessionTones = {
  full_day: 'success',
  morning: 'warning',
  afternoon: 'warning',
  none: 'danger',
} as const;

type Props = { page: SchoolCalendarState; events: CalendarEvent[]; canManage: boolean };

/** Every event of the school year, to be searched. */
export function EventDirectory({ page: calendar, events, canManage }: Props) {
  const types = eventTypesIn(events);
  const { filters, set, page, setPage } = useAddressFilters({ search: '', type: '' }, { type: types });
  const found = paginateRows(filterEvents(events, filters), page, pageSize);

  return (
    <Card className="event-directory" eyebrow="Event directory" title={`Calendar events (${found.total})`}>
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
      {found.total === 0 ? (
        <StatePanel
          type="empty"
          compact
          title="No matching calendar events"
          message="Try another search or event type."
        />
      ) : (
        <ResponsiveRecordTable>
          <thead>
            <tr>
              <th>Date</th>
              <th>Event</th>
              <th>Type</th>
              <th>Class schedule</th>
              <th>Scope</th>
              {canManage && <th>Actions</th>}
            </tr>
          </thead>
          <tbody>
            {found.rows.map((event) => (
              <EventRow key={event.id} event={event} calendar={calendar} canManage={canManage} />
            ))}
          </tbody>
        </ResponsiveRecordTable>
      )}
      <PaginationBar {...found} pageSize={pageSize} onChange={setPage} />
    </Card>
  );
}

type RowProps = { event: CalendarEvent; calendar: SchoolCalendarState; canManage: boolean };

function EventRow({ event, calendar, canManage }: RowProps) {
  const lastDate = lastDateOf(event);
  return (
    <tr>
      <td className="event-directory__date">
        {dateLabel(event.event_date)}
        {lastDate && <small>to {dateLabel(lastDate)}</small>}
      </td>
      <td className="event-directory__event">
        <strong>{event.title}</strong>
        {event.notes && <small>{event.notes}</small>}
      </td>
      <td>{spaced(event.event_type)}</td>
      <td>
        <Badge tone={sessionTones[classSessionOf(event)]}>{classSessionLabel(event)}</Badge>
      </td>
      <td>
        <EventScope event={event} />
      </td>
      {canManage && (
        <td className="event-directory__actions">
          {event.read_only ? (
            'Read only'
          ) : (
            <>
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
            </>
          )}
        </td>
      )}
    </tr>
  );
}

function EventScope({ event }: { event: CalendarEvent }) {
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
