import { isNativeShell } from '@/app/config/config';

/** The worker that lets the client start without a connection and shows what the server pushes. */
export function registerShellWorker(): Promise<ServiceWorkerRegistration> {
  return navigator.serviceWorker.register('/nimbra-tavrel-sw.js', { scope: '/' });
}

/** Waits until the client itself is on the device; false when that failed, which the next call tries again. */
export async function clientIsStored(): Promise<boolean> {
  // In development no worker stores files that change.
  if (isNativeShell || !import.meta.env.PROD) return true;
  if (!('serviceWorker' in navigator)) return false;
  const { active, installing } = await registerShellWorker();
  if (active || !installing) return Boolean(active);
  return new Promise((resolve) => {
    installing.addEventListener('statechange', () => {
      if (installing.state === 'activated') resolve(true);
      if (installing.state === 'redundant') resolve(false);
    });
  });
}

/** The games read them. They are large, so they come when all that the school day needs is here. */
export async function storeWordLists(): Promise<void> {
  if (isNativeShell || !import.meta.env.PROD) return;
  const { active } = await navigator.serviceWorker.ready;
  active?.postMessage('store word lists');
}
