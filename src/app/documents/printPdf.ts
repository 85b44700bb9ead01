import { openOwnWindow, refusedWindow } from '@/app/export/ownWindows';
import { ShownError } from '@/app/http/reply';
import { type PrinterPlugin, shellBridge } from '@/plugins/bridge';

/** For the app's printer: a PDF counts 72 dots to the inch, and small print needs about twice as many. */
const pictureScale = 2;
/** All pictures together must find room in a phone's memory. */
const mostPictures = 40;

const pictureStyle =
  '@page { margin: 0 } body { margin: 0 } img { display: block; width: 100% } img + img { break-before: page }';

/** The Android app shows no PDF in a window, and its printer takes HTML: it gets each page as a picture. */
async function printPictures(printer: PrinterPlugin, pdf: Blob, title: string): Promise<void> {
  const [{ openPdf }, { printHtml }] = await Promise.all([
    import('./pdfLibrary'),
    import('@/app/export/appPrinter'),
  ]);
  const opening = openPdf(await pdf.arrayBuffer());
  try {
    const document = await opening.promise;
    if (document.numPages > mostPictures)
      throw new ShownError('The document is too long to print it here. Download it, and print the file.');
    const pictures: string[] = [];
    for (let number = 1; number <= document.numPages; number += 1) {
      const page = await document.getPage(number);
      const viewport = page.getViewport({ scale: pictureScale });
      const canvas = window.document.createElement('canvas');
      canvas.width = Math.ceil(viewport.width);
      canvas.height = Math.ceil(viewport.height);
      await page.render({ canvas, viewport, background: '#ffffff' }).promise;
      pictures.push(`<img alt="" src="${canvas.toDataURL('image/jpeg', 0.8)}">`);
    }
    await printHtml(printer, `<!doctype html><style>${pictureStyle}</style>${pictures.join('')}`, title);
  } finally {
    void opening.destroy();
  }
}

/** Opens the PDF in a window of its own with the print dialog; call it while the click is handled. */
export async function printPdf(pdf: Blob, title = 'Document'): Promise<void> {
  const printer = shellBridge()?.plugins?.printer;
  if (printer) return printPictures(printer, pdf, title);
  const address = URL.createObjectURL(pdf);
  const opened = openOwnWindow(address);
  // The window reads the file for as long as it is open, also after the viewer has closed.
  setTimeout(() => URL.revokeObjectURL(address), 600_000);
  if (!opened) throw new ShownError(refusedWindow('Allow pop-ups to print the document, or download it.'));
  opened.addEventListener('load', () => opened.print());
}
