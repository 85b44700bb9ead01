/*
 * Lays the family tree out as an element, photographs it for an A1 sheet and downloads the picture
 * as JPEG or within a PDF. The JPEG is made in both cases, since the PDF is built around it. While
 * the picture is being prepared, fillSheet picks the width of the paper.
 */
import { downloadFile } from '@/app/export/download';
import { scaleOnSheet } from '@/app/export/drawElement';
import { jpegOf } from '@/app/export/jpegOf';
import { a1Density, a1Sheet } from '@/app/export/paperFormats';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import { FamilyTreeDocument } from './FamilyTreeDocument';
import type { FamilyRecord } from './familyRecord';

/** The width at which the names come out largest: a small family stands close, a large one side by side. */
function fillSheet(paper: HTMLElement): void {
  const widths = [700, 800, 900, 1000, 1200, 1400, 1700, 2000, 2400];
  // The height depends on the width, so each width is set on the element before offsetHeight is
  // read.
  const sized = widths.map((width) => {
    paper.style.width = `${width}px`;
    return { width, scale: scaleOnSheet(a1Sheet, width, paper.offsetHeight) };
  });
  // On a tie the narrower width stays.
  const best = sized.reduce((one, other) => (other.scale > one.scale ? other : one));
  // The trial leaves the element at 2400 pixels, so the best width must be set again.
  paper.style.width = `${best.width}px`;
}

/** Downloads the family tree as an official paper. */
export async function exportFamilyTreeA1(record: FamilyRecord, kind: 'jpeg' | 'pdf'): Promise<void> {
  const { displayName } = record.parent;
  const paper = (
    <div className="family-tree-paper">
      <FamilyTreeDocument record={record} />
    </div>
  );
  const canvas = await photograph(paper, { sheet: a1Sheet, name: 'family tree', prepare: fillSheet });
  const jpeg = await jpegOf(canvas, { dpi: a1Density, quality: 0.94, name: 'family tree' });
  // Each run of other characters becomes one hyphen, accented letters included: "Ana  Peña" gives
  // ana-pe-a-family-tree-a1.
  const name = `${displayName.replace(/[^a-z0-9]+/gi, '-').toLowerCase()}-family-tree-a1`;
  if (kind === 'jpeg') downloadFile(jpeg, `${name}.jpg`);
  else downloadFile(await pdfOf([jpeg], { paper: 'a1', landscape: true }), `${name}.pdf`);
}
