/*
 * Edits a new or a recorded intervention in a SaveDialog, which supplies the fields with their
 * values and with a way to change the draft. Choosing an indicator also replaces the evidence in
 * that draft. Saving runs saveIntervention inside rereadAfter, which is given the page's reload,
 * and a finished save closes the dialog through the same onClose as leaving it.
 */
import { useMemo } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { FindField } from '@/app/ui/FindField';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { titleCaseText } from '@/directory/recordRules';
import { rereadAfter } from '../rereadAfter';
import { saveIntervention } from './api';
import { assigneesFor, findingsFor, formForFinding, type InterventionForm } from './interventionForm';
import type { AssignablePerson, InterventionFinding, InterventionStatus } from './records';

/**
 * The satisfies check rejects a misspelt status at compile time, but does not report one that is
 * left out, so a status added to the type has to be added here by hand.
 */
const statuses = (['open', 'in_progress', 'completed', 'cancelled'] satisfies InterventionStatus[]).map(
  (value) => ({ value, label: titleCaseText(value) }),
);

type Props = {
  /**
   * An id marks a recorded intervention. With id 4, keepAs is 'intervention 4'; without one it is
   * built from the finding, such as 'new intervention for family-2', so new interventions on
   * different findings do not share a name.
   */
  form: InterventionForm;
  findings: InterventionFinding[];
  people: AssignablePerson[];
  reload: () => Promise<void>;
  onClose: () => void;
};

export function InterventionDialog({ form, findings, people, reload, onClose }: Props) {
  // A recorded intervention may belong to a finding that is no longer reported. findingsFor puts
  // that one back in front, since the indicator field would otherwise have no choice for its
  // finding_id; a new intervention gets the reported findings alone.
  const known = useMemo(() => findingsFor(findings, form), [findings, form]);
  // Memoized so that the field receives the same array until the findings or the form change.
  const indicators = useMemo(() => known.map(({ id, title }) => ({ value: id, label: title })), [known]);
  const staff = assigneesFor(people, form);
  // Stands in for the heading when the form has no finding_title. It is read from the form as
  // passed in, not from the draft, so choosing another indicator leaves the heading as it was.
  const title = known.find(({ id }) => id === form.finding_id)?.title;
  return (
    <SaveDialog
      size="lg"
      eyebrow="Accountable human decision"
      title={form.finding_title || title || 'Record intervention'}
      submitLabel="Save intervention"
      keepAs={form.id ? `intervention ${form.id}` : `new intervention for ${form.finding_id}`}
      record={form}
      save={(draft, options) => rereadAfter(saveIntervention(draft, options), reload)}
      onSaved={onClose}
      onClose={onClose}
    >
      {(field, { change }) => (
        <>
          <div className="form-grid__wide">
            <FindField
              label="Indicator"
              required
              choices={indicators}
              {...field('finding_id')}
              onChange={(chosen) => {
                // This handler comes after the spread of field('finding_id') and therefore
                // replaces the onChange from there, which is why it must set finding_id itself.
                const finding = known.find(({ id }) => id === chosen);
                // Taken from formForFinding, so the evidence is the same as if the form had been
                // opened from that finding. A choice that matches no finding leaves the list
                // empty.
                const evidence = finding ? formForFinding(finding).evidence_used : [];
                // Both values go into one change, so the draft does not pair an indicator with the
                // evidence of another.
                change({ finding_id: chosen, evidence_used: evidence });
              }}
            />
          </div>
          <TextAreaField
            className="form-grid__wide"
            label="Action taken"
            required
            {...field('action_taken')}
          />
          <ChoiceField label="Assigned person" blank="Unassigned" choices={staff} {...field('assigned_to')} />
          <DateField label="Target date" type="date" required {...field('target_date')} />
          <ChoiceField label="Status" choices={statuses} {...field('status')} />
          <TextAreaField
            className="form-grid__wide"
            label="Supporting notes"
            rows={2}
            {...field('supporting_notes')}
          />
          <TextAreaField
            className="form-grid__wide"
            label="Follow-up result"
            rows={2}
            {...field('follow_up_result')}
          />
          <div className="form-grid__wide">
            <Notice>
              Evidence is captured from the selected live indicator. Every save adds an immutable audit event.
            </Notice>
          </div>
        </>
      )}
    </SaveDialog>
  );
}
