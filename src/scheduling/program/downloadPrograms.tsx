import { downloadFile } from '@/app/export/download';
import { exportInTurn } from '@/app/export/exportInTurn';
import { jpegOf } from '@/app/export/jpegOf';
import { a1Density, a1Sheet, paperSize } from '@/app/export/paperFormats';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import { settled } from '@/app/export/settled';
import { pictureData } from '@/app/export/styledPicture';
import { zipOf } from '@/app/export/zipOf';
import { ProgramPaper } from './ProgramPaper';
import { allStemOf, fileStemOf, numberedStem } from './programFiles';
import type { ProgramSheetRecord } from './programSheets';
import type { ClassProgram } from './sectionPrograms';

type Page = {
  term: number;
  schoolYear: string;
  schoolName: string;
  classProgram: ClassProgram | null;
  announce: (text: string) => void;
};

const widths = { class: 1600, teacher: 1100 };
/** Pixels of an A1 sheet for each of the page. */
const photoScale = 3;

/** Class programs lie on their side, a teacher's program stands. */
function a1Pixels(isClass: boolean) {
  const { width, height } = a1Sheet;
  return isClass ? { width, height } : { width: height, height: width };
}

/**
 * A timetable as it stands on the page, once its photos are there: a copy never gets those that are still to come, and the
 * page takes its own along when it is left.
 */
async function copyOfTimetable({ id }: ProgramSheetRecord): Promise<Element | null> {
  const timetable = document.querySelector<HTMLElement>(`[data-sheet="${CSS.escape(id)}"] .program-grid`);
  if (!timetable) return null;
  await settled(timetable);
  const copy = timetable.cloneNode(true) as Element;
  const copies = copy.querySelectorAll('img');
  for (const [index, photo] of timetable.querySelectorAll('img').entries()) {
    copies[index]?.setAttribute('src', pictureData(photo, photoScale));
  }
  return copy;
}

/**
 * Draws one program after the other. The timetables are copied before that: meanwhile the user may go on to another term
 * or page.
 */
export async function downloadPrograms(
  format: 'pdf' | 'image',
  sheets: readonly ProgramSheetRecord[],
  { term, schoolYear, schoolName, classProgram, announce }: Page,
): Promise<void> {
  const [first] = sheets;
  if (!first) throw new Error('No program is available to export.');
  const isClass = first.view === 'class';
  const timetables = await exportInTurn(sheets, copyOfTimetable);
  const canvas = document.createElement('canvas');
  const pictures = await exportInTurn(
    sheets,
    async (sheet, index) => {
      const paper = (
        <ProgramPaper
          sheet={sheet}
          timetable={timetables[index] ?? null}
          term={term}
          schoolYear={schoolYear}
          schoolName={schoolName}
        />
      );
      const size = { width: widths[sheet.view], within: a1Pixels(isClass), canvas, name: 'program' };
      return jpegOf(await photograph(paper, size), {
        dpi: a1Density,
        quality: 0.98,
        name: 'A1 image',
        keep: true,
      });
    },
    {
      onProgress: (current, total) =>
        announce(isClass ? `Rendering section ${current} of ${total}…` : 'Rendering teacher program…'),
    },
  );
  canvas.width = canvas.height = 0;

  const stems = sheets.map((sheet) => fileStemOf(sheet, term));
  const [picture] = pictures;
  const [stem] = stems;
  if (format === 'pdf') {
    const name = sheets.length === 1 ? stem : allStemOf(classProgram?.section.section_name, term);
    const page = paperSize({ paper: 'a1', landscape: isClass });
    downloadFile(await pdfOf(pictures, page), `${name}-a1.pdf`);
  } else if (picture && pictures.length === 1) {
    downloadFile(picture, `${stem}-a1.jpg`);
  } else {
    const files = pictures.map((content, index) => ({
      name: `${numberedStem(stems[index] ?? '', index)}-term-${term}.jpg`,
      content,
    }));
    downloadFile(await zipOf(files), `class-programs-term-${term}.zip`);
  }
}
