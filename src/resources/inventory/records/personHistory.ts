/*
 * Decides which history tabs a person has and how each record reads, for the screen and for paper
 * alike. The tabs are derived from the profile; the small readers pick the first filled field out
 * of rows that differ in shape. The printed summary runs through the same tabs and readers, so it
 * lists what the dialog shows, with all tabs in one table.
 */
import { counted } from '@/app/ui/counted';
import type { SlipDocument } from '../../slips/slipDocument';
import {
  type InventoryIdentity,
  type InventoryPersonProfile,
  type InventoryRecord,
  mostOfPerson,
  type RelatedStudent,
} from '../api';
import { formatInventoryDate, titleCaseOrUnknown } from '../formats';

/**
 * The order here is the order of the tabs and of the printed rows. Each key is also the name of a
 * list in the profile, which lets profile[key] find the rows.
 */
const historyTabs = [
  { key: 'transactions', label: 'Transactions' },
  { key: 'borrowing', label: 'Borrowing' },
  { key: 'custodian_assignments', label: 'Custodian' },
  { key: 'audit_logs', label: 'Audit history' },
  { key: 'supervised_borrowing', label: 'Supervised borrowing' },
  { key: 'related_students', label: 'Related students' },
  { key: 'inventory_anecdotal_records', label: 'Inventory records' },
] as const;
export type HistoryTab = (typeof historyTabs)[number]['key'];

/**
 * These tabs stay even with no rows; the other three need at least one.
 */
const always: readonly HistoryTab[] = ['transactions', 'borrowing', 'custodian_assignments', 'audit_logs'];

/** Most people have no part in the later ones. */
export const tabsOf = (profile: InventoryPersonProfile) =>
  historyTabs
    .map((tab) => ({ ...tab, count: profile[tab.key]?.length ?? 0 }))
    .filter(({ key, count }) => count > 0 || always.includes(key));

/** There may be more than the page and its paper list. */
export const isFull = (profile: InventoryPersonProfile, tab: HistoryTab) =>
  profile[tab]?.length === mostOfPerson;
/**
 * Shared by the notice in the dialog and the summary's heading data, so both give the same limit.
 */
export const fullText = `Only ${mostOfPerson} are listed`;

/**
 * Falls through on empty text too, not just on missing values.
 */
export const personName = (identity: InventoryIdentity | undefined): string =>
  identity?.full_name || identity?.username || 'Nimbra user';

/**
 * Gives empty text when nothing is known; the summary drops that from its subtitle.
 */
export const personRole = (identity: InventoryIdentity | undefined): string =>
  identity?.role || identity?.grade_name || identity?.type || '';

/**
 * The order matters: a row that names an item and a place shows the item.
 */
export const itemOrPlace = (row: InventoryRecord): string =>
  row.item_name || row.items_summary || row.location_name || row.full_name || '—';

/**
 * A row's own status wins over its return and release status; an audit entry may have nothing but
 * its action.
 */
export const statusOf = (row: InventoryRecord): string =>
  titleCaseOrUnknown(row.status || row.return_status || row.release_status || row.action);

/**
 * Takes the first date in this order, not the latest: a loan borrowed on Monday and returned on
 * Friday shows Monday.
 */
export const dateOf = (row: InventoryRecord): string =>
  formatInventoryDate(
    row.borrow_time || row.released_at || row.returned_at || row.created_at || row.assigned_date,
  );

/**
 * The one shape that learners and records are both brought into, so that they fit the same
 * columns.
 */
type SummaryRow = { history: string; record: string; item: string; status: string; date: string };

/**
 * The learner's name takes the item column, and the dash fills the date, which a learner does not
 * have.
 */
const related = ({ id, full_name, request_count, overdue_count }: RelatedStudent) => ({
  record: `#${id}`,
  item: full_name,
  status: `${counted(request_count, 'request')}, ${overdue_count} overdue`,
  date: '—',
});

const recorded = (row: InventoryRecord) => ({
  record: row.id ? `#${row.id}` : '—',
  item: itemOrPlace(row),
  status: statusOf(row),
  date: dateOf(row),
});

/** All that a person has had and done with the inventory, on paper. */
export function personSummary(
  profile: InventoryPersonProfile,
  school: SlipDocument['school'],
): SlipDocument<SummaryRow> {
  const { identity, summary } = profile;
  const { transactions, borrowing } = summary ?? {};
  const tabs = tabsOf(profile);
  // With 100 loans and 20 transactions this is ["Borrowing"], and the heading data gains the line
  // "Only 100 are listed: Borrowing". With no full list the line is left out.
  const full = tabs.filter(({ key }) => isFull(profile, key)).map(({ label }) => label);
  return {
    title: `${personName(identity)} · Inventory History`,
    subtitle: [personRole(identity), identity?.school_name].filter(Boolean).join(' · '),
    school,
    meta: [
      ['Email / LRN', identity?.email || identity?.lrn || identity?.username],
      ['Transactions', transactions?.total ?? 0],
      ['Borrowing', borrowing?.total ?? 0],
      ['Overdue', (transactions?.overdue ?? 0) + (borrowing?.overdue ?? 0)],
      ...(full.length > 0 ? [[fullText, full.join(', ')] as const] : []),
    ],
    columns: [
      { label: 'History', value: 'history' },
      { label: 'Record', value: 'record' },
      { label: 'Item / Location', value: 'item' },
      { label: 'Status', value: 'status' },
      { label: 'Date', value: 'date' },
    ],
    rows: tabs.flatMap(({ key, label }) => {
      // Learners have other fields than records and need their own mapping. A list missing from
      // the profile adds no rows.
      const rows = key === 'related_students' ? profile[key]?.map(related) : profile[key]?.map(recorded);
      return (rows ?? []).map((row) => ({ history: label, ...row }));
    }),
  };
}
