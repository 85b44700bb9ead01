import { useState } from 'react';
import { ShownError } from '@/app/http/reply';
import type { ProgramSheetRecord } from './programSheets';
import type { ClassProgram } from './sectionPrograms';
import { copyOfTimetable } from './timetableCopy';

type Format = 'pdf' | 'image';

export type ProgramExport = {
  /** Downloads one sheet, or without its id all of them, on A1. */
  exportPrograms: (format: Format, sheetId?: string) => Promise<void>;
  exporting: boolean;
};

type Inputs = {
  sheets: ProgramSheetRecord[];
  term: number;
  schoolYear: string;
  schoolName: string;
  classProgram: ClassProgram | null;
  announce: (text: string) => void;
  refuse: (failure: unknown) => void;
};

export function useProgramExport({ sheets, announce, refuse, ...page }: Inputs): ProgramExport {
  const [exporting, setExporting] = useState(false);

  async function exportPrograms(format: Format, sheetId?: string) {
    if (exporting) return;
    const chosen = sheetId ? sheets.filter(({ id }) => id === sheetId) : sheets;
    // Before anything is waited for: the page may show another term by then.
    const copies = chosen.map(copyOfTimetable);
    setExporting(true);
    announce(`Preparing the A1 ${format === 'pdf' ? 'PDF' : 'image'}…`);
    try {
      // Seals and papers are large; nobody waits for them before an export.
      const { downloadPrograms } = await import('./downloadPrograms');
      await downloadPrograms(format, chosen, { ...page, copies, announce });
      announce(`A1 ${format === 'pdf' ? 'PDF' : 'image'} downloaded.`);
    } catch (failure) {
      const detail = failure instanceof Error ? failure.message : String(failure);
      refuse(new ShownError(`The A1 export could not be generated: ${detail}`));
    } finally {
      setExporting(false);
    }
  }

  return { exportPrograms, exporting };
}
