/*
 * Edits an evidence selection that its parent owns. The evidence type decides which further fields
 * appear: those for the attendance period, those for grades, both or neither. Each field passes
 * its change to one helper, which merges it into the current selection and hands the whole to
 * onChange. Loading a preview is left to the parent, which also says when one is possible and when
 * one is under way.
 */
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { withHeld } from '@/app/ui/heldChoice';
import { TextField } from '@/app/ui/TextField';
import type { AnecdotalOptions, EvidenceSelection } from '../records';
import { AttendancePeriodFields } from './AttendancePeriodFields';
import './EvidenceSelector.css';

/**
 * 'both' has to be tested beside 'attendance' and beside 'grades' wherever fields are shown.
 * Hidden fields keep their values, since a new type changes nothing but `type`.
 */
const types = [
  { value: 'none', label: 'Narrative only' },
  { value: 'attendance', label: 'Attendance' },
  { value: 'grades', label: 'Failing grades' },
  { value: 'both', label: 'Attendance and failing grades' },
] as const;

const terms = [
  { value: '1', label: 'Term 1' },
  { value: '2', label: 'Term 2' },
  { value: '3', label: 'Term 3' },
  { value: 'final', label: 'Final grade' },
] as const;

type Props = {
  selection: EvidenceSelection;
  /**
   * Receives the complete selection, not just the field that was edited.
   */
  onChange: (selection: EvidenceSelection) => void;
  /** By which failing grades can be narrowed. */
  subjects: readonly { id: number; name: string }[];
  /**
   * Ids are turned into text for the choice and back into numbers. The blank choice gives
   * Number('') = 0, which `|| ''` stores as an empty string, so 0 never stands for a teacher.
   */
  signatories: AnecdotalOptions['signatory_options'];
  onPreview: () => void;
  previewing: boolean;
  /** A class and a learner are chosen. */
  ready: boolean;
};

/** Chooses what a report shows of the class records, and who signs for it. */
export function EvidenceSelector(props: Props) {
  const { selection, onChange, subjects, signatories, onPreview, previewing, ready } = props;
  // An empty list means all failing subjects. Ticking adds an id at the end and unticking filters
  // it out: [3, 5] without 3 becomes [5], and without 5 as well it is again no restriction.
  const { type, subject_ids } = selection;
  // Starts from the selection of this render. Fields that change together must go in one call,
  // because a second call would start from the same old selection and lose the first change.
  const change = (fields: Partial<EvidenceSelection>) => onChange({ ...selection, ...fields });
  return (
    <>
      <ChoiceField
        label="Evidence type"
        choices={types}
        value={type}
        onChange={(chosen) => change({ type: chosen })}
      />
      <ChoiceField
        label="Guidance / grade-level signatory"
        blank="Use school guidance / GLC designation"
        choices={withHeld(
          signatories.map(({ teacher_id, name, position }) => ({
            value: String(teacher_id),
            label: `${name} · ${position}`,
          })),
          selection.signatory_teacher_id,
          'As chosen before',
        )}
        value={String(selection.signatory_teacher_id)}
        hint={
          signatories.length
            ? 'Printed in the middle signature column.'
            : 'No school designation found. The report provides a blank signature line.'
        }
        onChange={(id) => change({ signatory_teacher_id: Number(id) || '' })}
      />
      {(type === 'attendance' || type === 'both') && (
        <AttendancePeriodFields selection={selection} change={change} />
      )}
      {(type === 'grades' || type === 'both') && (
        <>
          <ChoiceField
            label="Grade period"
            choices={terms}
            value={selection.term}
            onChange={(term) => change({ term })}
          />
          <TextField
            label="Minimum failing subjects per learner"
            type="number"
            min={1}
            max={20}
            required
            value={selection.minimum_subjects || ''}
            onChange={(count) => change({ minimum_subjects: Number(count) })}
          />
          <fieldset className="evidence-subjects form-grid__wide">
            <legend className="field__label">
              Subject tags · leave unchecked to include all failing subjects
            </legend>
            {subjects.map(({ id, name }) => (
              <Checkbox
                key={id}
                label={name}
                value={subject_ids.includes(id)}
                onChange={(ticked) =>
                  change({
                    subject_ids: ticked ? [...subject_ids, id] : subject_ids.filter((other) => other !== id),
                  })
                }
              />
            ))}
          </fieldset>
        </>
      )}
      {type !== 'none' && (
        <div className="evidence-preview form-grid__wide">
          <Button busy={previewing} disabled={!ready} onClick={onPreview}>
            {previewing ? 'Loading source records…' : 'Preview evidence'}
          </Button>
          <p className="field__hint">
            {ready
              ? 'Review the dates, learners and grade tags before saving.'
              : 'Select a section and at least one learner first.'}
          </p>
        </div>
      )}
    </>
  );
}
