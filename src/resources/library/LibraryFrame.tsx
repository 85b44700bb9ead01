/*
 * Lays out the page around a library list: heading, refresh button, notices, filters, summary
 * figures and search box, with the list itself passed in as children. The caller owns the filters,
 * the search text and the total; only the choice of a summary figure is held here. Pressing a
 * figure opens a dialog with the records behind it, built from the same loaded library data as the
 * figures.
 */
import { RefreshCw } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { counted, grouped } from '@/app/ui/counted';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { WorkPage } from '@/app/ui/WorkPage';
import { SummaryDialog } from './SummaryDialog';
import { type SummaryKey, summaryCards, summaryCount } from './summaryCards';
import type { Library } from './useLibrary';
import { type LibraryView, libraryViews } from './views';

type Props = {
  view: LibraryView;
  library: Library;
  onRefresh: () => void;
  /** What can be added here. */
  actions?: ReactNode;
  notices?: ReactNode;
  /** Why the last press did nothing. */
  problem?: string;
  /** A `Toolbar`. */
  filters: ReactNode;
  search: string;
  onSearch: (text: string) => void;
  /** How many records pass the filters. */
  total: number | undefined;
  children: ReactNode;
};

/** What the library's three views have in common. */
export function LibraryFrame(props: Props) {
  const { view, library, onRefresh, actions, notices, problem, filters, search, onSearch, total } = props;
  // Null means that no summary is open. Only the key is kept, so an open dialog reads the current
  // library data at each render and is gone while there is none.
  const [summary, setSummary] = useState<SummaryKey | null>(null);
  // The description tests the total against undefined, so a total of 0 is still announced and only
  // an unknown one leaves the line out.
  return (
    <WorkPage
      eyebrow="Learning resources and accountability"
      {...libraryViews[view]}
      description={total !== undefined && <span role="status">{counted(total, 'record')} in this view</span>}
      actions={
        <>
          <Button icon={RefreshCw} busy={library.loading} onClick={onRefresh}>
            Refresh
          </Button>
          {actions}
        </>
      }
      notices={
        <>
          {notices}
          {problem && <Notice tone="danger">{problem}</Notice>}
          {/* The catalogue says it in the place of its list. */}
          {view !== 'catalog' && library.error && <Notice tone="danger">{library.error}</Notice>}
        </>
      }
      choices={filters}
      counts={
        <CountStrip
          label="Library summary"
          counts={summaryCards.map(({ key, label }) => ({
            label,
            value: library.data ? grouped(summaryCount(library.data.summary, key)) : '–',
            // A press before the data has loaded isn't lost: the key is remembered, and the dialog
            // appears once there is data.
            onSelect: () => setSummary(key),
          }))}
        />
      }
      tools={
        <SearchBox
          label="Search records"
          placeholder="Search title, learner, LRN, ISBN, or section"
          value={search}
          onChange={onSearch}
        />
      }
    >
      {props.children}
      {summary && library.data && (
        <SummaryDialog workspace={library.data} summaryKey={summary} onClose={() => setSummary(null)} />
      )}
    </WorkPage>
  );
}
