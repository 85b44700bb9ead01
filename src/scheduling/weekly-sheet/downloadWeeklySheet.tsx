/*
 * Turns a report and a term segment into one PDF and hands it over as a download. Each pair of a
 * week and a learner group becomes a page: the sheet is drawn onto a canvas, the canvas becomes a
 * JPEG, and the JPEGs are bound in order. All pages share that one canvas, so they have to be made
 * one after another.
 */
import { downloadFile } from '@/app/export/download';
import { exportInTurn } from '@/app/export/exportInTurn';
import { jpegOf } from '@/app/export/jpegOf';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import type { Sf2Report } from '@/forms/api';
import { learnersOnPage, WeeklySheet } from './WeeklySheet';
import { type TermSegment, weekdayWeeks, weeklySheetFileName } from './weeks';

/** Legal paper on its side, in millimetres. */
const format = { width: 355.6, height: 215.9 };
/**
 * CSS counts 96 pixels to an inch of 25.4 mm, so the page is 1344 by 816 pixels before scaling.
 */
const pixelsPerMillimetre = 96 / 25.4;
const scale = 2;

/** Week by week, and within a week thirty learners after thirty. */
export async function downloadWeeklySheet(report: Sf2Report, segment: TermSegment): Promise<void> {
  // The minimum of one gives a class without learners a page too.
  const groups = Math.max(1, Math.ceil(report.students.length / learnersOnPage));
  const weeks = weekdayWeeks(segment.start, segment.end);
  // A segment that holds only weekend days has no weeks; a single week of empty days then stands
  // in, so the PDF still has a page. Otherwise, 5 weeks and 2 groups make 10 pages.
  const sheets = (weeks.length > 0 ? weeks : [['', '', '', '', '']]).flatMap((week) =>
    Array.from({ length: groups }, (_, group) => ({ week, group })),
  );
  const { width, height } = format;
  const size = { width: width * pixelsPerMillimetre, height: height * pixelsPerMillimetre };
  const canvas = document.createElement('canvas');
  const pages = await exportInTurn(sheets, async ({ week, group }, index) => {
    const sheet = (
      <WeeklySheet report={report} segment={segment} week={week} group={group} page={index + 1} />
    );
    await photograph(sheet, { ...size, scale, canvas, name: 'weekly sheet' });
    // The canvas has twice the pixels each way, so the image is marked with 192 dpi to keep its
    // size on paper.
    return jpegOf(canvas, { dpi: 96 * scale, keep: true, name: 'weekly sheet' });
  });
  // Gives up the pixel memory, which is possible only once the last page has been turned into a
  // JPEG.
  canvas.width = canvas.height = 0;
  const name = weeklySheetFileName(report.section?.section_name, report.month, segment.term);
  downloadFile(await pdfOf(pages, format), name);
}
