/*
 * Shows on screen what a section adds to the monthly SF4, taken ready-made from the report's
 * `sf4_contribution`. The component picks the row and the month, and two small helpers turn its
 * figures into tiles: one for a count or rate split by sex, one for a movement over time. Nothing
 * is added up here, so totals that disagree with their parts come from the report.
 */
import { Link } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { Card } from '@/app/ui/Card';
import { MetricTile } from '@/app/ui/MetricTile';
import type { MovementFigures, SexTriple, Sf2Report } from '../api';
import './Sf4Contribution.css';

type MetricProps = { label: string; figures?: SexTriple; unit?: string };

/**
 * The total is the headline and the split by sex the hint: 90, 95 and 92 with the unit % give
 * "92%" above "M 90% · F 95%".
 */
function Sf4ContributionMetric({ label, figures, unit = '' }: MetricProps) {
  // A missing triple and a missing field both read as 0.
  const { male = 0, female = 0, total = 0 } = figures ?? {};
  return (
    <MetricTile label={label} value={`${total}${unit}`} hint={`M ${male}${unit} · F ${female}${unit}`} />
  );
}

/**
 * The headline repeats the cumulative total. With totals of 3 before, 1 this month and 4 at the
 * end, the tile shows 4 above "Previous 3 · This month 1 · Cumulative 4".
 */
function Sf4ContributionMovement({ label, figures }: { label: string; figures?: MovementFigures }) {
  const { previous, month, end } = figures ?? {};
  const parts = [
    `Previous ${previous?.total ?? 0}`,
    `This month ${month?.total ?? 0}`,
    `Cumulative ${end?.total ?? 0}`,
  ];
  return <MetricTile label={label} value={end?.total ?? 0} hint={parts.join(' · ')} />;
}

/** The section's row of the school's monthly SF4. */
export function Sf4Contribution({ report }: { report: Sf2Report }) {
  // Access decides about the link alone; the card is shown either way. The hook has to stay above
  // the early return, since React needs the same hooks on every render.
  const { canViewSf4: canOpenSf4 } = useWorkspace().access;
  const { sf4_contribution: row, month } = report;
  if (!row) return null;
  return (
    <section aria-label="This SF2 section contribution to SF4" data-print="hide">
      <Card
        eyebrow="Monthly SF4 contribution"
        title={[row.grade_name, row.section].filter(Boolean).join(' · ')}
        actions={
          canOpenSf4 && (
            <Link className="button button--secondary" to={`/reports/sf4?month=${month}`}>
              Open school SF4
            </Link>
          )
        }
      >
        <p>
          {row.source_section === row.section
            ? 'This section contributes one row to the school SF4.'
            : `Reported as subsection ${row.section} from ${row.source_section}.`}
        </p>
        <div className="sf4-contribution__tiles">
          <Sf4ContributionMetric label="Registered learners" figures={row.registered} />
          <Sf4ContributionMetric label="Average daily attendance" figures={row.attendance?.daily_average} />
          <Sf4ContributionMetric label="Attendance rate" figures={row.attendance?.percentage} unit="%" />
        </div>
        <h3>
          Learner movement <small>Previous · this month · cumulative</small>
        </h3>
        <div className="sf4-contribution__tiles">
          <Sf4ContributionMovement label="NLPA" figures={row.nlpa} />
          <Sf4ContributionMovement label="Transferred out" figures={row.transferred_out} />
          <Sf4ContributionMovement label="Transferred in" figures={row.transferred_in} />
        </div>
        <small>For on-screen review only · excluded from SF2 printing and downloads.</small>
      </Card>
    </section>
  );
}
