/*
 * Shows a record's QR code, number and address on the screen. The address and the QR options come
 * from the same source as those of the printed slip, so one record gives the same code content in
 * both places.
 */
import { ShieldCheck } from 'lucide-react';
import { useQrDataUrl } from '@/app/export/useQrDataUrl';
import {
  type SlipRecord,
  type SlipSystem,
  transactionQrOptions,
  transactionVerificationUrl,
} from './transactionQr';
import './TransactionQrFigure.css';

/** The code of a record's printed slip, for the dialog that shows the record. */
export function TransactionQrFigure({ system, record }: { system: SlipSystem; record: SlipRecord }) {
  // A missing id gives no link, since the address builder would otherwise turn it into transaction
  // 0.
  const link = record.id ? transactionVerificationUrl(system, record) : null;
  const image = useQrDataUrl(link, transactionQrOptions);
  // This return has to stay below the hook, because React needs the same hooks to run on each
  // render.
  if (!link) return null;
  return (
    <figure className="transaction-qr">
      {image ? (
        <img src={image} alt={`Transaction ${record.id} QR code`} />
      ) : (
        <span className="transaction-qr__coming">QR</span>
      )}
      <figcaption>
        <strong>
          <ShieldCheck aria-hidden size="1.1em" /> Verified transaction #{record.id}
        </strong>
        <span>The modal and printable PDF use the same protected transaction identity.</span>
        <small>{link}</small>
      </figcaption>
    </figure>
  );
}
