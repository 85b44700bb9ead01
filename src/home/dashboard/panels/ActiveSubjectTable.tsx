/*
 * Shows the ranked classes as a table, with a single explaining row when there are none. A click
 * on a row and its subject button lead to the same onOpen with the same load, while the section
 * name links to the sections page. The props are those of the cards, so the panel can render
 * either.
 */
import { ArrowRight } from 'lucide-react';
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { grouped } from '@/app/ui/counted';
import { NameButton } from '@/app/ui/NameButton';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { OpenableRow } from '@/app/ui/table/OpenableRow';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import type { LoadActivity } from '../records';
import type { ActiveSubjectRows } from './activeSubjectRows';
import './ActiveSubjectTable.css';

/**
 * A null rate leaves only the text, without bar or count. A rate of 0 is a real result and still
 * shows its bar and the number of entries behind it.
 */
function Attendance({ attendance_rate: rate, attendance_entries }: LoadActivity) {
  if (rate === null) return 'No approved records';
  return (
    <>
      {rate}%
      <ProgressBar value={rate} label="Attendance" />
      <small>{grouped(attendance_entries)} recorded entries</small>
    </>
  );
}

/**
 * The row for an empty table spans six columns, so its colSpan has to change along with the
 * headings.
 */
export function ActiveSubjectTable({ rows, onOpen }: ActiveSubjectRows) {
  return (
    <ResponsiveRecordTable className="active-subject-table" aria-label="Top active subjects">
      <thead>
        <tr>
          <th>Rank</th>
          <th>Subject</th>
          <th>Section / subsection</th>
          <th>Class-record entries</th>
          <th>Attendance</th>
          <th>Last entry</th>
        </tr>
      </thead>
      <tbody>
        {rows.map(({ rank, load }) => {
          // Under the subject stands its code, or the teacher where there is no code. The section
          // cell prefers the base name to the full one; below it comes the subsection, or else the
          // grade with "Main section", and just "Main section" when the grade is missing too. A
          // last entry without a date label shows a dash.
          const { subject, section, teacher, activity } = load;
          return (
            // The subject's button is the keyboard's way.
            <OpenableRow key={`${load.id} ${load.period}`} tabIndex={-1} onOpen={() => onOpen(load)}>
              <td>{rank}</td>
              <td>
                <NameButton onClick={() => onOpen(load)}>
                  <strong>{subject.name}</strong>
                </NameButton>
                <small>{subject.code || teacher}</small>
              </td>
              <td>
                <Link to="/sections">
                  {section.base || section.name} <ArrowRight size={14} aria-hidden />
                </Link>
                <small>
                  {section.subsection || [section.grade, 'Main section'].filter(Boolean).join(' · ')}
                </small>
              </td>
              <td>
                {grouped(activity.class_record_entries)}
                <small>
                  {activity.assessment_entries} assessments · {activity.score_entries} scores ·{' '}
                  {activity.computed_grade_entries} term grades
                </small>
              </td>
              <td>
                <Attendance {...activity} />
              </td>
              <td>{dateLabel(activity.last_activity_at) || '—'}</td>
            </OpenableRow>
          );
        })}
        {rows.length === 0 && (
          <tr>
            <td colSpan={6}>No active class-record entries are available in this scope yet.</td>
          </tr>
        )}
      </tbody>
    </ResponsiveRecordTable>
  );
}
