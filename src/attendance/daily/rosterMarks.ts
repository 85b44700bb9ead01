import type { MarkRecord } from '../api';
import type { DailyRoster, RosterLearner, RosterPeriod } from '../dailyRoster';
import { type AttendanceMark, type DayPattern, palcLabels } from '../marks';
import { defaultTimeIn, type TimeWindows } from '../timeWindows';

/** What the user may change of a learner's row. */
type Marking = Pick<RosterLearner, 'status' | 'time_in' | 'remarks'>;

export const isInScope = (learner: RosterLearner) => learner.in_attendance_scope !== false;

/** The learner's row as it is saved. */
export function markRecord(learner: RosterLearner, change: Partial<Marking> = {}): MarkRecord {
  const { status, time_in, remarks } = { ...learner, ...change };
  return {
    student_id: learner.id,
    status,
    time_in: time_in || null,
    remarks: (status !== 'present' && remarks) || null,
  };
}

const cleared: Marking = { status: null, time_in: '', remarks: '' };

/** The learner's row with a mark. Remarks stay with the mark that they were written for, or wait for the first one. */
function marked(
  learner: RosterLearner,
  status: AttendanceMark,
  windows: TimeWindows | null | undefined,
): MarkRecord {
  return markRecord(learner, {
    status,
    time_in: defaultTimeIn(learner, status, windows),
    remarks: learner.status === null || learner.status === status ? learner.remarks : '',
  });
}

/** A press on a mark button: the mark with its time, or nothing when the learner had it already. */
export function toggledMark(
  learner: RosterLearner,
  mark: AttendanceMark,
  windows: TimeWindows | null | undefined,
): MarkRecord {
  return learner.status === mark ? markRecord(learner, cleared) : marked(learner, mark, windows);
}

function isChanged(learner: RosterLearner, { status, time_in, remarks }: MarkRecord): boolean {
  const before = markRecord(learner);
  return status !== before.status || time_in !== before.time_in || remarks !== before.remarks;
}

/** One mark for many learners; when all of them have it, it is taken back. Whoever keeps the same row is left out. */
export function bulkMarks(
  learners: readonly RosterLearner[],
  mark: AttendanceMark,
  windows: TimeWindows | null | undefined,
): { records: MarkRecord[]; message: string } {
  const targets = learners.filter(isInScope);
  if (targets.length > 0 && targets.every(({ status }) => status === mark)) {
    const records = targets.map((learner) => markRecord(learner, cleared));
    return { records, message: `${palcLabels[mark]} removed; autosave pending.` };
  }
  const records = targets.flatMap((learner) => {
    const record = marked(learner, mark, windows);
    return isChanged(learner, record) ? [record] : [];
  });
  return { records, message: `${palcLabels[mark]} applied; autosave pending.` };
}

/** What a day pattern makes of one period. Noon divides the day. */
export function patternMarks(
  pattern: DayPattern,
  studentIds: readonly number[],
  period: RosterPeriod | null | undefined,
): MarkRecord[] {
  const start = period?.time_start?.slice(0, 5);
  if (!start || period?.closed) return [];
  const isPresent = pattern === 'day' || pattern === (start < '12:00' ? 'morning' : 'afternoon');
  const [status, time_in] = isPresent ? (['present', start] as const) : (['absent', null] as const);
  return studentIds.map((student_id) => ({ student_id, status, time_in, remarks: null }));
}

/** The roster with these marks in it; the rows of all others stay the same objects, so they need not be drawn again. */
export function withMarks(roster: DailyRoster, records: Iterable<MarkRecord>): DailyRoster {
  const changes = new Map([...records].map((record) => [record.student_id, record]));
  if (changes.size === 0) return roster;
  return {
    ...roster,
    students: roster.students.map((learner) => {
      const change = changes.get(learner.id);
      if (!change) return learner;
      const { status, time_in, remarks } = change;
      return { ...learner, status, time_in, remarks };
    }),
  };
}

export function withoutMarks(roster: DailyRoster): DailyRoster {
  const none = { status: null, time_in: null, remarks: null, approved_by: null, recorded_by: null };
  return { ...roster, students: roster.students.map((learner) => ({ ...learner, ...none })) };
}

export const isUnmarked = (learner: RosterLearner) => isInScope(learner) && !learner.status;

/** The learners whose name or LRN holds the text. */
export function findLearners(learners: readonly RosterLearner[], search: string): RosterLearner[] {
  const text = search.trim().toLowerCase();
  return learners.filter(({ name, lrn }) => `${name} ${lrn ?? ''}`.toLowerCase().includes(text));
}
