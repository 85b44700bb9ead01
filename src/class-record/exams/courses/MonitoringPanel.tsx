/*
 * Shows the counts of each examination in pages, with a section breakdown and, on demand, the
 * status of each learner. The entries come from the parent without their learners, so opening the
 * learner part of an entry sends a request of its own with the same filters. The roster object is
 * shared with the rest of the page: a button here only asks it to open, and its dialogs are
 * rendered by the parent. Counts that the server leaves out are shown as 0.
 */
import { UserPlus } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { CountStrip } from '@/app/ui/CountStrip';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { type ExamFilters, reportExams } from '../api';
import type { ExamReportEntry, ExamTaker } from '../records';
import { recordingText } from './recordingText';
import type { RosterSync } from './useRosterSync';
import './MonitoringPanel.css';

/**
 * Counts examinations on a page. The learner table further down pages by itself and isn't given
 * this number.
 */
const pageSize = 10;

type Props = { entries: readonly ExamReportEntry[]; filters: ExamFilters; roster: RosterSync };

/** Who has taken which examination, as the server counts it. */
export function MonitoringPanel({ entries, filters, roster }: Props) {
  // Belongs to the panel, so it survives the reloads that bring new entries while the page is
  // open.
  const [page, setPage] = useState(1);
  const shown = usePagedRows(entries, page, pageSize);
  // Has to stay below the hooks: the list is empty until the report arrives, and React needs the
  // same hooks in the same order on every render.
  if (entries.length === 0) return null;
  return (
    <Card eyebrow="Teacher monitoring" title="Completion and integrity">
      <p>Live counts are read-only and do not interrupt students currently taking an exam.</p>
      <div className="exam-monitoring">
        {shown.rows.map((entry) => (
          <ExamProgress key={entry.exam_id} entry={entry} filters={filters} roster={roster} />
        ))}
      </div>
      <PaginationBar {...shown} pageSize={pageSize} onChange={setPage} />
    </Card>
  );
}

type EntryProps = { entry: ExamReportEntry } & Omit<Props, 'entries'>;

function ExamProgress({ entry, filters, roster }: EntryProps) {
  const { exam_id, subject_name, title, summary, sections, can_manage } = entry;
  // Owners are compared by their JSON text, so this object and the one given to `open` must have
  // the same single key. Only the button of the roster at work changes its label, while
  // `roster.busy` disables the buttons of all the entries.
  const isLoading = roster.isBusy({ exam_id });
  // Follows the details element. LearnerStatuses is mounted only while it is open, so nothing is
  // requested for entries that nobody opens, and closing it forgets the page reached in the table.
  const [showsLearners, setShowsLearners] = useState(false);
  return (
    <article>
      <header>
        <h3>
          {subject_name} <small>{title}</small>
        </h3>
        {can_manage && (
          <Button
            size="sm"
            icon={UserPlus}
            busy={isLoading}
            disabled={roster.busy}
            onClick={() => roster.open({ exam_id })}
          >
            {isLoading ? 'Loading roster…' : 'Select LMS learners'}
          </Button>
        )}
      </header>
      <CountStrip
        label={`${subject_name}, ${title}`}
        counts={[
          { label: 'Taken', value: summary.taken ?? 0 },
          { label: 'verified receipts', value: summary.recorded ?? 0 },
          { label: 'Not taken', value: summary.not_taken ?? 0 },
          { label: 'passed', value: summary.passed ?? 0, tone: 'success' },
          { label: 'failed', value: summary.failed ?? 0, tone: summary.failed ? 'danger' : undefined },
          { label: 'flagged', value: summary.flagged ?? 0, tone: summary.flagged ? 'warning' : undefined },
        ]}
      />
      <details>
        <summary>Section breakdown · {sections.length}</summary>
        <ul>
          {sections.map(({ section_id, section_name, ...counts }) => (
            <li key={section_id}>
              <strong>{section_name}</strong> {counts.taken ?? 0}/{counts.total} took · {counts.recorded ?? 0}{' '}
              receipts · {counts.passed ?? 0} passed · {counts.failed ?? 0} failed · {counts.flagged ?? 0}{' '}
              flagged
            </li>
          ))}
        </ul>
      </details>
      <details onToggle={({ currentTarget }) => setShowsLearners(currentTarget.open)}>
        <summary>View learner statuses</summary>
        {showsLearners && <LearnerStatuses entry={entry} filters={filters} />}
      </details>
    </article>
  );
}

/**
 * Missing values are told apart from zero: a percent of 0 is a number and reads 0%, while null
 * gives a dash. A learner who took the exam without a result yet reads "taken", and any status
 * other than `taken` counts as not taken.
 */
const columns: RecordColumn<ExamTaker>[] = [
  { label: 'Learner', cell: ({ name }) => name },
  { label: 'Status', cell: ({ status, result }) => (status === 'taken' ? result || 'taken' : 'Not taken') },
  { label: 'Score', cell: ({ percent }) => (typeof percent === 'number' ? `${percent}%` : '—') },
  { label: 'Recording', cell: recordingText },
  { label: 'Integrity', cell: ({ integrity_flag }) => integrity_flag || '—' },
];

/** Loaded for the one examination that is looked at, and again when its counts change. */
function LearnerStatuses({ entry, filters }: Pick<EntryProps, 'entry' | 'filters'>) {
  const [page, setPage] = useState(1);
  const { exam_id, summary } = entry;
  // The counts are dependencies along with the filters: when a reload of the report raises `taken`
  // from 12 to 13, the open list is fetched again. The request names one exam, so its learners are
  // in the first entry of the answer; no entry at all gives an empty list.
  const { data, error, reload } = useLoad(
    async (signal) => (await reportExams(filters, exam_id, signal))[0]?.learners ?? [],
    [exam_id, summary.taken, summary.recorded, ...Object.values(filters)],
  );
  // An empty list is truthy and goes on to the table, which has its own text for it. Loading and
  // failure appear here only while there is no data.
  if (!data) {
    return (
      <StatePanel type={error ? 'error' : 'loading'} compact message={error || undefined} onRetry={reload} />
    );
  }
  return (
    <RecordTable
      label="Learner statuses"
      columns={columns}
      rows={data}
      keyOf={({ student_id }) => student_id}
      page={page}
      onPage={setPage}
      empty={{ title: 'No learners take this exam' }}
    />
  );
}
