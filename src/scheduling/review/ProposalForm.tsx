import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import { termChoices } from '../calendarModel';
import { weekdayNames } from '../programEntries';
import type { MyProgramReview } from './api';
import { type Proposed, subjectsOf } from './reviewRules';

type Props = {
  review: MyProgramReview;
  proposed: Proposed;
  busy: boolean;
  onChange: (proposed: Proposed) => void;
  onCancel: () => void;
  onSubmit: () => void;
};

const choicesOf = (names: readonly string[]) => names.map((name) => ({ value: name, label: name }));

export function ProposalForm({ review, proposed, busy, onChange, onCancel, onSubmit }: Props) {
  const { sections, subjects, rooms } = review;
  const isStored = proposed.schedule_id !== '';
  const section = sections.find(({ id }) => String(id) === proposed.section_id);
  const change = (fields: Partial<Proposed>) => onChange({ ...proposed, ...fields });
  const submitLabel = isStored ? 'Save schedule change' : 'Add to class program';
  return (
    <form
      className="program-review__form"
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <h3>{isStored ? 'Update your schedule' : 'Add your schedule'}</h3>
      <p>
        Changes without conflicts are saved directly. An overlap is sent to the affected teacher for review;
        it does not alter the published program.
      </p>
      <fieldset className="form-grid" disabled={busy}>
        <ChoiceField
          label="Term"
          choices={termChoices}
          value={String(proposed.semester)}
          onChange={(term) => change({ semester: Number(term) })}
        />
        <ChoiceField
          label="Section"
          required
          blank="Select section"
          choices={sections.map(({ id, grade_level, section_name, curriculum_code }) => ({
            value: String(id),
            label: `Grade ${grade_level} · ${section_name} · ${curriculum_code || 'Curriculum'}`,
          }))}
          value={proposed.section_id}
          onChange={(section_id) => change({ section_id, subject_id: '' })}
        />
        <ChoiceField
          label="Curriculum subject"
          required
          blank="Select subject"
          choices={subjectsOf(subjects, section).map(({ id, name, curriculum }) => ({
            value: String(id),
            label: `${name} · ${curriculum || 'K-12'}`,
          }))}
          value={proposed.subject_id}
          onChange={(subject_id) => change({ subject_id })}
        />
        <ChoiceField
          label="Day"
          choices={choicesOf(weekdayNames)}
          value={proposed.day_of_week}
          onChange={(day_of_week) => change({ day_of_week })}
        />
        <ChoiceField
          label="Room"
          blank="No room"
          choices={choicesOf(
            proposed.room && !rooms.includes(proposed.room) ? [proposed.room, ...rooms] : rooms,
          )}
          value={proposed.room}
          onChange={(room) => change({ room })}
        />
        <TextField
          label="Start"
          type="time"
          required
          value={proposed.time_start}
          onChange={(time_start) => change({ time_start })}
        />
        <TextField
          label="End"
          type="time"
          required
          value={proposed.time_end}
          onChange={(time_end) => change({ time_end })}
        />
      </fieldset>
      <div className="program-review__buttons">
        <Button type="submit" variant="primary" busy={busy} disabled={sections.length === 0}>
          {busy ? 'Saving…' : submitLabel}
        </Button>
        {isStored && <Button onClick={onCancel}>Cancel edit</Button>}
      </div>
    </form>
  );
}
