import type { ReactNode } from 'react';
import './RegisterPanel.css';

type Props = {
  title: ReactNode;
  /** Of which term or event the certificates are. */
  of?: ReactNode;
  /** How many are listed. */
  count: string;
  /** Stands in the heading. */
  figures?: ReactNode;
  children: ReactNode;
};

/** The list of a register under one low line that says what it holds. */
export function RegisterPanel({ title, of, count, figures, children }: Props) {
  return (
    <section className="certificate-register">
      <header>
        <h2>{title}</h2>
        {of && <p>{of}</p>}
        {figures}
        <p className="certificate-register__count">{count}</p>
      </header>
      {children}
    </section>
  );
}
