/*
 * Sends review decisions to the server, reloads the list, and then either reports the result or
 * opens the release of what was approved. The returned function runs everything inside
 * actions.perform, whose message is whatever reviewOne or reviewMany returns.
 */
import { decidedAtOnce } from '@/app/http/lostAnswers';
import type { Actions } from '../../useActions';
import { type ReviewAction, reviewRequest, reviewRequests } from '../api';
import type { useWorkflow } from '../workflow/useWorkflow';
import { approvedMessage, bulkReleaseTexts, rejectedMessage, releaseTexts } from './reviewTexts';

type Options = {
  actions: Actions;
  workflow: ReturnType<typeof useWorkflow>;
  reload: () => Promise<void>;
};

const failed = { title: 'Request review failed', fallback: 'The borrowing request could not be updated.' };

/** Approves requests or declines them. What is approved can be released at once, without a way to another page. */
export function useReviews({ actions, workflow, reload }: Options) {
  async function reviewOne(id: number, action: ReviewAction) {
    const { request } = await decidedAtOnce(reviewRequest(id, action));
    await reload();
    if (action === 'reject') return rejectedMessage(1, []);
    // The release works on the reviewed record if the reply contains it; otherwise it falls back
    // to the bulk release with a single id.
    if (request) workflow.act({ kind: 'release', record: request }, releaseTexts(id));
    else workflow.actOnAll('release', [id], { texts: bulkReleaseTexts(1) });
    return undefined;
  }

  async function reviewMany(ids: number[], action: ReviewAction) {
    // A reply without processed_ids counts all ids as done, and one without skipped counts none as
    // left out.
    const { processed_ids: done = ids, skipped = [] } = await decidedAtOnce(reviewRequests(ids, action));
    await reload();
    if (action === 'reject') return rejectedMessage(done.length, skipped);
    // Only approved ids are offered. For [4, 5] with 4 skipped, the release opens for [5] and the
    // warning names 4.
    if (done.length > 0) workflow.actOnAll('release', done, { texts: bulkReleaseTexts(done.length) });
    return approvedMessage(done.length, skipped);
  }

  return (ids: number[], action: ReviewAction) =>
    actions.perform(failed, () => {
      // [4] goes to reviewOne; [4, 5] goes to reviewMany.
      const [only, ...others] = ids;
      return only && others.length === 0 ? reviewOne(only, action) : reviewMany(ids, action);
    });
}
