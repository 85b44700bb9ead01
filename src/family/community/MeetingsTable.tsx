/*
 * Lays out meetings in a table of ten to a page, where both the meeting's name and a View button
 * lead to the same handler. Page number and filtering belong to the caller; this code only formats
 * the rows and picks the message for an empty table.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { formatClockTime } from '@/app/dates/clockText';
import { Button } from '@/app/ui/Button';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import type { PtaMeeting } from './records';

type Props = {
  meetings: readonly PtaMeeting[];
  /** Whether there are any without the filters. */
  hasAny: boolean;
  /**
   * Held outside so that the caller can go back to the first page when its filters change.
   */
  page: number;
  onPage: (page: number) => void;
  onOpen: (meeting: PtaMeeting) => void;
};

/**
 * Gaps are filled in the cells: a missing venue becomes a dash, and a meeting without a section
 * name is shown as school-wide.
 */
const columns: RecordColumn<PtaMeeting>[] = [
  {
    label: 'Meeting',
    cell: ({ title, description }) => (
      <>
        <strong>{title}</strong>
        <small>{description || 'No description'}</small>
      </>
    ),
  },
  { label: 'Association', cell: ({ type }) => type?.toUpperCase() },
  {
    label: 'Date / time',
    // The time is optional, so a meeting without one shows its date alone.
    cell: ({ date, time }) => (
      <>
        {dateLabel(date)}
        {time && <small>{formatClockTime(time)}</small>}
      </>
    ),
  },
  { label: 'Venue', cell: ({ venue }) => venue || '—' },
  { label: 'Scope', cell: ({ section_name }) => section_name || 'School-wide' },
];

/**
 * The rows arrive already filtered, so an empty list alone cannot tell whether no meetings exist
 * or none match; hasAny settles which message appears.
 */
export function MeetingsTable({ meetings, hasAny, page, onPage, onOpen }: Props) {
  return (
    <RecordTable<PtaMeeting>
      className="community-records"
      label="Meetings"
      columns={columns}
      rows={meetings}
      keyOf={({ id }) => id}
      page={page}
      pageSize={10}
      onPage={onPage}
      onOpen={onOpen}
      nameOpens
      actions={(meeting) => (
        <Button size="sm" aria-label={`View ${meeting.title}`} onClick={() => onOpen(meeting)}>
          View
        </Button>
      )}
      empty={
        hasAny
          ? { title: 'No records in this view', message: 'No linked records match these filters.' }
          : { title: 'No meetings yet' }
      }
    />
  );
}
