/*
 * Frames the grades of a year with a column for each entry of `terms`, between the learning area
 * and the final grade with its remarks; the rows given as children must keep that order of cells.
 */
import type { ReactNode } from 'react';
import { terms } from '../rules/cardSubjects';

/** A year's grades; its rows are `ReportSubjectRows`. */
export function SubjectTable({ children }: { children: ReactNode }) {
  return (
    <table className="card-table year-grades">
      <thead>
        <tr>
          <th scope="col">Learning Area</th>
          {terms.map((term) => (
            <th key={term} scope="col">
              Term {term}
            </th>
          ))}
          <th scope="col">Final Grade</th>
          <th scope="col">Remarks</th>
        </tr>
      </thead>
      <tbody>{children}</tbody>
    </table>
  );
}
