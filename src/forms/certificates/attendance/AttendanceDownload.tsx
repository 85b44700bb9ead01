/*
 * Asks for a file format and starts the export of the listed certificates. The rows come from
 * `page.listed`, and the work is done by `page.download`, whose progress and failure text come
 * back through `page`. A successful export empties the list, which takes this dialog away; a
 * failed one leaves it open with the message.
 */
import { useState } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted } from '@/app/ui/counted';
import { DownloadDialog } from '../DownloadDialog';
import { isCertificateIssued } from '../registerRows';
import type { AttendanceCertificates } from './useAttendanceCertificates';
import type { FileFormat } from './useAttendanceExport';

/** Makes files of the chosen certificates, and issues those that are ready first. */
export function AttendanceDownload({ page }: { page: AttendanceCertificates }) {
  const { listed, outcome } = page;
  // The format can't be changed while an operation runs, since the export was started with the
  // value chosen before.
  const busy = page.running !== null;
  const [format, setFormat] = useState<FileFormat>('pdf');
  // One unissued row is enough: with two issued and one ready, the button reads "Issue & download"
  // and the extra paragraph appears. This affects wording alone, as the export checks the rows for
  // itself.
  const issues = !listed.every(isCertificateIssued);
  // Appended to the JPEG choice alone: three certificates add " · ZIP archive", a single one adds
  // nothing.
  const archive = listed.length > 1 ? ' · ZIP archive' : '';
  return (
    <DownloadDialog
      title="Download attendance certificates"
      count={listed.length}
      downloadLabel={issues ? 'Issue & download' : 'Download'}
      busy={busy}
      progress={page.progress}
      failure={outcome?.failed ? outcome.text : ''}
      onDownload={() => void page.download(format)}
      onStop={page.stop}
      onClose={() => page.list([])}
    >
      <p>
        Download {counted(listed.length, 'certificate')} from the current selection. PDF pages and JPEG images
        match the certificate preview.
      </p>
      <ChoiceField<FileFormat>
        label="File format"
        choices={[
          { value: 'pdf', label: 'PDF · A3 landscape' },
          { value: 'jpeg', label: `JPEG · A2 landscape · 300 dpi${archive}` },
        ]}
        value={format}
        disabled={busy}
        onChange={setFormat}
      />
      {issues && (
        <p>
          <strong>Term {page.filters.term}.</strong> Ready certificates will be issued with a verification QR
          code before downloading. Previously issued certificates retain their original coverage.
        </p>
      )}
    </DownloadDialog>
  );
}
