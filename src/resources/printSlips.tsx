import { ShownError } from '@/app/http/reply';
import { officialPage, openOfficialPrint } from '@/papers/officialPrint';
import { type PrinterPlugin, shellBridge } from '@/plugins/bridge';
import { exportSlipsPdf, type SavedPdf } from './slips/exportSlipsPdf';
import { SlipSheet } from './slips/SlipSheet';
import slipStyle from './slips/SlipSheet.css?inline';
import type { SlipDocument } from './slips/slipDocument';

type Options = {
  /** Saves a PDF file in place of printing. */
  pdf?: boolean;
  /** The file's name; else it is called after the slip. */
  filename?: string;
};

function paperOf<Row extends object>(slips: readonly SlipDocument<Row>[]) {
  return {
    title: slips[0]?.title || 'Nimbra transaction slips',
    // biome-ignore lint/suspicious/noArrayIndexKey: the slips are only read
    body: slips.map((slip, index) => <SlipSheet key={index} slip={slip} />),
    styles: slipStyle,
    landscape: false,
  };
}

/** A complete page of HTML with all slips. */
const renderSlipPage = <Row extends object>(slips: readonly SlipDocument<Row>[]): Promise<string> =>
  officialPage(paperOf(slips));

function printHtml(printer: PrinterPlugin, page: string, job: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const fail = (reason: unknown) => reject(new ShownError(String(reason || 'Printing failed.')));
    printer.print(page, job, () => resolve(), fail);
  });
}

/**
 * Prints slips, or saves them as a PDF. Call it while the click is handled, with slips that may still be on their way:
 * browsers refuse a print window that opens later. `describeRequestError` tells its failures.
 */
export async function printSlips<Row extends object>(
  coming: readonly SlipDocument<Row>[] | Promise<readonly SlipDocument<Row>[]>,
  { pdf = false, filename }: Options = {},
): Promise<SavedPdf | null> {
  const printer = shellBridge()?.plugins?.printer;
  const target = pdf || printer ? null : window.open('', '_blank');
  if (target) target.document.body.textContent = 'Preparing…';
  try {
    const slips = await coming;
    if (slips.length === 0) throw new ShownError('Select at least one transaction slip.');
    if (pdf) return await exportSlipsPdf(slips, filename);
    if (printer) {
      const job = slips.length === 1 ? slips[0]?.title : `${slips.length} Nimbra transaction slips`;
      await printHtml(printer, await renderSlipPage(slips), job ?? '');
    } else if (target) {
      openOfficialPrint({ ...paperOf(slips), target });
    } else {
      throw new ShownError('Allow pop-ups to print or save this document as PDF.');
    }
    return null;
  } catch (failure) {
    target?.close();
    throw failure;
  }
}

export async function printSlip<Row extends object>(
  slip: SlipDocument<Row> | Promise<SlipDocument<Row>>,
  options?: Options,
): Promise<SavedPdf | null> {
  return printSlips(
    Promise.resolve(slip).then((one) => [one]),
    options,
  );
}
