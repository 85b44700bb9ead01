/*
 * Tabulates the loaded series with one row per school year and, between the fixed columns, one
 * column per grade in scope. The averages and annual changes are taken as they come with each year
 * and are not worked out again here.
 */
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { signed } from './analysis';
import type { PopulationStatistics, PopulationYear } from './records';

export function YearTable({ statistics }: { statistics: PopulationStatistics }) {
  const { series, scope_grades, trend, methodology } = statistics;
  // Built inside the component because the number of grade columns depends on scope_grades: a
  // scope of one grade gives a single such column.
  const columns: RecordColumn<PopulationYear>[] = [
    {
      label: 'School year',
      cell: ({ label, current }) => (
        <>
          <strong>{label}</strong> {current && <Badge tone="success">Current</Badge>}
        </>
      ),
    },
    ...scope_grades.map((grade) => ({
      label: `Grade ${grade}`,
      // The optional access tolerates a year without a grades record, and a grade missing from it
      // counts as 0, so the cell never receives undefined.
      cell: ({ grades }: PopulationYear) => grouped(grades?.[grade] ?? 0),
    })),
    { label: 'Male', cell: ({ male }) => male },
    { label: 'Female', cell: ({ female }) => female },
    { label: 'Unspecified', cell: ({ unspecified }) => unspecified },
    { label: 'Total', cell: ({ selected_total }) => <strong>{grouped(selected_total)}</strong> },
    { label: 'Sections', cell: ({ selected_sections }) => selected_sections },
    { label: 'Average', cell: ({ selected_average }) => selected_average },
    { label: 'Annual change', cell: ({ selected_change }) => signed(selected_change) },
  ];
  return (
    <Card title="Exact multi-year statistical table">
      <p>{trend}</p>
      <RecordTable
        className="population__years"
        label="School years"
        columns={columns}
        rows={series}
        keyOf={({ id }) => id}
      />
      <p className="population__method">{methodology}</p>
    </Card>
  );
}
