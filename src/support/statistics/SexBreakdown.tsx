/*
 * Shows how learners divide into male and female, first for the whole scope and then for each
 * grade of the current year. Both cards turn counts into bar widths through part. The first card
 * divides by the sum of both sexes, while the grade rows divide by the total that comes with each
 * grade.
 */
import { Link } from 'react-router';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { gradePath } from './links';
import type { PopulationStatistics } from './records';

type Props = { statistics: PopulationStatistics; scope: string };
/**
 * The year is the id of the current school year, carried in each row because the column's link
 * needs it and the columns are defined outside the component.
 */
type GradeRow = { grade: number; year: number; male: number; female: number; total: number };

/**
 * A percentage: 18 of 40 gives 45. An empty whole gives 0, since 0 / 0 would put NaN into a width.
 */
const part = (count: number, whole: number) => (whole ? (count / whole) * 100 : 0);

const columns: RecordColumn<GradeRow>[] = [
  { label: 'Grade level', cell: ({ grade, year }) => <Link to={gradePath(grade, year)}>Grade {grade}</Link> },
  { label: 'Male', cell: ({ male }) => grouped(male) },
  { label: 'Female', cell: ({ female }) => grouped(female) },
  { label: 'Total', cell: ({ total }) => <strong>{grouped(total)}</strong> },
  {
    label: 'Distribution',
    // The coloured spans hold no text, so the label gives the counts to screen readers. The widths
    // add up to 100 only when total equals male plus female: 18 and 22 of 40 give 45% and 55%.
    cell: ({ grade, male, female, total }) => (
      <span
        role="img"
        className="population-split"
        aria-label={`Grade ${grade}: ${male} male and ${female} female`}
      >
        <span data-sex="male" style={{ width: `${part(male, total)}%` }} />
        <span data-sex="female" style={{ width: `${part(female, total)}%` }} />
      </span>
    ),
  },
];

/** Learners whose sex isn't recorded are in no share. */
export function SexBreakdown({ statistics, scope }: Props) {
  // A grade in scope_grades without an entry in sex_by_grade still gets a row, filled with zeros,
  // so the table covers the whole scope.
  const { current, sex_summary, sex_by_grade, scope_grades } = statistics;
  // Recomputed from the two counts, so both shares refer to the same whole. They are rounded
  // separately: 1 and 7 of 8 are 12.5 and 87.5, shown as 13% and 88%.
  const base = sex_summary.male + sex_summary.female;
  return (
    <div className="population__pair">
      <Card
        title="Male and female breakdown"
        eyebrow={`${current.label} · ${scope}`}
        aside={<strong>{grouped(base)} learners</strong>}
      >
        {(['male', 'female'] as const).map((sex) => (
          <p key={sex} className="population-share">
            <span>{sex === 'male' ? 'Male' : 'Female'}</span>
            <span className="population-split">
              <span data-sex={sex} style={{ width: `${part(sex_summary[sex], base)}%` }} />
            </span>
            <strong>{grouped(sex_summary[sex])}</strong> {Math.round(part(sex_summary[sex], base))}%
          </p>
        ))}
      </Card>
      <Card title="Male and female by grade level">
        <p>Current-year learner count for every grade in the selected population scope.</p>
        <RecordTable
          label="Male and female by grade level"
          columns={columns}
          rows={scope_grades.map((grade) => ({
            grade,
            year: current.id,
            ...(sex_by_grade[grade] ?? { male: 0, female: 0, total: 0 }),
          }))}
          keyOf={({ grade }) => grade}
        />
      </Card>
    </div>
  );
}
