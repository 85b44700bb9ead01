/*
 * Lists the teaching loads that belong to a metric or chart, with a search over them. The rows
 * come from the dashboard's data: filterLoads picks those that fit the source and the words, and
 * PagedRows shows one page of them. Search text and page live in the drilldown's view, and a new
 * search starts again at page 1. Opening a row leads to the drilldown of that load.
 */
import { memo, useDeferredValue, useMemo } from 'react';
import { SearchBox } from '@/app/ui/SearchBox';
import { OpenableRow } from '@/app/ui/table/OpenableRow';
import type { DrilldownState } from '../drilldown';
import { useOpenDrilldown } from '../drilldownContext';
import type { DashboardChart, DashboardData, DashboardLoad, DashboardMetric } from '../records';
import { PagedRows } from './PagedRows';
import { QuickViewButton } from './QuickViewButton';
import { filterLoads } from './scopedRows';

type Props = { source: DashboardMetric | DashboardChart; state: DrilldownState; data: DashboardData };

const titles = ['Grade', 'Subject', 'Section', 'Teacher', 'Term', 'Action'];

/** The teaching loads behind a metric or chart. */
export function TeachingLoadsTable({ source, state, data }: Props) {
  const { search, page } = state.view;
  const wanted = useDeferredValue(search);
  // The default stands inside the memo on purpose of its dependency: outside, a missing list would
  // be a new [] at each render and the filter would run every time.
  const found = useMemo(
    () => filterLoads(data.scoped_loads ?? [], source, wanted),
    [data.scoped_loads, source, wanted],
  );
  return (
    <>
      <div className="drilldown-tools">
        <SearchBox
          label="Search subject, section, or teacher"
          value={search}
          onChange={(text) => state.changeView({ search: text, page: 1 })}
        />
      </div>
      <PagedRows
        label="Teaching loads"
        titles={titles}
        rows={found}
        rowKey={loadKey}
        row={LoadRow}
        none="No teaching loads match this search."
        page={page}
        onView={state.changeView}
      />
    </>
  );
}

/**
 * Id and term together, so that one id in two terms gives two keys: id 5 gives "5 1" and "5 2".
 */
const loadKey = ({ id, period }: DashboardLoad) => `${id} ${period}`;

const LoadRow = memo(function LoadRow({ row: load }: { row: DashboardLoad }) {
  const openDrilldown = useOpenDrilldown();
  const { subject, section, teacher, period, grade_status } = load;
  // Row and button share this function and so open the same drilldown. The whole load goes with
  // it, which spares a request for the details.
  const open = () => openDrilldown({ kind: 'load', label: subject.name, load });
  return (
    // The button is the keyboard's way.
    <OpenableRow tabIndex={-1} onOpen={open}>
      <td>{section.grade || '—'}</td>
      <td>
        <strong>{subject.name}</strong>
      </td>
      <td>{section.name}</td>
      <td>{teacher || '—'}</td>
      <td>
        Term {period}{' '}
        <small className="drilldown-note">
          {grade_status?.finalized ?? 0} final · {grade_status?.not_final ?? 0} not final
        </small>
      </td>
      <td>
        <QuickViewButton of={`${subject.name}, ${section.name}`} onClick={open} />
      </td>
    </OpenableRow>
  );
});
