/*
 * Shows the active subjects page by page, as cards or as a table, with buttons to switch between
 * the two. The rank is added here, so both views get the same rows, and a click on a class becomes
 * a drill-down of kind "load" for the caller. The chosen view is kept in local storage.
 */
import { ArrowRight, Grid2x2, List } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { Card } from '@/app/ui/Card';
import { IconButton } from '@/app/ui/IconButton';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { usePagedRows } from '@/app/ui/usePagedRows';
import type { DashboardDrilldown } from '../drilldown';
import type { ActiveSubject } from '../records';
import { ActiveSubjectCards } from './ActiveSubjectCards';
import { ActiveSubjectTable } from './ActiveSubjectTable';
import './ActiveSubjectsPanel.css';

type Props = { subjects: readonly ActiveSubject[]; onOpen: (drilldown: DashboardDrilldown) => void };

const pageSize = 6;

/**
 * Under another key, a view that was saved before would no longer be found.
 */
const viewKey = 'nimbra:tavrel:overview-active-view';

/**
 * The keys are also the values written to storage, and savedView compares with "grid" by name.
 */
const views = [
  { key: 'grid', title: 'Grid view', icon: Grid2x2 },
  { key: 'list', title: 'List view', icon: List },
] as const;

type View = (typeof views)[number]['key'];

/**
 * Anything but a stored "grid" gives the list, including when nothing is stored.
 */
const savedView = (): View => (readStorageSafely(pageStorage('local'), viewKey) === 'grid' ? 'grid' : 'list');

/** The classes whose records are kept most eagerly. */
export function ActiveSubjectsPanel({ subjects, onOpen }: Props) {
  const [page, setPage] = useState(1);
  // Passed uncalled, so storage is read on mount and not on each render.
  const [view, setView] = useState(savedView);
  const shown = usePagedRows(subjects, page, pageSize);
  // Ranks run on across pages: where the page's first is 7, the rows get 7, 8, 9 and so on. They
  // follow the order in which the subjects arrive, as nothing is sorted here.
  const rows = shown.rows.map((load, index) => ({ rank: shown.first + index, load }));
  const open = (load: ActiveSubject) => onOpen({ kind: 'load', label: load.subject.name, load });

  // The state switches the view at once; the stored value is read again only on the next mount.
  function choose(next: View) {
    setView(next);
    writeStorageSafely(pageStorage('local'), viewKey, next);
  }

  const actions = (
    <>
      <fieldset className="active-subjects__views" aria-label="Active subject view">
        {views.map(({ key, title, icon }) => (
          <IconButton
            key={key}
            icon={icon}
            label={title}
            aria-pressed={key === view}
            onClick={() => choose(key)}
          />
        ))}
      </fieldset>
      <Link className="dashboard__more" to="/class-record">
        Open class records <ArrowRight size={15} aria-hidden />
      </Link>
    </>
  );
  // Needs its capital letter, as JSX would take a lower-case name for an HTML element.
  const Rows = view === 'grid' ? ActiveSubjectCards : ActiveSubjectTable;
  return (
    <Card
      className="active-subjects"
      eyebrow="Class record and attendance"
      title="Top active subjects"
      actions={actions}
    >
      <p className="active-subjects__order">
        Ranked by active class-record entries in the selected school year.
      </p>
      <Rows rows={rows} onOpen={open} />
      <PaginationBar {...shown} pageSize={pageSize} onChange={setPage} />
    </Card>
  );
}
