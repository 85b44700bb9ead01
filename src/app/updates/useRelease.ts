/*
 * Keeps the latest accepted manifest in React state. One release check lives as long as the
 * component; timer, focus, connection and visibility all trigger it, and its own gap of a minute
 * absorbs triggers that come together.
 */
import { useEffect, useState } from 'react';
import { buildConfig } from '@/app/config/config';
import type { ReleaseManifest } from './manifest';
import { createReleaseCheck } from './releaseCheck';

/** The published release, looked at again every so often and whenever the user comes back. */
export function useRelease(): ReleaseManifest | null {
  const [manifest, setManifest] = useState<ReleaseManifest | null>(null);
  useEffect(() => {
    const { check, end } = createReleaseCheck(setManifest);
    const onReturn = () => {
      // visibilitychange also fires when the page is being hidden, which is no reason to ask.
      if (!document.hidden) void check();
    };
    void check();
    const timer = setInterval(check, buildConfig.releaseCheckInterval);
    window.addEventListener('focus', check);
    window.addEventListener('online', onReturn);
    document.addEventListener('visibilitychange', onReturn);
    return () => {
      // Aborts a request still under way.
      end();
      clearInterval(timer);
      window.removeEventListener('focus', check);
      window.removeEventListener('online', onReturn);
      document.removeEventListener('visibilitychange', onReturn);
    };
  }, []);
  return manifest;
}
