import { currentScope } from '@/app/http/schoolScope';
import { withTimeout } from '@/app/push/withTimeout';
import { unsentCount } from '@/app/saving/unkept';
import { pageStorage } from '@/app/storage';
import { claimReload } from './staleBuild';

const patience = 8_000;
const pause = 500;

/** The script that the page has started with: each release has another. */
export const ownScript = () =>
  document.querySelector('script[type="module"][src]')?.getAttribute('src') || 'unknown build';

/** What stands in this page alone goes to the server before the page ends. */
export async function sendUnkept(): Promise<void> {
  const end = performance.now() + patience;
  while (unsentCount() > 0 && performance.now() < end) {
    // The signed-in pages have loaded it: no file is asked for.
    const { sendNow } = await import('@/app/saving/sender');
    await withTimeout(sendNow(currentScope().actor_id ?? 0), 'The server does not answer.', patience);
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
}

/** For a page that can't go on. Answers false, and leaves it as it is, while the server may still take entries. */
export async function startAnew(): Promise<boolean> {
  await sendUnkept().catch(() => undefined);
  if (unsentCount() > 0) return false;
  window.location.reload();
  return true;
}

let hasFailed = false;

/** Whether the page shows nothing but its failure. */
export const pageHasFailed = () => hasFailed;

/** For a page that can't go on: whether another start may help. */
export function claimNewStart(failure: string): boolean {
  hasFailed = true;
  return claimReload(failure, pageStorage('session'), ownScript());
}
