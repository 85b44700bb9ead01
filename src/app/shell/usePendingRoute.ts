import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { readPendingNativeRoute } from '@/app/push/nativePush';

/** Opens the page that a tapped notification of the Android shell asks for. */
export function usePendingRoute(): void {
  const navigate = useNavigate();
  const open = useEffectEvent((route: string) => void navigate(route));

  useEffect(() => {
    let current = true;
    async function follow() {
      const route = await readPendingNativeRoute().catch(() => null);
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
