/*
 * Takes printing to the Android app's printer plugin. `printHtml` wraps the plugin's callbacks in
 * a promise, `printThrough` puts a copy of the current page through it in place of `window.print`,
 * and `tell` shows a failure in a dialog of its own.
 */
import { createRoot } from 'react-dom/client';
import { ShownError } from '@/app/http/reply';
import { MessageModal } from '@/app/ui/MessageModal';
import type { PrinterPlugin } from '@/plugins/bridge';
import { copyOfPage } from './copyOfPage';

/** Prints a complete page of HTML in the Android app. */
export function printHtml(printer: PrinterPlugin, page: string, job: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const fail = (reason: unknown) => reject(new ShownError(String(reason || 'Printing failed.')));
    printer.print(page, job, () => resolve(), fail);
  });
}

function tell(failure: unknown): void {
  const place = document.body.appendChild(document.createElement('div'));
  const dialog = createRoot(place);
  // The dialog has its own React root outside the app's tree, so closing must unmount it and also
  // remove its element.
  const close = () => {
    dialog.unmount();
    place.remove();
  };
  const text = failure instanceof ShownError ? failure.message : 'Printing failed.';
  dialog.render(
    <MessageModal message={{ text, type: 'error' }} eyebrow="Print" title="Not printed" onClose={close} />,
  );
}

/** Android's web view prints nothing by itself: there `window.print` takes the page to the app's printer. */
export function printThrough(printer: PrinterPlugin): void {
  window.print = () => {
    window.dispatchEvent(new Event('beforeprint'));
    try {
      // The copy is made at once, between the two events, so it shows what listeners to
      // `beforeprint` have changed. The printing itself isn't awaited: its failure comes through
      // the promise, that of the copying through the `catch` below.
      printHtml(printer, copyOfPage(), document.title).catch(tell);
    } catch (failure) {
      tell(failure);
    } finally {
      window.dispatchEvent(new Event('afterprint'));
    }
  };
}
