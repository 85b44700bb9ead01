/*
 * Asks for the inspection or the reason that goes with a step on a single request, and leaves the
 * sending to onSubmit. The starting values come from the record through firstInspection; from then
 * on the component's state is what InspectionFields shows and changes. The kind of step, mapped by
 * inspectionOf, chooses texts, conditions and the danger marking.
 */
import { useState } from 'react';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { type HandOver, useUnfinishedText } from '@/app/ui/useUnfinishedText';
import type { Actions } from '../../useActions';
import type { WorkflowAction } from './actions';
import { InspectionFields } from './InspectionFields';
import {
  borrowerReport,
  firstInspection,
  type Inspection,
  inspectionOf,
  releaseConditions,
  returnConditions,
} from './inspection';
import { workflowTitles } from './texts';

type Props = {
  action: WorkflowAction;
  form: Actions['form'];
  onClose: () => void;
  onSubmit: (inspection: Inspection, handOver: HandOver) => void;
};

/**
 * Keyed by the values of inspectionOf, with 'discarded' standing in for null, so 'discard' and
 * 'reject' share their texts.
 */
const texts = {
  release: {
    conditionHint: 'Preselected from the latest accepted return for this equipment number when available.',
    remarksLabel: 'Release condition / issue notes',
    placeholder:
      'Record released equipment condition, known issue, or safe-use note while the item is still functional.',
  },
  return: {
    remarksLabel: 'Return condition notes',
    placeholder:
      'Record actual return condition, damage, missing inclusion, or confirmation that the item is still functional.',
  },
  discarded: {
    remarksLabel: 'Reason',
    placeholder: 'Explain why this record is being discarded.',
    remarksHint: 'The record is preserved for audit and the borrower receives these notes.',
  },
};

/** One request is released, taken back, or discarded. */
export function WorkflowActionModal({ action, form, onClose, onSubmit }: Props) {
  const { kind, record } = action;
  // Computed on the first render alone: if the action prop changes while the dialog stays mounted,
  // the fields keep their values. A return that was reported 'poor' opens at 'poor'; if that
  // report was rejected, it opens at 'good'.
  const [inspection, setInspection] = useState(() => firstInspection(action));
  const { offer, end, unsaved, handOver } = useUnfinishedText({
    keepAs: `${kind} of request ${record.id}`,
    text: inspection.remarks ? inspection : null,
    goOn: setInspection,
  });
  const of = inspectionOf[kind];
  // False for a release or a discarded release. For the other two it is a string such as "Damaged
  // · Cracked", or an empty one when the borrower gave neither condition nor remarks, and then no
  // notice is drawn.
  const report = (kind === 'return' || kind === 'reject') && borrowerReport(record);
  return (
    <FormDialog
      eyebrow="Inventory workflow"
      title={`${workflowTitles[kind]} · Request #${record.id}`}
      submitLabel={form.busy ? 'Saving…' : workflowTitles[kind]}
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
        <strong>{record.borrower_name || record.borrower_lrn || 'Nimbra borrower'}</strong>
        <br />
        {record.items_summary || 'Inventory request'} · {record.location_name || 'Unassigned location'}
      </p>
      {report && <Notice title="Reported by the borrower">{report}</Notice>}
      <InspectionFields
        {...texts[of ?? 'discarded']}
        of={of}
        conditions={of === 'return' ? returnConditions(record.return_request_condition) : releaseConditions}
        checklistHint="The release and return inspections remain separate on the signed slip."
        value={inspection}
        disabled={form.busy}
        onChange={setInspection}
      />
    </FormDialog>
  );
}
