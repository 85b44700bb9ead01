/*
 * Shows a learner's month as tiles of figures under a heading, with a note below when some days
 * are incomplete.
 */
import { counted } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import type { Sf2Learner } from '../api';
import './MonthlySummary.css';

export function MonthlySummary({ learner, title }: { learner: Sf2Learner; title: string }) {
  const incomplete = learner.incomplete_days?.length ?? 0;
  // A missing count shows as 0. The dash needs days_recorded to be exactly 0: when that field is
  // missing, the rate is shown, as 0% if it is missing too. The labels also serve as React keys
  // below, so no two may be alike.
  const tiles = [
    ['Eligible class days', learner.eligible_class_days ?? 0],
    ['Present', learner.present ?? 0],
    ['Late', learner.late ?? 0],
    ['Absent', learner.absent ?? 0],
    ['Cutting class', learner.cutting_class ?? 0],
    ['Half days', learner.half_day_count ?? 0],
    // Before the first mark of a month nobody has missed anything.
    ['Attendance rate', learner.days_recorded === 0 ? '—' : `${learner.attendance_rate ?? 0}%`],
  ] as const;
  return (
    <section className="monthly-summary">
      <header>
        <p className="eyebrow">Monthly summary</p>
        <h3>{title}</h3>
      </header>
      <div className="monthly-summary__tiles">
        {tiles.map(([label, value]) => (
          <MetricTile key={label} label={label} value={value} />
        ))}
      </div>
      {incomplete > 0 && (
        <p className="monthly-summary__incomplete">
          {counted(incomplete, 'day')} incomplete: periods without a mark don’t count as missed.
        </p>
      )}
    </section>
  );
}
