/*
 * Words the outcome of a review and of the release that may follow it. useReviews picks the text
 * by action and by how many requests were skipped, and withReasons adds the skipped ones to the
 * warnings.
 */
import type { Message } from '@/app/ui/MessageModal';
import type { SkippedRequest } from '../records';
import { type BulkTexts, bulkTexts, type WorkflowTexts, withReasons } from '../workflow/texts';

/** What is said after a review; nothing where the release that follows says it all. */
export function approvedMessage(approved: number, unchanged: SkippedRequest[]): Message | undefined {
  // With nothing skipped, the release dialog already follows, so a message would only stand in its
  // way.
  if (unchanged.length === 0) return undefined;
  return {
    type: 'warning',
    title: 'Some requests were not approved',
    text: withReasons(
      `${approved} request(s) are ready to release; ${unchanged.length} remained unchanged.`,
      unchanged,
    ),
  };
}

/**
 * Unlike an approval, this yields a message in both cases, because no dialog follows a refusal.
 */
export function rejectedMessage(rejected: number, unchanged: SkippedRequest[]): Message {
  if (unchanged.length === 0) {
    const text = 'The selected requests were marked as not approved.';
    return { type: 'success', title: 'Requests not approved', text };
  }
  // One of two requests refused gives "1 request(s) were marked as not approved; 1 remained
  // unchanged."
  return {
    type: 'warning',
    title: 'Some requests remained unchanged',
    text: withReasons(
      `${rejected} request(s) were marked as not approved; ${unchanged.length} remained unchanged.`,
      unchanged,
    ),
  };
}

/** A release straight after the approval, whose other way is the release queue. */
export const releaseTexts = (id: number): Partial<WorkflowTexts> => ({
  sent: {
    title: 'Equipment released',
    text: `Request #${id} is active and its release condition was recorded.`,
  },
  failed: { title: 'Release failed', fallback: 'The approved request remains in the release queue.' },
});

/**
 * Starts from the common release texts and overrides two of them; the spread has to come first for
 * that to work.
 */
export const bulkReleaseTexts = (count: number): BulkTexts => ({
  ...bulkTexts('release', count),
  // Both numbers describe the result of the release, whereas count is how many were offered for
  // it.
  sent: (released, unchanged) => ({
    title: 'Approved equipment released',
    text: `${released} request(s) released with condition recorded. ${unchanged} remained in the release queue.`,
  }),
  failed: {
    title: 'Bulk release failed',
    fallback: 'The approved requests remain in the release queue.',
  },
});
