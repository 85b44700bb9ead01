import { groupedBy } from '@/app/groupedBy';
import type { MarkRecord } from '../api';
import type { DailyRoster, RosterLearner, RosterPeriod } from '../dailyRoster';
import type { AttendanceMark, DayPattern } from '../marks';
import { defaultTimeIn, type TimeWindows } from '../timeWindows';
import type { FormerMarks } from './formerMarks';

/** What the user may change of a learner's row. */
type Marking = Pick<RosterLearner, 'status' | 'time_in' | 'remarks'>;

export const isInScope = (learner: RosterLearner) => learner.in_attendance_scope !== false;

/** A beadle leaves some marks alone: the own one, those of teachers and those of verified check-ins. */
export const isMarkable = (learner: RosterLearner) => isInScope(learner) && !learner.locked;

/** A reason stands with a mark other than present. */
export const takesRemarks = ({ status }: Pick<RosterLearner, 'status'>) =>
  status !== null && status !== 'present';

/** Only who came has a time. */
export const takesTimeIn = ({ status }: Pick<RosterLearner, 'status'>) =>
  status === 'present' || status === 'late';

/** The learner's row as it is saved. Who may not read the reasons sends none: an empty one would erase what is kept. */
export function markRecord(learner: RosterLearner, change: Partial<Marking> = {}): MarkRecord {
  const { status, time_in, remarks } = { ...learner, ...change };
  return {
    student_id: learner.id,
    status,
    time_in: time_in || null,
    ...(learner.remarks !== undefined && { remarks: (takesRemarks({ status }) && remarks) || null }),
  };
}

/** A time or a reason for the mark that stands there: it must not bring back what else was corrected elsewhere. */
export const amendedMark = (
  { id, status }: RosterLearner,
  change: Pick<MarkRecord, 'time_in' | 'remarks'>,
): MarkRecord => ({ student_id: id, status, ...change, amends: true });

/** What is said of a mark that is still on its way belongs to it, and counts from its moment. */
export function asPartOf(former: MarkRecord | undefined, record: MarkRecord): MarkRecord {
  if (!record.amends || !former?.recorded_at) return record;
  const { time_in, remarks } = former;
  const whole = { time_in, remarks, ...record };
  if (former.amends) return former.status === record.status ? whole : record;
  // Just newer, as the two may arrive in any order.
  const recorded_at = new Date(Date.parse(former.recorded_at) + 1).toISOString();
  return { ...whole, amends: undefined, recorded_at };
}

const cleared: Marking = { status: null, time_in: '', remarks: '' };

/** The learner's row with a mark. Remarks stay with the mark that they were written for, and come back with it. */
function marked(
  learner: RosterLearner,
  status: AttendanceMark,
  windows: TimeWindows | null | undefined,
  former?: FormerMarks,
): MarkRecord {
  return markRecord(learner, {
    status,
    time_in: former?.times[status] || defaultTimeIn(learner, status, windows),
    remarks: learner.status === status ? learner.remarks : former?.reasons[status],
  });
}

/** A press on a mark button: the mark with its time, or nothing when the learner had it already. */
export function toggledMark(
  learner: RosterLearner,
  mark: AttendanceMark,
  windows: TimeWindows | null | undefined,
  former?: FormerMarks,
): MarkRecord {
  return learner.status === mark ? markRecord(learner, cleared) : marked(learner, mark, windows, former);
}

/** What one mark for many learners would do to each of them. */
export function sortForMark(learners: readonly RosterLearner[], mark: AttendanceMark) {
  const targets = learners.filter(isMarkable);
  return {
    unmarked: targets.filter(({ status }) => !status),
    /** Those who would lose another mark. */
    others: targets.filter(({ status }) => status && status !== mark),
    same: targets.filter(({ status }) => status === mark),
  };
}

export const marksFor = (
  learners: readonly RosterLearner[],
  mark: AttendanceMark,
  windows: TimeWindows | null | undefined,
) => learners.map((learner) => marked(learner, mark, windows));

export const clearedMarks = (learners: readonly RosterLearner[]) =>
  learners.map((learner) => markRecord(learner, cleared));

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

type Learners = readonly RosterLearner[];

/** A row with what was marked since it was read. */
export function withRecord<Row extends Marking>(
  row: Row,
  { amends, status, time_in = row.time_in, remarks = row.remarks }: MarkRecord,
): Row {
  return amends && status !== row.status ? row : { ...row, status, time_in, remarks };
}

/** The learners with these marks, oldest first; all others stay the same objects, so they need not be drawn again. */
export function withMarks(learners: Learners, records: Iterable<MarkRecord>): Learners {
  const changes = groupedBy(records, ({ student_id }) => student_id);
  if (changes.size === 0) return learners;
  return learners.map((learner) => changes.get(learner.id)?.reduce(withRecord, learner) ?? learner);
}

/** Learners read anew; who is the same as on the screen stays the same object. */
export function withSameRows(shown: Learners, read: Learners): Learners {
  const known = new Map(shown.map((learner) => [learner.id, learner]));
  return read.map((learner) => {
    const before = known.get(learner.id);
    return before && JSON.stringify(before) === JSON.stringify(learner) ? before : learner;
  });
}

export function withoutMarks(roster: DailyRoster): DailyRoster {
  const none = { status: null, time_in: null, remarks: null, approved_by: null, recorded_by: null };
  // Whatever was marked there is unknown, however early.
  const read_at = new Date(0).toISOString();
  return { ...roster, read_at, students: roster.students.map((learner) => ({ ...learner, ...none })) };
}

export const isUnmarked = (learner: RosterLearner) => isMarkable(learner) && !learner.status;
