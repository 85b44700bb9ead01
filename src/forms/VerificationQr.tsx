import { useEffect, useState } from 'react';
import { qrDataUrl } from '@/app/export/qrDataUrl';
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
  const [made, setMade] = useState({ value: '', image: '' });

  useEffect(() => {
    if (!value) return;
    let isWanted = true;
    qrDataUrl(value)
      .catch(() => '')
      .then((image) => isWanted && setMade({ value, image }));
    return () => {
      isWanted = false;
    };
  }, [value]);

  if (!value) return null;
  // A print waits for what is busy.
  if (made.value !== value) return <span hidden aria-busy />;
  if (!made.image) return null;
  const what = `${label} ${receipt ?? ''}`.trim();
  return (
    <figure className="verification-qr">
      <img src={made.image} alt={`QR code for ${what}`} />
      <figcaption>Scan to verify {what}</figcaption>
    </figure>
  );
}
