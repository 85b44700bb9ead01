import type { Message } from '@/app/ui/MessageModal';
import { type BulkTexts, bulkTexts, type WorkflowTexts } from '../workflow/texts';

/** What is said after a review; nothing where the release that follows says it all. */
export function approvedMessage(approved: number, unchanged: number): Message | undefined {
  if (unchanged === 0) return undefined;
  return {
    type: 'warning',
    title: 'Some requests were not approved',
    text: `${approved} request(s) are ready to release; ${unchanged} remained unchanged.`,
  };
}

export function rejectedMessage(rejected: number, unchanged: number): Message {
  if (unchanged === 0) {
    const text = 'The selected requests were marked as not approved.';
    return { type: 'success', title: 'Requests not approved', text };
  }
  return {
    type: 'warning',
    title: 'Some requests remained unchanged',
    text: `${rejected} request(s) were marked as not approved; ${unchanged} remained unchanged.`,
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

export const bulkReleaseTexts = (count: number): BulkTexts => ({
  ...bulkTexts('release', count),
  sent: (released, unchanged) => ({
    title: 'Approved equipment released',
    text: `${released} request(s) released with condition recorded. ${unchanged} remained in the release queue.`,
  }),
  failed: {
    title: 'Bulk release failed',
    fallback: 'The approved requests remain in the release queue.',
  },
});
