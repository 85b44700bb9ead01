import { buildConfig, isNativeShell } from '@/app/config/config';
import { normalizeReleaseManifest, productId, type ReleaseManifest } from './manifest';

const minGap = 60_000;
const patience = 8_000;

/** Asks for the published release, one request at a time and never more than one a minute. */
export function createReleaseCheck(accept: (manifest: ReleaseManifest) => void) {
  let running: Promise<void> | null = null;
  let controller = new AbortController();
  let startedAt = Number.NEGATIVE_INFINITY;

  async function ask(): Promise<void> {
    controller = new AbortController();
    const timer = setTimeout(() => controller.abort(), patience);
    try {
      // Without the session: the release is nobody's secret, and the answer must not depend on who asks.
      const reply = await fetch(`${buildConfig.apiBaseUrl}/releases/current`, {
        cache: 'no-store',
        credentials: 'omit',
        headers: { Accept: 'application/json', 'X-Client-Source': isNativeShell ? 'android' : 'web' },
        signal: controller.signal,
      });
      if (!reply.ok) return;
      const manifest = normalizeReleaseManifest(await reply.json());
      if (!manifest.product || manifest.product === productId) accept(manifest);
    } catch {
      // The next check will tell.
    } finally {
      clearTimeout(timer);
      running = null;
    }
  }

  return {
    check(): Promise<void> | null {
      if (running) return running;
      if (!navigator.onLine || performance.now() - startedAt < minGap) return null;
      startedAt = performance.now();
      running = ask();
      return running;
    },
    end: () => controller.abort(),
  };
}
