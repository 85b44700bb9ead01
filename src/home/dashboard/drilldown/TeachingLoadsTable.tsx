import { useMemo } from 'react';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { paginateRows } from '@/app/ui/paginateRows';
import { SearchBox } from '@/app/ui/SearchBox';
import { OpenableRow } from '@/directory/OpenableRow';
import { ResponsiveRecordTable } from '@/directory/ResponsiveRecordTable';
import type { DrilldownState } from '../drilldown';
import type { DashboardChart, DashboardData, DashboardLoad, DashboardMetric } from '../records';
import { QuickViewButton } from './QuickViewButton';
import { drilldownPageSize, filterLoads } from './scopedRows';
import './drilldownLists.css';

type Props = { source: DashboardMetric | DashboardChart; state: DrilldownState; data: DashboardData };

/** The teaching loads behind a metric or chart. */
export function TeachingLoadsTable({ source, state, data }: Props) {
  const { search, page } = state.view;
  const found = useMemo(
    () => filterLoads(data.scoped_loads ?? [], source, search),
    [data.scoped_loads, source, search],
  );
  const shown = paginateRows(found, page, drilldownPageSize);
  const open = (load: DashboardLoad) => state.open({ kind: 'load', label: load.subject.name, load });
  return (
    <>
      <div className="drilldown-tools">
        <SearchBox
          label="Search subject, section, or teacher"
          value={search}
          onChange={(text) => state.changeView({ search: text, page: 1 })}
        />
      </div>
      <ResponsiveRecordTable className="drilldown-rows" aria-label="Teaching loads">
        <thead>
          <tr>
            {['Grade', 'Subject', 'Section', 'Teacher', 'Term', 'Action'].map((title) => (
              <th key={title}>{title}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {shown.rows.map((load) => (
            // The button is the keyboard's way.
            <OpenableRow key={`${load.id} ${load.period}`} tabIndex={-1} onOpen={() => open(load)}>
              <td>{load.section.grade || '—'}</td>
              <td className="drilldown-rows__main">
                <strong>{load.subject.name}</strong>
              </td>
              <td>{load.section.name}</td>
              <td>{load.teacher || '—'}</td>
              <td>
                Term {load.period}{' '}
                <small className="drilldown-note">
                  {load.grade_status?.finalized ?? 0} final · {load.grade_status?.not_final ?? 0} not final
                </small>
              </td>
              <td>
                <QuickViewButton
                  of={`${load.subject.name}, ${load.section.name}`}
                  onClick={() => open(load)}
                />
              </td>
            </OpenableRow>
          ))}
          {shown.total === 0 && (
            <tr>
              <td colSpan={6}>No teaching loads match this search.</td>
            </tr>
          )}
        </tbody>
      </ResponsiveRecordTable>
      <PaginationBar
        {...shown}
        pageSize={drilldownPageSize}
        onChange={(next) => state.changeView({ page: next })}
      />
    </>
  );
}
