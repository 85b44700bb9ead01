import { Worker } from 'node:worker_threads';
import { invalid } from '../../core/errors.ts';

/** A number, a text, or a date as the text 2012-08-15. */
export type Cell = string | number | null;
/** `hidden` has the places of the rows that the sheet doesn't show. */
export type Sheet = { name: string; rows: Cell[][]; hidden: number[] };

const mostTime = 60_000;

/** The sheets that a workbook shows. */
export async function readWorkbook(bytes: Uint8Array, longest = mostTime): Promise<Sheet[]> {
  const worker = new Worker(new URL('./workbookReader.mjs', import.meta.url), {
    workerData: { bytes },
    resourceLimits: { maxOldGenerationSizeMb: 1_024 },
  });
  const outcome = new Promise<Sheet[] | null | string>((resolve) => {
    const broken =
      'This workbook can’t be read. If it has a password, remove it and save it anew as an Excel workbook.';
    worker.once('message', resolve);
    worker.once('error', () => resolve(broken));
    worker.once('exit', () => resolve(broken));
    setTimeout(
      resolve,
      longest,
      'Reading this workbook takes too long. Import fewer sheets at a time.',
    ).unref();
  });
  const sheets = (await outcome) ?? 'This workbook is too large. Import fewer sheets at a time.';
  void worker.terminate();
  if (typeof sheets === 'string') throw invalid({ file: [sheets] });
  return sheets;
}
