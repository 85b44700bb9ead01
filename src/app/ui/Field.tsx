import { createContext, type ReactNode, useContext, useId } from 'react';
import { bringIntoView } from './bringIntoView';
import './Field.css';

const FieldContext = createContext<{ describedBy?: string; invalid?: boolean; required?: boolean }>({});

type Props = {
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  required?: boolean;
  className?: string;
  children: (id: string) => ReactNode;
};

/** A control with its label, hint and error; the control inside is tied to all three. */
export function Field({ label, hint, error, required, className = '', children }: Props) {
  const id = useId();
  const hintId = `${id}-hint`;
  const errorId = `${id}-error`;
  const describedBy = [hint ? hintId : '', error ? errorId : ''].filter(Boolean).join(' ') || undefined;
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
      <FieldContext value={{ describedBy, invalid: Boolean(error), required }}>{children(id)}</FieldContext>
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
    </div>
  );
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
