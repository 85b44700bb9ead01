/*
 * Sets the date from which the class program is viewed and links to related school records. The
 * date goes straight back to the page state through its setter, while the section and term chosen
 * elsewhere on the page are only read here, to build one query that all the links carry.
 */
import { Link } from 'react-router';
import { Card } from '@/app/ui/Card';
import { TextField } from '@/app/ui/TextField';
import type { ClassProgramState } from './useClassProgram';
import './ManagementPanel.css';

/**
 * Each pair is a path and its link text. The path also serves as the React key, so it must stay
 * unique in this list.
 */
const relatedPages = [
  ['/class-record', 'Class records'],
  ['/attendance', 'Attendance'],
  ['/attendance/sf2', 'SF2'],
  ['/attendance/calendar', 'Attendance calendar'],
  ['/anecdotal', 'Anecdotal records'],
  ['/sections', 'Sections'],
  ['/rooms', 'Rooms'],
  ['/students', 'Students'],
] as const;

export function ManagementPanel({ page }: { page: ClassProgramState }) {
  const { filter, term, effectiveDate, setEffectiveDate } = page;
  // With subsection 7 and term 2 this gives section_id=7&term=2. An empty subsection still leaves
  // section_id= in the address.
  const query = `section_id=${encodeURIComponent(filter.subsection)}&term=${term}`;
  return (
    <Card title="Manage class programs" className="program-management">
      <TextField
        label="View schedules effective on"
        type="date"
        value={effectiveDate}
        onChange={setEffectiveDate}
      />
      <div className="program-management__text">
        <p>
          Select a grade level and section below, then add or edit its schedule. Teachers, rooms, and subjects
          come from the school directory. Times use Asia/Manila.
        </p>
        <p>
          School year: {page.schoolYear || page.schoolYearId} · Term {term}. Calendar holidays, suspensions,
          and term dates govern attendance.
        </p>
      </div>
      <nav aria-label="Related school records" className="program-management__links">
        {relatedPages.map(([path, label]) => (
          <Link key={path} to={`${path}?${query}`}>
            {label}
          </Link>
        ))}
      </nav>
    </Card>
  );
}
