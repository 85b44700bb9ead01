/*
 * Asks for confirmation in a dialog that is open for as long as it's rendered. Confirming doesn't
 * close it: the parent has to stop rendering it, after `onConfirm` as after `onClose`.
 */
import type { ReactNode } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { usePayments } from '../operations/store';

type Props = {
  eyebrow: string;
  title: string;
  confirmLabel: string;
  onConfirm: () => void;
  onClose: () => void;
  children: ReactNode;
};

/** Asks before a record leaves the lists. */
export function ArchiveDialog({ eyebrow, title, confirmLabel, onConfirm, onClose, children }: Props) {
  // Whatever operation the store is busy with, both buttons lock and the dialog can't be
  // dismissed, so a second click can't confirm twice.
  const busy = usePayments((state) => state.busy !== null);
  return (
    <ModalDialog
      open
      size="sm"
      eyebrow={eyebrow}
      title={title}
      dismissible={!busy}
      onClose={onClose}
      footer={
        <>
          <Button disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <Button variant="danger-primary" disabled={busy} onClick={onConfirm}>
            {busy ? 'Archiving…' : confirmLabel}
          </Button>
        </>
      }
    >
      <Notice tone="warning">{children}</Notice>
    </ModalDialog>
  );
}
