/*
 * Turns the summary of a calendar into a strip of counts and opens a table of the matching events
 * when one is pressed. The key of the summary is the link between them: it gives the label, is
 * remembered as the opened count, and selects the events for the dialog.
 */
import { useState } from 'react';
import { CountStrip } from '@/app/ui/CountStrip';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Table } from '@/app/ui/table/Table';
import { type CalendarEvent, calendarDate, type SchoolCalendar } from '../calendarModel';
import { countedEvents } from './eventLists';
import { spaced } from './eventTexts';
import './CalendarCounts.css';

type Props = Pick<SchoolCalendar, 'summary' | 'events'>;

/** The counts of the calendar; each opens the events behind it. */
export function CalendarCounts({ summary, events }: Props) {
  // Holds the key and not the events, so an open dialog follows when the calendar is loaded anew.
  // If the key is gone from the new summary, the title shows 0.
  const [opened, setOpened] = useState<string | null>(null);
  return (
    <>
      <CountStrip
        label="Calendar counts"
        counts={Object.entries(summary).map(([name, value]) => ({
          label: spaced(name),
          value,
          onSelect: () => setOpened(name),
        }))}
      />
      <ModalDialog
        open={opened !== null}
        size="xl"
        className="counted-events"
        eyebrow="Calendar analytics"
        title={opened && `${spaced(opened)}: ${Number(summary[opened] ?? 0).toLocaleString()}`}
        onClose={() => setOpened(null)}
      >
        {opened && <CountedEvents events={countedEvents(events, opened)} />}
      </ModalDialog>
    </>
  );
}

/**
 * Event ids serve as row keys, so an event may occur only once in the list.
 */
function CountedEvents({ events }: { events: readonly CalendarEvent[] }) {
  return (
    <Table>
      <thead>
        <tr>
          <th>Date</th>
          <th>Event</th>
          <th>Type</th>
          <th>Class day</th>
        </tr>
      </thead>
      <tbody>
        {events.map((event) => (
          <tr key={event.id}>
            <td>{calendarDate(event.event_date)}</td>
            <td>{event.title}</td>
            <td>{spaced(event.event_type)}</td>
            <td>{event.is_class_day ? 'Yes' : 'No'}</td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
