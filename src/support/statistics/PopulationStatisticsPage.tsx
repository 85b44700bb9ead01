/*
 * Loads the population statistics for a chosen scope and lays them out as counts, breakdowns,
 * charts, a table of years and a dialog. The outer component checks access, and the inner one
 * holds the scope, the chosen metric and the last figures received. A new scope starts a new
 * request, and the parts of the page take their data from the one reply that is shown. The count
 * strip and the charts set the metric, which opens the dialog; closing it sets the metric back to
 * null.
 */
import { Printer, RefreshCw } from 'lucide-react';
import { useRef, useState } from 'react';
import { printPage } from '@/app/export/printPage';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { WorkPage } from '@/app/ui/WorkPage';
import { officialLetterhead } from '@/papers/letterhead';
import { type PopulationMetric, populationMetrics, populationMetricValue } from './analysis';
import { getPopulationStatistics } from './api';
import { PopulationAnalysisDialog } from './PopulationAnalysisDialog';
import { PopulationCharts } from './PopulationCharts';
import { type PopulationScope, type PopulationStatistics, populationScopes } from './records';
import { SectionBreakdown } from './SectionBreakdown';
import { SexBreakdown } from './SexBreakdown';
import { YearTable } from './YearTable';
import './PopulationStatisticsPage.css';

/**
 * Object.entries types its keys as plain strings, hence the cast. The choices appear in the order
 * in which populationScopes lists them.
 */
const scopeChoices = Object.entries(populationScopes).map(([value, label]) => ({
  value: value as PopulationScope,
  label,
}));

/**
 * The check stands in a component of its own so that Statistics, with its hooks and its request,
 * is not mounted at all for a reader without access. Moving the check below those hooks would send
 * the request first.
 */
export function PopulationStatisticsPage() {
  const { access } = useWorkspace();
  if (access.canViewStatistics) return <Statistics />;
  return (
    <StatePanel
      type="forbidden"
      wholePage
      message="Population planning is limited to authorized school leadership and teaching scopes."
    />
  );
}

/** How many learners the school has, and has had. */
function Statistics() {
  // This scope_label belongs to the reader's context and decides whether the scope can be chosen.
  // The one inside the statistics comes with the reply and is used for headings.
  const { school, scope_label } = useWorkspace().nimbraContext;
  // What the reader has asked for, which can be ahead of what is on screen while a request runs.
  const [scope, setScope] = useState<PopulationScope>('all');
  // Null means the dialog is closed. It holds which measure to show and no figures, so an open
  // dialog follows newly loaded statistics.
  const [metric, setMetric] = useState<PopulationMetric | null>(null);
  // The scope is returned along with the reply so that the figures stay tied to the scope they
  // were asked for, even after the choice has moved on.
  const { data, error, loading, reload } = useLoad(
    async (signal) => ({ scope, statistics: await getPopulationStatistics(scope, signal) }),
    [scope],
    { fallback: 'Population statistics could not be loaded.' },
  );
  // The former figures stay until the new ones are here; their headings say what they count.
  const known = useRef<{ scope: PopulationScope; statistics: PopulationStatistics } | null>(null);
  // An error empties the ref, so the page shows the error panel with its retry instead of older
  // figures. Otherwise new data replaces what was kept, and a render without data falls back on
  // it. The ref is written during render because the very next line reads it.
  known.current = error ? null : (data ?? known.current);
  // Null until the first reply and after an error. The dialog is then unmounted too, but the
  // metric stays set, so it opens again once a retry succeeds.
  const shown = known.current;
  // The label in the reply comes first, then that of the loaded scope, and the chosen scope only
  // while nothing is loaded. If 'grade7' is picked while the figures for 'all' are still kept and
  // the reply has no label, this reads 'All Grades (7–12)' while the toolbar already reads 'Grade
  // 7'.
  const label = shown?.statistics.scope_label ?? populationScopes[shown?.scope ?? scope];

  // Printing needs figures and is disabled without them, while refreshing is disabled during a
  // load. In the letterhead, || rather than ?? also turns an empty name into the next choice or
  // undefined.
  return (
    <WorkPage
      className="population"
      eyebrow="Planning and institutional statistics"
      title="School Population Statistics"
      about="Multi-year enrollment and active-section trends from the shared Nimbra database."
      actions={
        <>
          <Button icon={Printer} disabled={!shown} onClick={() => void printPage()}>
            Print / PDF
          </Button>
          <IconButton
            icon={RefreshCw}
            label="Refresh population statistics"
            disabled={loading}
            onClick={() => void reload()}
          />
        </>
      }
      choices={
        // Other grades would stand there as if they had no learners.
        scope_label === undefined && (
          <Toolbar summary={populationScopes[scope]}>
            <ChoiceField label="Population scope" value={scope} choices={scopeChoices} onChange={setScope} />
          </Toolbar>
        )
      }
      counts={
        shown && (
          <CountStrip
            label="Current school year"
            counts={populationMetrics.map((measure) => ({
              label: measure.label,
              value: grouped(populationMetricValue(shown.statistics.current, measure)),
              title: 'Open multi-year details',
              // Stores the very object from populationMetrics, whose field tells the dialog which
              // value to read from each year.
              onSelect: () => setMetric(measure),
            }))}
          />
        )
      }
    >
      {shown ? (
        <div className="population__body" aria-busy={loading}>
          <div className="population__letterhead">
            {officialLetterhead(
              school?.school_name || school?.name || undefined,
              school?.region_name || undefined,
            )}
            <h2>School Population Statistics</h2>
            <p>
              {shown.statistics.period_label} · {label}
            </p>
          </div>
          <header className="population__scope">
            <h2>{label} enrollment trends</h2>
            <p className="eyebrow">School population intelligence</p>
            <p>
              Synchronized grade-level population and active-section records from School Year{' '}
              {(shown.statistics.series[0] ?? shown.statistics.current).label} through the present.
            </p>
          </header>
          <SexBreakdown statistics={shown.statistics} scope={label} />
          <SectionBreakdown statistics={shown.statistics} />
          <PopulationCharts statistics={shown.statistics} scope={shown.scope} onOpen={setMetric} />
          <YearTable statistics={shown.statistics} />
          {metric && (
            <PopulationAnalysisDialog
              statistics={shown.statistics}
              scope={label}
              metric={metric}
              onMetric={setMetric}
              onClose={() => setMetric(null)}
            />
          )}
        </div>
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          message={error || undefined}
          onRetry={reload}
          retrying={loading}
        />
      )}
    </WorkPage>
  );
}
