/*
 * Shows the attendance certificate page, for staff who manage certificates and for a family that
 * sees its own. A single hook, `useAttendanceCertificates`, holds the filters, the loaded
 * register, the selection and the running operation, and its result is handed down whole as `page`
 * to the filters, rows and dialogs. Until a first register has arrived there is a loading or error
 * panel instead of the page. After that the kept `frame` decides the title, the tools and which
 * choices appear, while `register.data` supplies the dates of the term being shown.
 */
import { CalendarDays, RefreshCw } from 'lucide-react';
import { Link } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { CountStrip } from '@/app/ui/CountStrip';
import { counted } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { CertificateViews } from '../CertificateViews';
import { formatCertificateDate } from '../certificateTexts';
import { DownloadBar } from '../DownloadBar';
import { RegisterPanel } from '../RegisterPanel';
import type { AttendanceAwardRegister } from '../records';
import { isCertificateIssued } from '../registerRows';
import { LacCertificateManager } from '../screens';
import { AttendanceDownload } from './AttendanceDownload';
import { AttendanceFilters } from './AttendanceFilters';
import { AttendancePreview } from './AttendancePreview';
import { AttendanceRows } from './AttendanceRows';
import { type AttendanceCertificates, useAttendanceCertificates } from './useAttendanceCertificates';

/** Who was there on every day of a term, and the certificates that say so. */
export function AttendanceCertificateRegister() {
  const page = useAttendanceCertificates();
  const { frame, register } = page;
  // The server's answer decides which screen this is: in `lac` mode the LAC manager takes the
  // place of the whole attendance page, with none of its filters or dialogs.
  if (frame?.certificate_mode === 'lac') return <LacCertificateManager />;
  // Tested before the failure, because `frame` outlives a failed reload. A later error then shows
  // as a notice above the page, or in the table's place when there is no data, and the user's
  // filters stay within reach.
  if (frame) return <RegisterPage page={page} frame={frame} />;
  if (!register.failure) return <StatePanel title="Loading attendance certificates" />;
  return <StatePanel type="error" message={register.error} onRetry={register.reload} />;
}

type Props = { page: AttendanceCertificates; frame: AttendanceAwardRegister };

/**
 * Lays out the page once a register is known. The two dialogs at the end exclude each other, and
 * the download list wins over the preview. Choosing a download inside a preview swaps the dialogs
 * without forgetting the previewed row, so closing the download dialog brings the preview back.
 */
function RegisterPage({ page, frame }: Props) {
  const { access } = useWorkspace();
  // `inSection` feeds the two counts and `rows` the table, so typing a search changes the table
  // but not the counts. A learner who is both eligible and issued is counted under both.
  const { register, filters, selection, rows, inSection } = page;
  const manages = Boolean(frame.manager_view);
  // While `register.data` is absent both dates are undefined. `period` then is undefined too, and
  // the panel's subtitle shrinks from "Term 2 · start – end" to "Term 2".
  const { start_date, as_of_date } = register.data ?? {};
  const period = start_date && `${formatCertificateDate(start_date)} – ${formatCertificateDate(as_of_date)}`;
  const selected = selection.rows;

  return (
    <WorkPage
      eyebrow="Learner recognition"
      title={manages ? 'Attendance Certificates' : 'My Attendance Certificate'}
      description={
        manages
          ? `Recognize learners with no absences through ${formatCertificateDate(frame.as_of_date)}.`
          : 'Only records for your participant account are shown.'
      }
      about="Complete attendance records are required. An unrecorded current day stays pending until classes end; certificates cover verified days only. Review attendance in SF2."
      actions={
        <>
          <IconButton
            icon={RefreshCw}
            label="Refresh"
            disabled={page.busy}
            onClick={() => void register.reload()}
          />
          {manages && (
            <Link
              className="icon-button icon-button--md"
              to="/attendance/sf2"
              title="Open SF2 calendar"
              aria-label="Open SF2 calendar"
            >
              <CalendarDays size={19} aria-hidden />
            </Link>
          )}
        </>
      }
      views={
        <CertificateViews
          current="attendance"
          views={{
            attendance: 'Attendance',
            lac: (frame.can_view_lac || access.canViewLacCertificates) && 'LAC Participation',
            honors: manages && 'Honors',
          }}
        />
      }
      outcome={<OutcomeNotice outcome={page.outcome} />}
      notices={register.failure !== null && register.data && <Notice tone="danger">{register.error}</Notice>}
      choices={<AttendanceFilters page={page} sections={manages ? (frame.sections ?? []) : null} />}
      counts={
        <CountStrip
          label="Certificates"
          counts={[
            { label: 'eligible', value: inSection.filter(({ eligible }) => eligible).length },
            { label: 'issued', value: inSection.filter(isCertificateIssued).length },
          ]}
        />
      }
      tools={
        manages && (
          <DownloadBar
            selection={selection}
            summary={`${selected.length} selected`}
            selected={selected}
            all={page.issuable}
            empty={page.issuable.length === 0}
            disabled={page.busy}
            onDownload={page.list}
          />
        )
      }
    >
      <RegisterPanel
        title="Attendance certificate register"
        of={[`Term ${filters.term}`, period].filter(Boolean).join(' · ')}
        count={counted(rows.length, 'learner')}
      >
        <AttendanceRows page={page} manages={manages} />
      </RegisterPanel>
      {page.listed.length > 0 ? <AttendanceDownload page={page} /> : <AttendancePreview page={page} />}
    </WorkPage>
  );
}
