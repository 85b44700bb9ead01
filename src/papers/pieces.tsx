import type { ReactNode } from 'react';
import { type Signatory, signatoryName } from './signatoryName';
import './paper.css';

type DocumentTitleProps = { title: string; subtitle?: string; children?: ReactNode };

/** Stands below the letterhead. */
export function DocumentTitle({ title, subtitle, children }: DocumentTitleProps) {
  return (
    <div className="document-title">
      <strong>{title}</strong>
      {subtitle && <span>{subtitle}</span>}
      {children}
    </div>
  );
}

/** The table of labels and values above a paper's list. */
export function MetaTable({ rows }: { rows: [label: string, value: ReactNode][][] }) {
  return (
    <table className="meta">
      <tbody>
        {rows.map((row) => (
          <tr key={row[0]?.[0]}>
            {row.map(([label, value]) => [
              <th key={`${label}-label`} scope="row">
                {label}
              </th>,
              <td key={label}>{value}</td>,
            ])}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

type LearnerGroupProps<T> = {
  /** MALE or FEMALE, as `splitBySex` has them. */
  label: string;
  learners: readonly T[];
  columnCount: number;
  /** The row of a learner; the number counts within the group. */
  children: (learner: T, number: number) => ReactNode;
};

/** The boys or the girls of a list: a row with the group's name, and a row for each learner. */
export function LearnerGroup<T>({ label, learners, columnCount, children }: LearnerGroupProps<T>) {
  return (
    <>
      <tr className="group">
        <td colSpan={columnCount}>{label}</td>
      </tr>
      {learners.map((learner, index) => children(learner, index + 1))}
    </>
  );
}

type SignatureProps = {
  name: Signatory;
  position: string;
  /** Printed in place of a missing name. */
  fallback?: string;
  /** Stands above the line, such as "Prepared by:". */
  label?: string;
  className?: string;
  /** Stands below the position, such as a line for the date. */
  children?: ReactNode;
};

/** A line to sign on, with the printed name and what its bearer is. */
export function Signature({
  name,
  position,
  fallback = position,
  label,
  className = '',
  children,
}: SignatureProps) {
  return (
    <div className={`signature ${className}`.trim()}>
      {label && <div className="label">{label}</div>}
      <div className="line">{signatoryName(name, fallback)}</div>
      <div className="position">{position}</div>
      {children}
    </div>
  );
}

/** Signatures side by side. */
export function Signatures({ children }: { children: ReactNode }) {
  return <div className="signature-grid">{children}</div>;
}
