/*
 * Asks for the four parts of a learner's name and sends them together through `renameLearner`. The
 * typed name lives in local state, while `useOperation` supplies the busy state and the outcome
 * that steer the buttons and the notice.
 */
import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { directoryPersonName } from '@/app/personNames';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { renameLearner } from '../api';
import type { Learner } from '../records';

type Props = { learner: Learner; onClose: () => void; onSaved: () => void };

/**
 * `as const` keeps the names as literals, so `name[field]` below is checked against the state.
 */
const fields = [
  { name: 'firstname', label: 'First name', required: true, maxLength: 100 },
  { name: 'middlename', label: 'Middle name', maxLength: 100 },
  { name: 'lastname', label: 'Last name', required: true, maxLength: 100 },
  { name: 'suffix', label: 'Suffix', maxLength: 20 },
] as const;

export function RenameStudentDialog({ learner, onClose, onSaved }: Props) {
  const { firstname, middlename, lastname, suffix } = learner;
  // Missing parts become empty texts for the fields. The state is filled once, on mounting:
  // another `learner` given later doesn't replace what was typed.
  const [name, setName] = useState({
    firstname,
    middlename: middlename ?? '',
    lastname,
    suffix: suffix ?? '',
  });
  const { busy, outcome, run } = useOperation();

  return (
    <FormDialog
      eyebrow={directoryPersonName(learner)}
      title="Rename student"
      submitLabel={busy ? 'Saving…' : 'Save name'}
      disabled={busy !== null}
      dismissible={!busy}
      onClose={onClose}
      onSubmit={async () => {
        // The reply is dropped. `onSaved` follows only a truthy result, so after a failure the
        // dialog keeps the typed name and shows why.
        if (await run('save', () => renameLearner(learner.id, name).then(() => undefined))) onSaved();
      }}
    >
      <p>The new name will also appear on the linked login account.</p>
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <div className="form-grid">
        {fields.map(({ name: field, ...input }) => (
          <TextField
            key={field}
            {...input}
            value={name[field]}
            onChange={(value) => setName((was) => ({ ...was, [field]: value }))}
          />
        ))}
      </div>
    </FormDialog>
  );
}
