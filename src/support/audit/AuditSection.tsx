/*
 * Draws a section whose heading is a button that folds its body; whether it is open is up to the
 * caller. The children are mounted only while it is open, so closing it discards their state.
 */
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import './AuditSection.css';

type Props = {
  eyebrow: string;
  title: string;
  note: string;
  open: boolean;
  onToggle: () => void;
  children: ReactNode;
};

/** A part of the log that loads when it is opened. */
export function AuditSection({ eyebrow, title, note, open, onToggle, children }: Props) {
  // Gives each section its own id, so two on one page don't point at the same body.
  const id = useId();
  return (
    <section className="audit-section">
      <button type="button" aria-expanded={open} aria-controls={id} onClick={onToggle}>
        <span className="audit-section__text">
          <span className="eyebrow">{eyebrow}</span>
          <strong>{title}</strong>
          <small>{note}</small>
        </span>
        <span className="audit-section__turn" data-print="hide">
          {open ? 'Hide' : 'Show'} <ChevronDown size={16} aria-hidden />
        </span>
      </button>
      <div id={id} className="audit-section__body" hidden={!open}>
        {open && children}
      </div>
    </section>
  );
}
