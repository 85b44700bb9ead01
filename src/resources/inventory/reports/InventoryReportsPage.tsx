/*
 * Shows one kind of inventory report as a filtered, paged table, with figures above and charts
 * below. The filters live in the address; from them comes the query that drives both the list and
 * the printed documents. The list, the filter options and the statistics load separately, so each
 * reloads on its own causes, and Refresh reloads all three. Rows and figures open dialogs, which
 * are rendered at the end of the page.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { SearchBox } from '@/app/ui/SearchBox';
import { WorkPage } from '@/app/ui/WorkPage';
import { PagedTable } from '../../PagedTable';
import { PrintButtons } from '../../PrintButtons';
import { usePagedList } from '../../usePagedList';
import { getInventoryAnalytics, getInventoryOptions, getInventoryReport } from '../api';
import { type Metric, MetricRecordsModal } from '../dashboard/MetricRecordsModal';
import { namedMonths } from '../formats';
import { ChartGrid, LiveStatsChart } from '../LiveStatsChart';
import { useRecordDialogs } from '../records/useRecordDialogs';
import { inventoryReportKinds } from '../vocabulary';
import { ReportFilterBar } from './ReportFilterBar';
import { reportDocuments } from './reportDocuments';
import { askedReport, chosenFilters, reportFilters } from './reportFilters';
import { reportKinds } from './reportKinds';

/**
 * Used for the request and for the table, which must agree for the page count to come out right.
 */
const pageSize = 40;
/**
 * Each label goes with the key under which its figure stands in the statistics.
 */
const figures = [
  ['Inventory records', 'total'],
  ['Total quantity', 'quantity'],
  ['Available stock', 'available'],
  ['Low stock', 'low_stock'],
] as const;

/** Lists of what the school has and lends, to read, to filter and to print. */
export function InventoryReportsPage() {
  const { school } = useWorkspace().nimbraContext;
  // The report kinds are passed as the permitted values of the report filter.
  const { filters, set, page, setPage } = useAddressFilters(reportFilters, {
    report: inventoryReportKinds.map(({ value }) => value),
  });
  // The search text goes through useSettled before it reaches the query, while the search box
  // shows filters.q directly and so keeps up with typing.
  const asked = { ...askedReport(filters), q: useSettled(filters.q) };
  const { from, to } = asked;
  // The query object is new on each render, so it is compared as text; otherwise the list would
  // load again each time. The page is passed apart from it and merged in as part.
  const report = usePagedList(
    (part, signal) => getInventoryReport({ ...asked, ...part }, signal),
    { page, per_page: pageSize },
    [JSON.stringify(asked)],
    { fallback: 'The inventory report could not be loaded.' },
  );
  // Depends on nothing, so the choices load once and again on Refresh.
  const options = useLoad((signal) => getInventoryOptions({}, signal), []);
  // Only the dates matter here: another report kind, search text or filter changes the list but
  // leaves figures and charts as they are.
  const analytics = useLoad((signal) => getInventoryAnalytics({ from, to }, signal), [from, to]);
  // Null means that no figure is open.
  const [metric, setMetric] = useState<Metric | null>(null);
  // Without onAction, so requests opened from this page show no workflow buttons.
  const records = useRecordDialogs();

  // Holds the columns and the row title for the chosen kind.
  const kind = reportKinds[asked.report];
  const title = inventoryReportKinds.find(({ value }) => value === asked.report)?.label ?? '';
  const chosen = chosenFilters(filters, options.data);
  // Empty until the statistics are here: the figure strip is then left out, and the charts get no
  // items.
  const { items, borrowing, transactions } = analytics.data ?? {};

  return (
    <WorkPage
      eyebrow="Inventory Reports & Statistics"
      title={title}
      about="Live report data, visual statistics, filters, and account-linked drill-down from the shared Nimbra database."
      actions={
        <>
          <PrintButtons
            disabled={!report.data?.items.length || Boolean(report.error)}
            slips={() => reportDocuments(asked, { title, school, chosen })}
          />
          <Button
            icon={RefreshCw}
            busy={report.loading}
            onClick={() => [report, options, analytics].map((part) => part.reload())}
          >
            Refresh
          </Button>
        </>
      }
      choices={<ReportFilterBar filters={filters} options={options.data} onChange={set} />}
      counts={
        items && (
          <CountStrip
            label="Inventory figures"
            counts={figures.map(([label, key]) => {
              // A figure missing from the statistics counts as 0.
              const value = items[key] ?? 0;
              const description = `${label} supporting the current ${title.toLowerCase()} view.`;
              return {
                label,
                value: grouped(value),
                // Passes the plain number on; the grouped text is for the strip. A click on "Low
                // stock" showing 1,200 opens the metric with 1200.
                onSelect: () => setMetric({ label, value, description }),
              };
            })}
          />
        )
      }
      tools={
        <SearchBox
          label="Search"
          placeholder="Type item, code, borrower, custodian, or location"
          value={filters.q}
          onChange={(q) => set({ q })}
        />
      }
    >
      <PagedTable
        list={report}
        loading="Loading report"
        columns={kind.columns(records)}
        keyOf={({ id }) => id}
        onPage={setPage}
        pageSize={pageSize}
        onOpen={(row) => records.openDetails(row, kind.titleOf(row), 'Inventory report record')}
        empty={{ title: 'No report records match these filters.' }}
      />
      <ChartGrid>
        <LiveStatsChart title="Most borrowed equipment" items={borrowing?.top_equipment} />
        <LiveStatsChart title="Busiest laboratories & workshops" items={borrowing?.busy_locations} />
        <LiveStatsChart title="Monthly transactions" items={namedMonths(transactions?.monthly)} />
      </ChartGrid>
      {metric && <MetricRecordsModal metric={metric} records={records} onClose={() => setMetric(null)} />}
      {records.dialogs}
    </WorkPage>
  );
}
