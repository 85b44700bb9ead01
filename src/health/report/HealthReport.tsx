/*
 * Lays out the health report for paper, either as one row per learner or as the number of learners
 * with each BMI remark. HealthReport takes data that is already loaded, together with the filters
 * it was asked for with, and puts heading, totals and signatories around one of two tables. Both
 * tables get their head row from Heads. The totals and the coverage come ready from the summary,
 * so nothing is counted here from the listed learners.
 */
import { momentText, nowIso } from '@/app/dates/clock';
import { orDash } from '@/papers/orDash';
import { SupportReport } from '@/papers/SupportReport';
import type { HealthFilters, HealthLearner, HealthWorkspaceData } from '../records';
import { formatHealthDate } from '../texts';
import { filterText } from './filterText';

export type HealthReportProps = {
  data: HealthWorkspaceData;
  filters: HealthFilters;
  /** How many learners have which result, in place of who has which. */
  statistics?: boolean;
};

export function HealthReport({ data, filters, statistics = false }: HealthReportProps) {
  const { summary, school, school_year, prepared_by, students, charts } = data;
  // A missing, empty or 0 term turns into NaN or 0 and so means the whole year; '2' gives "Term
  // 2".
  const period = Number(filters.term) ? `Term ${filters.term}` : 'Whole school year';
  // Empty when the report is about everyone, and then the "Only:" line is left out.
  const shown = filterText(filters, data);
  return (
    <SupportReport
      schoolName={school?.name}
      title={statistics ? 'HEALTH STATISTICS REPORT' : 'LEARNER HEALTH RECORDS'}
      subtitle={`School Year ${school_year?.year_label ?? ''} · ${period}`}
      signatories={[
        { name: prepared_by, position: 'Prepared by' },
        { name: null, position: 'School Health Personnel' },
        { name: school?.principal_name, position: 'School Principal' },
      ]}
      note={`Current authorized filters applied. Generated ${momentText(nowIso())}.`}
    >
      <p>
        Learners: {summary.learners} · Measured: {summary.measured} · Unmeasured: {summary.unmeasured} ·
        Coverage: {summary.coverage}%
      </p>
      {shown && <p>Only: {shown}</p>}
      <table className="records">
        {statistics ? <Distribution entries={charts.bmi_distribution} /> : <Learners students={students} />}
      </table>
    </SupportReport>
  );
}

/**
 * Widths are percentages of the table, and the names serve as React keys, so they must differ
 * within one table.
 */
function Heads({ columns }: { columns: [name: string, width: number][] }) {
  return (
    <thead>
      <tr>
        {columns.map(([name, width]) => (
          <th key={name} scope="col" style={{ width: `${width}%` }}>
            {name}
          </th>
        ))}
      </tr>
    </thead>
  );
}

function Distribution({ entries }: { entries: HealthWorkspaceData['charts']['bmi_distribution'] }) {
  return (
    <>
      <Heads
        columns={[
          ['BMI screening remark', 70],
          ['Learners', 30],
        ]}
      />
      <tbody>
        {entries.map(({ label, value }) => (
          <tr key={label}>
            <td>{label}</td>
            <td>{value}</td>
          </tr>
        ))}
      </tbody>
    </>
  );
}

/**
 * The widths add up to 100 (27 + 15 + 11 + 15 + 14 + 18); widening one column means narrowing
 * another.
 */
const learnerColumns: [name: string, width: number][] = [
  ['Learner / LRN', 27],
  ['Grade / Section', 15],
  ['Measured', 11],
  ['Height / Weight', 15],
  ['BMI / Screening remark', 14],
  ['Health notes', 18],
];

/**
 * A learner without a measurement has null for health and still gets a full row: "Unmeasured",
 * then dashes, so that the cells stay under their heads.
 */
function Learners({ students }: { students: HealthLearner[] }) {
  return (
    <>
      <Heads columns={learnerColumns} />
      <tbody>
        {students.map(({ id, name, lrn, grade_level, section_name, health }) => (
          <tr key={id}>
            <td>
              {name}
              <small>{lrn}</small>
            </td>
            <td>
              {grade_level} / {section_name}
            </td>
            <td>{health ? formatHealthDate(health.measurement_date) : 'Unmeasured'}</td>
            <td>{health ? `${health.height_cm} cm / ${health.weight_kg} kg` : '—'}</td>
            <td>
              {orDash(health?.bmi)}
              <small>{health?.bmi_category}</small>
            </td>
            <td>{orDash(health?.remarks)}</td>
          </tr>
        ))}
      </tbody>
    </>
  );
}
