/*
 * Draws the inputs for an inspection without holding any state of its own. Each edit builds a new
 * Inspection from the value passed in and gives it to onChange, so the parent has to store it and
 * pass it back for the change to show. A null in `of` leaves just the remarks, then labelled as a
 * required reason.
 */
import { type Choice, ChoiceField } from '@/app/ui/ChoiceField';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { ChecklistField } from '../../ChecklistField';
import type { ReturnCondition } from '../../conditions';
import { type Inspection, withCondition } from './inspection';

type Props = {
  /** None where a record is discarded: that needs a reason only. */
  of: 'release' | 'return' | null;
  /**
   * Not read when `of` is null, so a discard may pass any list here.
   */
  conditions: readonly Choice[];
  conditionHint?: string;
  checklistHint?: string;
  remarksLabel: string;
  remarksHint?: string;
  placeholder?: string;
  value: Inspection;
  disabled: boolean;
  onChange: (inspection: Inspection) => void;
};

/** The condition, what was ticked, and what is to be said of it. */
export function InspectionFields({
  of,
  conditions,
  conditionHint,
  checklistHint,
  remarksLabel,
  remarksHint,
  placeholder,
  value,
  disabled,
  onChange,
}: Props) {
  // Disabling the fieldset switches off all form controls inside it at once, so nothing can be
  // edited while the parent is busy sending. A condition change goes through withCondition,
  // because the ticks may have to follow it; ticks and remarks are replaced directly.
  return (
    <fieldset className="form-grid" disabled={disabled}>
      {of && (
        <>
          <ChoiceField
            className="form-grid__wide"
            name={`${of}_condition`}
            label={of === 'release' ? 'Release condition' : 'Return condition'}
            hint={conditionHint}
            choices={conditions}
            value={value.condition}
            onChange={(condition) => onChange(withCondition(value, condition as ReturnCondition))}
          />
          <ChecklistField
            label={of === 'release' ? 'Release inspection checklist' : 'Return inspection checklist'}
            hint={checklistHint}
            kind="item"
            value={value.condition_checklist}
            onChange={(condition_checklist) => onChange({ ...value, condition_checklist })}
          />
        </>
      )}
      <TextAreaField
        className="form-grid__wide"
        name="remarks"
        label={of ? `${remarksLabel} (optional)` : 'Reason (required)'}
        hint={remarksHint}
        placeholder={placeholder}
        rows={4}
        maxLength={5_000}
        required={!of}
        value={value.remarks}
        onChange={(remarks) => onChange({ ...value, remarks })}
      />
    </fieldset>
  );
}
