import '@/app/ui/styles/index.css';
import '@/app/start/platform.css';
import { assetUrl } from '@/app/config/addresses';
import { isNativeShell } from '@/app/config/config';
import { listenForInstallPrompt } from '@/app/install/installPrompt';
import { mountApp } from '@/app/start/mountApp';
import { mountWhenReady } from '@/app/start/mountWhenReady';
import { registerShellWorker } from '@/app/start/serviceWorker';
import { shellBridge } from '@/plugins/bridge';
import { installPlugins } from '@/plugins/install';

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

// Once it is asked for, a newer release may have taken its place.
if (!isNativeShell) {
  window.addEventListener('load', async () => {
    const { followReleases } = await import('@/app/start/followReleases');
    followReleases();
  });
}

// In development the worker would answer with files that have changed since.
if (!isNativeShell && import.meta.env.PROD && 'serviceWorker' in navigator) {
  window.addEventListener('load', () => void registerShellWorker().catch(() => {}));
}
