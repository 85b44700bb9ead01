/*
 * Draws the activity section: counts, filters, the table of accounts and a chart of actions. It
 * keeps no state; list, actions and filters come in as props, and changes go back through
 * onFilter, onPage and onOpen. The counts open the wider views of the dialog, a row opens an
 * account's history and a bar the events of one action. Actions arrive apart from the list, so the
 * chart and the choices don't depend on the table having its rows.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { DateField } from '@/app/ui/DateField';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { forPaper } from '@/resources/listPage';
import type { LoadedPage } from '@/resources/usePagedList';
import { AuditAccountsTable } from './AuditTables';
import type { AuditFilters } from './auditFilters';
import type { ActionRow } from './figures';
import { historyOf, type OpenInsight } from './insight';
import type { AuditList } from './records';
import { auditPageSize } from './useAuditList';

type Props = {
  list: LoadedPage<AuditList>;
  /**
   * Feeds four places: a count, the choices of the action field, the summary and the chart.
   */
  actions: readonly ActionRow[];
  filters: AuditFilters;
  /**
   * Each field reports its own change alone; keeping the other filters is up to the caller.
   */
  onFilter: (change: Partial<AuditFilters>) => void;
  onPage: (page: number) => void;
  onOpen: OpenInsight;
};

/** Who has changed something, and what it was last. */
export function RecordedActivity({ list, actions, filters, onFilter, onPage, onOpen }: Props) {
  const { data, error, loading, reload } = list;
  // Until the first reply, page 1 and a total of 0 stand in, so the counts can be drawn and
  // pressed at once.
  const { current_page, total } = data?.pagination ?? { current_page: 1, total: 0 };
  // The table needs data and no error, so a failed load puts the panel with its retry in place of
  // older rows. While a load runs over data already there, the table stays and is marked busy.
  return (
    <>
      <CountStrip
        label="Recorded activity"
        counts={[
          {
            label: 'Matching records',
            value: grouped(total),
            title: 'View matching accounts',
            // The insight carries no filters; the dialog gets them from the page.
            onSelect: () => onOpen({ kind: 'matching' }),
          },
          {
            label: 'Action types',
            value: actions.length,
            title: 'Explore every action',
            onSelect: () => onOpen({ kind: 'actions' }),
          },
          {
            label: 'Current page',
            value: current_page,
            title: 'Review visible accounts',
            // The dialog shows the list on hand rather than fetching by this number, but the
            // number becomes part of the dialog's key.
            onSelect: () => onOpen({ kind: 'page', page: current_page }),
          },
        ]}
      />
      <Toolbar summary={summaryOf(filters, actions)}>
        <SearchBox
          label="Search action, account, details, or IP"
          value={filters.q}
          maxLength={200}
          onChange={(q) => onFilter({ q })}
        />
        <ChoiceField
          label="Action"
          value={filters.action}
          choices={[
            { value: '', label: 'All actions' },
            ...actions.map(({ action, label }) => ({ value: action, label })),
          ]}
          onChange={(action) => onFilter({ action })}
        />
        <DateField
          type="date"
          optional
          label="From date"
          value={filters.from}
          onChange={(from) => onFilter({ from })}
        />
        <DateField
          type="date"
          optional
          label="To date"
          value={filters.to}
          min={filters.from}
          onChange={(to) => onFilter({ to })}
        />
      </Toolbar>
      {data && !error ? (
        <AuditAccountsTable
          items={data.items}
          total={total}
          load={forPaper(list.load)}
          page={current_page}
          pageSize={auditPageSize}
          onPage={onPage}
          busy={loading}
          onSelect={(event) => onOpen(historyOf(event))}
        />
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading the Nimbra audit log'}
          message={error || undefined}
          onRetry={reload}
          retrying={loading}
        />
      )}
      {actions.length > 0 && (
        <MiniBarChart
          title="Nimbra actions across modules"
          data={actions}
          onSelect={({ action }) => onOpen({ kind: 'action', action })}
        />
      )}
    </>
  );
}

/**
 * Unset parts come out as empty or undefined and are filtered away, so no stray separators remain.
 * A search for "grade" with a start date D and no other filter reads "All actions · grade · from
 * D".
 */
const summaryOf = ({ q, action, from, to }: AuditFilters, actions: readonly ActionRow[]) =>
  [
    actions.find((row) => row.action === action)?.label ?? 'All actions',
    q,
    from && `from ${from}`,
    to && `to ${to}`,
  ]
    .filter(Boolean)
    .join(' · ');
