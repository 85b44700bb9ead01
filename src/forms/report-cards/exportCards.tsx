/*
 * Turns report cards into a PDF and downloads it. The exported functions choose the page
 * components and the paper settings that suit the form, and hand both to one shared routine. That
 * routine photographs the pages, makes a JPEG of each, joins them into a document and saves it.
 * The caller's signal and progress callback travel along to the step that works through the pages.
 */
import type { ReactNode } from 'react';
import { downloadFile } from '@/app/export/download';
import { exportInTurn } from '@/app/export/exportInTurn';
import { jpegOf } from '@/app/export/jpegOf';
import { type PaperFormat, paperSize } from '@/app/export/paperFormats';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import type { SchoolFormReport } from './api';
import { isSeniorCard } from './rules/cardKind';
import { sf9bPdfFileName, sf9PdfFileName } from './rules/cardNames';
import { Sf9bInnerPage, Sf9bOuterPage, sf9bPageSize } from './sheets/Sf9bReportCard';
import { Sf9CoverPage } from './sheets/Sf9CoverPage';
import { Sf9ProgressPage } from './sheets/Sf9ProgressPage';
import { sf9PageSize } from './sheets/Sf9SeniorPage';
import { Sf9Sheet, sf9SheetMargin, sf9SheetSize } from './sheets/Sf9Sheet';

export type ExportProgress = {
  signal?: AbortSignal;
  onProgress?: (page: number, pages: number) => void;
};

type ExportResult = { filename: string; pages: number };

type Options = ExportProgress & { name: string; blankGrades?: boolean };

type Shot = {
  format: PaperFormat;
  size: { width: number; height: number };
  scale: number;
  quality: number;
  /** In millimetres. */
  margin?: number;
};

const uprightCard: Shot = { format: { paper: 'a4' }, size: sf9PageSize, scale: 1.65, quality: 0.96 };
const oneSheetCard: Shot = {
  format: { paper: 'a4', landscape: true },
  size: sf9SheetSize,
  scale: 1.65,
  quality: 0.96,
  margin: sf9SheetMargin,
};
const foldedCard: Shot = {
  format: { paper: 'a4', landscape: true },
  size: sf9bPageSize,
  scale: 1.35,
  quality: 0.94,
};

async function savePdf(
  pages: readonly ReactNode[],
  { format, size, scale, quality, margin = 0 }: Shot,
  filename: string,
  progress: ExportProgress,
): Promise<ExportResult> {
  // Picture pixels divided by the printed width in inches, so the margins on both sides come off
  // first. A page 1000 wide at scale 1.65, printed across 297 mm, gives 1650 × 25.4 / 297, rounded
  // to 141 dpi.
  const dpi = Math.round((size.width * scale * 25.4) / (paperSize(format).width - 2 * margin));
  const draw = async (page: ReactNode) =>
    jpegOf(await photograph(page, { ...size, scale }), { dpi, quality });
  // The download comes last, after all pages are drawn and joined, so an export that fails or is
  // cancelled on the way leaves no partial file.
  downloadFile(await pdfOf(await exportInTurn(pages, draw, progress), format, { margin }), filename);
  return { filename, pages: pages.length };
}

/** Downloads the report cards of one grade: two pages for each learner of the twelfth, else one. */
export function exportSf9Pdf(
  reports: readonly SchoolFormReport[],
  { name, blankGrades, ...progress }: Options,
): Promise<ExportResult> {
  const filename = sf9PdfFileName(name);
  // One paper setting holds for the whole file, so a single report that isn't a senior card puts
  // the entire batch on the one-sheet layout.
  if (!reports.every(isSeniorCard)) {
    const sheets = reports.map((data) => <Sf9Sheet key={data.student.id} data={data} />);
    return savePdf(sheets, oneSheetCard, filename, progress);
  }
  // Both pages of a learner stand next to each other, cover first. They share a student id, so the
  // suffix keeps their keys apart.
  const pages = reports.flatMap((data) => [
    <Sf9CoverPage key={`${data.student.id}-cover`} data={data} />,
    <Sf9ProgressPage key={`${data.student.id}-progress`} data={data} blankGrades={blankGrades} />,
  ]);
  return savePdf(pages, uprightCard, filename, progress);
}

/** Downloads senior-high report cards, two pages for each learner. */
export function exportSf9bPdf(
  reports: readonly SchoolFormReport[],
  { name, blankGrades, ...progress }: Options,
): Promise<ExportResult> {
  // Outer page, then inner page, for each learner in the order given; five reports make ten pages.
  const pages = reports.flatMap((data) => [
    <Sf9bOuterPage key={`${data.student.id}-outer`} data={data} blankGrades={blankGrades} />,
    <Sf9bInnerPage key={`${data.student.id}-inner`} data={data} blankGrades={blankGrades} />,
  ]);
  return savePdf(pages, foldedCard, sf9bPdfFileName(name), progress);
}
