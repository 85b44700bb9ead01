import { manilaDate } from '../core/clock.ts';
import { latest } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import { idList, type MarkedAt, requireSection, type SectionRow, sectionRows } from '../directory/reach.ts';
import type { SchoolDay } from '../scheduling/schoolDays.ts';
import { wasLostLately } from '../scheduling/standing.ts';
import { recorderOf } from './recorders.ts';
import type { Recorder } from './recording.ts';

/**
 * Marks may have waited on a device without signal. Whoever could take the attendance when they were made still sends them,
 * though a colleague has the class by now, or the beadle has left it.
 */

/** When marks were made, and for which entry of the class program, by the name that the device knows. */
export type Making = MarkedAt & { asked: number };

/**
 * The day of the newest stamp: an older one beside it opens nothing. The stamps are the device's, but nobody marks a class
 * before its day.
 */
export const markedOn = (date: string, stamps: string[]) =>
  latest(date, manilaDate(new Date(stamps.toSorted().at(-1) ?? '')));

/** The section of marks, for whoever takes its attendance or did that day; a teacher, that of one of these periods. */
export function sectionThen(
  { db, viewer }: Call,
  id: number,
  then: MarkedAt,
  periods: number[] = [],
): SectionRow {
  const [section] = sectionRows(db, [id]);
  const { school_id, school_year_id } = viewer;
  const isOfYear = section?.school_id === school_id && section.school_year_id === school_year_id;
  const recorder = isOfYear ? recorderOf(db, viewer, section, then) : null;
  const taught = `SELECT 1 FROM schedule_entries
    WHERE class_id IN (SELECT class_id FROM schedule_entries WHERE id IN (SELECT value FROM json_each(:periods)))
      AND section_id = :id AND teacher_id = :teacher_id AND ${wasLostLately(':day')}`;
  const hadIt =
    recorder?.as === 'teacher'
      ? db.get(taught, { periods: idList(periods), id, teacher_id: recorder.teacher_id, day: then.day })
      : recorder;
  return section && hadIt ? section : requireSection(db, viewer, id);
}

type Period = SchoolDay['periods'][number];

/**
 * The period, with the teacher who had it until lately if it is they who marked it. A class may go to a colleague while its
 * teacher's device is without signal and still shows it: marks that were made there on the day of the class count, as long
 * as the hour has the same subject.
 */
export function periodThen(
  { db }: Call,
  recorder: Recorder | null,
  period: Period | null,
  date: string,
  { day, asked }: Making,
): Period | null {
  if (!period || recorder?.as !== 'teacher' || day !== date) return period;
  const { teacher_id } = recorder;
  const hadIt = db.get(
    `SELECT 1 FROM schedule_entries WHERE id = :asked AND teacher_id = :teacher_id AND COALESCE(effective_start <= :date, 1)
       AND ${wasLostLately(':date')}
       AND (section_id, subject_id) = (SELECT section_id, subject_id FROM schedule_entries WHERE id = :present)`,
    { asked, teacher_id, date, present: period.id },
  );
  return hadIt ? { ...period, teacher_id } : period;
}
