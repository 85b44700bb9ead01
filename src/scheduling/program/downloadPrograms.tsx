/*
 * Turns program sheets into A1 files for download: one PDF, one JPEG, or a ZIP of JPEGs. First the
 * copied timetables get their photos, then each sheet is rendered as a paper, photographed and
 * encoded, and at the end the format and the number of pictures decide the file. Copies, sheets,
 * pictures and file stems are matched by index, so their order must stay the same throughout.
 */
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
import type { TimetableCopy } from './timetableCopy';

type Page = {
  /** Of each sheet, from the moment of the press. */
  copies: (TimetableCopy | null)[];
  term: number;
  schoolYear: string;
  schoolName: string;
  classProgram: ClassProgram | null;
  announce: (text: string) => void;
};

/**
 * The widths at which the papers are laid out, chosen by the view of each sheet.
 */
const widths = { class: 1600, teacher: 1100 };
/** Pixels of an A1 sheet for each of the page. */
const photoScale = 3;

/** Class programs lie on their side, a teacher's program stands. */
function a1Pixels(isClass: boolean) {
  const { width, height } = a1Sheet;
  return isClass ? { width, height } : { width: height, height: width };
}

/** A copy never gets the photos that are still to come. */
async function withPhotos(timetable: TimetableCopy | null): Promise<Element | null> {
  if (!timetable) return null;
  const { original, copy } = timetable;
  // The photo places and their images are noted before the wait, because the page may replace them
  // while it lasts.
  const photos = [...original.querySelectorAll('.photo')];
  const images = photos.map((photo) => photo.querySelector('img'));
  await settled(original);
  // Places in the copy and the original are paired by position. The busy mark goes even if no
  // photo is found, so the paper does not show one as still loading.
  for (const [index, place] of copy.querySelectorAll('.photo').entries()) {
    place.removeAttribute('aria-busy');
    const photo = photos[index];
    // An image noted before the wait is preferred; otherwise one that has arrived since is used.
    const image = images[index] ?? photo?.querySelector('img');
    const shown = place.querySelector('img');
    // On a page that shows another term by now, it may be of somebody else.
    const isSame = shown
      ? shown.src === image?.src
      : photo?.parentElement?.textContent === place.parentElement?.textContent;
    // Without a matching image the place keeps what the copy already had.
    if (!image || !isSame) continue;
    place.replaceChildren(Object.assign(new Image(), { src: pictureData(image, photoScale) }));
  }
  return copy;
}

/**
 * Draws one program after the other, from copies of the timetables: meanwhile the user may go on to another term or page.
 */
export async function downloadPrograms(
  format: 'pdf' | 'image',
  sheets: readonly ProgramSheetRecord[],
  { copies, term, schoolYear, schoolName, classProgram, announce }: Page,
): Promise<void> {
  const [first] = sheets;
  if (!first) throw new Error('No program is available to export.');
  // The first sheet decides the orientation, the progress text and the PDF page for all, so the
  // sheets must be of one view.
  const isClass = first.view === 'class';
  // All photos are collected before the first paper is drawn, as drawing takes time and the
  // originals may change meanwhile.
  const timetables = await exportInTurn(copies, withPhotos);
  // One canvas is handed to every photograph rather than a new A1-sized one for each sheet.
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
  // A size of zero lets the browser release the large pixel buffer before the files are put
  // together.
  canvas.width = canvas.height = 0;

  const stems = sheets.map((sheet) => fileStemOf(sheet, term));
  const [picture] = pictures;
  const [stem] = stems;
  if (format === 'pdf') {
    // A single program is named after itself, several after the section or the whole set.
    const name = sheets.length === 1 ? stem : allStemOf(classProgram?.section.section_name, term);
    const page = paperSize({ paper: 'a1', landscape: isClass });
    downloadFile(await pdfOf(pictures, page), `${name}-a1.pdf`);
  } else if (picture && pictures.length === 1) {
    downloadFile(picture, `${stem}-a1.jpg`);
  } else {
    // The position goes into each name through numberedStem, beside the term.
    const files = pictures.map((content, index) => ({
      name: `${numberedStem(stems[index] ?? '', index)}-term-${term}.jpg`,
      content,
    }));
    downloadFile(await zipOf(files), `class-programs-term-${term}.zip`);
  }
}
