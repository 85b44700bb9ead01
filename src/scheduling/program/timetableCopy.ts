import type { ProgramSheetRecord } from './programSheets';

/** The original is there for its photos; the page takes it along or fills it anew when it is left. */
export type TimetableCopy = { original: HTMLElement; copy: HTMLElement };

/** A timetable as it stands on the page now. */
export function copyOfTimetable({ id }: ProgramSheetRecord): TimetableCopy | null {
  const original = document.querySelector<HTMLElement>(`[data-sheet="${CSS.escape(id)}"] .program-grid`);
  return original && { original, copy: original.cloneNode(true) as HTMLElement };
}
