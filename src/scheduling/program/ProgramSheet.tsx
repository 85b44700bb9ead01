/*
 * Shows one program on the page with its heading, its own PDF and image buttons, and the weekly
 * grid. The sheet supplies the content, while the page state supplies the term, the rights and the
 * handlers, so a click in the grid goes directly to the page's dialogs and editors.
 */
import { FileDown, ImageDown } from 'lucide-react';
import { useWorkspace } from '@/app/shell/workspace';
import { IconButton } from '@/app/ui/IconButton';
import { WeeklyProgramGrid } from '../WeeklyProgramGrid';
import type { ProgramSheetRecord } from './programSheets';
import type { ClassProgramState } from './useClassProgram';
import './ProgramSheet.css';

type Props = { sheet: ProgramSheetRecord; page: ClassProgramState };

/** One program as the school publishes it. */
export function ProgramSheet({ sheet, page }: Props) {
  const { access } = useWorkspace();
  const isClass = sheet.view === 'class';
  // Goes into the button labels, such as "Download Rizal PDF", so that the buttons of several
  // class sheets can be told apart.
  const exported = isClass ? sheet.name : 'teacher program';
  // The section's own school comes first; a teacher program or a section without a school name
  // takes the page's.
  const schoolName = (isClass && sheet.program.section.school?.name) || page.schoolName;
  // Both buttons pass this sheet's id, so only this program is exported, and one running export
  // disables them on all sheets. Without a loaded class program the grid cannot be managed, and
  // rooms are locked for students and families.
  return (
    <article className="program-sheet" data-sheet={sheet.id}>
      <div className="program-sheet__exports" data-print="hide">
        <IconButton
          icon={FileDown}
          label={`Download ${exported} PDF`}
          disabled={page.exporting}
          onClick={() => page.exportPrograms('pdf', sheet.id)}
        />
        <IconButton
          icon={ImageDown}
          label={`Download ${exported} image`}
          disabled={page.exporting}
          onClick={() => page.exportPrograms('image', sheet.id)}
        />
      </div>
      <header className="program-sheet__heading">
        <p>{schoolName.toUpperCase()}</p>
        {isClass && (
          <p className="program-sheet__name">
            {[sheet.program.section.grade?.name, sheet.name || 'SECTION'].filter(Boolean).join(' — ')}
          </p>
        )}
        <h3>{isClass ? 'CLASS PROGRAM' : 'TEACHER’S PROGRAM'}</h3>
        {!isClass && <p className="program-sheet__name">{sheet.name}</p>}
        <p>
          Term {page.term} | SY {page.schoolYear}
        </p>
      </header>
      <WeeklyProgramGrid
        entries={sheet.entries}
        teacherView={!isClass}
        canManage={page.classProgram?.can_manage ?? false}
        roomsLocked={access.isStudent || access.isFamily}
        onSelect={page.openEntry}
        onLocation={page.openLocationDialog}
        onEdit={page.openScheduleEditor}
        onRemove={page.archiveScheduleEntry}
      />
    </article>
  );
}
