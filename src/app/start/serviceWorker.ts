import { isNativeShell } from '@/app/config/config';
import { ShownError } from '@/app/http/reply';
import { withTimeout } from '@/app/push/withTimeout';

/** The worker that lets the client start without a connection and shows what the server pushes. */
export function registerShellWorker(): Promise<ServiceWorkerRegistration> {
  return navigator.serviceWorker.register('/nimbra-tavrel-sw.js', { scope: '/' });
}

async function workerIsInstalled(): Promise<boolean> {
  const { active, installing, waiting } = await registerShellWorker();
  // Firefox may name the first one as waiting, just before it starts.
  const coming = installing ?? waiting;
  if (active || !coming) return Boolean(active);
  return new Promise((resolve) => {
    coming.addEventListener('statechange', () => {
      if (coming.state === 'activated') resolve(true);
      if (coming.state === 'redundant') resolve(false);
    });
  });
}

/** A weak line takes minutes for the whole client. Whoever has waited that long only looks whether it is there now. */
const patience = { first: 5 * 60_000, later: 5_000 };
let hasWaited = false;

const notStored =
  'Nimbra is not stored on this device yet, so it cannot open without signal. If this message stays, close the browser completely and open it again.';

/**
 * Waits until the client itself is on the device; false when that failed, which the next call tries again. WebKit at
 * times installs for ever, until the browser is started anew: the failure then says so.
 */
export async function clientIsStored(): Promise<boolean> {
  // In development no worker stores files that change.
  if (isNativeShell || !import.meta.env.PROD) return true;
  if (!('serviceWorker' in navigator)) return false;
  try {
    return await withTimeout(workerIsInstalled(), notStored, hasWaited ? patience.later : patience.first);
  } catch (failure) {
    hasWaited ||= failure instanceof ShownError;
    throw failure;
  }
}

/** The games read them. They are large, so they come when all that the school day needs is here. */
export async function storeWordLists(): Promise<void> {
  if (isNativeShell || !import.meta.env.PROD) return;
  const { active } = await navigator.serviceWorker.ready;
  active?.postMessage('store word lists');
}
