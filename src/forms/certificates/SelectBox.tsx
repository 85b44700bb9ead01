import type { ReactNode } from 'react';
import './SelectBox.css';

type Props = {
  /** Without one, there is nothing to tick. */
  label: string | false;
  checked: boolean;
  disabled?: boolean;
  onChange: () => void;
  children: ReactNode;
};

/** A person of a register with the box that ticks their certificate. */
export function SelectBox({ label, checked, disabled, onChange, children }: Props) {
  if (!label) return children;
  return (
    <div className="certificate-select">
      <label>
        <input type="checkbox" aria-label={label} checked={checked} disabled={disabled} onChange={onChange} />
      </label>
      {children}
    </div>
  );
}
