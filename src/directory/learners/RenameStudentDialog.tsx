/*
 * Asks for the four parts of a learner's name and saves them through the API. The form's state and
 * the saving are left to `SaveDialog`; this component supplies the starting values, the request
 * and the fields.
 */
import { directoryPersonName, type PersonName } from '@/app/personNames';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextField } from '@/app/ui/TextField';
import { renameLearner } from '../api';
import type { Learner } from '../records';

type Props = { learner: Learner; onClose: () => void; onSaved: (name: PersonName) => void };

/**
 * A missing middle name or suffix starts as '', so that its text field has a string to hold. The
 * draft's key includes the learner's id, which keeps one learner's unsaved name apart from
 * another's.
 */
export function RenameStudentDialog({ learner, onClose, onSaved }: Props) {
  const { firstname, middlename, lastname, suffix } = learner;
  return (
    <SaveDialog
      eyebrow={directoryPersonName(learner)}
      title="Rename student"
      submitLabel="Save name"
      keepAs={`name of learner ${learner.id}`}
      record={{ firstname, middlename: middlename ?? '', lastname, suffix: suffix ?? '' }}
      save={async (name, options) => {
        // The name as typed is returned, not the server's answer, and is what `onSaved` expects:
        // the page needs it to find the learner again.
        await renameLearner(learner.id, name, options);
        return name;
      }}
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field) => (
        <>
          <p className="form-grid__wide">The new name will also appear on the linked login account.</p>
          <TextField label="First name" required maxLength={100} {...field('firstname')} />
          <TextField label="Middle name" maxLength={100} {...field('middlename')} />
          <TextField label="Last name" required maxLength={100} {...field('lastname')} />
          <TextField label="Suffix" maxLength={20} {...field('suffix')} />
        </>
      )}
    </SaveDialog>
  );
}
