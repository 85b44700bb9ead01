import { downloadFile } from '@/app/export/download';
import { jpegOf } from '@/app/export/jpegOf';
import { pdfOf } from '@/app/export/pdfOf';
import { photograph } from '@/app/export/photograph';
import { officialLetterhead } from '@/papers/letterhead';
import { FamilyTree } from './FamilyTree';
import type { FamilyRecord } from './familyRecord';

/** An A1 sheet, landscape, at 150 dots per inch. */
const sheet = { width: 4967, height: 3508, margin: 40 };

/** Downloads the family tree as an official paper. */
export async function exportFamilyTreeA1(record: FamilyRecord, kind: 'jpeg' | 'pdf'): Promise<void> {
  const { scope, parent } = record;
  const paper = (
    <div className="family-tree-paper">
      {officialLetterhead(scope.school.name)}
      <p className="eyebrow">Authorized Family Record</p>
      <h2>{parent.displayName} Family Tree</h2>
      <p>SY: {scope.schoolYear.label}</p>
      <FamilyTree record={record} />
    </div>
  );
  const canvas = await photograph(paper, { width: 800, sheet, name: 'family tree' });
  const jpeg = await jpegOf(canvas, { dpi: 150, quality: 0.94, name: 'family tree' });
  const name = `${parent.displayName.replace(/[^a-z0-9]+/gi, '-').toLowerCase()}-family-tree-a1`;
  if (kind === 'jpeg') downloadFile(jpeg, `${name}.jpg`);
  else downloadFile(await pdfOf([jpeg], { paper: 'a1', landscape: true }), `${name}.pdf`);
}
