/*
 * Draws the fields that narrow a desk's list, and a one-line summary of what is set. It holds no
 * state: the values come in as filters, and each field sends only its own change through set.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { choicesOf, withHeld } from '@/app/ui/heldChoice';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import type { Desk, DeskView } from './desks';

const views = [
  { value: 'borrowers', label: 'Grouped by borrower' },
  { value: 'records', label: 'Individual requests' },
] as const;

type Props = {
  desk: Desk;
  filters: DeskView;
  set: (change: Partial<DeskView>) => void;
  locations: readonly { id: number; name: string }[];
};

export function DeskFilters({ desk, filters, set, locations }: Props) {
  const { q, view, status, location_id, from, to } = filters;
  const places = withHeld(choicesOf(locations), location_id);
  // Parts that are empty drop out before joining. An unknown status reads as all statuses, and a
  // range with only a start shows … for its end.
  const chosen = [
    views.find(({ value }) => value === view)?.label,
    desk.statuses.find(({ value }) => value === status)?.label ?? desk.allStatuses,
    location_id && places.find(({ value }) => value === location_id)?.label,
    (from || to) && `${from || '…'} – ${to || '…'}`,
  ];
  // A start later than the end moves the end along: with 5 to 9 May set, a start of 12 May makes
  // both 12 May, while an open end stays open. The blank status is offered only in the view by
  // borrower. The cast of view to 'borrowers' is for the types alone; 'records' passes through
  // unchanged.
  return (
    <Toolbar summary={chosen.filter(Boolean).join(' · ')}>
      <SearchBox
        label={desk.texts.search}
        placeholder="Type borrower, LRN, request, or location"
        value={q}
        onChange={(text) => set({ q: text })}
      />
      <ChoiceField
        label="View"
        choices={views}
        value={view as 'borrowers'}
        onChange={(next) => set({ view: next })}
      />
      <ChoiceField
        label={desk.texts.status}
        blank={view === 'borrowers' ? desk.allStatuses : undefined}
        choices={desk.statuses}
        value={status}
        onChange={(next) => set({ status: next })}
      />
      <ChoiceField
        label="Location"
        blank="All locations"
        choices={places}
        value={location_id}
        onChange={(next) => set({ location_id: next })}
      />
      <DateField
        label="From date"
        type="date"
        optional
        value={from}
        onChange={(date) => set(to && date > to ? { from: date, to: date } : { from: date })}
      />
      <DateField
        label="To date"
        type="date"
        optional
        min={from}
        value={to}
        onChange={(date) => set({ to: date })}
      />
    </Toolbar>
  );
}
