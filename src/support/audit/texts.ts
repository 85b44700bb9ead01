/*
 * Puts audit values into words: raw action names become labels and modules, and missing names and
 * times get a fallback text.
 */
import { momentText } from '@/app/dates/clock';
import type { AuditEvent } from './records';

/**
 * The first prefix that matches wins, and the underscore is part of it: inv_item_release is
 * Inventory, but invoice_paid would not be.
 */
const modules: [prefix: RegExp, module: string][] = [
  [/^(inventory|inv|borrowing|custodian)_/, 'Inventory'],
  [/^library_/, 'Library'],
  [/^health_/, 'Health'],
  [/^scrabble_/, 'Scrabble'],
  [/^(payment|pta|community|brigada)_/, 'Learner support'],
  [/^(legacy_)?anecdotal_/, 'Anecdotal'],
];

export const auditActionLabel = (action: string | null | undefined) =>
  (action || 'tavrel_action')
    .replace(/^tavrel_/, '')
    .replaceAll('_', ' ')
    .replace(/(^| )\S/g, (first) => first.toUpperCase());

export const auditModuleLabel = (action: string | null | undefined) =>
  modules.find(([prefix]) => prefix.test(action ?? ''))?.[1] ?? 'Tavrel';

/**
 * An empty name counts as missing too, so it falls through to the username and then to System.
 */
export const auditActorName = ({ actor_name, username }: Pick<AuditEvent, 'actor_name' | 'username'>) =>
  actor_name || username || 'System';

export const formatAuditTime = (time: string | null | undefined) => (time ? momentText(time) : '—');
