/*
 * Asks for the reason of a revocation and hands it to the caller's revoke function. The save
 * dialog holds the draft, runs the save and reports success through onRevoked; a refused or failed
 * save throws instead, which leaves the dialog open with the text in it.
 */
import type { SaveOptions } from '@/app/http/recordsAt';
import { ShownError } from '@/app/http/reply';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import type { CertificateRecord } from './records';

type Props = {
  certificate: CertificateRecord;
  /** Whose it is. */
  name: string;
  /**
   * Must reject when the server refuses, as a promise that resolves counts as revoked.
   */
  revoke: (certificate: number, reason: string, options: SaveOptions) => Promise<void>;
  onRevoked: () => void;
  onClose: () => void;
};

/** Asks why a certificate is to be revoked. What was written stays until the server has it. */
export function RevocationDialog({ certificate, name, revoke, onRevoked, onClose }: Props) {
  return (
    <SaveDialog
      size="sm"
      danger
      eyebrow={certificate.serial_number}
      title="Revoke certificate"
      submitLabel="Revoke certificate"
      busyLabel="Revoking…"
      keepAs={`revocation of certificate ${certificate.id}`}
      record={{ reason: '' }}
      save={async (draft, options) => {
        // Spaces alone become an empty reason and stop here, before a request is sent. The error
        // names the field it belongs to, the same name the text area is bound to.
        const reason = draft.reason.trim();
        if (!reason) throw new ShownError('Write why the certificate is revoked.', 'reason');
        await revoke(certificate.id, reason, options);
      }}
      onSaved={onRevoked}
      onClose={onClose}
    >
      {(field) => (
        <>
          <p className="form-grid__wide">
            The certificate of <strong>{name}</strong> will no longer be valid. Anyone who checks it reads the
            reason.
          </p>
          <TextAreaField
            className="form-grid__wide"
            label="Reason for revocation (required):"
            maxLength={500}
            {...field('reason')}
          />
        </>
      )}
    </SaveDialog>
  );
}
