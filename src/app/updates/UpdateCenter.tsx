import { type ComponentType, useEffect, useState } from 'react';
import { watchForms } from '@/app/ui/unfinishedForms';

type Props = { suppressInstallOffer?: boolean };

const firstCheck = 1_800;

/** Tells of new releases. It loads once the page stands: nobody waits for it. */
export function UpdateCenter(props: Props) {
  const [Watch, setWatch] = useState<ComponentType<Props> | null>(null);
  useEffect(() => {
    const stopWatching = watchForms();
    const timer = setTimeout(async () => {
      const loaded = await import('./ReleaseWatch').catch(() => null);
      if (loaded) setWatch(() => loaded.ReleaseWatch);
    }, firstCheck);
    return () => {
      clearTimeout(timer);
      stopWatching();
    };
  }, []);
  return Watch && <Watch {...props} />;
}
