/*
 * Describes what an audit dialog looks into as a union told apart by kind, and derives the
 * dialog's heading from it. An event can be turned into the insight for the history of its
 * account.
 */
import type { AuditEvent } from './records';
import { auditActionLabel, auditActorName, auditModuleLabel } from './texts';

/** What the open dialog looks into. */
export type AuditInsight =
  | { kind: 'account'; userId: number; actor: string }
  | { kind: 'matching' }
  | { kind: 'page'; page: number }
  | { kind: 'actions' }
  | { kind: 'module'; module: string }
  /** Of one account, where it was opened from its history. */
  | { kind: 'action'; action: string; account?: { userId: number; actor: string } }
  | { kind: 'event'; event: AuditEvent };

export type OpenInsight = (insight: AuditInsight) => void;

/**
 * An event without an account gets the user id 0, which the audit query takes for what the system
 * did.
 */
export const historyOf = (event: AuditEvent): AuditInsight => ({
  kind: 'account',
  userId: event.user_id ?? 0,
  actor: auditActorName(event),
});

export function headingOf(insight: AuditInsight): { eyebrow: string; title: string } {
  const eyebrow = 'Nimbra audit analytics';
  // Each kind returns its own heading, so under strict null checks a new kind without a case
  // leaves a path with no return value, and the compiler objects.
  switch (insight.kind) {
    case 'account':
      return { eyebrow: 'User activity history', title: insight.actor };
    case 'matching':
      return { eyebrow, title: 'Accounts matching the current filters' };
    case 'page':
      return { eyebrow, title: `Accounts on page ${insight.page}` };
    case 'actions':
      return { eyebrow, title: 'Action types across Nimbra' };
    case 'module':
      return { eyebrow, title: `${insight.module} audit activity` };
    case 'action':
      // For library_create_books this gives Library activity drill-down above Library Create Books
      // activity.
      return {
        eyebrow: `${auditModuleLabel(insight.action)} activity drill-down`,
        title: `${auditActionLabel(insight.action)} activity`,
      };
    case 'event':
      return { eyebrow: 'Individual audit event', title: auditActionLabel(insight.event.action) };
  }
}
