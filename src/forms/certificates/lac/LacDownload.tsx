/*
 * Connects the shared download dialog to the LAC page, where the listed certificates are both what
 * will be downloaded and the reason the dialog is open.
 */
import { DownloadDialog } from '../DownloadDialog';
import type { LacCertificates } from './useLacCertificates';

export function LacDownload({ page }: { page: LacCertificates }) {
  const { listed, operation } = page;
  // Closing empties the list, and the manager page then no longer mounts this dialog. The dialog
  // counts as busy for a download alone, not for other operations.
  return (
    <DownloadDialog
      title="Download LAC certificates"
      count={listed.length}
      downloadLabel="Download JPEG"
      busy={operation.busy === 'download'}
      progress={page.progress}
      failure={operation.outcome?.failed ? operation.outcome.text : ''}
      onDownload={() => page.download(listed, 'jpeg')}
      onClose={() => page.list([])}
    >
      <p>
        <strong>A1 landscape JPEG · 300 DPI</strong>
        {listed.length > 1 && ' · Certificates will be packaged in one ZIP archive.'}
      </p>
    </DownloadDialog>
  );
}
