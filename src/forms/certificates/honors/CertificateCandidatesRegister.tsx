/*
 * Draws the honors page from the one object that useHonorsCandidates returns, which is handed down
 * whole so that filters, rows and the certificate dialog act on the same state. Until a first
 * register has arrived, a loading or error panel takes the whole place; from then on the frame
 * stays and the panel inside it switches between loading, error and rows. The state kept here is
 * the summary entry being analysed: a click on a count sets it, and closing the analysis clears
 * it.
 */
import { Printer } from 'lucide-react';
import { useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { counted } from '@/app/ui/counted';
import { Notice } from '@/app/ui/Notice';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { CertificateViews } from '../CertificateViews';
import { RegisterPanel } from '../RegisterPanel';
import type { HonorsCandidateRegister } from '../records';
import { CandidateAnalytics, type SummaryEntry } from './CandidateAnalytics';
import { CandidateFilters } from './CandidateFilters';
import { CandidateRows } from './CandidateRows';
import { HonorsCertificate } from './HonorsCertificate';
import { type HonorsCandidates, useHonorsCandidates } from './useHonorsCandidates';

/** Who may get a certificate of academic excellence for a term, and who has one. */
export function CertificateCandidatesRegister() {
  const page = useHonorsCandidates();
  const { frame, register } = page;
  // The frame is asked first, since it outlives later loads: once set it is not cleared. A failed
  // change of period is therefore reported inside the page, where the filters remain at hand to
  // choose another.
  if (frame) return <CandidatesPage page={page} />;
  // With neither a frame nor a failure, the first answer is still on its way.
  if (!register.failure) return <StatePanel title="Computing certificate candidates" />;
  return <StatePanel type="error" message={register.error} onRetry={register.reload} />;
}

function CandidatesPage({ page }: { page: HonorsCandidates }) {
  const { access } = useWorkspace();
  // Holds the label and the formatted count as they were when clicked; null while no analysis is
  // open.
  const [analysed, setAnalysed] = useState<SummaryEntry | null>(null);
  const { register, rows, opened } = page;

  // The provisional notice and the certificate dialog read register.data, not the frame, so
  // neither is drawn while there is no current register. A register without a context still opens
  // the dialog, with an empty object in its place.
  return (
    <WorkPage
      eyebrow="Morvad recognition"
      title="Academic Excellence Certificates"
      about="Honor candidates computed from complete Tavrel grades using the configured award threshold."
      actions={
        <Button icon={Printer} onClick={() => window.print()}>
          Print list / PDF
        </Button>
      }
      views={
        <CertificateViews
          current="honors"
          views={{ attendance: access.canViewCertificates && 'Attendance', honors: 'Honors' }}
        />
      }
      outcome={<OutcomeNotice outcome={page.outcome} />}
      notices={register.data && !register.data.term_ended && <Provisional register={register.data} />}
      choices={
        <CandidateFilters
          page={page}
          sections={page.sections}
          isStaff={!access.isStudent && !access.isFamily}
        />
      }
    >
      <Candidates page={page} onAnalyse={setAnalysed} />
      {analysed && <CandidateAnalytics entry={analysed} rows={rows} onClose={() => setAnalysed(null)} />}
      {opened && register.data && (
        <HonorsCertificate page={page} row={opened} context={register.data.context ?? {}} />
      )}
    </WorkPage>
  );
}

/**
 * The dates and the term_ended flag that brings up this notice come from the same register answer,
 * not from the browser's clock.
 */
function Provisional({ register }: { register: HonorsCandidateRegister }) {
  return (
    <Notice>
      <strong>Provisional candidates</strong> Perfect through today is monitored from{' '}
      {dateLabel(register.start_date)} through {dateLabel(register.as_of_date)}. Official eligibility and
      certificate issuance open on {dateLabel(register.official_eligibility_date)}. Candidate status continues
      to update from reconciled Daily Attendance and SF2 records.
    </Notice>
  );
}

type CandidatesProps = { page: HonorsCandidates; onAnalyse: (entry: SummaryEntry) => void };

function Candidates({ page, onAnalyse }: CandidatesProps) {
  const { register, rows } = page;
  // Failure comes before data, so an error takes the place of the rows even if a register is still
  // held.
  if (register.failure) {
    return <StatePanel type="error" message={register.error} onRetry={register.reload} />;
  }
  if (!register.data) return <StatePanel title="Computing certificate candidates" />;
  const { start_date, end_date, summary } = register.data;
  // A key a_b_c with the count 1200 becomes the label "a b c" and, in an English locale, the value
  // "1,200". The value is text from here on, not a number to reckon with. A register without a
  // summary gives no entries, and the strip is left out.
  const entries = Object.entries(summary ?? {}).map(([key, count]) => ({
    label: key.replaceAll('_', ' '),
    value: count.toLocaleString(),
  }));
  // Missing dates are dropped before dateLabel gets them: with a start date alone the title is
  // that date without a dash. The record count is of the rows left by the filters, while the strip
  // shows the summary as the register gives it, so the two need not agree during a search.
  return (
    <RegisterPanel
      title={[start_date, end_date].filter(Boolean).map(dateLabel).join(' – ')}
      of="Candidate and issuance register"
      count={counted(rows.length, 'record')}
      figures={
        entries.length > 0 && (
          <CountStrip
            label="Summary"
            counts={entries.map((entry) => ({ ...entry, onSelect: () => onAnalyse(entry) }))}
          />
        )
      }
    >
      {rows.length > 0 ? (
        <CandidateRows page={page} canIssue={Boolean(register.data.can_issue)} />
      ) : (
        <StatePanel type="empty" compact />
      )}
    </RegisterPanel>
  );
}
