/*
 * Shows the accounts on the page behind the dialog from the list already loaded, so it makes no
 * request of its own.
 */
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { AuditAccountsTable } from './AuditTables';
import { accountBars } from './figures';
import { historyOf, type OpenInsight } from './insight';
import type { AuditList } from './records';

type Props = { list: AuditList; onOpen: OpenInsight };

/**
 * All items get a bar, without the cut that MatchingAccounts makes, as one page already limits
 * them.
 */
export function PageAccounts({ list: { items, pagination }, onOpen }: Props) {
  // With 20 rows on page 2 of 3, "Accounts displayed" is 20, while "Matching accounts" still gives
  // the total of all pages, say 45.
  return (
    <>
      <CountStrip
        label="This page"
        counts={[
          { label: 'Accounts displayed', value: items.length },
          { label: 'Current page', value: pagination.current_page },
          { label: 'Total pages', value: pagination.last_page },
          { label: 'Matching accounts', value: grouped(pagination.total) },
        ]}
      />
      <MiniBarChart
        title="Activity volume on this page"
        data={accountBars(items)}
        onSelect={({ event }) => onOpen(historyOf(event))}
      />
      <AuditAccountsTable items={items} onSelect={(event) => onOpen(historyOf(event))} />
    </>
  );
}
