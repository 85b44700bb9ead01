/*
 * Lists the entries behind the page's figures in a table, below a chart of their number per day.
 * Both come from the page state, and the view decides whether the fourth column names the section
 * or the teacher.
 */
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { formatProgramClock } from '../programClock';
import { compareProgramEntries, entrySectionName, entrySubject } from '../programEntries';
import type { ClassProgramState } from './useClassProgram';
import './insights.css';

/** The entries that the figures count. */
export function ScheduleInsight({ page: { entries, byDay, view } }: { page: ClassProgramState }) {
  // The entries are copied before sorting, since sort works in place and would reorder the array
  // that the page state shares. The row key joins section and entry id, so equal entry ids in
  // different sections do not clash.
  return (
    <div className="program-insight">
      <MiniBarChart title="Schedule entries by day" data={byDay} />
      <ResponsiveRecordTable>
        <thead>
          <tr>
            <th>Day</th>
            <th>Time</th>
            <th>Subject</th>
            <th>{view === 'teacher' ? 'Section' : 'Teacher'}</th>
            <th>Room</th>
          </tr>
        </thead>
        <tbody>
          {[...entries].sort(compareProgramEntries).map((entry) => (
            <tr key={`${entry.section_id} ${entry.id}`}>
              <td>{entry.day}</td>
              <td>
                {formatProgramClock(entry.time_start)} – {formatProgramClock(entry.time_end)}
              </td>
              <td>{entrySubject(entry).name}</td>
              <td>{view === 'teacher' ? entrySectionName(entry) : entry.teacher?.name || 'TBA'}</td>
              <td>{entry.room || 'TBA'}</td>
            </tr>
          ))}
        </tbody>
      </ResponsiveRecordTable>
    </div>
  );
}
