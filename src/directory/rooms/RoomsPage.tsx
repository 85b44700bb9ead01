/*
 * Lists the rooms that the search and the type filter leave, with figures and a chart by type. One
 * `open` function serves both a chosen record and a room asked for by name, and shows the details
 * in the list's single dialog slot. The code of those details is fetched only when they are first
 * drawn.
 */
import { useAskedFor } from '@/app/http/useAskedFor';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { sectionColorStyle } from '@/app/ui/sectionColor';
import { directoryOptionLists } from '../entityFields';
import type { Room } from '../records';
import { chartOf, summaryFigures } from '../records/figures';
import { listField } from '../records/filterFields';
import { RecordFace } from '../records/RecordFace';
import { RecordsPage } from '../records/RecordsPage';
import { recordIcon, spaced } from '../records/recordFacts';
import { type ListOf, useRecordList } from '../records/useRecordList';

const RoomDetails = lazyScreen(() => import('./RoomDetails').then((file) => file.RoomDetails));

const roomTypes: ReadonlyMap<string, string> = new Map(directoryOptionLists.room_type);
/**
 * A type missing from the option list still gets a label, made from its code by `spaced`.
 */
const typeName = (type: string) => roomTypes.get(type) ?? spaced(type);

const noFilters = { search: '', room_type: '' };
const rooms: ListOf<Room, typeof noFilters> = {
  // A room without a type reads as a classroom here and in the filter of the page; both defaults
  // must stay alike, or a room could be labelled one way and filtered another. No capacity, or 0,
  // gives an empty text.
  textsOf: ({ room_name, building, room_type, capacity }) => [
    room_name,
    building ?? '',
    typeName(room_type || 'classroom'),
    capacity ? `Capacity ${capacity.toLocaleString()}` : '',
  ],
  noFilters,
  fields: { room_type: listField('Room / facility type', 'All room types', 'room_type') },
  query: (filters) => filters,
};

/** The school's rooms, and who uses them. */
export function RoomsPage() {
  const list = useRecordList('rooms', rooms);
  const { canManage, filters, records, summary, dialogs } = list;
  const shown = records.filter(
    ({ room_type }) => !filters.room_type || (room_type || 'classroom') === filters.room_type,
  );
  const byType = chartOf(summary.type_distribution).map(({ label, total }) => ({
    label: typeName(label),
    total,
  }));
  // `edit` is the one passed in when the dialog is drawn. Calling it puts the form in the same
  // slot, so the details give way to it.
  const open = (room: Room) =>
    dialogs.show(({ onClose }, { edit }) => (
      <RoomDetails room={room} onEdit={canManage ? () => edit(room) : undefined} onClose={onClose} />
    ));
  // Class programs know a room by its name.
  useAskedFor('room', list, (name) => {
    // The name must match exactly, and only among the records the list holds now; the result tells
    // whether a room was opened.
    const room = records.find(({ room_name }) => room_name === name);
    if (room) open(room);
    return room !== undefined;
  });
  return (
    <RecordsPage
      list={list}
      shown={shown}
      blank={canManage && {}}
      figures={summaryFigures(summary, ['Rooms', 'Capacity', 'Laboratories', 'Workshops'])}
      chart={{ title: 'Rooms distribution', data: byType }}
      card={{
        colorsOf: ({ id }) => sectionColorStyle(`rooms:${id}`),
        face: (room) => <RecordFace icons={recordIcon('rooms', room)} texts={rooms.textsOf(room)} />,
      }}
      onOpen={open}
      actionsOf={() => (canManage ? ['edit', 'delete'] : [])}
    />
  );
}
