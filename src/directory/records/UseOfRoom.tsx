/*
 * Shows how a room is used: a chart of the sections assigned to it, the inventory locations linked
 * to it, the classes scheduled in it and a table of the same sections. It loads nothing and keeps
 * no state, so what it shows follows from the occupancy and the locations handed in. Each list has
 * its own way of being empty: the locations give way to a panel, and the tables keep their head
 * over one row of text.
 */
import { Link } from 'react-router';
import { formatTimeRange } from '@/app/dates/clockText';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { Pictogram } from '@/app/ui/Pictogram';
import { StatePanel } from '@/app/ui/StatePanel';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import type { InventoryLocation } from '@/resources/api';
import type { RoomOccupancy } from '../records';
import { SectionLabel } from '../SectionLabel';
import { EmptyRow } from './EmptyRow';

export type RoomRelations = { occupancy: RoomOccupancy; inventoryLocations: InventoryLocation[] };

/**
 * Keyed by the raw room type. A location of another type, or of none, gets the box 📦, so a new
 * type needs no entry here to be shown.
 */
const assetIcons: Record<string, string> = { library: '📚', workshop: '🛠️', laboratory: '🔬' };

/**
 * The link to a location searches the inventory by name, not by id. `URLSearchParams` encodes the
 * name, so "Lab & Store" becomes `q=Lab+%26+Store` and the ampersand doesn't cut the search short.
 * Below it, a type such as `storage_room` reads "storage room", and the names of active custodians
 * go before the single custodian.
 */
export function UseOfRoom({ occupancy, inventoryLocations }: RoomRelations) {
  // `home_sections` feeds both the chart and the last table, where a missing learner count reads
  // as 0. The number of scheduled classes comes from `summary` and isn't counted from the entries.
  // The `columns` of an empty row must match the heads of its table, 5 and 4, or the text no
  // longer spans it.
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
      <Card eyebrow="Connected assets" title="Inventory, library & workshop locations">
        {inventoryLocations.length === 0 ? (
          <StatePanel
            type="empty"
            compact
            message="This room is not linked to an authorized inventory, library, or workshop location yet."
          />
        ) : (
          <ul className="related-records-panel__chips">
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
      <Card
        eyebrow="Class program occupancy"
        title="Classes scheduled in this room"
        aside={
          <span>
            {summary.scheduled_classes} scheduled {summary.scheduled_classes === 1 ? 'class' : 'classes'}
          </span>
        }
      >
        <ResponsiveRecordTable>
          <thead>
            <tr>
              <th>Day / time</th>
              <th>Period</th>
              <th>Section / learners</th>
              <th>Subject</th>
              <th>Teacher</th>
            </tr>
          </thead>
          <tbody>
            {schedule_entries.map((entry) => (
              <tr key={entry.id}>
                <td>
                  {entry.day} {formatTimeRange(entry.time_start, entry.time_end)}
                </td>
                <td>Term {entry.period}</td>
                <td>
                  <SectionLabel name={entry.section_name} />
                  <small>
                    {entry.grade_name} · {entry.learner_count} learners
                  </small>
                </td>
                <td>
                  {entry.subject_name} <small>{entry.subject_code}</small>
                </td>
                <td>{entry.teacher_name || '—'}</td>
              </tr>
            ))}
            {schedule_entries.length === 0 && (
              <EmptyRow columns={5}>
                No active class-program entry is assigned to this room for the selected school year.
              </EmptyRow>
            )}
          </tbody>
        </ResponsiveRecordTable>
      </Card>
      <ResponsiveRecordTable>
        <thead>
          <tr>
            <th>Section</th>
            <th>Grade</th>
            <th>Learners</th>
            <th>Adviser</th>
          </tr>
        </thead>
        <tbody>
          {home_sections.map((section) => (
            <tr key={section.id}>
              <td>
                <SectionLabel name={section.section_name} />
              </td>
              <td>{section.grade_name}</td>
              <td>{section.total_count ?? 0}</td>
              <td>{section.adviser_name || '—'}</td>
            </tr>
          ))}
          {home_sections.length === 0 && <EmptyRow columns={4}>No linked records.</EmptyRow>}
        </tbody>
      </ResponsiveRecordTable>
    </>
  );
}
