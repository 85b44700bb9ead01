/*
 * Answers one report route with an item, low-stock, transaction or custodian list, chosen by the
 * query's report field. The handler parses the query once and either passes the fields on to the
 * transaction or custodian branch or builds the item list itself. A filter that the chosen report
 * has no use for is read but changes nothing. Each branch turns its filters into SQL conditions
 * with named values and leaves the paging to shared helpers.
 */
import type { CustodianAssignment } from '../../src/resources/inventory/api.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { date, id, oneOf, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { custodianColumns, fromCustodians, isInForce, presentCustodian } from './custodians.ts';
import { isLow, itemMatches, itemPage } from './itemRows.ts';
import { conditionsOf, listPage, matches } from './lists.ts';
import { transactionMatches, transactionPage, transactionStatus } from './transactionRows.ts';

export const reportRoutes: Routes = {
  'GET /inventory/reports': holders('inventory.reports')(inventoryReport),
};

const readAsked = ({ query }: Call) =>
  readFields(query, {
    report: optional(oneOf('items', 'low_stock', 'transactions', 'custodians'), 'items'),
    q: optional(text()),
    category_id: optional(id),
    location_id: optional(id),
    type: optional(text(40)),
    transaction_type: optional(text(40)),
    status: optional(text(20)),
    from: optional(date),
    to: optional(date),
  });

const size = 40;

function inventoryReport(call: Call) {
  const asked = readAsked(call);
  if (asked.report === 'transactions') return transactionReport(call, asked);
  if (asked.report === 'custodians') return custodianReport(call, asked);
  // Here status filters on the item's condition; the transaction and custodian reports read the
  // same field as a state of their own rows.
  const { where, values } = conditionsOf({
    q: [itemMatches, asked.q],
    category: ['i.category_id = :category', asked.category_id],
    location: ['i.location_id = :location', asked.location_id],
    type: ['c.type = :type', asked.type],
    condition: ['i.condition = :condition', asked.status],
  });
  // isLow is two tests joined by AND, so it can follow another AND without brackets. An OR inside
  // it would need them.
  const low = asked.report === 'low_stock' ? ` AND ${isLow}` : '';
  return itemPage(call, { where: ` AND i.is_active = 1${low}${where}`, values }, size);
}

type Asked = ReturnType<typeof readAsked>;

function transactionReport(call: Call, asked: Asked) {
  // The first ten characters of borrow_time are its day, so both bounds are inclusive: a loan made
  // in the afternoon of 2026-10-06 still counts when to is 2026-10-06.
  const conditions = conditionsOf({
    q: [transactionMatches, asked.q],
    location: ['i.location_id = :location', asked.location_id],
    type: ['x.transaction_type = :type', asked.transaction_type],
    status: transactionStatus(asked.status),
    from: ['substr(x.borrow_time, 1, 10) >= :from', asked.from],
    to: ['substr(x.borrow_time, 1, 10) <= :to', asked.to],
  });
  return transactionPage(call, conditions, size);
}

function custodianReport(call: Call, asked: Asked) {
  // 'all' becomes null, which stands for no filter, and 'inactive' becomes 0. No status at all
  // becomes 'active', which is not a key here and so gives 1.
  const active: Record<string, number | null> = { all: null, inactive: 0 };
  const status = asked.status ?? 'active';
  const { where, values } = conditionsOf({
    q: [matches('u.spoken_name', 'l.name', 'i.name', 'a.remarks'), asked.q],
    location: ['a.location_id = :location', asked.location_id],
    active: [`${isInForce} = :active`, status in active ? (active[status] ?? null) : 1],
  });
  const page = listPage<CustodianAssignment>(
    call,
    {
      columns: custodianColumns,
      from: `${fromCustodians} WHERE a.school_id = :school${where}`,
      orderBy: 'a.assigned_date DESC, a.id DESC',
      values: { school: call.viewer.school_id, ...values },
    },
    size,
  );
  return { ...page, items: page.items.map(presentCustodian) };
}
