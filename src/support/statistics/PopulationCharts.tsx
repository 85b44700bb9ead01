/*
 * Draws four charts and a snapshot list from statistics that are already loaded. The charts over
 * the years read the series, while those per grade and the list share one array worked out from
 * the current year. Chart frames each of them with a text and, for two of them, a button. Those
 * buttons hand a metric to onOpen, and the caller decides what to do with it.
 */
import type { ReactNode } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted, grouped } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { type PopulationMetric, populationMetrics } from './analysis';
import { type PopulationScope, type PopulationStatistics, populationScopes } from './records';

type Props = {
  statistics: PopulationStatistics;
  /**
   * The key and not its label, as the second chart changes its title and text when it is 'all'.
   */
  scope: PopulationScope;
  onOpen: (metric: PopulationMetric) => void;
};

/**
 * Taken by position: the first and the fourth entry of populationMetrics. Reordering that array
 * would make the buttons open another measure without any type error.
 */
const [population, , , activeSections] = populationMetrics;

export function PopulationCharts({ statistics, scope, onOpen }: Props) {
  const { series, current, scope_grades, trend } = statistics;
  // One entry for each grade in scope_grades, in that order, so the per-grade charts and the list
  // show the same grades, including those without learners.
  const grades = scope_grades.map((grade) => {
    // The record has text keys and the grade is a number; JavaScript turns 7 into "7" for the
    // lookup. A grade that is absent counts as 0.
    const learners = current.grades[grade] ?? 0;
    const sections = current.section_grades[grade] ?? 0;
    // With 90 learners in 2 sections the ratio is 45 and is shown as 45.0. Without sections it is
    // 0, which avoids Infinity or NaN in the list.
    return { label: `Grade ${grade}`, learners, sections, ratio: sections ? learners / sections : 0 };
  });
  // Affects wording alone. The bars of the second chart are built the same way for each scope: two
  // per year, for JHS and SHS, with those at zero dropped. A year with 300 and 0 therefore leaves
  // a single bar.
  const isAll = scope === 'all';
  return (
    <>
      <div className="population__charts">
        <Chart text={trend} action="Open population analysis" onOpen={() => onOpen(population)}>
          <MiniBarChart
            title="Population trend"
            data={series.map(({ label, selected_total }) => ({ label, total: selected_total }))}
            summed={false}
          />
        </Chart>
        <Chart
          text={
            isAll
              ? 'This comparison separates Junior High School from Senior High School so intake, completion, and retention changes remain visible.'
              : 'Compare adjacent school years to validate changes against LIS enrollment, transfer, promotion, completion, and retention records.'
          }
        >
          <MiniBarChart
            title={isAll ? 'JHS and SHS by year' : `${populationScopes[scope]} by year`}
            tone="teal"
            data={series
              .flatMap(({ label, selected_jhs, selected_shs }) => [
                { label: `${label} · JHS`, total: selected_jhs },
                { label: `${label} · SHS`, total: selected_shs },
              ])
              .filter(({ total }) => total > 0)}
            summed={false}
          />
        </Chart>
        <Chart text="Each bar shows the learner distribution for the selected population scope in the current school year.">
          <MiniBarChart
            title={`${current.label} population per grade`}
            data={grades.map(({ label, learners }) => ({ label, total: learners }))}
          />
        </Chart>
        <Chart
          text="Compare section counts with population to identify grades with unusually high or low planning averages."
          action="Open section analysis"
          onOpen={() => onOpen(activeSections)}
        >
          <MiniBarChart
            title={`${current.label} sections per grade`}
            tone="green"
            data={grades.map(({ label, sections }) => ({ label, total: sections }))}
          />
        </Chart>
      </div>
      <Card title={`${current.label} grade-level snapshot`}>
        <p>Population and active sections for each grade in the selected scope.</p>
        <ul className="population__grades">
          {grades.map(({ label, learners, sections, ratio }) => (
            <li key={label}>
              <span>{label}</span>
              <strong>{counted(learners, 'learner')}</strong>
              <small>
                {grouped(sections)} sections · {ratio.toFixed(1)} learners per section
              </small>
            </li>
          ))}
        </ul>
      </Card>
    </>
  );
}

/**
 * The button appears only when action is given, so onOpen without action has no effect.
 */
type ChartProps = { text: string; action?: string; onOpen?: () => void; children: ReactNode };

/**
 * Being a const, it is not yet set while the lines above it are evaluated. That works because
 * PopulationCharts first reads it when it renders, after the module has finished loading.
 */
const Chart = ({ text, action, onOpen, children }: ChartProps) => (
  <Card>
    {children}
    <p>{text}</p>
    {action && (
      <Button size="sm" data-print="hide" onClick={onOpen}>
        {action}
      </Button>
    )}
  </Card>
);
