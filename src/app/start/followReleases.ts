import { assetUrl } from '@/app/config/addresses';
import { withTimeout } from '@/app/push/withTimeout';
import { unkeptCount } from '@/app/saving/unkept';
import { whenQuiet } from '@/app/ui/whenQuiet';
import { ownScript, pageHasFailed, sendUnkept } from './newRelease';

/** False as well when the school's server doesn't answer: a reload would then take the page away for nothing. */
async function isReplaced(): Promise<boolean> {
  try {
    const asked = fetch(assetUrl(''), { cache: 'no-store' });
    const reply = await withTimeout(asked, 'The server does not answer.');
    const page = await reply.text();
    return reply.ok && page.includes('id="root"') && !page.includes(ownScript());
  } catch {
    return false;
  }
}

/** A part of the page that was asked for is gone with its release: the next one is loaded as soon as the user pauses. */
export function followReleases(): void {
  let isFollowing = false;
  window.addEventListener('vite:preloadError', async () => {
    if (isFollowing) return;
    isFollowing = true;
    isFollowing = await isReplaced();
    if (!isFollowing) return;
    whenQuiet(async () => {
      if (pageHasFailed()) return;
      await sendUnkept().catch(() => undefined);
      if (unkeptCount() === 0) window.location.reload();
      else isFollowing = false;
    });
  });
}
