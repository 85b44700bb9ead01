import { useRef, useState } from 'react';
import { describeRequestError, unwrapResponseData } from '@/app/http/reply';
import { counted } from '@/app/ui/counted';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { type DayPatternReply, type MarkRecord, submitDayPattern } from '../api';
import type { DailyRoster, RosterLearner } from '../dailyRoster';
import { captureDeviceLocation } from '../deviceLocation';
import { type DayPattern, dayPatterns } from '../marks';
import { patternMarks } from './rosterMarks';
import type { Selection } from './selection';
import { ownSource } from './useRoster';

type Options = {
  actorId: number;
  selection: Selection;
  roster: DailyRoster | null;
  writeInTurn: <T>(write: () => Promise<T>) => Promise<T | null>;
  reload: () => Promise<void>;
  /** Shows marks that are already on their way. */
  show: (records: readonly MarkRecord[]) => void;
  say: (text: string, isRefusal?: boolean) => void;
};

/** Sets every period of the day at once. Marks that wait are sent first, so that the pattern has the last word. */
export function useDayPattern({ actorId, selection, roster, writeInTurn, reload, show, say }: Options) {
  const [applying, setApplying] = useState(false);
  const running = useRef(false);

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
    try {
      const submitted = await writeInTurn(async () => {
        say(`Applying ${label.toLowerCase()} attendance to ${target}…`);
        const location = roster.geofence?.required ? await captureDeviceLocation() : undefined;
        return submitDayPattern(
          actorId,
          { section_id: section, date, term, pattern, student_ids, ...(location && { location }) },
          `Attendance · ${roster.section?.section_name ?? 'class'} · ${date} · ${label}`,
        );
      });
      if (!submitted) return false;
      if (submitted.queued) {
        show(patternMarks(pattern, student_ids, roster.selected_schedule));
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
