/*
 * Edits the span of days in which a learner's attendance counts, along with how the learner
 * entered and left. `draftOf` turns the learner and the section into form values, and `movementOf`
 * turns the edited values into what is sent. The grade decides which entry and exit types are
 * offered; the chosen exit type decides which further fields appear, which are required and what
 * the submit button says.
 */
import { spokenName } from '@/app/personNames';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { learnerSortName } from '@/papers/learnerOrder';
import { saveLearnerMovement } from '../api';
import type { Section } from '../records';
import {
  draftOf,
  dropoutReasons,
  entryChoices,
  exitChoices,
  exitFields,
  exitHint,
  gradeOf,
  type MovingLearner,
  movementOf,
} from './movement';

type Props = {
  learner: MovingLearner;
  /** Stands in for what the learner's record lacks. */
  section?: Partial<Section> | null;
  onClose: () => void;
  /** With what to say of it. */
  onSaved: (text: string) => void;
};

/** From and up to which day a learner's attendance counts, and how the learner came and left. */
export function LearnerMovementDialog({ learner, section, onClose, onSaved }: Props) {
  const grade = gradeOf(learner, section);
  // The learner's own section goes before the one passed in, so a learner of section 12 opened
  // from section 15 is saved under 12. The same id goes into the key of the draft and into the
  // request, which ties a kept draft to the stay it was written for.
  const sectionId = learner.section_id ?? section?.id ?? 0;
  // Choosing an exit type sets all that `exitFields` returns in one change, so its handler must
  // stay after the field props, or a handler among those could replace it. With "dropped_out" the
  // last date becomes required, the SF2 fields appear and the button reads "Record dropout";
  // reason "f" then adds a required note of up to 500 characters. An empty exit type means still
  // enrolled and leaves the last date optional, though the first date remains its lower bound.
  return (
    <SaveDialog
      eyebrow="Official learner movement"
      title={learnerSortName(learner) || 'Attendance dates'}
      submitLabel={({ exit_type }) =>
        exit_type === 'dropped_out' ? 'Record dropout' : 'Save attendance scope'
      }
      keepAs={`stay of learner ${learner.id} in section ${sectionId}`}
      record={draftOf(learner, section)}
      save={(draft, options) => saveLearnerMovement(sectionId, learner.id, movementOf(draft), options)}
      onSaved={(remark) => {
        // The save resolves with a remark that is added to the message; `trim` drops the space
        // left over when it is empty. The text is handed over before closing, while the owner
        // still holds the learner.
        onSaved(`The attendance dates of ${spokenName(learner)} are saved. ${remark}`.trim());
        onClose();
      }}
      onClose={onClose}
    >
      {(field, { draft, change }) => (
        <>
          <div className="form-grid__wide">
            <Notice title="One reconciled attendance window.">
              The first date starts counting; the last date is included. Earlier and later school days are
              blacked out and excluded from Daily Attendance, SF2, calendar summaries, certificates, and
              learner history.
            </Notice>
          </div>
          <ChoiceField
            label="Entry classification"
            required
            hint={grade === 7 ? 'Grade 7 uses Moved in.' : 'Grades 8–12 use Transferred in.'}
            choices={entryChoices(grade)}
            {...field('entry_type')}
          />
          <TextField label="First attendance date" type="date" required {...field('attendance_start_date')} />
          <ChoiceField
            label="Exit classification"
            blank="Still enrolled"
            hint={exitHint(draft)}
            choices={exitChoices(grade)}
            {...field('exit_type')}
            onChange={(exit_type) => change(exitFields(exit_type))}
          />
          <TextField
            label="Last attendance date"
            type="date"
            hint="This date still counts. Following dates are excluded."
            required={draft.exit_type !== ''}
            min={draft.attendance_start_date}
            {...field('attendance_end_date')}
          />
          {draft.exit_type === 'dropped_out' && (
            <fieldset className="form-grid form-grid__wide">
              <legend>Official SF2 dropout information</legend>
              <ChoiceField
                label="Reason"
                required
                blank="Select the SF2 reason"
                choices={dropoutReasons}
                {...field('exit_reason_code')}
              />
              {draft.exit_reason_code === 'f' && (
                <TextAreaField
                  label="Specify reason"
                  required
                  rows={3}
                  maxLength={500}
                  {...field('exit_reason_note')}
                />
              )}
              <p className="form-grid__wide">
                The learner remains in this term’s historical class record, but is excluded from attendance
                after the selected date and from later months and terms.
              </p>
            </fieldset>
          )}
        </>
      )}
    </SaveDialog>
  );
}
