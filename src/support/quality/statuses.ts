/*
 * Gives the statuses and severities of findings their wording and their order for display. Codes
 * without a label are made readable by turning underscores into spaces, so `health_records` reads
 * as "health records".
 */
import type { DataQualityFinding, QualityStatus } from '../dataQuality';

/**
 * The type demands a label for each status, so a new one has to be worded here. Two of the codes
 * share the same text.
 */
export const dataQualityStatusLabels: Record<QualityStatus, string> = {
  verified: 'Verified',
  needs_review: 'Needs review',
  incomplete: 'Incomplete',
  conflicting: 'Conflicting',
  stale: 'Stale',
  awaiting_sync: 'Awaiting synchronization',
  pending_sync: 'Awaiting synchronization',
};

/** Those that are counted and filtered by, in their order. */
export const chartedStatuses = [
  'verified',
  'needs_review',
  'incomplete',
  'conflicting',
  'stale',
  'awaiting_sync',
] as const;

/** Also reads out severities and rules. */
export const dataQualityStatusLabel = (code: string): string =>
  dataQualityStatusLabels[code as QualityStatus] ?? code.replaceAll('_', ' ');

/**
 * Derived from the finding, so the two cannot drift apart; the finding's own field may be missing,
 * but this type excludes that.
 */
export type Severity = NonNullable<DataQualityFinding['severity']>;
/**
 * Runs from the most to the least urgent.
 */
export const severities: Severity[] = ['high', 'medium', 'low'];
