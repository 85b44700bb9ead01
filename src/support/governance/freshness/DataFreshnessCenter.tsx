/*
 * Shows the freshness report: an overall verdict, filter buttons, the matching sources as cards
 * and the rules behind the states. ReportPage gets getDataFreshness as its loader and hands the
 * report with a reload function to Sources, which holds the chosen filter and the opened source. A
 * click on a card opens SourceDialog, and a correction made there runs reload before that dialog
 * is closed.
 */
import { useState } from 'react';
import { momentText } from '@/app/dates/clock';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { StatePanel } from '@/app/ui/StatePanel';
import { ReportPage } from '../ReportPage';
import { VerdictPanel } from '../VerdictPanel';
import { getDataFreshness } from './api';
import { FreshnessSourceCard } from './FreshnessSourceCard';
import type { FreshnessReport, FreshnessSource } from './records';
import { SourceDialog } from './SourceDialog';
import { freshnessStates, stateOf } from './states';
import './freshness.css';

/** How recent and how verified the evidence is on which the school decides. */
export const DataFreshnessCenter = () => (
  <ReportPage
    eyebrow="Bottom-up evidence assurance"
    title="Data Freshness Center"
    about="Evaluate how recent and verified each authorized evidence source is before using it for decisions."
    loading="Checking information freshness"
    refresh="Refresh checks"
    load={getDataFreshness}
  >
    {(report, reload) => <Sources report={report} reload={reload} />}
  </ReportPage>
);

type Props = { report: FreshnessReport; reload: () => Promise<void> };

/**
 * Filtering happens here, on sources already loaded, and sends no request. The number on 'All
 * sources' is the length of the list, while the other buttons take theirs from the report's
 * counts, where a state without an entry reads 0.
 */
function Sources({ report, reload }: Props) {
  // Each of these parts is optional in FreshnessReport. The defaults stand in for undefined only,
  // so a list or map that is absent becomes empty, while verdict and scope stay undefined and are
  // read with ?. further down.
  const { verdict, scope, generated_at, sources = [], counts = {}, rules = {} } = report;
  // Holds 'all' or the key of a freshness state; 'all' is not itself a FreshnessState, so the two
  // cannot clash.
  const [filter, setFilter] = useState('all');
  // Keeps the source object that was clicked, not its key. A report that arrives later does not
  // change what the open dialog shows; the dialog has to be closed and opened again for that.
  const [open, setOpen] = useState<FreshnessSource | null>(null);
  // With the filter 'stale', a 'current' source drops out and a 'stale' one stays, in the order of
  // the report. An empty result shows the StatePanel instead of the cards.
  const shown = sources.filter(({ status }) => filter === 'all' || status === filter);
  return (
    <>
      <VerdictPanel
        label="Data freshness verdict"
        score={verdict?.score ?? 0}
        tone={verdict?.status === 'verified' ? 'success' : 'warning'}
        heading={verdict?.label || 'Not evaluated'}
        line="Freshness verdict"
        facts={[
          ['Learners', grouped(scope?.learners ?? 0)],
          ['Sections', grouped(scope?.sections ?? 0)],
          ['Last generated', generated_at ? momentText(generated_at) : 'Not available'],
        ]}
      >
        {verdict?.message}{' '}
        <small>Freshness measures recency and verification—not completeness or correctness.</small>
      </VerdictPanel>
      <fieldset className="report-filters" aria-label="Freshness">
        <button type="button" aria-pressed={filter === 'all'} onClick={() => setFilter('all')}>
          All sources <strong>{sources.length}</strong>
        </button>
        {freshnessStates.map(({ key, label }) => (
          <button key={key} type="button" aria-pressed={filter === key} onClick={() => setFilter(key)}>
            {label} <strong>{counts[key] ?? 0}</strong>
          </button>
        ))}
      </fieldset>
      {shown.length > 0 ? (
        <div className="freshness-sources">
          {shown.map((source) => (
            <FreshnessSourceCard key={source.key} source={source} onOpen={() => setOpen(source)} />
          ))}
        </div>
      ) : (
        <StatePanel
          type="empty"
          compact
          title="No sources match this verdict"
          message="Choose another status to review the authorized evidence."
        />
      )}
      <Card eyebrow="Deterministic classification rules" title="How freshness is calculated">
        <p>
          These verdicts describe evidence age and verification only. Use Data Quality Center to assess
          completeness, consistency, and conflicts.
        </p>
        <FactList facts={Object.entries(rules).map(([code, text]) => [stateOf(code).label || code, text])} />
      </Card>
      {open && (
        <SourceDialog
          source={open}
          onClose={() => setOpen(null)}
          onCorrected={async () => {
            // Awaited before closing, so the dialog stays until the reload has settled. If reload
            // rejected, the next line would not run and the dialog would remain open.
            await reload();
            setOpen(null);
          }}
        />
      )}
    </>
  );
}
