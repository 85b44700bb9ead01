import '@/app/ui/styles/index.css';
import '@/app/start/platform.css';
import { assetUrl } from '@/app/config/addresses';
import { isNativeShell } from '@/app/config/config';
import { listenForInstallPrompt } from '@/app/install/installPrompt';
import { followReleases } from '@/app/start/followReleases';
import { mountApp } from '@/app/start/mountApp';
import { mountWhenReady } from '@/app/start/mountWhenReady';
import { registerShellWorker } from '@/app/start/serviceWorker';
import { shellBridge } from '@/plugins/bridge';
import { installPlugins } from '@/plugins/install';

/**
 * The worker stores the whole client, over the line that the first page still needs. In WebKit it may also never get
 * ready when the page is left that has just registered it.
 */
const workerDelay = 5_000;

if (isNativeShell) document.documentElement.dataset.platform = 'android';
listenForInstallPrompt();

mountWhenReady({
  nativeShell: isNativeShell,
  document,
  window,
  mount: () => {
    if (isNativeShell) {
      installPlugins(shellBridge());
      void import('@/app/export/appPrinter').then(({ printThrough }) => {
        const printer = shellBridge()?.plugins?.printer;
        if (printer) printThrough(printer);
      });
    }
    mountApp();
  },
  onTimeout: async () => {
    const { showBridgeFailure } = await import('@/app/start/showBridgeFailure');
    showBridgeFailure(document, () => window.location.reload(), assetUrl('tavrel-logo.png'));
  },
});

if (!isNativeShell) followReleases();

// In development the worker would answer with files that have changed since.
if (!isNativeShell && import.meta.env.PROD && 'serviceWorker' in navigator) {
  window.addEventListener('load', () => {
    setTimeout(() => void registerShellWorker().catch(() => undefined), workerDelay);
  });
}
