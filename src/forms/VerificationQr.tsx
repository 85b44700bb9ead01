import { useQrDataUrl } from '@/app/export/useQrDataUrl';
import './VerificationQr.css';

type Props = {
  /** What the code holds, as a rule an address. */
  value: string | null | undefined;
  /** The number shown below. */
  receipt?: string | null;
  /** What is verified. */
  label?: string;
};

/** A code that leads to the proof that a paper is genuine; without a value there is nothing to see. */
export function VerificationQr({ value, receipt, label = 'receipt' }: Props) {
  const image = useQrDataUrl(value);
  if (!value) return null;
  // A print waits for what is busy.
  if (image === undefined) return <span hidden aria-busy />;
  if (!image) return null;
  const what = `${label} ${receipt ?? ''}`.trim();
  return (
    <figure className="verification-qr">
      <img src={image} alt={`QR code for ${what}`} />
      <figcaption>Scan to verify {what}</figcaption>
    </figure>
  );
}
