/*
 * Draws how a room is used: a chart of its home sections, the inventory locations linked to it,
 * the classes scheduled in it and a table of the same home sections. It fetches nothing itself;
 * RoomDetails mounts it once the occupancy and the locations have both arrived. The column lists
 * stand outside the component, so the tables get the same arrays at each render.
 */
import { Link } from 'react-router';
import { formatTimeRange } from '@/app/dates/clockText';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { Pictogram } from '@/app/ui/Pictogram';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import type { InventoryLocation } from '@/resources/api';
import type { RoomOccupancy, Section } from '../records';
import { SectionLabel } from '../SectionLabel';
import '../records/LinkedChips.css';

type Props = {
  occupancy: RoomOccupancy;
  /** Null for a reader who may not see the inventory. */
  inventoryLocations: InventoryLocation[] | null;
};

/**
 * Looked up by the location's room_type. A missing type, or one without an entry here, falls back
 * to 📦.
 */
const assetIcons: Record<string, string> = { library: '📚', workshop: '🛠️', laboratory: '🔬' };

/**
 * The row type is derived from RoomOccupancy, so a field renamed there fails to compile here
 * instead of leaving a blank cell.
 */
const classColumns: RecordColumn<RoomOccupancy['schedule_entries'][number]>[] = [
  {
    label: 'Day / time',
    cell: ({ day, time_start, time_end }) => `${day} ${formatTimeRange(time_start, time_end)}`,
  },
  { label: 'Period', cell: ({ period }) => `Term ${period}` },
  {
    label: 'Section / learners',
    cell: ({ section_name, grade_name, learner_count }) => (
      <>
        <SectionLabel name={section_name} />
        <small>
          {grade_name} · {learner_count} learners
        </small>
      </>
    ),
  },
  {
    label: 'Subject',
    cell: ({ subject_name, subject_code }) => (
      <>
        {subject_name} <small>{subject_code}</small>
      </>
    ),
  },
  { label: 'Teacher', cell: ({ teacher_name }) => teacher_name || '—' },
];

/**
 * A missing total_count counts as 0 here and in the chart, which keeps the bar and the row of a
 * section in agreement.
 */
const sectionColumns: RecordColumn<Section>[] = [
  { label: 'Section', cell: ({ section_name }) => <SectionLabel name={section_name} /> },
  { label: 'Grade', cell: ({ grade_name }) => grade_name },
  { label: 'Learners', cell: ({ total_count }) => total_count ?? 0 },
  { label: 'Adviser', cell: ({ adviser_name }) => adviser_name || '—' },
];

/**
 * Locations have three cases: null leaves the card out, an empty list shows it with a message, and
 * a filled one links each location to an inventory search for its name. URLSearchParams encodes
 * that name, so "Lab & Shop" becomes q=Lab+%26+Shop and the ampersand can't cut the search short.
 * For the custodian, `||` lets an empty text pass on to the next choice.
 */
export function UseOfRoom({ occupancy, inventoryLocations }: Props) {
  // The heading's count comes from `summary`, the rows from `schedule_entries`; nothing here
  // derives one from the other. A count of 1 reads "1 scheduled class", while 0 and 2 take
  // "classes".
  const { home_sections, schedule_entries, summary } = occupancy;
  return (
    <>
      <MiniBarChart
        title="Sections assigned to this room"
        tone="teal"
        data={home_sections.map(({ section_name, total_count }) => ({
          label: section_name,
          total: total_count ?? 0,
        }))}
      />
      {inventoryLocations && (
        <Card eyebrow="Connected assets" title="Inventory, library & workshop locations">
          {inventoryLocations.length === 0 ? (
            <StatePanel
              type="empty"
              compact
              message="This room is not linked to an authorized inventory, library, or workshop location yet."
            />
          ) : (
            <ul className="linked-chips">
              {inventoryLocations.map((location) => (
                <li key={location.id}>
                  <Link to={`/inventory/locations?${new URLSearchParams({ q: location.name })}`}>
                    <Pictogram>{assetIcons[location.room_type ?? ''] ?? '📦'}</Pictogram> {location.name}
                  </Link>
                  <small>
                    {location.room_type?.replaceAll('_', ' ') || 'Inventory location'} ·{' '}
                    {counted(location.item_count ?? 0, 'active item')} ·{' '}
                    {location.active_custodian_names || location.custodian_name || 'No custodian assigned'}
                  </small>
                </li>
              ))}
            </ul>
          )}
        </Card>
      )}
      <Card
        eyebrow="Class program occupancy"
        title="Classes scheduled in this room"
        aside={
          <span>
            {summary.scheduled_classes} scheduled {summary.scheduled_classes === 1 ? 'class' : 'classes'}
          </span>
        }
      >
        <RecordTable
          columns={classColumns}
          rows={schedule_entries}
          keyOf={({ id }) => id}
          empty="No active class-program entry is assigned to this room for the selected school year."
        />
      </Card>
      <RecordTable
        columns={sectionColumns}
        rows={home_sections}
        keyOf={({ id }) => id}
        empty="No linked records."
      />
    </>
  );
}
