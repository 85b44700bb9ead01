/*
 * Lists the records behind one source and leads from each to where it can be corrected. The
 * details are filtered by search text and status, and the matches are then cut into pages. In the
 * source 'profiles' a record's button navigates to the student's page; in the others it opens
 * CorrectionDialog from within this dialog. After a correction, CorrectionDialog is closed first,
 * and the parent's onCorrected then decides what becomes of this one.
 */
import { useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import { finderOf } from '@/app/textSearch';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { CorrectionDialog } from './CorrectionDialog';
import type { FreshnessSource, FreshnessSourceRecord } from './records';
import { SourceRecordRow } from './SourceRecordRow';
import { coverageLabel, statusText, usedWindow } from './states';

/**
 * Serves as the threshold for the PaginationBar too: 10 matches show no bar, 11 do.
 */
const pageSize = 10;

/**
 * onCorrected returns a promise because the parent reloads the report in it; this dialog does not
 * wait for the result.
 */
type Props = { source: FreshnessSource; onCorrected: () => Promise<void>; onClose: () => void };

/** The records behind a source, and the way to those that need someone. */
export function SourceDialog({ source, onCorrected, onClose }: Props) {
  // The details can be fewer than source.records. With 250 records and 100 details a line says
  // that 100 of 250 are listed; it is left out when the two are equal or when there are no details
  // at all.
  const { details, freshness_days, coverage_percent = 0 } = source;
  const navigate = useNavigate();
  // Kept in one object so that a new search or status sets the page back to 1 in the same update:
  // a page number means something only for the matches it was chosen among. Changing the page
  // hands search and status on unchanged.
  const [{ search, status, page }, setList] = useState({ search: '', status: '', page: 1 });
  // The record under correction, or null while no CorrectionDialog is shown.
  const [corrected, setCorrected] = useState<FreshnessSourceRecord | null>(null);
  // Built from the displayed text, not the raw codes, so statuses that read alike become one
  // choice. The statuses null, 'recorded' and 'not_taken' give 'recorded' and 'not taken', in
  // order of first appearance.
  const statuses = [...new Set(details.map((record) => statusText(record.status)))];
  // The page is not among the dependencies, so turning pages does not filter again.
  const found = useMemo(() => {
    // Made once for each pass, outside the loop, as the search text is the same for every record.
    const isFound = finderOf(search);
    // Both tests must hold, and a blank status lets every record through. The search sees all
    // values of a record: flat() spreads the list in 'missing' into single entries, and the status
    // is given both raw and as shown, so 'not_taken' and 'not taken' are both there to be matched.
    return details.filter(
      (record) =>
        (!status || statusText(record.status) === status) &&
        isFound(...Object.values(record).flat().map(String), statusText(record.status)),
    );
  }, [details, search, status]);
  // Pages are cut from the matches, not from all details, so a narrower search also means fewer
  // pages.
  const shown = usePagedRows(found, page, pageSize);

  // Profiles are corrected on the student's own page, which makes student_id necessary there
  // although the type leaves it optional. Records of any other source stay here and go to
  // CorrectionDialog.
  function review(record: FreshnessSourceRecord) {
    if (source.key === 'profiles') void navigate(`/students/${record.student_id}`);
    else setCorrected(record);
  }
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Authorized source drill-down"
      title={source.label || 'Freshness details'}
      onClose={onClose}
      footer={<CloseButton>Close</CloseButton>}
    >
      <div className="freshness-details">
        <FactList
          facts={[
            ['Verdict', source.verdict],
            ['Authorized records', grouped(source.records)],
            [coverageLabel(source), `${coverage_percent}%`],
            ['Freshness window', `${freshness_days} days`],
          ]}
        />
        <p className="freshness-timeline">
          0 days
          <span className="freshness-bar" aria-hidden>
            <span style={{ inlineSize: `${usedWindow(source)}%` }} />
          </span>
          {freshness_days} days
        </p>
        <p>
          {source.message} Review and correct source evidence here; Nimbra never changes an official record
          merely to improve a score.
        </p>
        <Toolbar>
          <SearchBox
            label="Search source records"
            placeholder="Search record, date, learner, or status"
            value={search}
            onChange={(text) => setList({ search: text, status, page: 1 })}
          />
          <ChoiceField
            label="Filter source records by status"
            blank="All statuses"
            choices={statuses.map((value) => ({ value, label: value }))}
            value={status}
            onChange={(chosen) => setList({ search, status: chosen, page: 1 })}
          />
          <span>
            {found.length} of {details.length}
          </span>
        </Toolbar>
        <h3>
          Contributing records <small>{found.length} matched</small>
        </h3>
        {source.records > details.length && details.length > 0 && (
          <p>
            Listed are {grouped(details.length)} of {grouped(source.records)} records, those first that need
            someone.
          </p>
        )}
        {found.length === 0 ? (
          <StatePanel
            type="empty"
            compact
            title={details.length > 0 ? 'No records match these filters' : 'No current records'}
            message={
              details.length > 0
                ? 'Change the search or status filter.'
                : 'No record exists to edit. Use the relevant source-entry form when new evidence is available.'
            }
          />
        ) : (
          <ul className="freshness-records">
            {shown.rows.map((record) => (
              <SourceRecordRow
                key={record.id}
                record={record}
                isProfile={source.key === 'profiles'}
                onReview={() => review(record)}
              />
            ))}
          </ul>
        )}
        {found.length > pageSize && (
          <PaginationBar
            page={shown.page}
            pages={shown.pages}
            total={shown.total}
            pageSize={pageSize}
            onChange={(next) => setList({ search, status, page: next })}
          />
        )}
      </div>
      {corrected && (
        <CorrectionDialog
          source={source}
          record={corrected}
          onClose={() => setCorrected(null)}
          onCorrected={() => {
            // Runs before the parent's work, so the correction dialog is gone while the report
            // reloads and the record list stays visible.
            setCorrected(null);
            // Not awaited: the parent reloads and then removes this dialog by itself.
            void onCorrected();
          }}
        />
      )}
    </ModalDialog>
  );
}
