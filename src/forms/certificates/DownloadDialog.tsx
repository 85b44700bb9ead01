import type { ReactNode } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';

type Props = {
  title: string;
  count: number;
  /** What the download will be. */
  children: ReactNode;
  downloadLabel: string;
  busy: boolean;
  /** How far the download has come. */
  progress: string;
  /** Why the last one failed. */
  failure?: string;
  onDownload: () => void;
  onClose: () => void;
  /** Ends a download that is under way; without it, it runs to its end. */
  onStop?: () => void;
};

/** Asks before certificates become files, and shows how far they are. */
export function DownloadDialog({
  title,
  count,
  children,
  downloadLabel,
  busy,
  progress,
  failure,
  onDownload,
  onClose,
  onStop,
}: Props) {
  return (
    <ModalDialog
      open
      size="sm"
      eyebrow={`${count} certificates`}
      title={title}
      dismissible={!busy}
      onClose={onClose}
      footer={
        <>
          {busy && onStop ? (
            <Button onClick={onStop}>Cancel download</Button>
          ) : (
            <Button disabled={busy} onClick={onClose}>
              Cancel
            </Button>
          )}
          <Button variant="primary" busy={busy} onClick={onDownload}>
            {busy ? 'Preparing…' : downloadLabel}
          </Button>
        </>
      }
    >
      {children}
      {progress && <p role="status">{progress}</p>}
      {failure && !busy && <Notice tone="danger">{failure}</Notice>}
    </ModalDialog>
  );
}
