/*
 * Lists the overlapping pairs of schedule entries, each with its own row. For a manager with a
 * school and a year the pairs come from the server, narrowed to the teacher or section in view.
 * Otherwise, and while that list is loading, they are worked out from the open program. One
 * correction state serves all rows.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { openOverlaps } from '../openOverlaps';
import type { ClassProgramState } from '../program/useClassProgram';
import type { ScheduleEntry } from '../programEntries';
import type { ScheduleOverlap } from '../scheduleOverlaps';
import { getConflicts } from './api';
import { ConflictReviewRow } from './ConflictReviewRow';
import { useCorrection } from './useCorrection';
import './ConflictReview.css';

/** Classes that need the same teacher, section or room at the same time. It only warns: nothing is blocked. */
export function ConflictReview({ page }: { page: ClassProgramState }) {
  const pairs = useConflicts(page);
  const correction = useCorrection(page);
  // It stays open while the list is read anew.
  const [open, setOpen] = useState(false);
  // This return has to follow the hooks above, which must run in the same order on every render.
  if (pairs.length === 0) return null;
  return (
    <details
      className="conflict-review"
      open={open}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
    >
      <summary>
        <strong>
          {pairs.length} overlapping schedule {pairs.length === 1 ? 'pair' : 'pairs'} need review
        </strong>
        <span>Show conflicts</span>
      </summary>
      <p>
        Teacher, class, or room loads overlap in this term. Review a conflict before editing its schedule.
      </p>
      <ul>
        {pairs.map((pair) => (
          <ConflictReviewRow
            key={`${pair.a.id} ${pair.b.id}`}
            pair={pair}
            page={page}
            correction={correction}
          />
        ))}
      </ul>
    </details>
  );
}

/** The school's list for who plans its schedules; others see what overlaps in the programs before them. */
function useConflicts(page: ClassProgramState): ScheduleOverlap[] {
  const { isManager, schoolId, schoolYearId, term, view, filter, teacher, teacherProgram, classProgram } =
    page;
  // Null stands for a user who isn't a manager, or for a school or year not yet known; it switches
  // the request off.
  const year =
    isManager && schoolId && schoolYearId ? { school_id: schoolId, school_year_id: schoolYearId } : null;
  // The zeros only complete the arguments while year is null. A change of page.changes has the
  // list read again.
  const listed = useLoad(
    (signal) => getConflicts({ school_id: 0, school_year_id: 0, ...year, semester: term }, signal),
    [schoolId, schoolYearId, term, page.changes],
    { enabled: year !== null },
  );
  if (year && listed.data && !listed.loading) {
    // In the class view an empty subsection filter lets every pair through.
    const concerns = (entry: ScheduleEntry) =>
      view === 'teacher'
        ? String(entry.teacher_id) === teacher.id
        : !filter.subsection || String(entry.section_id) === filter.subsection;
    // One side is enough, as the other class may belong to another teacher or section.
    return listed.data.filter(({ a, b }) => concerns(a) || concerns(b));
  }
  // The program of the current view may still be missing, and then undefined is passed on.
  return openOverlaps((view === 'teacher' ? teacherProgram : classProgram)?.entries);
}
