import { useRef, useState } from 'react';
import { shortDateLabel } from '@/app/dates/calendarDates';
import { describeRequestError, unwrapResponseData } from '@/app/http/reply';
import { nextStamp } from '@/app/saving/nextStamp';
import { counted } from '@/app/ui/counted';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { ownSource } from '../announceMarks';
import { type DayPatternReply, getAttendanceRange, submitDayPattern } from '../api';
import type { DailyRoster, RosterLearner, RosterPeriod } from '../dailyRoster';
import { captureDeviceLocation } from '../deviceLocation';
import { type AttendanceMark, type DayPattern, dayPatterns } from '../marks';
import { patternMarks } from './rosterMarks';
import type { Selection } from './selection';
import { soon } from './soon';
import type { Learners } from './useRoster';

type Options = {
  actorId: number;
  selection: Selection;
  roster: DailyRoster | null;
  /** The learners with the marks of the period that is shown. */
  learners: Learners | null;
  flush: () => Promise<boolean>;
  confirm: (question: {
    title: string;
    text: string;
    confirmLabel: string;
    danger: boolean;
  }) => Promise<boolean>;
  reload: () => Promise<void>;
  showWaiting: () => void;
  say: (text: string, isRefusal?: boolean) => void;
};

/** Sets every period of the day at once. Marks that wait are sent first, so that the pattern has the last word. */
export function useDayPattern(options: Options) {
  const { actorId, selection, roster, flush, reload, showWaiting, say } = options;
  const [applying, setApplying] = useState(false);
  const running = useRef(false);

  /** How many marks of the day the pattern would change; without the server, only those of this period are known. */
  async function countReplaced(pattern: DayPattern, ids: readonly number[]) {
    const { section, date } = selection;
    const isReplaced = (period: RosterPeriod, status: AttendanceMark | null | undefined) =>
      status && patternMarks(pattern, [0], period).some((mark) => mark.status !== status);
    await soon(flush(), false);
    const range = await soon(getAttendanceRange({ section_id: section, start: date, end: date }), null);
    const marks = range?.students
      .filter(({ id }) => ids.includes(id))
      .flatMap(({ records }) => records.flatMap(({ periods = [] }) => periods));
    if (marks) return { replaced: marks.filter((mark) => isReplaced(mark, mark.status)).length, known: true };
    const shown = options.learners?.get().filter(({ id }) => ids.includes(id)) ?? [];
    const replaced = shown.filter(({ status }) => isReplaced(roster?.selected_schedule ?? {}, status));
    return { replaced: replaced.length, known: false };
  }

  /** Answers whether the pattern was sent or kept on the device. */
  async function apply(
    pattern: DayPattern,
    learners: readonly RosterLearner[],
    whole: boolean,
  ): Promise<boolean> {
    if (!roster || running.current) return false;
    const { section, date, term } = selection;
    const label = dayPatterns.find(({ key }) => key === pattern)?.label ?? '';
    const periods = roster.schedules.filter(({ time_start }) => time_start);
    const student_ids = learners.map(({ id }) => Number(id));
    const target = whole
      ? `all ${student_ids.length} learners`
      : counted(student_ids.length, 'selected learner');
    if (student_ids.length === 0) {
      say('Select at least one learner before applying period-wide attendance.', true);
      return false;
    }
    if (periods.length === 0) {
      say('No scheduled periods are available for this day.', true);
      return false;
    }

    running.current = true;
    setApplying(true);
    // A mark made while the school is asked what would change is newer: it stays, or the user is asked.
    let recorded_at = nextStamp();
    try {
      const { replaced, known } = await countReplaced(pattern, student_ids);
      const place = `${roster.section?.section_name ?? 'this class'} on ${shortDateLabel(date)}`;
      const question = {
        title: known ? `Replace ${counted(replaced, 'mark')}?` : 'Replace marks of the whole day?',
        text: known
          ? `${label} for ${target} of ${place} would change ${counted(replaced, 'mark')}.`
          : `${label} for ${target} of ${place} would change ${counted(replaced, 'mark')} of this period. Those of the other periods could not be read; they would be replaced as well.`,
        confirmLabel: `Apply ${label.toLowerCase()}`,
        danger: true,
      };
      if (replaced > 0 || !known) {
        recorded_at = nextStamp();
        if (!(await options.confirm(question))) return false;
      }
      say(`Applying ${label.toLowerCase()} attendance to ${target}…`);
      const location = roster.geofence?.required ? await captureDeviceLocation() : undefined;
      const submitted = await submitDayPattern(
        actorId,
        { section_id: section, date, term, pattern, student_ids, recorded_at, ...(location && { location }) },
        `Attendance · ${roster.section?.section_name ?? 'class'} · ${date} · ${label}`,
        whole ? `For ${target}` : learners.map(({ name }) => name).join('; '),
      );
      if (submitted.queued) {
        showWaiting();
        say(`${label} attendance for ${target} is queued for synchronization.`);
        return true;
      }
      const count =
        unwrapResponseData<DayPatternReply>(submitted.response).scheduled_periods || periods.length;
      broadcastAttendanceChanged({ source: ownSource, section_id: section, date });
      await reload();
      say(`${label} attendance applied to ${target} across ${counted(count, 'scheduled period')}.`);
      return true;
    } catch (failure) {
      say(describeRequestError(failure), true);
      return false;
    } finally {
      running.current = false;
      setApplying(false);
    }
  }

  return { applying, apply };
}
