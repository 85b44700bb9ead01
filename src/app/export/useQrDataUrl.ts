import { useEffect, useState } from 'react';
import { type QrOptions, qrDataUrl } from './qrDataUrl';

/**
 * A QR code for a component: undefined while it is made, empty when it can't be. The options are a constant of the
 * module.
 */
export function useQrDataUrl(text: string | null | undefined, options?: QrOptions): string | undefined {
  const [made, setMade] = useState({ text: '', image: '' });

  useEffect(() => {
    if (!text) return;
    let isWanted = true;
    qrDataUrl(text, options)
      .catch(() => '')
      .then((image) => isWanted && setMade({ text, image }));
    return () => {
      isWanted = false;
    };
  }, [text, options]);

  return made.text === text ? made.image : undefined;
}
