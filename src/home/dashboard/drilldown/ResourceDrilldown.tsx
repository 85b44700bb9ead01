/*
 * Shows the sections or rooms of the dashboard's scope, narrowed by a search and laid out as cards
 * or as a table. Search text and layout are both kept in the drilldown's view, and both layouts
 * draw the same filtered rows, so a switch between them keeps the search. There are no pages here:
 * all rows that match are drawn.
 */
import { Grid2x2, List, MapPin } from 'lucide-react';
import { memo, useDeferredValue, useMemo } from 'react';
import { Button } from '@/app/ui/Button';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import type { DrilldownState } from '../drilldown';
import { filterResources, linkedRecords, resourceDetail, type ScopedResource } from './scopedRows';
import './drilldownLists.css';
import './ResourceDrilldown.css';

type Props = { kind: 'sections' | 'rooms'; rows: readonly ScopedResource[]; state: DrilldownState };

const views = [
  { key: 'grid', label: 'Grid', icon: Grid2x2 },
  { key: 'list', label: 'List', icon: List },
] as const;

/** The sections or rooms in the reader's scope, with what is linked to them. */
export function ResourceDrilldown({ kind, rows, state }: Props) {
  const { search, layout } = state.view;
  const wanted = useDeferredValue(search);
  // Cards and Rows are memoized on this array. It stays the same until the deferred text catches
  // up, so a keystroke redraws the search box but not the list, provided that rows is the same
  // array too.
  const shown = useMemo(() => filterResources(rows, wanted), [rows, wanted]);
  return (
    <>
      <div className="drilldown-tools">
        <SearchBox
          label={`Search ${kind}`}
          value={search}
          onChange={(text) => state.changeView({ search: text })}
        />
        <fieldset className="resource-views" aria-label={`${kind} display`}>
          {views.map(({ key, label, icon }) => (
            <Button
              key={key}
              icon={icon}
              aria-pressed={key === layout}
              onClick={() => state.changeView({ layout: key })}
            >
              {label}
            </Button>
          ))}
        </fieldset>
      </div>
      {shown.length === 0 && <StatePanel type="empty" compact message={`No ${kind} match this search.`} />}
      {shown.length > 0 &&
        (layout === 'grid' ? <Cards kind={kind} rows={shown} /> : <Rows kind={kind} rows={shown} />)}
    </>
  );
}

type ListProps = Pick<Props, 'kind' | 'rows'>;

/**
 * The index keeps the key unique when name and code repeat or the code is missing. A row that a
 * search moves to another place is therefore mounted afresh, which loses nothing, as the rows hold
 * no state.
 */
const keyOf = ({ name, code }: ScopedResource, index: number) => `${index} ${name} ${code}`;

/**
 * A card names at most four linked sections, while resourceDetail counts them all: a room with six
 * says "6 sections" above the first four names.
 */
const Cards = memo(function Cards({ kind, rows }: ListProps) {
  const Icon = kind === 'rooms' ? MapPin : Grid2x2;
  return (
    <ul className="resource-cards">
      {rows.map((row, index) => (
        <li key={keyOf(row, index)}>
          <Icon size={20} aria-hidden />
          <div>
            <strong>{row.name}</strong>
            {row.code && <small className="drilldown-note">{row.code}</small>}
            <p>{resourceDetail(kind, row)}</p>
            {row.sections && row.sections.length > 0 && (
              <p className="drilldown-note">{row.sections.slice(0, 4).join(' · ')}</p>
            )}
          </div>
        </li>
      ))}
    </ul>
  );
});

/**
 * Unlike the cards, the table gives all the linked names, and those of the teachers where a row
 * has no sections.
 */
const Rows = memo(function Rows({ kind, rows }: ListProps) {
  return (
    <ResponsiveRecordTable>
      <thead>
        <tr>
          <th>{kind === 'rooms' ? 'Room' : 'Section'}</th>
          <th>Details</th>
          <th>Linked records</th>
        </tr>
      </thead>
      <tbody>
        {rows.map((row, index) => (
          <tr key={keyOf(row, index)}>
            <td>
              <strong>{row.name}</strong>
              {row.code && <small className="drilldown-note">{row.code}</small>}
            </td>
            <td>{resourceDetail(kind, row)}</td>
            <td>{linkedRecords(row)}</td>
          </tr>
        ))}
      </tbody>
    </ResponsiveRecordTable>
  );
});
