import type { ReactNode } from 'react';
import './AmountLines.css';

type Line = { what: ReactNode; about?: ReactNode; amount: string };

/** What an amount is made up of, line by line, with the sum below. */
export function AmountLines({ lines, total }: { lines: readonly Line[]; total?: Line }) {
  return (
    <ul className="amount-lines">
      {[...lines, ...(total ? [total] : [])].map(({ what, about, amount }, index) => (
        // A line has no identity but its place.
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        <li key={index}>
          <span>
            {what} {about && <small>{about}</small>}
          </span>
          <span>{amount}</span>
        </li>
      ))}
    </ul>
  );
}
