/*
 * Lays out a list of learners as a paper with totals, a summary by section and a roster, for the
 * screen and for print alike. The counting and grouping rules come from `demographics`, so the
 * totals, the summary and its last row rest on the same `countsOf`. The print function renders the
 * same component and hands over the stylesheet as text, beside the plain import that styles the
 * page.
 */
import { fullDateLabel } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { directoryPersonName } from '@/app/personNames';
import { Table } from '@/app/ui/table/Table';
import { orDash } from '@/papers/orDash';
import { printPaper } from '@/papers/printPaper';
import {
  countsOf,
  type DemographicCounts,
  type DemographicFilters,
  type DemographicRow,
  groupsOf,
  isTruthyFlag,
  scopeLine,
  sexLabel,
} from './demographics';
import './DemographicReport.css';
import style from './DemographicReport.css?inline';

/**
 * The rows are printed as given. `filters`, `sectionName` and `search` only describe the choice in
 * the heading, so the caller must pass rows to which they have already been applied.
 */
export type DemographicReportProps = {
  rows: readonly DemographicRow[];
  school?: string;
  year?: string;
  filters: DemographicFilters;
  sectionName?: string;
  search?: string;
};

/**
 * The last six heads must keep the order of the cells in `Counts`; the first three belong to the
 * cells that `groupsOf` fills.
 */
const summaryHeads = ['Grade', 'Section', 'Subsection', 'Total', 'Male', 'Female', 'IP', '4Ps', 'Both'];
const rosterHeads = ['No.', 'Learner', 'LRN', 'Sex', 'Grade', 'Section / subsection', 'IP', '4Ps'];

/** Who the learners of the list are: counts by section, and their names. */
export function DemographicReport({
  rows,
  school,
  year,
  filters,
  sectionName,
  search,
}: DemographicReportProps) {
  // Counted from all rows rather than added up from the groups, because a flag count may be null
  // and couldn't be summed.
  const all = countsOf(rows);
  // The roster runs through these blocks in turn, and its numbers start again in each. With 20
  // male and 15 female learners it goes from 1 to 20, then from 1 to 15. Within a block the order
  // of `rows` is kept.
  const blocks = ['Male', 'Female', 'Unspecified'].map((label) => ({
    label,
    learners: rows.filter(({ sex }) => sexLabel(sex) === label),
  }));
  // The history filter outweighs the year: its rows may come from several years, so no single one
  // could head the paper.
  const period = filters.history ? 'All records since 2021' : `School Year ${year || 'Current'}`;
  return (
    <article
      className="demographic-report"
      data-running-head={['Learner Profile and Demographic Report', school, period]
        .filter(Boolean)
        .join(' · ')}
    >
      <header>
        <p>Republic of the Philippines · Morvad</p>
        <h2>{school || 'Authorized school'}</h2>
        <h3>Learner Profile and Demographic Report</h3>
        <p>
          {period} · Generated {fullDateLabel(manilaDate())}
        </p>
        <p>Scope: {scopeLine(filters, sectionName, search)}</p>
      </header>
      <ul className="demographic-report__totals">
        <li>{all.total} learners</li>
        <li>{all.male} male</li>
        <li>{all.female} female</li>
        <li>{orDash(all.ip)} IP</li>
        <li>{orDash(all.fourPs)} 4Ps</li>
        <li>{orDash(all.both)} IP and 4Ps</li>
      </ul>
      <h4>Summary by grade, section, and subsection</h4>
      <Table>
        <Heads names={summaryHeads} />
        <tbody>
          {groupsOf(rows).map(({ grade, section, subsection, counts }) => (
            <tr key={[grade, section, subsection].join(' ')}>
              <td>{grade || '—'}</td>
              <td>{section}</td>
              <td>{subsection}</td>
              <Counts {...counts} />
            </tr>
          ))}
          <tr className="demographic-report__total">
            <th colSpan={3} scope="row">
              Total
            </th>
            <Counts {...all} />
          </tr>
        </tbody>
      </Table>
      <h4>Learner roster</h4>
      <Table>
        <Heads names={rosterHeads} />
        <tbody>
          {blocks.flatMap(({ label, learners }) =>
            learners.map((learner, index) => (
              <tr key={learner.id}>
                <td>{index + 1}</td>
                <td>{directoryPersonName(learner)}</td>
                <td>{learner.lrn || '—'}</td>
                <td>{label}</td>
                <td>{learner.grade_level}</td>
                <td>{learner.section_name || '—'}</td>
                <td>{tick(learner.is_ip_learner)}</td>
                <td>{tick(learner.is_4ps)}</td>
              </tr>
            )),
          )}
        </tbody>
      </Table>
      <footer>
        Generated from authorized learner records. Profile flags reflect the most recently saved Other
        information.
      </footer>
    </article>
  );
}

/**
 * Undefined means that the reader isn't told, which a blank would hide: a blank says that the flag
 * is known and not set. Null, 0 and false all give a blank.
 */
function tick(flag: unknown): string {
  if (flag === undefined) return '—';
  return isTruthyFlag(flag) ? '✓' : '';
}

/**
 * The names double as React keys, so a list of heads can't hold the same name twice.
 */
function Heads({ names }: { names: string[] }) {
  return (
    <thead>
      <tr>
        {names.map((name) => (
          <th key={name}>{name}</th>
        ))}
      </tr>
    </thead>
  );
}

/**
 * The object is built anew to fix the order of the cells, since `Object.entries` follows the order
 * in which the keys are written here. Changing it would put counts under the wrong heads. Each
 * count passes through `orDash` because the last three may be null.
 */
function Counts({ total, male, female, ip, fourPs, both }: DemographicCounts) {
  return (
    <>
      {Object.entries({ total, male, female, ip, fourPs, both }).map(([name, count]) => (
        <td key={name}>{orDash(count)}</td>
      ))}
    </>
  );
}

/** Call it while the click is handled. */
export const printDemographicReport = (report: DemographicReportProps): Promise<void> =>
  printPaper(() => ({
    title: 'Learner Profile and Demographic Report',
    body: <DemographicReport {...report} />,
    margin: 12,
    styles: style,
  }));
