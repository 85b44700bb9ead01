import { ShownError } from '@/app/http/reply';
import { printPaper } from '@/papers/printPaper';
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
    job: slips.length > 1 ? `${slips.length} Nimbra transaction slips` : undefined,
    // biome-ignore lint/suspicious/noArrayIndexKey: the slips are only read
    body: slips.map((slip, index) => <SlipSheet key={index} slip={slip} />),
    styles: slipStyle,
    landscape: false,
  };
}

/**
 * Prints slips, or saves them as a PDF. Call it while the click is handled, with slips that may still be on their way:
 * browsers refuse a print window that opens later. `describeRequestError` tells its failures.
 */
export async function printSlips<Row extends object>(
  coming: readonly SlipDocument<Row>[] | Promise<readonly SlipDocument<Row>[]>,
  { pdf = false, filename }: Options = {},
): Promise<SavedPdf | null> {
  const ready = async () => {
    const slips = await coming;
    if (slips.length === 0) throw new ShownError('Select at least one transaction slip.');
    return slips;
  };
  if (pdf) return exportSlipsPdf(await ready(), filename);
  await printPaper(async () => paperOf(await ready()), {
    refused: 'Allow pop-ups to print or save this document as PDF.',
  });
  return null;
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
