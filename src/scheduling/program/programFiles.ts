import type { ProgramSheetRecord } from './programSheets';

/** What every file system takes. */
const safeName = (text: string) =>
  text
    .replace(/[^A-Za-z0-9._-]+/g, '-')
    .replace(/^-+/, '')
    .toLowerCase();

/** The name of a sheet's file, without what it ends on. */
export function fileStemOf(sheet: ProgramSheetRecord, term: number): string {
  if (sheet.view === 'class') return safeName(sheet.name) || 'section';
  const { lastname, firstname } = sheet.program.teacher;
  return safeName([lastname, firstname, 'term', term].filter(Boolean).join('-'));
}

/** For all class programs in one file: the section that the page is on, or the first of them. */
export const allStemOf = (section: string | undefined, term: number) =>
  section ? safeName(`${section}-term-${term}`) : 'class-program';

/** Three sheets are 01-… to 03-…, so that they stay in order. */
export const numberedStem = (stem: string, index: number) => `${String(index + 1).padStart(2, '0')}-${stem}`;
