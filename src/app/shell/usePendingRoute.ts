/*
 * Asks the native shell for a waiting route when the app opens and whenever it comes back to the
 * front, then navigates there. Outside the native shell it does nothing.
 */
import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { isNativeShell } from '@/app/config/config';

/**
 * Imported on demand, so that a browser doesn't load the push code.
 */
async function pendingRoute(): Promise<string | null> {
  const { readPendingNativeRoute } = await import('@/app/push/nativePush');
  return readPendingNativeRoute();
}

/** Opens the page that a tapped notification of the Android shell asks for. */
export function usePendingRoute(): void {
  const navigate = useNavigate();
  // Reads the latest navigate without being a dependency, so the listeners are attached once.
  const open = useEffectEvent((route: string) => void navigate(route));

  useEffect(() => {
    if (!isNativeShell) return;
    let current = true;
    async function follow() {
      const route = await pendingRoute().catch(() => null);
      if (route && current) open(route);
    }
    void follow();
    document.addEventListener('resume', follow);
    window.addEventListener('focus', follow);
    return () => {
      current = false;
      document.removeEventListener('resume', follow);
      window.removeEventListener('focus', follow);
    };
  }, []);
}
