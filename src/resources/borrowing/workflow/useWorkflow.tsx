/*
 * Runs releases and returns from the question to the closing message. `act` or `actOnAll` stores a
 * pending action, which opens its dialog; submitting the dialog builds the body and sends it
 * through `actions.perform`. A finished write clears the stored action and calls either `onSent`
 * or `onQueued`, depending on whether the server has it or the device keeps it. The page must
 * render `dialogs`, or a stored action is never asked about.
 */
import { type ReactNode, useState } from 'react';
import { useAuth } from '@/app/session/useAuth';
import type { HandOver } from '@/app/ui/useUnfinishedText';
import type { useActions } from '../../useActions';
import { type BorrowingRequest, type BulkActionResult, submitBulkWorkflow, submitWorkflow } from '../api';
import type { WorkflowAction } from './actions';
import { BulkWorkflowModal } from './BulkWorkflowModal';
import { bulkBody, type Inspection, singleBody } from './inspection';
import { type BulkAction, unreportedReturns } from './stages';
import {
  type BulkTexts,
  bulkTexts,
  bulkWrites,
  type WorkflowTexts,
  withReasons,
  workflowTexts,
} from './texts';
import { WorkflowActionModal } from './WorkflowActionModal';

type Options = {
  /** Of the page: one thing is done at a time. */
  actions: ReturnType<typeof useActions>;
  /** The server has done it: what the page shows is old. */
  onSent: () => void;
  /** It waits on this device. */
  onQueued?: () => void;
};

type BulkOptions = {
  /**
   * Left out, these come from `bulkTexts` with the number of ids.
   */
  texts?: BulkTexts;
  /** The requests among which they were ticked. */
  listed?: readonly BorrowingRequest[];
  /** What the server has left as it was. */
  onSkipped?: (ids: number[]) => void;
};

type Workflow = {
  /** Asks for what is to be noted, and does it. A page may tell the end in words of its own. */
  act: (action: WorkflowAction, texts?: Partial<WorkflowTexts>) => void;
  actOnAll: (action: BulkAction, ids: readonly number[], options?: BulkOptions) => void;
  /** To render after the page's other dialogs. */
  dialogs: ReactNode;
};

/** Releases and returns, one by one or many at once. */
export function useWorkflow({ actions, onSent, onQueued }: Options): Workflow {
  // Falls back to 0 while no user is known, so the sender has a number in any case.
  const actorId = useAuth().user?.id ?? 0;
  // Null means that the dialog is closed; the same holds for `bulk`.
  const [single, setSingle] = useState<{ action: WorkflowAction; texts?: Partial<WorkflowTexts> } | null>(
    null,
  );
  const [bulk, setBulk] = useState<
    (BulkOptions & { action: BulkAction; ids: number[]; texts: BulkTexts }) | null
  >(null);

  function submitSingle(inspection: Inspection, handOver: HandOver) {
    if (!single) return;
    const { kind, record } = single.action;
    const body = singleBody(kind, inspection);
    // The page's own texts come last and so replace the standard ones, field by field. The
    // standard ones need the finished body, since a lost item is worded differently.
    const texts = { ...workflowTexts(kind, record.id, body), ...single.texts };
    void actions.perform(texts.failed, async () => {
      const sender = { actorId, description: texts.description };
      const { queued } = await handOver(submitWorkflow(kind, record.id, body, sender));
      // Reached only once the write has been accepted or queued. If it is rejected, the line is
      // skipped and the dialog stays open with its action.
      setSingle(null);
      if (queued) onQueued?.();
      else onSent();
      return { type: 'success', ...(queued ? texts.queued : texts.sent) };
    });
  }

  function submitBulk(inspection: Inspection, handOver: HandOver) {
    if (!bulk) return;
    const { ids, texts, onSkipped } = bulk;
    const { mode, action } = bulkWrites[bulk.action];
    void actions.perform(texts.failed, async () => {
      // `ids` and `action` follow the spread, so they win over fields of the same name from the
      // inspection. The action is the server's name: `approve_return` is sent as "approve".
      const body = { ...bulkBody(bulk.action, inspection), ids, action };
      const sender = { actorId, description: texts.description };
      const { queued, response } = await handOver(submitBulkWorkflow(mode, body, sender));
      setBulk(null);
      // A queued write has no result yet, so this returns before the reply is read, and
      // `onSkipped` is not called.
      if (queued) {
        onQueued?.();
        return { type: 'success', ...texts.queued };
      }
      // Typed as partial, so a missing field counts as zero or as an empty list.
      const result: Partial<BulkActionResult> = response.data.data ?? {};
      const { processed_count = 0, failed_count = 0, skipped = [] } = result;
      // Called with an empty list too when nothing was skipped, and before `onSent`, so the page
      // knows the leftover ids before it refreshes.
      onSkipped?.(skipped.map(({ id }) => id));
      onSent();
      const { title, text } = texts.sent(processed_count, failed_count);
      // One failure is enough for a warning: 3 processed and 2 failed warns, 5 and 0 is a success.
      return {
        type: failed_count > 0 ? 'warning' : 'success',
        title,
        text: withReasons(text, skipped),
      };
    });
  }

  return {
    act: (action, texts) => setSingle({ action, texts }),
    // The ids are copied, so later ticks on the page don't change what the open dialog will
    // submit. `texts` is taken out of the options so that its default applies when a page passes
    // other options only.
    actOnAll: (action, ids, { texts = bulkTexts(action, ids.length), ...options } = {}) =>
      setBulk({ ...options, action, ids: [...ids], texts }),
    dialogs: (
      <>
        {single && (
          <WorkflowActionModal
            action={single.action}
            form={actions.form}
            onClose={() => setSingle(null)}
            onSubmit={submitSingle}
          />
        )}
        {bulk && (
          <BulkWorkflowModal
            action={bulk.action}
            ids={bulk.ids}
            unreported={unreportedReturns(bulk.action, bulk.ids, bulk.listed ?? [])}
            form={actions.form}
            onClose={() => setBulk(null)}
            onSubmit={submitBulk}
          />
        )}
      </>
    ),
  };
}
