/*
 * Applies one attendance pattern to a group of learners across the periods of one date. The apply
 * function first works out which existing marks would change, asks the user when there are such
 * marks or when the day could not be read, and then submits a single request for the whole day.
 * That request ends either as queued on the device or as answered by the server, and only the
 * second case broadcasts the change and reloads the roster. A ref shared by all calls lets one run
 * proceed at a time, and the stamp sent along decides which marks count as newer.
 */
import { useRef, useState } from 'react';
import { shortDateLabel } from '@/app/dates/calendarDates';
import { manilaDate, manilaTime } from '@/app/dates/clock';
import { describeRequestError, unwrapResponseData } from '@/app/http/reply';
import { namedInLine } from '@/app/personNames';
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

/** Whoever fills a gap in the morning also marks the afternoon. */
function notBegun(periods: readonly RosterPeriod[], date: string): string {
  // Date and time are compared as text, which relies on both sides being written in the same order
  // and zero-padded. On a past date nothing is ahead, so the result is empty and drops out of the
  // question.
  const ahead = periods.filter(
    ({ closed, time_start }) => !closed && `${date} ${time_start}` > `${manilaDate()} ${manilaTime()}`,
  ).length;
  return ahead > 0 ? `${counted(ahead, 'period')} ${ahead === 1 ? 'hasn’t' : 'haven’t'} begun yet.` : '';
}

/** Sets every period of the day at once. Marks that wait are sent first, so that the pattern has the last word. */
export function useDayPattern(options: Options) {
  const { actorId, selection, roster, flush, reload, showWaiting, say } = options;
  const [applying, setApplying] = useState(false);
  // A ref changes at once, while the state only shows with the next render, so a second press
  // before that render is still stopped.
  const running = useRef(false);

  /** Whose marks of the day the pattern would change, once for each; without the server, only this period is known. */
  async function findReplaced(pattern: DayPattern, ids: readonly number[]) {
    const { section, date } = selection;
    // A learner without a mark loses nothing, so an empty status never counts as replaced. The
    // pattern is worked out for the one period given, since it may ask for different marks in
    // different periods.
    const isReplaced = (period: RosterPeriod, status: AttendanceMark | null | undefined) =>
      status && patternMarks(pattern, [0], period).some((mark) => mark.status !== status);
    await soon(flush(), false);
    const range = await soon(getAttendanceRange({ section_id: section, start: date, end: date }), null);
    // One entry per mark, not per learner: someone with three differing marks adds three to the
    // count in the question.
    const marks = range?.students
      .filter(({ id }) => ids.includes(id))
      .flatMap(({ id, records }) =>
        records.flatMap(({ periods = [] }) => periods.map((mark) => ({ id, mark }))),
      );
    // An empty list is still an answer and means that nothing would change; only a missing range
    // leads on to the marks on the screen.
    if (marks) return { replaced: marks.filter(({ mark }) => isReplaced(mark, mark.status)), known: true };
    const shown = options.learners?.get().filter(({ id }) => ids.includes(id)) ?? [];
    const replaced = shown.filter(({ status }) => isReplaced(roster?.selected_schedule ?? {}, status));
    return { replaced, known: false };
  }

  /** Answers whether the pattern was sent or kept on the device. */
  async function apply(
    pattern: DayPattern,
    learners: readonly RosterLearner[],
    whole: boolean,
  ): Promise<boolean> {
    // A refused call says nothing, and the checks below run before the flag is set, so their early
    // returns have nothing to reset.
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
      const { replaced, known } = await findReplaced(pattern, student_ids);
      const marks = counted(replaced.length, 'mark');
      // Filtering the learners rather than the marks names each person once, however many of their
      // marks would change.
      const whose = learners.filter((learner) => replaced.some(({ id }) => id === learner.id));
      const names = namedInLine(whose.map(({ name }) => name));
      const place = `${roster.section?.section_name ?? 'this class'} on ${shortDateLabel(date)}`;
      const question = {
        title: known ? `Replace ${marks}?` : 'Replace marks of the whole day?',
        text: [
          `${label} for ${target} of ${place} would change ${marks}${known ? '' : ' of this period'}${names && `: ${names}`}.`,
          !known && 'Those of the other periods could not be read; they would be replaced as well.',
          notBegun(periods, date),
        ]
          .filter(Boolean)
          .join(' '),
        confirmLabel: `Apply ${label.toLowerCase()}`,
        danger: true,
      };
      if (replaced.length > 0 || !known) {
        // The user is asked about the marks found by now, so the stamp moves up to this moment,
        // yet not past the question: what is marked while it stands open remains newer.
        recorded_at = nextStamp();
        if (!(await options.confirm(question))) return false;
      }
      say(`Applying ${label.toLowerCase()} attendance to ${target}…`);
      // Asked for only after consent. If it fails, the catch below reports it and nothing is
      // submitted.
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
      // A count that is missing or zero gives way to the number of periods with a start time in
      // the roster.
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
      // Also reached when the user declines, so that the next press works again.
      running.current = false;
      setApplying(false);
    }
  }

  return { applying, apply };
}
