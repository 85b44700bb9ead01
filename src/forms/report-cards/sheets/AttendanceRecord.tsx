/*
 * Lays out one column per month and one row per entry of attendanceRows, closed by a total column.
 * Counting and labels come from the cardMonths rules; here a figure of zero is merely left as an
 * empty cell.
 */
import type { ReportAttendanceMonth } from '../api';
import { attendanceRows, attendanceTotal, daysWithoutRecord, shortMonthLabel } from '../rules/cardMonths';

/** The learner's attendance by month. */
export function AttendanceRecord({ months }: { months: readonly ReportAttendanceMonth[] }) {
  // Decides whether the table gets a footer, and is the figure printed in it. That footer spans
  // the months plus the label and total columns, so eleven months need a colSpan of 13.
  const blank = daysWithoutRecord(months);
  return (
    <table className="card-table card-attendance">
      <thead>
        <tr>
          <th scope="col">Month</th>
          {months.map(({ month }) => (
            <th key={month} scope="col">
              {shortMonthLabel(month)}
            </th>
          ))}
          <th scope="col">Total</th>
        </tr>
      </thead>
      <tbody>
        {attendanceRows.map(([label, figure]) => (
          <tr key={figure}>
            <th scope="row">{label}</th>
            {months.map((month) => (
              <td key={month.month}>{month[figure] || ''}</td>
            ))}
            <td>{attendanceTotal(months, figure) || ''}</td>
          </tr>
        ))}
      </tbody>
      {blank && (
        <tfoot>
          <tr>
            <td colSpan={months.length + 2}>Class days without attendance on record: {blank}</td>
          </tr>
        </tfoot>
      )}
    </table>
  );
}
