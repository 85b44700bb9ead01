/*
 * Shows the official issuances to accounts with the right to view them, and a refusal to the
 * others. The inner component takes filters, page and replies from `useIssuances`, and passes
 * every change back through the functions of that hook. It keeps just two things itself: the
 * chosen layout and the record that is open in the viewer.
 */
import { RefreshCw, RotateCcw } from 'lucide-react';
import { useState } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { ChoiceButtons } from '@/app/ui/ChoiceButtons';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { useWholeList } from '@/app/ui/useWholeList';
import { WorkPage } from '@/app/ui/WorkPage';
import { IssuanceCard } from './IssuanceCard';
import { IssuanceFilterBar } from './IssuanceFilterBar';
import { IssuanceViewer } from './IssuanceViewer';
import { issuanceCounts } from './issuances';
import type { Issuance } from './records';
import { useIssuances } from './useIssuances';
import './IssuancesPage.css';

/**
 * The values serve twice: as the type of the layout state and as the ending of the list's class,
 * for example `issuances--grid`. A new layout needs a style of that name.
 */
const layouts = [
  { value: 'grid', label: 'Grid' },
  { value: 'list', label: 'List' },
] as const;

/** The orders, memoranda and advisories of the department, for those who work at the school. */
export function IssuancesPage() {
  const { access } = useWorkspace();
  // The browser is a component of its own so that its hook, and with it the first request, runs
  // only once the right is established.
  if (access.canViewIssuances) return <IssuanceBrowser canSync={access.canManageRecords} />;
  return (
    <StatePanel
      type="forbidden"
      wholePage
      message="Official issuances are available to authenticated school personnel."
    />
  );
}

function IssuanceBrowser({ canSync }: { canSync: boolean }) {
  const { filters, set, setPage, list, loadPart, loading, error, reload, sync, syncing } = useIssuances();
  const [layout, setLayout] = useState<(typeof layouts)[number]['value']>('grid');
  // Holds the record and not its id, so the viewer stays open even if a reload brings a list
  // without it.
  const [opened, open] = useState<Issuance | null>(null);
  const found = list?.data;
  // Before the first reply `found` is undefined, yet the hook below has to run on every render, so
  // it gets an empty first page.
  const { data: rows = [], total = 0, current_page: page = 1, per_page: pageSize = 1 } = found ?? {};
  // The cards are drawn from `whole.rows`, not from `rows`; `loadPart` lets the helper read
  // further parts under the same filters.
  const whole = useWholeList({ shown: { rows, total, page, pageSize }, load: loadPart });
  // An error stands above the list without replacing it. The empty message waits until loading has
  // ended, because the rows kept meanwhile may answer the earlier filters. The general panel shows
  // only while there is neither a list nor an error.
  return (
    <WorkPage
      className="issuances-page"
      eyebrow="Official Morvad information service"
      title="Orders, Memoranda & Advisories"
      about="Filter official issuances by source type and date. First-view PDFs are securely cached, indexed, and reused."
      actions={
        <>
          {canSync && (
            <Button icon={RotateCcw} busy={syncing} onClick={sync}>
              {syncing ? 'Synchronizing…' : 'Sync sources'}
            </Button>
          )}
          <Button icon={RefreshCw} onClick={reload}>
            Refresh
          </Button>
        </>
      }
      choices={<IssuanceFilterBar filters={filters} onFilter={set} />}
      search={
        <SearchBox
          label="Search title, description, or cached PDF text"
          placeholder="Search official issuances"
          value={filters.search}
          onChange={(search) => set({ search })}
        />
      }
      counts={
        list && (
          <CountStrip
            label="Issuance summary"
            counts={issuanceCounts(list.meta).map(({ label, value }) => ({ label, value: grouped(value) }))}
          />
        )
      }
      tools={<ChoiceButtons label="Result layout" choices={layouts} value={layout} onChange={setLayout} />}
    >
      {error && <StatePanel type="error" compact message={error} onRetry={reload} retrying={loading} />}
      {!found && !error && <StatePanel />}
      {found?.data.length === 0 && !loading && (
        <StatePanel
          type="empty"
          title="No issuances match these filters"
          message="Clear one or more filters to broaden the result."
        />
      )}
      {found && (
        <>
          <ul className={`issuances issuances--${layout}`} aria-busy={loading}>
            {whole.rows.map((issuance) => (
              <IssuanceCard key={issuance.id} issuance={issuance} onOpen={() => open(issuance)} />
            ))}
          </ul>
          <PaginationBar
            page={page}
            pages={found.last_page}
            total={total}
            pageSize={pageSize}
            onChange={setPage}
          />
          {whole.notice}
        </>
      )}
      {opened && (
        <IssuanceViewer
          issuance={opened}
          onClose={() => {
            // Viewing may have made the server cache the PDF, so the list is read again to bring
            // its badge up to date.
            open(null);
            reload();
          }}
        />
      )}
    </WorkPage>
  );
}
