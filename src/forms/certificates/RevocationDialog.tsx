import { useState } from 'react';
import { FormDialog } from '@/app/ui/FormDialog';
import { Notice } from '@/app/ui/Notice';
import { TextAreaField } from '@/app/ui/TextAreaField';

type Props = {
  /** Whose certificate it is, and its serial number. */
  name: string;
  serial: string;
  busy: boolean;
  /** Why the last try failed. */
  failure?: string;
  onRevoke: (reason: string) => void;
  onClose: () => void;
};

/** Asks why a certificate is to be revoked. What was written stays until the server has it. */
export function RevocationDialog({ name, serial, busy, failure, onRevoke, onClose }: Props) {
  const [reason, setReason] = useState('');
  const [refused, setRefused] = useState(false);
  const text = reason.trim();
  return (
    <FormDialog
      size="sm"
      eyebrow={serial}
      title="Revoke certificate"
      submitLabel="Revoke certificate"
      busy={busy}
      dismissible={!busy}
      onClose={onClose}
      footer={failure && <Notice tone="danger">{failure}</Notice>}
      onSubmit={() => (text ? onRevoke(text) : setRefused(true))}
    >
      <p>
        The certificate of <strong>{name}</strong> will no longer be valid. Anyone who checks it reads the
        reason.
      </p>
      <TextAreaField
        label="Reason for revocation (required):"
        error={refused && !text && 'Write why the certificate is revoked.'}
        maxLength={500}
        value={reason}
        onChange={setReason}
      />
    </FormDialog>
  );
}
