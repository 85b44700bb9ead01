/*
 * Puts the inventory dashboard together from three loads: the dashboard itself, which the page
 * waits for, and the analytics and library figures, which fill in when they arrive. State shared
 * by the sections lives here: the chosen metric, the ticked learners, the open recommendation form
 * and its reason. Sections report presses upward, and the page answers by opening a dialog or by
 * changing that state. A saved recommendation closes the form, clears the ticks, announces the
 * outcome and reloads everything.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { grouped } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { getLibrarySummary } from '../../library/api';
import { useActions } from '../../useActions';
import { getInventoryAnalytics, getInventoryDashboard, type RecommendationReply } from '../api';
import { dashboardMetricDescriptions, inventorySummaryTiles } from '../dashboardFigures';
import { namedMonths } from '../formats';
import { ChartGrid, LiveStatsChart } from '../LiveStatsChart';
import { useRecordDialogs } from '../records/useRecordDialogs';
import { AccountableLearners } from './AccountableLearners';
import { figureIcon } from './figureIcon';
import { LibraryFigures } from './LibraryFigures';
import { LowStock } from './LowStock';
import { type Metric, MetricRecordsModal } from './MetricRecordsModal';
import { RecentTransactions } from './RecentTransactions';
import { RecommendationForm } from './RecommendationForm';
import './InventoryDashboardPage.css';

/**
 * Only the first text of the form. Once a recommendation is submitted, the wording sent takes its
 * place for as long as the page stays mounted.
 */
const firstReason =
  'Repeated overdue or unreturned inventory requires a coordinated learner accountability review.';

/** What the school owns, what is out, and what needs attention. */
export function InventoryDashboardPage() {
  const dashboard = useLoad(getInventoryDashboard, [], {
    fallback: 'The inventory dashboard could not be loaded.',
  });
  // The page doesn't wait for these, and does without them.
  const analytics = useLoad((signal) => getInventoryAnalytics({}, signal), []);
  const library = useLoad(getLibrarySummary, []);
  const [metric, setMetric] = useState<Metric | null>(null);
  // Ids as strings, as the table's selection has them, while the records carry numbers. The set
  // may still name learners whom a reload has removed, so use the filtered list below and not this
  // set for counting or sending.
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set());
  const [recommending, setRecommending] = useState(false);
  // Held by the page and not by the form, since the form is unmounted on closing and would lose
  // the wording.
  const [reason, setReason] = useState(firstReason);
  const records = useRecordDialogs();
  const { announce, message } = useActions();

  const { data, error, loading } = dashboard;
  // All three loads are started together, so the tiles, the charts and the library figures are
  // renewed by one press of Refresh or Retry.
  const reload = () => Promise.all([dashboard, analytics, library].map((part) => part.reload()));
  // An error hides the page even if data is present. The hooks all stand above this return,
  // because React needs them to run in the same order at each render.
  if (!data || error) {
    return (
      <StatePanel
        type={error ? 'error' : 'loading'}
        wholePage
        title={error ? undefined : 'Loading inventory dashboard'}
        message={error || 'Fetching inventory statistics, charts, borrowers, and recent activity.'}
        onRetry={reload}
        retrying={loading}
      />
    );
  }
  const students = data.accountability_students ?? [];
  // Who has brought everything back meanwhile is no longer meant.
  const listed = students.map(({ student_id }) => student_id).filter((id) => ticked.has(String(id)));
  // Before the analytics arrive, or if they fail to, these three are undefined and the charts are
  // given no rows.
  const { items, borrowing, transactions } = analytics.data ?? {};

  // Runs with the server's reply once the form has saved. The ticks are cleared before the reload,
  // so the next recommendation starts from an empty selection.
  function recorded({ created_student_ids, message: text }: RecommendationReply) {
    setRecommending(false);
    setTicked(new Set());
    // The request can succeed without creating a record for anyone. An empty list, or none at all,
    // compares as not greater than zero and turns the announcement into a warning.
    const type = created_student_ids?.length > 0 ? 'success' : 'warning';
    announce({ type, title: 'Grouped recommendation processed', text });
    // Not waited for: the form is closed and the message announced while the lists are still being
    // fetched.
    void reload();
  }

  return (
    <WorkPage
      eyebrow="Inventory System"
      title="Inventory Dashboard"
      about="Monitor available stock, borrowing activity, and items that need attention. Select a summary to view its records."
      actions={
        <Button icon={RefreshCw} busy={loading} onClick={reload}>
          Refresh
        </Button>
      }
    >
      <section className="inventory-tiles" aria-label="Inventory summary metrics">
        {inventorySummaryTiles(data.summary).map(({ label, value }) => (
          <MetricTile
            key={label}
            label={label}
            icon={figureIcon(label)}
            value={grouped(value)}
            hint="View detailed records"
            onSelect={() =>
              setMetric({ label, value, description: dashboardMetricDescriptions[label] ?? '' })
            }
          />
        ))}
      </section>
      <AccountableLearners
        students={students}
        selected={new Set(listed.map(String))}
        onSelect={setTicked}
        onPerson={records.openPerson}
        onRecommend={() => setRecommending(true)}
      />
      <LowStock items={data.low_stock ?? []} onOpen={records.openItem} />
      <RecentTransactions
        transactions={data.recent_transactions ?? []}
        onOpen={(row) => records.openDetails(row, row.item_name || 'Inventory details')}
        onPerson={records.openPerson}
      />
      {library.data && <LibraryFigures summary={library.data} />}
      <ChartGrid>
        <LiveStatsChart
          title="Items by category"
          description="Active item records in each category."
          items={items?.categories}
        />
        <LiveStatsChart
          title="Available stock by location"
          description="Available quantity across the busiest locations."
          items={items?.locations}
          valueKey="available"
        />
        <LiveStatsChart
          title="Monthly transactions"
          description="Transaction volume for the selected rolling period."
          items={namedMonths(transactions?.monthly)}
        />
        <LiveStatsChart
          title="Top borrowers"
          description="Grouped requests by learner or Nimbra user."
          items={borrowing?.top_borrowers}
        />
      </ChartGrid>
      {metric && <MetricRecordsModal metric={metric} records={records} onClose={() => setMetric(null)} />}
      {recommending && (
        <RecommendationForm
          studentIds={listed}
          reason={reason}
          onReason={setReason}
          onSaved={recorded}
          onClose={() => setRecommending(false)}
        />
      )}
      {records.dialogs}
      {message}
    </WorkPage>
  );
}
