/*
 * Renders the form that adds a class to the teacher's program or changes a stored one. It keeps no
 * state: the fields show what proposed holds, and each edit hands a whole new record to onChange.
 * The subjects on offer follow the chosen section, and values that others have saved meanwhile are
 * passed to the fields beside the user's own.
 */
import type { Outcome } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Form } from '@/app/ui/Form';
import { withHeld } from '@/app/ui/heldChoice';
import { TextField } from '@/app/ui/TextField';
import { termChoices } from '../calendarModel';
import { entrySubject, weekdayNames } from '../programEntries';
import type { MyProgramReview } from './api';
import { type Proposed, subjectsOf } from './reviewRules';

type Props = {
  review: MyProgramReview;
  proposed: Proposed;
  /** What someone else has saved in these fields meanwhile. */
  theirs?: Record<string, unknown>;
  busy: boolean;
  outcome: Outcome | null;
  onChange: (proposed: Proposed) => void;
  onCancel: () => void;
  onSubmit: () => void;
};

/**
 * For lists whose names are both the stored value and the visible text, such as weekdays and
 * rooms.
 */
const choicesOf = (names: readonly string[]) => names.map((name) => ({ value: name, label: name }));

export function ProposalForm({
  review,
  proposed,
  theirs = {},
  busy,
  outcome,
  onChange,
  onCancel,
  onSubmit,
}: Props) {
  const { sections, subjects, rooms, entries } = review;
  // An empty schedule_id means a new class. This chooses the heading and the submit label, and
  // whether "Cancel edit" is offered.
  const isStored = proposed.schedule_id !== '';
  const section = sections.find(({ id }) => String(id) === proposed.section_id);
  // The stored class counts only while its own section is chosen. After a switch to another
  // section its subject is no longer handed to the choices, where it might not belong.
  const stored = entries.find(
    ({ id, section_id }) => String(id) === proposed.schedule_id && String(section_id) === proposed.section_id,
  );
  const held = stored && entrySubject(stored);
  // Builds on the proposed of this render, so two calls in one event would lose the first change.
  // Fields that change together must go in one call, as a new section and the emptied subject do.
  const change = (fields: Partial<Proposed>) => onChange({ ...proposed, ...fields });
  // Gives a field its name, value and handler. The term is left out because it is a number and
  // needs converting. A value of someone else that equals the user's own is dropped, as there is
  // nothing left to choose between. Props written after the spread win, which is how the section
  // field replaces onChange with one that also clears the subject. A room missing from the list is
  // put in front of it: "Lab" with rooms "101" and "102" gives "Lab", "101", "102".
  const field = <Name extends Exclude<keyof Proposed, 'semester'>>(name: Name) => ({
    name,
    value: proposed[name],
    theirs: theirs[name] === proposed[name] ? undefined : theirs[name],
    onChange: (value: string) => change({ [name]: value }),
  });
  const submitLabel = isStored ? 'Save schedule change' : 'Add to class program';
  return (
    <Form className="program-review__form" outcome={outcome} onSubmit={onSubmit}>
      <h3>{isStored ? 'Update your schedule' : 'Add your schedule'}</h3>
      <p>
        Changes without conflicts are saved directly. An overlap is sent to the affected teacher for review;
        it does not alter the published program.
      </p>
      <fieldset className="form-grid" disabled={busy}>
        <ChoiceField
          label="Term"
          name="semester"
          choices={termChoices}
          value={String(proposed.semester)}
          theirs={theirs.semester}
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
          {...field('section_id')}
          onChange={(section_id) => change({ section_id, subject_id: '' })}
        />
        <ChoiceField
          label="Curriculum subject"
          required
          blank="Select subject"
          choices={withHeld(
            subjectsOf(subjects, section).map(({ id, name, curriculum }) => ({
              value: String(id),
              label: `${name} · ${curriculum || 'K-12'}`,
            })),
            held?.id,
            held?.name,
          )}
          {...field('subject_id')}
        />
        <ChoiceField label="Day" choices={choicesOf(weekdayNames)} {...field('day_of_week')} />
        <ChoiceField
          label="Room"
          blank="No room"
          choices={choicesOf(
            proposed.room && !rooms.includes(proposed.room) ? [proposed.room, ...rooms] : rooms,
          )}
          {...field('room')}
        />
        <TextField label="Start" type="time" required {...field('time_start')} />
        <TextField label="End" type="time" required {...field('time_end')} />
      </fieldset>
      <div className="program-review__buttons">
        <Button type="submit" variant="primary" busy={busy} disabled={sections.length === 0}>
          {busy ? 'Saving…' : submitLabel}
        </Button>
        {isStored && <Button onClick={onCancel}>Cancel edit</Button>}
      </div>
    </Form>
  );
}
