/*
 * Draws label and value pairs as a description list. Texts pass through `EmailText`, which lets an
 * address break before its "@"; other nodes are drawn as given.
 */
import type { ReactNode } from 'react';
import { EmailText } from './EmailText';
import './FactList.css';

/**
 * The label is also the React key, so it must be unique within a list. A value of 0 is shown as 0,
 * not as a dash.
 */
type Fact = readonly [label: string, value: ReactNode];

/** Labels with their values. What isn't known shows a dash. */
export function FactList({ facts, className = '' }: { facts: readonly Fact[]; className?: string }) {
  return (
    <dl className={`fact-list ${className}`.trim()}>
      {facts.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>
            {value === undefined || value === null || value === '' ? (
              '—'
            ) : typeof value === 'string' ? (
              <EmailText address={value} />
            ) : (
              value
            )}
          </dd>
        </div>
      ))}
    </dl>
  );
}
