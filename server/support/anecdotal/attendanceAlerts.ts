import { fullDateLabel } from '../../../src/app/dates/calendarDates.ts';
import { type AttendanceAlert, attendanceCategory } from '../../../src/support/anecdotal/records.ts';
import { type Alert, standingConcern } from '../../attendance/alerts.ts';
import type { Database } from '../../core/database.ts';
import { forbidden, notFound, whereElse } from '../../core/errors.ts';
import { type Call, pathId, type Viewer } from '../../core/request.ts';
import { answersFor } from '../../directory/learnerInReach.ts';
import { learnerIdsOfFamily, sectionRows } from '../../directory/reach.ts';
import { reportableSections } from './options.ts';

type Stored = Alert & { student_name: string; created_at: string };

/** For those who are told of it: the adviser, the school's heads, the learner and the family. */
export function attendanceAlert(call: Call): AttendanceAlert {
  const { db, viewer } = call;
  const alert = db.get<Stored>(
    `SELECT a.*, l.spoken_name AS student_name FROM attendance_alerts a JOIN learners l ON l.id = a.learner_id
     WHERE a.id = ?`,
    [pathId(call)],
  );
  const [section] = alert ? sectionRows(db, [alert.section_id]) : [];
  const isFor = (reader: Viewer) =>
    alert !== undefined &&
    (learnerIdsOfFamily(db, reader).includes(alert.learner_id) ||
      (section?.school_id === reader.school_id &&
        answersFor({ ...call, viewer: reader }, { ...alert, id: alert.learner_id })));
  if (!alert || !section || !isFor(viewer)) {
    if (viewer.otherFunctions.some((one) => isFor({ ...viewer, ...one }))) throw forbidden(whereElse);
    throw notFound('This attendance follow-up was not found.');
  }
  const { id, learner_id, kind } = alert;
  const standing = standingConcern(db, section, alert);
  const present = db.get<{ section_id: number }>(
    'SELECT section_id FROM stays_now WHERE learner_id = ? AND school_year_id = ?',
    [learner_id, section.school_year_id],
  );
  // Since the notice, marks may have been corrected and half of the day been called off.
  const { start_date, date, count } = standing ?? alert;
  return {
    id,
    student_name: alert.student_name,
    description:
      kind === 'days'
        ? `Absent on ${count} school days in a row, from ${fullDateLabel(start_date)} to ${fullDateLabel(date)}.`
        : `Absent, late or cutting class in ${count} periods on ${fullDateLabel(date)}.`,
    active: standing !== undefined,
    can_create:
      !isReported(db, alert) && reportableSections(call).some(({ id }) => id === present?.section_id),
    school_year_id: section.school_year_id,
    // Learners are reported on in the class where they are now.
    section_id: present?.section_id ?? section.id,
    student_id: learner_id,
    observation_date: date,
    start_date,
  };
}

/** Whoever opens the notice again, or after a colleague, isn't asked for the same report, though the absence goes on. */
const isReported = (db: Database, { learner_id, start_date, date, created_at }: Stored): boolean =>
  db.get(
    `SELECT 1 FROM anecdotal_learners l JOIN anecdotal_records r ON r.id = l.record_id
     WHERE l.learner_id = :learner_id AND r.offense_category = :category AND r.archived_at IS NULL
       AND (r.observation_date = :date
         OR (r.observation_date BETWEEN :start_date AND :date AND r.created_at >= :created_at))`,
    { learner_id, start_date, date, created_at, category: attendanceCategory },
  ) !== undefined;
