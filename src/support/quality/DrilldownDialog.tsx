/*
 * Shows the findings behind one pressed figure in a modal dialog and lets a reader search them and
 * start a correction. DrilldownDialog turns the drilldown and the report into a list of findings,
 * whose length also goes to the summary and the guidance facts. FindingList then narrows that list
 * by its own filters, cuts one page out of the result and draws a card per row. Filters and page
 * number live only in FindingList, while the state of corrections comes in from outside and is
 * handed through to the cards.
 */
import { useMemo, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted, grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { usePagedRows } from '@/app/ui/usePagedRows';
import type { DataQualityFinding, DataQualityReport } from '../dataQuality';
import type { Corrections } from './corrections/useCorrections';
import { DrilldownSummary } from './DrilldownSummary';
import { type Drilldown, findingsBehind, titleOf } from './drilldown';
import { FindingCard } from './FindingCard';
import { categoriesOf, matchingFindings, noFilters } from './findings';
import { dataQualityStatusLabel, severities } from './statuses';
import './DrilldownDialog.css';

type Props = {
  /**
   * Says which figure was pressed. The object is passed in, so its own counts stay as they were at
   * the press even if a newer report arrives while the dialog is open.
   */
  drilldown: Drilldown;
  report: DataQualityReport;
  /**
   * Three things are used from it: open starts a correction for one finding, opening disables the
   * correction buttons on the cards, and error is shown as a notice above them.
   */
  corrections: Corrections;
  onClose: () => void;
};

/** Everything behind a figure, record by record. */
export function DrilldownDialog({ drilldown, report, corrections, onClose }: Props) {
  // The fallback list is made inside the callback, so a report without issues does not yield a new
  // array on each render. A stable result matters further down, because FindingList memoises its
  // filtering on this very array.
  const findings = useMemo(() => findingsBehind(drilldown, report.issues ?? []), [drilldown, report]);
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Data Quality Center · Explainable evidence"
      title={titleOf(drilldown)}
      // What is typed here only searches.
      unsaved={false}
      onClose={onClose}
      footer={<Button onClick={onClose}>Close</Button>}
    >
      <DrilldownSummary drilldown={drilldown} findings={findings.length} />
      <FactList
        className="drilldown-guidance"
        facts={[
          ['What was detected', `${counted(findings.length, 'specific finding')} in this authorized scope.`],
          [
            'Why it matters',
            'Incomplete or conflicting source evidence can affect section, grade-level, and school summaries.',
          ],
          [
            'Safe correction',
            'Verify the source record first. Nimbra will not infer or overwrite official data.',
          ],
        ]}
      />
      {findings.length > 0 ? (
        <FindingList findings={findings} generatedAt={report.generated_at} corrections={corrections} />
      ) : (
        <StatePanel
          type="empty"
          compact
          title="No active findings"
          message="This category currently passes all configured checks."
        />
      )}
    </ModalDialog>
  );
}

/**
 * Used both for cutting the rows and by the pagination bar. The two must agree, or the bar would
 * describe other pages than the ones shown.
 */
const pageSize = 10;

type ListProps = {
  findings: DataQualityFinding[];
  /**
   * Passed on to the cards, which use it as the time of checking for a finding that carries no
   * time of its own.
   */
  generatedAt: string | undefined;
  corrections: Corrections;
};

/**
 * Mounted only while there is at least one finding, so the empty panel in here always means that
 * the filters excluded everything, not that there was nothing to list.
 */
function FindingList({ findings, generatedAt, corrections }: ListProps) {
  // Holds query, category, severity and status together. The dialog offers no field for status, so
  // that one keeps its initial value from noFilters.
  const [filters, setFilters] = useState(noFilters);
  const [page, setPage] = useState(1);
  // Filtering runs over all findings before paging, so a match on a later page is found as well,
  // and the "x of y" count compares matches with the whole list.
  const found = useMemo(() => matchingFindings(findings, filters), [findings, filters]);
  const shown = usePagedRows(found, page, pageSize);
  // Curried so that each field gets its own change handler: set('query') returns the function that
  // the search box calls with the new text. The keyof type limits the name to real filter fields.
  const set = (name: keyof typeof filters) => (value: string) => {
    // Merges into the previous state instead of the rendered one, so two changes in quick
    // succession do not overwrite each other.
    setFilters((was) => ({ ...was, [name]: value }));
    // A changed filter gives a different list, so the reader starts at its first match. Without
    // this, someone on page 3 would enter the new results in the middle.
    setPage(1);
  };
  return (
    <>
      <Toolbar>
        <SearchBox
          label="Search modal findings"
          placeholder="Search learner, section, subject, or condition"
          value={filters.query}
          onChange={set('query')}
        />
        <ChoiceField
          label="Filter modal by category"
          choices={[
            { value: 'all', label: 'All categories' },
            ...categoriesOf(findings).map((value) => ({ value, label: dataQualityStatusLabel(value) })),
          ]}
          value={filters.category}
          onChange={set('category')}
        />
        <ChoiceField
          label="Filter modal by priority"
          choices={[
            { value: 'all', label: 'All priorities' },
            ...severities.map((value) => ({ value, label: `${value} priority` })),
          ]}
          value={filters.severity}
          onChange={set('severity')}
        />
        <p className="drilldown-count" aria-live="polite">
          {grouped(found.length)} of {grouped(findings.length)}
        </p>
      </Toolbar>
      {corrections.error && <Notice tone="danger">{corrections.error}</Notice>}
      {found.length > 0 ? (
        <div className="drilldown-findings">
          {shown.rows.map((finding) => (
            <FindingCard
              key={finding.id}
              finding={finding}
              generatedAt={generatedAt}
              opening={corrections.opening}
              onCorrect={() => void corrections.open(finding)}
            />
          ))}
        </div>
      ) : (
        <StatePanel
          type="empty"
          compact
          title="No findings match these filters"
          message="Change the search, category, or priority filter."
        />
      )}
      <PaginationBar
        page={shown.page}
        pages={shown.pages}
        total={shown.total}
        pageSize={pageSize}
        onChange={setPage}
      />
    </>
  );
}
