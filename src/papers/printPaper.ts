import { openOwnWindow, refusedWindow } from '@/app/export/ownWindows';
import { ShownError } from '@/app/http/reply';
import { shellBridge } from '@/plugins/bridge';
import { type OfficialPaper, officialPage, openOfficialPrint } from './officialPrint';

type PrintedPaper = OfficialPaper & {
  /** What the Android app's printer calls it; else it has the paper's title. */
  job?: string;
};

type Texts = {
  /** When the browser opens no window. */
  refused?: string;
  /** In the window, until the paper is there. */
  waiting?: string;
};

/**
 * Prints a paper whose data may still have to be loaded, in the Android app too. Call it while the click is handled:
 * browsers refuse a window that opens later. `describeRequestError` tells its failures.
 */
export async function printPaper(
  prepare: () => PrintedPaper | Promise<PrintedPaper>,
  { refused = 'Allow pop-ups to open the official print view.', waiting = 'Preparing…' }: Texts = {},
): Promise<void> {
  const printer = shellBridge()?.plugins?.printer;
  if (printer) {
    const paper = await prepare();
    const { printHtml } = await import('@/app/export/appPrinter');
    return printHtml(printer, await officialPage(paper), paper.job ?? paper.title);
  }
  const target = openOwnWindow();
  if (!target) throw new ShownError(refusedWindow(refused));
  target.document.body.textContent = waiting;
  try {
    openOfficialPrint({ ...(await prepare()), target });
  } catch (failure) {
    target.close();
    throw failure;
  }
}
