import { openOwnWindow } from '@/app/export/ownWindows';

/** Opens the PDF in a window of its own with the print dialog. Answers what is wrong, or nothing. */
export function printPdf(pdf: Blob): string {
  const address = URL.createObjectURL(pdf);
  const opened = openOwnWindow(address);
  // The window reads the file for as long as it is open, also after the viewer has closed.
  setTimeout(() => URL.revokeObjectURL(address), 600_000);
  if (!opened) return 'Allow pop-ups to print the document, or download it.';
  opened.addEventListener('load', () => opened.print());
  return '';
}
