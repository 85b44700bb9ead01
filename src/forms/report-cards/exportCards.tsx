import type { ReactNode } from 'react';
import { downloadFile } from '@/app/export/download';
import { exportInTurn } from '@/app/export/exportInTurn';
import { jpegOf } from '@/app/export/jpegOf';
import { type PaperFormat, paperSize } from '@/app/export/paperFormats';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import type { SchoolFormReport } from './api';
import { sf9bPdfFileName, sf9PdfFileName } from './rules/cardNames';
import { Sf9bInnerPage, Sf9bOuterPage, sf9bPageSize } from './sheets/Sf9bReportCard';
import { Sf9CoverPage } from './sheets/Sf9CoverPage';
import { Sf9ProgressPage } from './sheets/Sf9ProgressPage';
import { sf9PageSize } from './sheets/Sf9SeniorPage';

export type ExportProgress = {
  signal?: AbortSignal;
  onProgress?: (page: number, pages: number) => void;
};

export type ExportResult = { filename: string; pages: number };

type Shot = {
  format: PaperFormat;
  size: { width: number; height: number };
  scale: number;
  quality: number;
};

const uprightCard: Shot = { format: { paper: 'a4' }, size: sf9PageSize, scale: 1.65, quality: 0.96 };
const foldedCard: Shot = {
  format: { paper: 'a4', landscape: true },
  size: sf9bPageSize,
  scale: 1.35,
  quality: 0.94,
};

async function savePdf(
  pages: readonly ReactNode[],
  { format, size, scale, quality }: Shot,
  filename: string,
  progress: ExportProgress,
): Promise<ExportResult> {
  const dpi = Math.round((size.width * scale * 25.4) / paperSize(format).width);
  const draw = async (page: ReactNode) =>
    jpegOf(await photograph(page, { ...size, scale }), { dpi, quality });
  downloadFile(await pdfOf(await exportInTurn(pages, draw, progress), format), filename);
  return { filename, pages: pages.length };
}

/** Downloads the Grade 12 report card. */
export function exportSf9Pdf(
  data: SchoolFormReport,
  { name, blankGrades, ...progress }: ExportProgress & { name: string; blankGrades: boolean },
): Promise<ExportResult> {
  const pages = [
    <Sf9CoverPage key="cover" data={data} />,
    <Sf9ProgressPage key="progress" data={data} blankGrades={blankGrades} />,
  ];
  return savePdf(pages, uprightCard, sf9PdfFileName(name), progress);
}

/** Downloads senior-high report cards without grades, two pages for each learner. */
export function exportSf9bPdf(
  reports: readonly SchoolFormReport[],
  { name, ...progress }: ExportProgress & { name: string },
): Promise<ExportResult> {
  const pages = reports.flatMap((data) => [
    <Sf9bOuterPage key={`${data.student.id}-outer`} data={data} blankGrades />,
    <Sf9bInnerPage key={`${data.student.id}-inner`} data={data} blankGrades />,
  ]);
  return savePdf(pages, foldedCard, sf9bPdfFileName(name), progress);
}
