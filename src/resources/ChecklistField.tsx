/*
 * Draws one checkbox for each item that the given kind of checklist has, while the caller holds
 * the value.
 */
import { Checkbox } from '@/app/ui/Checkbox';
import type { StoredChecklist } from './conditions';
import { type ChecklistKind, checklistItems } from './slips/conditionChecklist';
import './ChecklistField.css';

type Props = {
  label: string;
  hint?: string;
  kind: ChecklistKind;
  value: StoredChecklist;
  onChange: (value: StoredChecklist) => void;
};

/** What is found at an inspection, box by box. */
export function ChecklistField({ label, hint, kind, value, onChange }: Props) {
  // A tick hands on a copy with one key replaced, so marks under keys that this kind doesn't list
  // are kept. A missing key shows as unticked.
  return (
    <fieldset className="checklist-field">
      <legend className="field__label">{label}</legend>
      {checklistItems[kind].map(([key, name]) => (
        <Checkbox
          key={key}
          label={name}
          value={Boolean(value[key])}
          onChange={(ticked) => onChange({ ...value, [key]: ticked })}
        />
      ))}
      {hint && <p className="field__hint">{hint}</p>}
    </fieldset>
  );
}
