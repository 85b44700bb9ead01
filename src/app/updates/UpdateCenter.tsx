/*
 * Watches forms from the start, loads the release watcher after a delay and renders nothing until
 * it has arrived.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { loadLater } from '@/app/http/loadLater';
import { watchForms } from '@/app/ui/unfinishedForms';

type Props = { suppressInstallOffer?: boolean };

const firstCheck = 1_800;

/** Tells of new releases. It loads once the page stands: nobody waits for it. */
export function UpdateCenter(props: Props) {
  const [Watch, setWatch] = useState<ComponentType<Props> | null>(null);
  useEffect(() => {
    // Begins ahead of the delayed import, so that a form touched in the meantime is already being
    // watched.
    const stopWatching = watchForms();
    const stopLoading = loadLater(
      () => import('./ReleaseWatch'),
      ({ ReleaseWatch }) => setWatch(() => ReleaseWatch),
      firstCheck,
    );
    return () => {
      stopLoading();
      stopWatching();
    };
  }, []);
  return Watch && <Watch {...props} />;
}
