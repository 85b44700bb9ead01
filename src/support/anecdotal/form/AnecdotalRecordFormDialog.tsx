/*
 * Holds a report as one draft, hands it to four groups of fields and saves it. The record given to
 * `SaveDialog` joins the saved fields with the choices that narrow the lists, so both sit in the
 * same draft. The fields write back through `change` and `choose`. On submit the choices are taken
 * off, the learners are counted, and what remains goes to `saveAnecdotalRecord`.
 */
import { useState } from 'react';
import { ShownError } from '@/app/http/reply';
import { SaveDialog } from '@/app/ui/SaveDialog';
import type { FieldOf } from '@/app/ui/useSaveForm';
import { saveAnecdotalRecord } from '../api';
import type { AnecdotalOptions, AnecdotalRecordForm } from '../records';
import { ClassFields } from './ClassFields';
import { EvidenceFields } from './EvidenceFields';
import { LearnerPicker } from './LearnerPicker';
import { ObservationFields } from './ObservationFields';
import type { FormChoices, FormStart } from './recordForm';

type Props = {
  /** From `newAnecdotalRecord`, `editAnecdotalRecord` or `followUpAttendance`. */
  start: FormStart;
  options: AnecdotalOptions;
  schoolId?: number | null;
  onSaved: () => void;
  onClose: () => void;
};

/** Writes a report of what happened, or corrects one. */
export function AnecdotalRecordFormDialog({ start, options, schoolId, onSaved, onClose }: Props) {
  // A follow-up that arrives while someone writes doesn't take the place of the report.
  const [{ edited, form: fields, choices: firstChoices }] = useState(start);
  // The choices narrow what the fields offer: whoever goes on with a report finds both.
  const record: AnecdotalRecordForm & { id?: number; choices: FormChoices } = {
    id: edited?.id,
    ...fields,
    choices: firstChoices,
  };

  return (
    <SaveDialog
      size="lg"
      eyebrow="Anecdotal workflow"
      title={edited ? `Edit ${edited.reference ?? 'record'}` : 'New anecdotal incident'}
      keepAs={
        edited ? `anecdotal record ${edited.id}` : `new anecdotal record of learners ${fields.student_ids}`
      }
      record={record}
      save={async ({ choices, ...draft }, saving) => {
        const count = draft.student_ids.length;
        if (!count) throw new ShownError('Select at least one learner.');
        // One learner is too few for a group, two are enough. `LearnerPicker` shows the same limit
        // as a hint, so both have to change together.
        if (choices.involved === 'group' && count < 2) {
          throw new ShownError('Select at least two learners for a group anecdotal record.');
        }
        // With `choices` taken out, the draft is the form's fields and `id`, which is undefined
        // for a new report.
        return saveAnecdotalRecord(draft as AnecdotalRecordForm, saving);
      }}
      fallback="The anecdotal record could not be saved."
      submitLabel="Save and notify"
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, form) => {
        // Read from the draft, as `firstChoices` stays what the form opened with.
        const choices = form.draft.choices as FormChoices;
        const parts = {
          options,
          edited,
          field: field as unknown as FieldOf<AnecdotalRecordForm>,
          draft: form.draft as AnecdotalRecordForm,
          change: form.change,
          choices,
          // The choices are one value in the draft, so they are merged first: `{ place: 'other' }`
          // leaves `within`, `involved` and `time` as they were. Two calls in one event would
          // start from the same `choices`, and the second would drop what the first had set.
          choose: (chosen: Partial<typeof choices>) => form.change({ choices: { ...choices, ...chosen } }),
        };
        return (
          <>
            <ClassFields {...parts} />
            <LearnerPicker {...parts} />
            <EvidenceFields {...parts} schoolId={schoolId} />
            <ObservationFields {...parts} />
          </>
        );
      }}
    </SaveDialog>
  );
}
