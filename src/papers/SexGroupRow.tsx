import './SexGroupRow.css';

/** The row that heads the boys or the girls in the grade tables of the class record. */
export function SexGroupRow({ label, columnCount }: { label: string; columnCount: number }) {
  return (
    <tr className="sex-group-row">
      <th className="student-column sex-group-label" scope="rowgroup">
        {label}
      </th>
      <td colSpan={columnCount - 1} aria-hidden="true" />
    </tr>
  );
}
