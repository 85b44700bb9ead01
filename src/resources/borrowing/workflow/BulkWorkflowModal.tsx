/*
 * Collects one inspection for a whole selection of requests and passes it to the caller, who does
 * the sending. The action is looked up in inspectionOf, and that result decides which conditions
 * and hints appear, whether the dialog is marked dangerous and whether a reason is required. The
 * inspection lives in this component's state: InspectionFields edits it, useUnfinishedText watches
 * it, and onSubmit hands it out together with handOver.
 */
import { useState } from 'react';
import { counted } from '@/app/ui/counted';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { type HandOver, useUnfinishedText } from '@/app/ui/useUnfinishedText';
import type { Actions } from '../../useActions';
import { InspectionFields } from './InspectionFields';
import {
  bulkReturnConditions,
  type Inspection,
  inspectionOf,
  releaseConditions,
  uninspected,
} from './inspection';
import { type BulkAction, bulkActionLabels } from './stages';

type Props = {
  action: BulkAction;
  ids: readonly number[];
  /** How many borrowers don't say that they have brought theirs back. */
  unreported: number;
  form: Actions['form'];
  onClose: () => void;
  onSubmit: (inspection: Inspection, handOver: HandOver) => void;
};

const conditionHints = {
  release:
    'Use the condition from the latest accepted return; adjust only after physically checking the item.',
  return: 'Skips items that borrowers report damaged or lost, unless you choose the same.',
};

/** The same is done with many requests, and noted of all of them. */
export function BulkWorkflowModal({ action, ids, unreported, form, onClose, onSubmit }: Props) {
  const [inspection, setInspection] = useState(uninspected);
  // Remarks decide whether there is anything to keep: while they are empty, text is null even if
  // condition or ticks were changed. With remarks, the whole inspection is handed in, so goOn can
  // put back condition and ticks along with the words. The key joins action and ids, as in
  // "approve_return of requests 1,2,3".
  const { offer, end, unsaved, handOver } = useUnfinishedText({
    keepAs: `${action} of requests ${ids}`,
    text: inspection.remarks ? inspection : null,
    goOn: setInspection,
  });
  // Null for both discards, which hides condition and checklist and turns the remarks into a
  // required reason. For 'approve_return' it is 'return', so neither new nor lost is offered.
  const of = inspectionOf[action];
  return (
    <FormDialog
      eyebrow="Bulk inventory workflow"
      title={`${bulkActionLabels[action]} · ${counted(ids.length, 'record')}`}
      submitLabel={form.busy ? 'Processing…' : bulkActionLabels[action]}
      danger={!of}
      {...form}
      unsaved={unsaved}
      onSubmit={() => onSubmit(inspection, handOver)}
      onClose={() => {
        end();
        onClose();
      }}
    >
      {offer}
      <p>
        Only records still eligible for this action will be changed. Completed or out-of-scope records remain
        untouched and appear in the result summary.
      </p>
      {unreported > 0 && (
        <Notice tone="warning">
          {unreported === 1
            ? 'The borrower of 1 of these hasn’t'
            : `The borrowers of ${unreported} of these haven’t`}{' '}
          reported a return. Go on only if you have the things back: this can’t be undone.
        </Notice>
      )}
      <InspectionFields
        of={of}
        conditions={of === 'return' ? bulkReturnConditions : releaseConditions}
        conditionHint={of ? conditionHints[of] : undefined}
        remarksLabel="Remarks"
        remarksHint={
          of
            ? undefined
            : 'Discarding preserves the accountability record and audit trail; it does not hard-delete shared Nimbra data.'
        }
        value={inspection}
        disabled={form.busy}
        onChange={setInspection}
      />
    </FormDialog>
  );
}
