import { openOwnWindow } from './ownWindows';

/**
 * A window for a file that is still to be made or loaded. It opens while the press is handled, since browsers refuse it
 * later; `show` says whether it could show the file.
 */
export function openFileWindow(title: string) {
  const opened = openOwnWindow();
  if (opened) {
    opened.opener = null;
    opened.document.title = title;
    opened.document.body.textContent = `${title}…`;
  }
  return {
    isRefused: !opened,
    show(file: Blob): boolean {
      if (!opened || opened.closed) return false;
      const address = URL.createObjectURL(file);
      opened.location.replace(address);
      setTimeout(() => URL.revokeObjectURL(address), 300_000);
      return true;
    },
    close: () => opened?.close(),
  };
}
