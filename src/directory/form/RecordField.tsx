/*
 * Picks the control for one field of a directory record and ties it to the draft. Fields with a
 * control of their own leave by early returns; the rest become a text area, a text field or a
 * dropdown, the last when choicesFor finds a list. Most changes go out as a partial draft under
 * the field's key. Designations and a chosen subject area go through the teacher edits instead,
 * which also record that the user has chosen them.
 */
import { idNumberIn } from '@/app/idNumberIn';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { ChoiceRows } from '@/app/ui/ChoiceRows';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { EducationCredentialsEditor } from '../EducationCredentialsEditor';
import { type DirectoryField, directoryOptionLists } from '../entityFields';
import { NationalCertificatesPicker } from '../NationalCertificatesPicker';
import { choicesFor, type DirectoryFormOptions } from './options';
import { type Draft, hasTerms, textOf } from './recordDraft';
import type { TeacherEdits } from './useTeacherEdits';
import './RecordField.css';

type Props = {
  field: DirectoryField;
  /** Why the last save refused it, or what a colleague has saved in it meanwhile. */
  refusal: { error?: string; theirs: unknown };
  /** What follows from the value that was entered, for a text. */
  hint?: string;
  draft: Draft;
  options: DirectoryFormOptions;
  teacher: TeacherEdits;
  saving: boolean;
  onChange: (fields: Draft) => void;
};

/** Where the record names what its id stands for: the lists may lack it, or not be here yet. */
const nameOf: Record<string, string> = {
  grade_level_id: 'grade_name',
  adviser_id: 'adviser_name',
  room_id: 'room_name',
  section_id: 'section_name',
};

/** The control that a field's type names. */
export function RecordField({
  field,
  refusal: { error, theirs },
  hint: follows,
  draft,
  options,
  teacher,
  saving,
  onChange,
}: Props) {
  const { key, label, type, required, hint } = field;
  // An area that leadership has assigned takes the place of the draft's until the user chooses
  // one, which is why the edits are asked and not the draft.
  const value = key === 'subject_area' ? teacher.area : textOf(draft[key]);
  // Hands over only the changed field, so the receiver has to merge it into the draft and not put
  // it in the draft's place.
  const set = (next: unknown) => onChange({ [key]: next });

  if (type === 'terms') return <TermBoxes label={label} draft={draft} onChange={set} />;
  // Term boxes and the semester exclude each other, as both depend on hasTerms: "SSHS" shows the
  // boxes, "matatag" the semester.
  if (key === 'semester' && hasTerms(draft)) return null;
  // The rows stay locked until the saved designations are here. Before that they may come from the
  // record's own text, and rows chosen by the user win over whatever loads later, so an early
  // change would hide the saved ones.
  if (key === 'designation') {
    return (
      <ChoiceRows
        legend="Designations"
        hint="Add every role held by this teacher. Leave one blank when none. The School Principal signs official papers."
        item="designation"
        blank="No designation"
        choices={directoryOptionLists.designation.map(([name]) => name)}
        error={error}
        value={teacher.rows}
        disabled={saving || teacher.loading}
        onChange={teacher.setRows}
      />
    );
  }
  // The editor gets the raw value, since textOf would flatten a list or an object to a string. It
  // also writes a second field of the draft, highest_education.
  if (type === 'education_credentials') {
    return (
      <div className="form-grid__wide">
        <EducationCredentialsEditor
          value={draft[key]}
          onChange={set}
          highestEducation={textOf(draft.highest_education)}
          onHighestEducationChange={(highest_education) => onChange({ highest_education })}
          disabled={saving}
        />
      </div>
    );
  }
  if (type === 'national_certificates') {
    return (
      <div className="form-grid__wide">
        <strong>{label}</strong>
        <NationalCertificatesPicker value={value} onChange={set} disabled={saving} />
      </div>
    );
  }
  const common = { label, hint, required, name: key, value, error, theirs };
  if (type === 'textarea') return <TextAreaField {...common} className="form-grid__wide" onChange={set} />;
  const choices = choicesFor(type, options, teacher.catalogs);
  // Only null leads to the text field. An empty list, such as rooms that haven't arrived, still
  // gives a dropdown. In the text field, a hint that follows from the entered value replaces the
  // field's own.
  if (!choices) {
    return (
      <TextField
        {...common}
        hint={follows ?? hint}
        type={type}
        step={type === 'number' ? 0.01 : undefined}
        onChange={(text) => set(key === 'lrn' ? idNumberIn(text, 12) : text)}
      />
    );
  }
  // A value that the choices lack is added as one more, or the dropdown couldn't show it. With
  // room_id 7 and no rooms yet, the added choice has the value 7 and the room_name of the draft as
  // its label, or "7" when there is no name.
  const isOffered = !value || choices.some((choice) => choice.value === value);
  // A key without an entry in nameOf reads its own value here, so "on_leave" is shown as "on
  // leave".
  const held = textOf(draft[nameOf[key] ?? key]) || value;
  return (
    <ChoiceField
      {...common}
      blank="Select"
      choices={isOffered ? choices : [...choices, { value, label: held.replaceAll('_', ' ') }]}
      onChange={key === 'subject_area' ? teacher.setArea : set}
    />
  );
}

type TermProps = { label: string; draft: Draft; onChange: (terms: number[]) => void };

function TermBoxes({ label, draft, onChange }: TermProps) {
  if (!hasTerms(draft)) return null;
  // Anything but an array counts as no term ticked. Numbers are needed because includes compares
  // strictly, and a stored "1" would never match 1. Each click builds a new array: ticking 1 when
  // 3 is held gives [3, 1], sorted to [1, 3].
  const terms = Array.isArray(draft.offered_terms) ? draft.offered_terms.map(Number) : [];
  return (
    <fieldset className="form-grid__wide">
      <legend>{label} *</legend>
      <p>Select every term in which this subject is offered.</p>
      <div className="term-boxes">
        {[1, 2, 3].map((term) => (
          <Checkbox
            key={term}
            label={`Term ${term}`}
            value={terms.includes(term)}
            onChange={() =>
              onChange(
                terms.includes(term) ? terms.filter((other) => other !== term) : [...terms, term].sort(),
              )
            }
          />
        ))}
      </div>
    </fieldset>
  );
}
