import type { ReactNode } from 'react';
import { performanceDescriptors } from '../rules/cardGrades';

/** What the grades stand for; the card may put a head above them. */
export function Descriptors({ head }: { head?: ReactNode }) {
  return (
    <table className="card-table">
      {head}
      <tbody>
        {performanceDescriptors.map((row) => (
          <tr key={row[0]}>
            {row.map((text) => (
              <td key={text}>{text}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
