/*
 * Turns audit events and action counts into labelled totals. Action counts become rows with a
 * label and a module, and those rows can be added up by module; events become one bar each or are
 * counted by account. Module totals and account bars come largest first, while action rows keep
 * the order they arrive in.
 */
import type { AuditActionCount, AuditEvent } from './records';
import { auditActionLabel, auditActorName, auditModuleLabel } from './texts';

export type ActionRow = { label: string; total: number; action: string; module: string };
/** A bar that stands for an account leads to its history. */
export type AccountBar = { label: string; total: number; event: AuditEvent };

const largestFirst = (one: { total: number }, other: { total: number }) => other.total - one.total;

export const sumOf = (rows: readonly { total: number }[]) => rows.reduce((sum, { total }) => sum + total, 0);

export const actionRows = (actions: readonly AuditActionCount[]): ActionRow[] =>
  actions.map(({ label, value }) => ({
    label: auditActionLabel(label),
    total: value,
    action: label,
    module: auditModuleLabel(label),
  }));

export function moduleRows(rows: readonly ActionRow[]): { label: string; total: number }[] {
  const totals = new Map<string, number>();
  // A Map keeps its keys in the order of first insertion and the sort is stable, so modules of
  // equal size stay in the order in which the rows first name them.
  for (const { module, total } of rows) totals.set(module, (totals.get(module) ?? 0) + total);
  return [...totals].map(([label, total]) => ({ label, total })).sort(largestFirst);
}

/**
 * Keeps one decimal, so 1 of 3 gives 33.3%. A whole of 0 would make 0 / 0 print as NaN and gives
 * 0% instead.
 */
export const shareOf = (part: number, whole: number) =>
  whole ? `${((part / whole) * 100).toFixed(1)}%` : '0%';

/** How often each action was done, in the order in which the events name them. */
export function countedActions(events: readonly AuditEvent[]): ActionRow[] {
  const counts = new Map<string, number>();
  for (const { action } of events) counts.set(action ?? '', (counts.get(action ?? '') ?? 0) + 1);
  return actionRows([...counts].map(([label, value]) => ({ label, value })));
}

/**
 * A row without an activity_count stands for a single event and counts as 1.
 */
export const accountBars = (rows: readonly AuditEvent[]): AccountBar[] =>
  rows
    .map((event) => ({ label: auditActorName(event), total: event.activity_count ?? 1, event }))
    .sort(largestFirst);

/** Who did it how often. */
export function countedAccounts(events: readonly AuditEvent[]): AccountBar[] {
  const bars = new Map<number, AccountBar>();
  for (const event of events) {
    // Events without an account share the key 0. The bar keeps the first event of its account and
    // takes its name from it.
    const bar = bars.get(event.user_id ?? 0) ?? { label: auditActorName(event), total: 0, event };
    bar.total += 1;
    bars.set(event.user_id ?? 0, bar);
  }
  return [...bars.values()].sort(largestFirst);
}
