/*
 * Draws a group of radio buttons under one legend, with the chosen value held by the caller. A
 * problem from the caller or from a refused save is read out below the choices.
 */
import { useRefusal } from './refusedFields';
import './RadioField.css';

type Props<Value extends string> = {
  label: string;
  name: string;
  /**
   * Each value is also the React key, so it must occur once.
   */
  choices: readonly { value: Value; label: string; text?: string }[];
  value: Value;
  error?: string;
  onChange: (value: Value) => void;
};

/** A choice among a few that are all in sight, each with a line of explanation where it needs one. */
export function RadioField<Value extends string>({
  label,
  name,
  choices,
  value,
  error,
  onChange,
}: Props<Value>) {
  const refused = useRefusal(name);
  // The caller's error goes first; an empty string counts as none and lets the refusal through.
  const problem = error || refused;
  return (
    <fieldset className="radio-field">
      <legend>{label}</legend>
      {choices.map((choice) => (
        <label key={choice.value}>
          <input
            type="radio"
            name={name}
            checked={choice.value === value}
            onChange={() => onChange(choice.value)}
          />
          <span>
            <strong>{choice.label}</strong>
            {choice.text && <small>{choice.text}</small>}
          </span>
        </label>
      ))}
      {problem && (
        <p className="field__error" role="alert">
          {problem}
        </p>
      )}
    </fieldset>
  );
}
