import { shellBridge } from '@/plugins/bridge';

/** Windows with papers and files that this page has opened: they show what belongs to the person signed in. */
const opened = new Set<Window>();

export function closeOwnWindows(): void {
  for (const shown of opened) shown.close();
  opened.clear();
}

/** Inside another Android app, a window would take the place of this page, and there is no way back. */
export const isInAnotherApp = () => navigator.userAgent.includes('; wv)') && !shellBridge();

/** What to do when no window opens; `allow` says it for a browser that refuses them. */
export const refusedWindow = (allow: string, purpose = 'print it') =>
  isInAnotherApp() ? `Open this page in your browser to ${purpose}.` : allow;

/** Null when the browser refuses it. The window closes with the session, and with this page, which alone knows of it. */
export function openOwnWindow(address = ''): Window | null {
  const shown = isInAnotherApp() ? null : window.open(address, '_blank');
  for (const former of opened) if (former.closed) opened.delete(former);
  if (shown) opened.add(shown);
  window.addEventListener('pagehide', closeOwnWindows);
  return shown;
}
