import { loadOrCopy } from '@/app/offline/loadOrCopy';
import type { Submitted } from '@/app/offline/submitOrQueue';
import { readOutboxInTime } from '@/app/saving/outbox';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import {
  type AttendanceHistory,
  type DailyAttendanceSave,
  type DayPatternSave,
  deleteAttendanceRecord,
  type LearnerPeriod,
  type MarkRecord,
  putDailyAttendance,
  putDayPattern,
  submitDailyAttendance,
  submitDayPattern,
} from '../api';
import { waitingMarks } from '../daily/waitingMarks';
import { dayPatterns } from '../marks';
import { markInWords } from '../markWords';
import { periodKeyOf } from '../periodKey';
import { type LearnerDay, loadLearnerDay } from './learnerDay';

type ShownDay = AttendanceHistory & {
  /** When the device kept it; absent for what comes from the server. */
  cachedAt?: string;
};

/** How a day is read and written. A write answers whether it waits on this device for the connection. */
export type DayRequests = {
  read: (day: LearnerDay, signal?: AbortSignal) => Promise<ShownDay>;
  /** Lays the writes that wait on this device over a day. */
  withWaiting: (day: LearnerDay, shown: ShownDay) => Promise<ShownDay>;
  saveMark: (save: DailyAttendanceSave, subject: string) => Promise<boolean>;
  savePattern: (save: DayPatternSave) => Promise<boolean>;
  removeMark: (shown: LearnerPeriod, day: LearnerDay) => Promise<unknown>;
};

export function directRequests({ scope }: Pick<LearnerDay, 'scope'>): DayRequests {
  return {
    read: loadLearnerDay,
    withWaiting: async (_day, shown) => shown,
    saveMark: async (save) => {
      await putDailyAttendance(save, { scope });
      return false;
    },
    savePattern: async (save) => {
      await putDayPattern(save, { scope });
      return false;
    },
    removeMark: (shown) => deleteAttendanceRecord(shown, { scope }),
  };
}

/** Corrections of an SF2 report: they go on without connection, and every page hears of them. */
export type Sf2Correction = {
  actorId: number;
  /** What the device's copies of this school, year and work mode are called. */
  identity: string;
  /** The term that the report shows. */
  term?: string;
};

export function sf2Requests({ actorId, identity }: Sf2Correction, name: string): DayRequests {
  async function write(
    { section_id, date }: { section_id: number; date: string },
    submitted: Promise<Pick<Submitted, 'queued'>>,
  ): Promise<boolean> {
    const { queued } = await submitted;
    broadcastAttendanceChanged({ section_id, date });
    return queued;
  }

  async function withWaiting({ studentId, sectionId, date }: LearnerDay, shown: ShownDay): Promise<ShownDay> {
    const laidOver = (period: LearnerPeriod): LearnerPeriod => {
      const { term, schedule_id, attendance_schedule_id } = period;
      const ids = { attendance_schedule_id: attendance_schedule_id || schedule_id };
      const place = { section_id: sectionId, date, term, period: periodKeyOf(ids) };
      const marks = waitingMarks(actorId, place, { ...period, closed: !period.can_edit });
      const mark = marks.findLast(({ student_id }) => student_id === studentId);
      if (!mark || period.stale_schedule) return period;
      const { status, time_in, remarks = period.remarks } = mark;
      return { ...period, status, time_in, remarks };
    };
    await readOutboxInTime();
    return { ...shown, selected_date_periods: shown.selected_date_periods?.map(laidOver) };
  }

  return {
    withWaiting,
    async read(day, signal) {
      const copy = [identity, day.sectionId, day.studentId, day.date].join(':');
      const load = () => loadLearnerDay(day, signal, { sf2_scope: 1, detail_only: 1 });
      const { data, cachedAt } = await loadOrCopy('sf2-day', actorId, copy, load);
      return withWaiting(day, { ...data, cachedAt });
    },
    saveMark(save, subject) {
      const description = `SF2 period attendance · ${save.date} · ${name}`;
      const inWords = (record: MarkRecord) => markInWords(name, subject, record);
      return write(save, submitDailyAttendance(actorId, save, description, inWords));
    },
    savePattern(save) {
      const label = dayPatterns.find(({ key }) => key === save.pattern)?.label.toLowerCase();
      return write(save, submitDayPattern(actorId, save, `SF2 ${label} attendance · ${save.date} · ${name}`));
    },
    async removeMark(shown, { sectionId, date }) {
      await deleteAttendanceRecord(shown);
      broadcastAttendanceChanged({ section_id: sectionId, date });
    },
  };
}
