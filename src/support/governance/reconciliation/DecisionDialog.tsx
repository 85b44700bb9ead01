/*
 * Lets the user settle a conflict between records by naming the authoritative one, merging another
 * into it or rejecting another. The draft lives in SaveDialog and starts with the first two
 * records of the conflict; the chosen action then decides whether a second record is asked for.
 * Saving sends the draft with the school and school year of the workspace, and rereadAfter ties
 * the request to the caller's reload.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { RadioField } from '@/app/ui/RadioField';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { rereadAfter } from '../rereadAfter';
import { type DecisionForm, submitReconciliationDecision } from './api';
import type { ReconciliationAction, ReconciliationCase } from './records';
import { meetingText, sourceRecordLabel, withAuthoritative } from './sourceRecords';

/**
 * The first action concerns a single record, so the form asks for no second one. The other two act
 * on a secondary record as well, and the label of that field changes with them.
 */
const actions: { value: ReconciliationAction; label: string; text: string }[] = [
  {
    value: 'select_authoritative',
    label: 'Select authoritative',
    text: 'Keep both records and formally identify the supported source.',
  },
  {
    value: 'merge',
    label: 'Merge compatible information',
    text: 'Fill missing fields in the authoritative record from the compatible source.',
  },
  {
    value: 'reject',
    label: 'Reject invalid change',
    text: 'Archive the selected secondary schedule while retaining its history.',
  },
];

type Props = { conflict: ReconciliationCase; reload: () => Promise<void>; onClose: () => void };

export function DecisionDialog({ conflict, reload, onClose }: Props) {
  const { nimbraContext: context } = useWorkspace();
  // Either id is undefined while the workspace has no school or school year.
  const scope = { school_id: context.school?.id, school_year_id: context.school_year?.id };
  const { id, title, records_detail = [] } = conflict;
  // These are only the starting choice. A conflict may list more than two records, and each of
  // them is offered below.
  const [first, second] = records_detail;
  // Values are strings because the draft holds its ids as strings, and the filter for the second
  // record compares the two strictly; a number would never equal its text.
  const choices = records_detail.map((record) => ({
    value: String(record.id),
    label: `#${record.id} · ${sourceRecordLabel(record)} · ${meetingText(record)}`,
  }));
  // With records 12, 15 and 20 the draft starts with "12" and "15", and the second field offers 15
  // and 20. That second id is in the draft even while its field is hidden, and a missing record
  // leaves an empty string. When the authoritative record changes, withAuthoritative works out the
  // change from the choice and the whole draft; its onChange must stay after the spread of
  // field(), or the field's own handler would replace it.
  const record: DecisionForm = {
    action: 'select_authoritative',
    authoritative_record_id: String(first?.id ?? ''),
    secondary_record_id: String(second?.id ?? ''),
    reason: '',
  };
  return (
    <SaveDialog
      size="xl"
      eyebrow="Evidence reconciliation"
      title={title || 'Compare records'}
      submitLabel="Approve decision"
      busyLabel="Recording decision…"
      keepAs={`reconciliation ${id}`}
      record={record}
      save={(draft, options) => rereadAfter(submitReconciliationDecision(id, draft, scope, options), reload)}
      onSaved={onClose}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          <div className="form-grid__wide">
            <Notice>
              This action requires a reason and records immutable before/after snapshots. Nothing is changed
              without your approval.
            </Notice>
          </div>
          <div className="form-grid__wide">
            <RadioField
              label="Decision"
              name="action"
              choices={actions}
              value={draft.action}
              onChange={(action) => change({ action })}
            />
          </div>
          <ChoiceField
            className="form-grid__wide"
            label="Authoritative record"
            required
            choices={choices}
            {...field('authoritative_record_id')}
            onChange={(chosen) => change(withAuthoritative(chosen, draft))}
          />
          {draft.action !== 'select_authoritative' && (
            <ChoiceField
              className="form-grid__wide"
              label={draft.action === 'merge' ? 'Compatible source' : 'Record to reject'}
              required
              blank="Choose a record"
              choices={choices.filter(({ value }) => value !== draft.authoritative_record_id)}
              {...field('secondary_record_id')}
            />
          )}
          <TextAreaField
            className="form-grid__wide"
            label="Reason for this decision"
            placeholder="State which evidence you verified and why this record is authoritative."
            rows={4}
            required
            minLength={10}
            maxLength={2000}
            {...field('reason')}
          />
        </>
      )}
    </SaveDialog>
  );
}
