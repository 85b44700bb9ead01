import { type ComponentType, useEffect, useState } from 'react';
import { isNativeShell } from '@/app/config/config';
import type { ReleaseManifest } from '@/app/updates/manifest';
import { isStandalone } from './platform';

export type InstallOfferProps = {
  /** Has the address of the Android app. */
  release?: ReleaseManifest | null;
  /** Holds the offer back while something else needs the user. */
  blocked?: boolean;
  /** Shows the offer at once, because the user asked for it. */
  forceOpen?: boolean;
  onClose?: () => void;
};

const delay = 6_500;

/** Offers to install the client, some seconds after the user has arrived. */
export function InstallOfferDialog(props: InstallOfferProps) {
  const { forceOpen = false } = props;
  const [delayPassed, setDelayPassed] = useState(false);
  const [Offer, setOffer] = useState<ComponentType<InstallOfferProps> | null>(null);
  useEffect(() => {
    const timer = setTimeout(() => setDelayPassed(true), delay);
    return () => clearTimeout(timer);
  }, []);
  const isDue = (delayPassed || forceOpen) && !isNativeShell && !isStandalone();
  useEffect(() => {
    if (!isDue) return;
    import('./InstallOffer').then(
      ({ InstallOffer }) => setOffer(() => InstallOffer),
      () => undefined,
    );
  }, [isDue]);
  return isDue && Offer && <Offer {...props} />;
}
