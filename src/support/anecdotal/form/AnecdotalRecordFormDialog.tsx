import { useState } from 'react';
import { ShownError } from '@/app/http/reply';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { saveAnecdotalRecord } from '../api';
import type { AnecdotalOptions, AnecdotalRecordForm } from '../records';
import { ClassFields } from './ClassFields';
import { EvidenceFields } from './EvidenceFields';
import { LearnerPicker } from './LearnerPicker';
import { ObservationFields } from './ObservationFields';
import type { FormStart } from './recordForm';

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
  const [choices, setChoices] = useState(firstChoices);
  const record: AnecdotalRecordForm & { id?: number } = { id: edited?.id, ...fields };

  return (
    <SaveDialog
      size="lg"
      eyebrow="Anecdotal workflow"
      title={edited ? `Edit ${edited.reference ?? 'record'}` : 'New anecdotal incident'}
      record={record}
      save={async (draft, saving) => {
        const count = draft.student_ids.length;
        if (!count) throw new ShownError('Select at least one learner.');
        if (choices.involved === 'group' && count < 2) {
          throw new ShownError('Select at least two learners for a group anecdotal record.');
        }
        return saveAnecdotalRecord(draft as typeof record, saving);
      }}
      fallback="The anecdotal record could not be saved."
      submitLabel="Save and notify"
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, form) => {
        const parts = {
          options,
          edited,
          field,
          draft: form.draft as AnecdotalRecordForm,
          change: form.change,
          choices,
          choose: (chosen: Partial<typeof choices>) => setChoices({ ...choices, ...chosen }),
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
