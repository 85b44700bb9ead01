import type { KeptMark } from '../../src/attendance/api.ts';
import type { Call } from '../core/request.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { reasonsFor, wroteReason } from './reasons.ts';
import { recorderNames } from './recorders.ts';
import type { Recorder } from './recording.ts';
import type { Mark, MarkStatus } from './sectionAttendance.ts';

/** One period of a section and date; the period is 0 on a day that has none. */
export type Place = { section: SectionRow; date: string; schedule_id: number };

type StoredMark = Omit<Mark, 'status'> & { status: MarkStatus | null };

/** What is stored now for some learners, as the viewer may see it. */
export function storedMarks(
  call: Call,
  { section, date, schedule_id }: Place,
  learnerIds: number[],
): KeptMark[] {
  const rows = call.db.all<StoredMark>(
    `SELECT m.* FROM json_each(?) l JOIN attendance_marks m
       ON m.learner_id = l.value AND m.date = ? AND m.schedule_id = ?`,
    [idList(learnerIds), date, schedule_id],
  );
  const nameOf = recorderNames(
    call.db,
    section,
    rows.flatMap(({ recorded_by, approved_by }) => [recorded_by, approved_by]),
    date,
  );
  const maySee = reasonsFor(call, section);
  return learnerIds.map((student_id) => {
    const mark = rows.find(({ learner_id, status }) => learner_id === student_id && status);
    const isShown =
      mark && mark.status !== 'present' && (maySee(student_id) || wroteReason(call.viewer, mark));
    return {
      student_id,
      status: mark?.status ?? null,
      time_in: mark?.time_in ?? null,
      remarks: isShown ? mark.remarks : null,
      recorded_by: nameOf(mark?.recorded_by, student_id),
      approved_by: nameOf(mark?.approved_by, student_id),
    };
  });
}

type Marked = Pick<KeptMark, 'student_id' | 'status' | 'recorded_by' | 'approved_by'>;

/** A beadle leaves the own mark alone, and every one that a teacher or a learner's verified check-in has made. */
export function isLocked(recorder: Recorder | null, viewer: Call['viewer'], mark: Marked): boolean {
  if (recorder?.as !== 'beadle') return false;
  if (mark.student_id === viewer.account.student_id) return true;
  return mark.status !== null && (mark.recorded_by?.role !== 'beadle' || mark.approved_by !== null);
}
