/*
 * Turns an SF4 report into a downloaded .xlsx file by filling a template from the app's assets.
 * The template is unzipped, one worksheet is parsed as XML and filled in place, and the archive is
 * zipped again with its other entries as they were. A failed fetch and a template that can't be
 * processed both surface as a ShownError.
 */
import { assetUrl } from '@/app/config/addresses';
import { downloadFile } from '@/app/export/download';
import { ShownError } from '@/app/http/reply';
import type { Sf4Report } from '../api';
import { fillSf4Template } from './fillSf4Template';

const sheetPath = 'xl/worksheets/sheet1.xml';
const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

const notLoaded = 'The official SF4 Excel template could not be loaded.';
const invalid = 'The official SF4 Excel template is invalid.';

async function loadTemplate(): Promise<Uint8Array> {
  const reply = await fetch(assetUrl('templates/sf4-template.xlsx')).catch(() => {
    throw new ShownError(`${notLoaded} Check your connection and try again.`);
  });
  // fetch also resolves for a status such as 404, so the catch above doesn't cover it.
  if (!reply.ok) throw new ShownError(notLoaded);
  return new Uint8Array(await reply.arrayBuffer());
}

/** The report as a workbook, made from the bytes of the template. */
export async function sf4WorkbookOf(report: Sf4Report, template: Uint8Array): Promise<Blob> {
  const { strFromU8, strToU8, unzipSync, zipSync } = await import('fflate');
  try {
    const files = unzipSync(template);
    // A missing sheet becomes empty text, which DOMParser turns into a parsererror document, so it
    // ends like broken XML.
    const text = strFromU8(files[sheetPath] ?? new Uint8Array());
    const sheet = new DOMParser().parseFromString(text, 'application/xml');
    if (sheet.querySelector('parsererror')) throw new Error(invalid);
    fillSf4Template(sheet, report);
    files[sheetPath] = strToU8(new XMLSerializer().serializeToString(sheet));
    return new Blob([new Uint8Array(zipSync(files))], { type });
  } catch {
    throw new ShownError(invalid);
  }
}

export function sf4FileName({ month, school }: Sf4Report): string {
  // A run of other characters becomes one hyphen: "Sta. Ana High" gives Sta-Ana-High.
  const name = (school?.school_name || 'school').replace(/[^A-Za-z0-9]+/g, '-');
  return `SF4_${month}_${name}.xlsx`;
}

/** Downloads the report as the workbook that the division expects. */
export async function Sf4Workbook(report: Sf4Report): Promise<void> {
  downloadFile(await sf4WorkbookOf(report, await loadTemplate()), sf4FileName(report));
}
