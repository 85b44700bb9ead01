/*
 * Draws a button for each choice and marks the current one as pressed. It keeps no state: a press
 * calls `onChange`, and the mark moves when the parent passes the new value.
 */
import { Button } from './Button';
import './ChoiceButtons.css';

type Props<Value extends string | number> = {
  label: string;
  /**
   * Values serve as React keys, so they must differ.
   */
  choices: readonly { value: Value; label: string }[];
  value: Value;
  onChange: (value: Value) => void;
};

/** A choice among a few values that are all in sight. */
export function ChoiceButtons<Value extends string | number>({
  label,
  choices,
  value,
  onChange,
}: Props<Value>) {
  return (
    <fieldset className="choice-buttons" aria-label={label}>
      {choices.map((choice) => (
        <Button
          key={choice.value}
          size="sm"
          aria-pressed={choice.value === value}
          onClick={() => onChange(choice.value)}
        >
          {choice.label}
        </Button>
      ))}
    </fieldset>
  );
}
