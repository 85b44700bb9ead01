/** Windows with papers and files that this page has opened: they show what belongs to the person signed in. */
const opened = new Set<Window>();

export function closeOwnWindows(): void {
  for (const shown of opened) shown.close();
  opened.clear();
}

/** Null when the browser refuses it. The window closes with the session, and with this page, which alone knows of it. */
export function openOwnWindow(address = ''): Window | null {
  const shown = window.open(address, '_blank');
  for (const former of opened) if (former.closed) opened.delete(former);
  if (shown) opened.add(shown);
  window.addEventListener('pagehide', closeOwnWindows);
  return shown;
}
