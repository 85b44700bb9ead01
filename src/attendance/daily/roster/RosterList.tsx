/*
 * Shows one page of the class, as cards or as a table depending on the screen, and brings a sought
 * learner into view. The page number, the selection and the sought learner belong to `page`; this
 * component cuts out the rows, numbers them and reports presses back. Both layouts are built from
 * the same entries, with a heading wherever `sexGroupHeaderAt` gives one.
 */
import { Fragment, useEffect, useRef } from 'react';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { paginateRows } from '@/app/ui/paginateRows';
import { Table } from '@/app/ui/Table';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { sexGroupHeaderAt } from '@/papers/learnerOrder';
import type { RosterLearner } from '../../dailyRoster';
import type { TimeWindows } from '../../timeWindows';
import type { DailyAttendance, RowActions } from '../dailyAttendance';
import { isInScope } from '../rosterMarks';
import { rosterPageSize } from '../useRosterList';
import { RosterCard } from './RosterCard';
import { RosterRow } from './RosterRow';
import './RosterList.css';

/** What a row or a card shows. Nothing here changes when another learner is marked. */
export type LearnerEntry = {
  learner: RosterLearner;
  /** Its place in the whole list. */
  number: number;
  selected: boolean;
  canEdit: boolean;
  windows: TimeWindows | null | undefined;
  rows: RowActions;
};

/**
 * The group rows of the table span these eight, and a ninth when the tick column is there.
 */
const headings = ['#', 'Learner', 'LRN', 'Sex', 'Time in', 'Remarks', 'Status', 'Approved by'];

export function RosterList({ page }: { page: DailyAttendance }) {
  const { learners, selected, canEdit, rows } = page;
  const asCards = useMediaQuery('tablet');
  const list = useRef<HTMLElement>(null);
  const { sought } = page;
  // Runs once the rows are in the document, and again when `sought` becomes another object. A
  // learner who isn't on this page has no element, so nothing happens. The focus must not scroll,
  // or it could undo the centring.
  useEffect(() => {
    const entry = sought && document.getElementById(`learner-${sought.id}`);
    entry?.scrollIntoView({ block: 'center' });
    entry?.querySelector<HTMLElement>('.palc-buttons__mark')?.focus({ preventScroll: true });
  }, [sought]);

  const shown = paginateRows(learners, page.rosterPage, rosterPageSize);
  // Learners out of scope aren't ticked in bulk, and don't keep the box above the page from
  // showing as ticked.
  const selectable = shown.rows.filter(isInScope);

  // Numbers run on through the pages: with 20 rows a page, the third row of page 2 has index 2 and
  // gets (2 - 1) * 20 + 2 + 1 = 23.
  const entries = shown.rows.map((learner, index) => ({
    heading: sexGroupHeaderAt(shown.rows, index),
    entry: {
      learner,
      number: (shown.page - 1) * rosterPageSize + index + 1,
      selected: selected.has(learner.id),
      canEdit,
      windows: page.roster.data?.time_windows,
      rows,
    },
  }));

  return (
    <section className="roster-list" aria-label="Class roster" ref={list}>
      {asCards ? (
        <ul className="roster-cards">
          {entries.map(({ heading, entry }) => (
            <Fragment key={entry.learner.id}>
              {heading && <li className="roster-cards__group">{heading}</li>}
              <RosterCard {...entry} />
            </Fragment>
          ))}
        </ul>
      ) : (
        <Table className="roster-table">
          <thead>
            <tr>
              {canEdit && (
                <th className="roster-row__tick">
                  <input
                    type="checkbox"
                    aria-label="Select learners on this page"
                    checked={selectable.length > 0 && selectable.every(({ id }) => selected.has(id))}
                    onChange={(event) => page.select(selectable, event.target.checked)}
                  />
                </th>
              )}
              {headings.map((heading) => (
                <th key={heading}>{heading}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {entries.map(({ heading, entry }) => (
              <Fragment key={entry.learner.id}>
                {heading && (
                  <tr className="roster-table__group">
                    <th colSpan={headings.length + (canEdit ? 1 : 0)} scope="rowgroup">
                      {heading}
                    </th>
                  </tr>
                )}
                <RosterRow {...entry} />
              </Fragment>
            ))}
          </tbody>
        </Table>
      )}
      <PaginationBar
        {...shown}
        pageSize={rosterPageSize}
        onChange={(number) => {
          page.showRosterPage(number);
          // The bar is below the list, so without this the reader would stay at the end of the new
          // page.
          list.current?.scrollIntoView();
        }}
      />
    </section>
  );
}
