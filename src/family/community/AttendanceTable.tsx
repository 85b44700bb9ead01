/*
 * Draws the roster as one table under two levels of headings: a row for each subsection, a row for
 * each group in it, then one row per learner. The grouping comes ready from attendanceRoster and
 * the last cell is whatever the caller's mark returns, so the table keeps no state and serves both
 * taking and viewing attendance.
 */
import { Fragment, type ReactNode } from 'react';
import { counted } from '@/app/ui/counted';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import type { attendanceRoster, RosterLearner } from './attendance';

type Props = {
  /**
   * Derived from what the roster function returns, so a change to its shape shows up here as a
   * type error.
   */
  sections: ReturnType<typeof attendanceRoster>;
  /** The last column: what stands for the learner, or the button that changes it. */
  mark: (learner: RosterLearner) => ReactNode;
};

/**
 * Both kinds of heading span four columns and must change along with the header row. Labels serve
 * as React keys, so they have to differ within a section.
 */
export function AttendanceTable({ sections, mark }: Props) {
  return (
    <ResponsiveRecordTable aria-label="Learners and who came for them">
      <thead>
        <tr>
          <th>Learner</th>
          <th>Section</th>
          <th>Parent / guardian present</th>
          <th>Attendance</th>
        </tr>
      </thead>
      <tbody>
        {sections.map(({ key, name, count, groups }) => (
          <Fragment key={key}>
            <tr>
              <th colSpan={4} scope="rowgroup">
                Subsection {name} · {counted(count, 'learner')}
              </th>
            </tr>
            {groups.map(({ label, learners }) => (
              <Fragment key={label}>
                <tr>
                  <th colSpan={4} scope="rowgroup">
                    {label} · {learners.length}
                  </th>
                </tr>
                {learners.map((one) => (
                  <tr key={one.student_id}>
                    <td>
                      <strong>{one.learner}</strong>
                      <small>{one.lrn}</small>
                    </td>
                    <td>{one.section_name}</td>
                    <td>
                      {one.attendee ? (
                        <>
                          {one.attendee.name}
                          <small>{one.attendee.relationship}</small>
                        </>
                      ) : (
                        '—'
                      )}
                    </td>
                    <td data-label="Action">{mark(one)}</td>
                  </tr>
                ))}
              </Fragment>
            ))}
          </Fragment>
        ))}
      </tbody>
    </ResponsiveRecordTable>
  );
}
