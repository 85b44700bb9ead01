/*
 * Passes health figures to MiniBarChart, renaming each value to the total it takes.
 */
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import type { ChartEntry } from '../records';
import './HealthChart.css';

/**
 * Shared by the health pages and the insight dialog.
 */
type Props = {
  title: string;
  entries: readonly ChartEntry[];
  tone?: 'blue' | 'green';
  /** False where one learner may stand in several bars. */
  summed?: boolean;
  /** The learners of the whole chart. */
  onOpen?: () => void;
};

/**
 * With onOpen the title becomes a button, otherwise it stays plain text. A summed that is left out
 * goes on as undefined, not as false.
 */
export function HealthChart({ title, entries, tone = 'blue', summed, onOpen }: Props) {
  return (
    <section className="health-chart">
      <MiniBarChart
        title={
          onOpen ? (
            <button type="button" className="health-chart__button" onClick={onOpen}>
              {title}
            </button>
          ) : (
            title
          )
        }
        tone={tone}
        summed={summed}
        data={entries.map(({ label, value }) => ({ label, total: value }))}
      />
    </section>
  );
}
