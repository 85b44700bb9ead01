import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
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
  gradeOf,
  type MovementDraft,
  type MovingLearner,
  movementOf,
} from './movement';

type Props = {
  learner: MovingLearner;
  /** Stands in for what the learner's record lacks. */
  section?: Partial<Section> | null;
  onClose: () => void;
  onSaved: () => void;
};

/** From and up to which day a learner's attendance counts, and how the learner came and left. */
export function LearnerMovementDialog({ learner, section, onClose, onSaved }: Props) {
  const [draft, setDraft] = useState(() => draftOf(learner, section));
  const { busy, outcome, run } = useOperation();
  const grade = gradeOf(learner, section);
  const hasDroppedOut = draft.exit_type === 'dropped_out';
  const set = (field: keyof MovementDraft) => (value: string) =>
    setDraft((was) => ({ ...was, [field]: value }));

  async function save() {
    const sectionId = learner.section_id ?? section?.id ?? 0;
    const isSaved = await run('save', async () => {
      await saveLearnerMovement(sectionId, learner.id, movementOf(draft));
    });
    if (!isSaved) return;
    onSaved();
    onClose();
  }

  return (
    <FormDialog
      eyebrow="Official learner movement"
      title={learnerSortName(learner) || 'Attendance dates'}
      submitLabel={busy ? 'Saving…' : hasDroppedOut ? 'Record dropout' : 'Save attendance scope'}
      disabled={busy !== null}
      dismissible={!busy}
      onClose={onClose}
      onSubmit={() => void save()}
    >
      <Notice title="One reconciled attendance window.">
        The first date starts counting; the last date is included. Earlier and later school days are blacked
        out and excluded from Daily Attendance, SF2, calendar summaries, certificates, and learner history.
      </Notice>
      {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
      <fieldset className="form-grid" disabled={busy !== null}>
        <ChoiceField
          label="Entry classification"
          required
          hint={grade === 7 ? 'Grade 7 uses Moved in.' : 'Grades 8–12 use Transferred in.'}
          choices={entryChoices(grade)}
          value={draft.entry_type}
          onChange={set('entry_type')}
        />
        <TextField
          label="First attendance date"
          type="date"
          required
          value={draft.attendance_start_date}
          onChange={set('attendance_start_date')}
        />
        <ChoiceField
          label="Exit classification"
          blank="Still enrolled"
          choices={exitChoices(grade)}
          value={draft.exit_type}
          onChange={set('exit_type')}
        />
        <TextField
          label="Last attendance date"
          type="date"
          hint="This date still counts. Following dates are excluded."
          required={draft.exit_type !== ''}
          min={draft.attendance_start_date}
          value={draft.attendance_end_date}
          onChange={set('attendance_end_date')}
        />
        {hasDroppedOut && (
          <fieldset className="form-grid form-grid__wide">
            <legend>Official SF2 dropout information</legend>
            <ChoiceField
              label="Reason"
              required
              blank="Select the SF2 reason"
              choices={dropoutReasons}
              value={draft.exit_reason_code}
              onChange={set('exit_reason_code')}
            />
            {draft.exit_reason_code === 'f' && (
              <TextAreaField
                label="Specify reason"
                required
                rows={3}
                maxLength={500}
                value={draft.exit_reason_note}
                onChange={set('exit_reason_note')}
              />
            )}
            <p className="form-grid__wide">
              The learner remains in this term’s historical class record, but is excluded from attendance
              after the selected date and from later months and terms.
            </p>
          </fieldset>
        )}
      </fieldset>
    </FormDialog>
  );
}
