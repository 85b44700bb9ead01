import { createContext, type ReactNode, useContext, useId } from 'react';
import { savedText } from '@/app/dates/savedText';
import { Button } from './Button';
import { bringIntoView } from './bringIntoView';
import { useRefusal } from './refusedFields';
import './Field.css';

const FieldContext = createContext<{ describedBy?: string; invalid?: boolean; required?: boolean }>({});

type Props = {
  /** Of the control: a form may know by it why the field was refused. */
  name?: string;
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  /** What a colleague has saved here meanwhile, in words, and how to take it over. */
  theirs?: { text: string; take: () => void };
  required?: boolean;
  className?: string;
  children: (id: string) => ReactNode;
};

/** A control with its label, hint and error; the control inside is tied to all three. */
export function Field({
  name,
  label,
  hint,
  error: ownError,
  theirs,
  required,
  className = '',
  children,
}: Props) {
  const refused = useRefusal(name);
  const error = ownError || refused;
  const id = useId();
  const hintId = `${id}-hint`;
  const errorId = `${id}-error`;
  const theirsId = `${id}-theirs`;
  const describedBy =
    [hint && hintId, error && errorId, theirs && theirsId].filter(Boolean).join(' ') || undefined;
  return (
    <div className={`field ${className}`.trim()}>
      <label className="field__label" htmlFor={id}>
        {label}
        {required && (
          <span className="field__required" aria-hidden>
            {' *'}
          </span>
        )}
      </label>
      <FieldContext value={{ describedBy, invalid: Boolean(error || theirs), required }}>
        {children(id)}
      </FieldContext>
      {hint && (
        <p className="field__hint" id={hintId}>
          {hint}
        </p>
      )}
      {error && (
        <p className="field__error" id={errorId} role="alert" ref={bringIntoView}>
          {error}
        </p>
      )}
      {theirs && (
        <p className="field__error" id={theirsId} role="alert" ref={bringIntoView}>
          {theirs.text ? `Someone else saved “${theirs.text}”.` : 'Someone else emptied this.'}{' '}
          <Button size="sm" onClick={theirs.take}>
            Use this
          </Button>
        </p>
      )}
    </div>
  );
}

/** For the field around a control, what a colleague has saved meanwhile, as people write it. */
export function theirsOf(
  saved: unknown,
  take: ((text: string) => void) | undefined,
  shownAs: (text: string) => string = savedText,
) {
  const text = String(saved ?? '');
  return saved === undefined ? undefined : { text: shownAs(text), take: () => take?.(text) };
}

/** What the surrounding field says about the control in it. */
export function useFieldAttributes() {
  const { describedBy, invalid, required } = useContext(FieldContext);
  return {
    'aria-describedby': describedBy,
    'aria-invalid': invalid || undefined,
    'aria-required': required || undefined,
  };
}
