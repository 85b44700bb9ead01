import type { RosterLearner } from '../dailyRoster';
import type { AttendanceMark } from '../marks';

type Marking = Pick<RosterLearner, 'status' | 'time_in' | 'remarks'>;

/** What each mark said that a learner has had in a period. */
export type FormerMarks = {
  reasons: Partial<Record<AttendanceMark, string>>;
  /** Only since the learner was there without a break: who comes later comes at another time. */
  times: Partial<Record<AttendanceMark, string>>;
};

function withMarking({ reasons, times }: FormerMarks, { status, time_in, remarks }: Marking): FormerMarks {
  if (!status) return { reasons, times: {} };
  const isThere = status === 'present' || status === 'late';
  return {
    reasons: { ...reasons, [status]: remarks || '' },
    times: isThere ? { ...times, [status]: time_in || '' } : {},
  };
}

/**
 * Remembers what marks said while a page is open: one that was changed by a slip comes back as it was. To be asked before
 * each press, with the mark that stands there and, if it differs, the one that was read.
 */
export function keepFormerMarks() {
  const known = new Map<string, FormerMarks>();
  return (place: string, shown: Marking, read = shown): FormerMarks => {
    const former = known.get(place) ?? withMarking({ reasons: {}, times: {} }, read);
    const latest = withMarking(former, shown);
    known.set(place, latest);
    return latest;
  };
}
