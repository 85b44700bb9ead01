/*
 * Shows the sheets the page state has already filtered, each as its own program under one shared
 * heading and export buttons, or an empty-state panel when there are none. No filtering or sorting
 * happens here.
 */
import { StatePanel } from '@/app/ui/StatePanel';
import { ExportAllButtons } from './ExportAllButtons';
import { ProgramSheet } from './ProgramSheet';
import type { ClassProgramState } from './useClassProgram';
import './ProgramArea.css';

/**
 * The narrowest choice wins: subsection is tested before base, so choosing both shows the
 * section's name. Without either, five sheets read "5 sections · alphabetical order". A teacher
 * view takes its name from the first sheet alone.
 */
function headingOf({ view, sheets, filter, classProgram }: ClassProgramState): string {
  if (view === 'teacher') return sheets[0]?.name ?? '';
  if (filter.subsection) return classProgram?.section.section_name ?? '';
  if (filter.base) return `${filter.base} · all subsections`;
  return `${sheets.length} sections · alphabetical order`;
}

/** The programs of the view as official sheets. */
export function ProgramArea({ page }: { page: ClassProgramState }) {
  const { view, sheets } = page;
  if (sheets.length === 0) {
    return (
      <StatePanel
        type="empty"
        title="No schedule entries"
        message="No active schedule matches the selected filters."
      />
    );
  }
  return (
    <section className="program-area">
      <header>
        <p className="eyebrow">{view === 'teacher' ? 'Teacher program' : 'Class programs'}</p>
        <h2>{headingOf(page)}</h2>
        <ExportAllButtons page={page} what="all visible programs" />
      </header>
      {sheets.map((sheet) => (
        <ProgramSheet key={sheet.id} sheet={sheet} page={page} />
      ))}
    </section>
  );
}
