/*
 * Queues an audit entry when a mark that already had a status is changed to another one or
 * cleared. The entry goes onto the call's `corrections.made`; the database is only asked here for
 * the names of the former recorder and the subject.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import type { Database } from '../core/database.ts';
import type { Call } from '../core/request.ts';
import type { KeptReason } from './reasons.ts';
import type { MarkStatus } from './sectionAttendance.ts';
import type { Place } from './storedMarks.ts';

export type FormerMark = KeptReason & {
  status: MarkStatus | null;
  time_in: string | null;
  time_in_at: string | null;
  remarks_at: string | null;
  recorded_by: number | null;
};

/** For the audit log: the mark itself only knows who made it last. */
export function noteCorrection(
  { db, corrections, recordedAt }: Call,
  { section, date, schedule_id }: Place,
  learner: number,
  former: FormerMark | undefined,
  status: MarkStatus | null,
): void {
  // A first mark has no former status, and the same status again changes nothing, so neither
  // counts as a correction, even if the remarks differ. Clearing does count: `late` to null gives
  // "late" and "no mark".
  if (!former?.status || former.status === status) return;
  const by = nameOf(db, 'SELECT spoken_name AS name FROM users WHERE id = ?', former.recorded_by);
  const subject = nameOf(
    db,
    'SELECT b.name FROM schedule_entries e JOIN subjects b ON b.id = e.subject_id WHERE e.id = ?',
    schedule_id,
  );
  corrections.made.push({
    action: 'correct_attendance',
    learner,
    was: words(former.status),
    is: words(status),
    of: subject ?? '',
    within: [`${section.section_name}, ${dateLabel(date)}`, by && `marked before by ${by}`]
      .filter(Boolean)
      .join(' · '),
    recordedAt,
  });
}

const words = (status: MarkStatus | null) => status?.replaceAll('_', ' ') ?? 'no mark';

/**
 * A null id matches no row, so the name is undefined: the caller then drops "marked before by" or
 * leaves the subject empty.
 */
const nameOf = (db: Database, sql: string, id: number | null) => db.get<{ name: string }>(sql, [id])?.name;
