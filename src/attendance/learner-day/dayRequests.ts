/*
 * Gives the learner's-day view one set of calls to read and write a day, in two forms: one talks
 * straight to the server, the other makes corrections of an SF2 report by way of the device's
 * outbox. In the second form a saved mark or pattern is submitted, then broadcast to the other
 * pages, and as long as it waits it is laid over whatever is read. Saves answer true when they
 * were queued, which tells the caller to lay the waiting writes over the shown day instead of
 * asking the server again.
 */
import { loadOrCopy } from '@/app/offline/loadOrCopy';
import type { Submitted } from '@/app/offline/submitOrQueue';
import { withTarget } from '@/app/saving/formerQueue';
import { overtaken } from '@/app/saving/nextWrite';
import { changeOutbox, outboxOf, readOutboxInTime } from '@/app/saving/outbox';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import {
  type AttendanceHistory,
  type DailyAttendanceSave,
  type DayPatternSave,
  deleteAttendanceRecord,
  type LearnerPeriod,
  type MarkRecord,
  type MarksPlace,
  putDailyAttendance,
  putDayPattern,
  submitDailyAttendance,
  submitDayPattern,
} from '../api';
import { asPartOf, withRecord } from '../daily/rosterMarks';
import { waitingMarks } from '../daily/waitingMarks';
import type { RosterPeriod } from '../dailyRoster';
import { requireTaken } from '../markedElsewhere';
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
  /**
   * The subject only serves the wording of a queued mark, so the direct form ignores it.
   */
  saveMark: (save: DailyAttendanceSave, subject: string) => Promise<boolean>;
  savePattern: (save: DayPatternSave) => Promise<boolean>;
  /**
   * Meant for a period that has a record id. A mark that only waits on this device is cleared by
   * saving a null status instead.
   */
  removeMark: (shown: LearnerPeriod, day: LearnerDay) => Promise<unknown>;
};

/**
 * Each write here is awaited at the server, so the saves answer false and withWaiting has nothing
 * to add.
 */
export function directRequests({ scope }: Pick<LearnerDay, 'scope'>): DayRequests {
  return {
    read: loadLearnerDay,
    withWaiting: async (_day, shown) => shown,
    saveMark: async (save) => {
      // A request can succeed and still leave a colleague's mark standing. The check turns that
      // into MarkedElsewhere, upon which the caller loads the day again.
      requireTaken(await putDailyAttendance(save, { scope }));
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
  /**
   * Selects whose outbox and whose stored copies are used.
   */
  actorId: number;
  /** What the device's copies of this school, year and work mode are called. */
  identity: string;
  /** The term that the report shows. */
  term?: string;
};

export function sf2Requests({ actorId, identity }: Sf2Correction, name: string): DayRequests {
  async function write<T>(
    { section_id, date }: { section_id: number; date: string },
    submitting: Promise<Submitted<T>>,
  ): Promise<Submitted<T>> {
    // A failed submission leaves at this await, so no page is told of a change that didn't happen.
    // A queued one passes, and the pages hear of it too.
    const submitted = await submitting;
    broadcastAttendanceChanged({ section_id, date });
    return submitted;
  }

  const waitingFor = (learner: number, place: MarksPlace, period?: RosterPeriod) =>
    waitingMarks(actorId, place, period).filter(({ student_id }) => student_id === learner);

  async function withWaiting({ studentId, sectionId, date }: LearnerDay, shown: ShownDay): Promise<ShownDay> {
    const laidOver = (period: LearnerPeriod): LearnerPeriod => {
      // A period of an older schedule stays as it was read; patternChanges in the hook passes over
      // such periods as well.
      if (period.stale_schedule) return period;
      const { term, schedule_id, attendance_schedule_id } = period;
      // The same fallback as in periodSave, so that a mark is looked up under the key it was saved
      // with: ids 0 and 41 give "41" in both places.
      const ids = { attendance_schedule_id: attendance_schedule_id || schedule_id };
      const place = { section_id: sectionId, date, term, period: periodKeyOf(ids) };
      const waiting = waitingFor(studentId, place, { ...period, closed: !period.can_edit });
      // Each waiting record builds on the result of the one before; with none waiting, the period
      // comes back unchanged.
      return waiting.reduce(withRecord, period);
    };
    // Must be awaited before the periods are mapped, because laidOver looks up the waiting marks
    // synchronously.
    await readOutboxInTime();
    return { ...shown, selected_date_periods: shown.selected_date_periods?.map(laidOver) };
  }

  return {
    withWaiting,
    async read(day, signal) {
      // One copy per learner, section and date: section 12, learner 345 on 2026-10-05 ends in
      // ":12:345:2026-10-05".
      const copy = [identity, day.sectionId, day.studentId, day.date].join(':');
      const load = () => loadLearnerDay(day, signal, { sf2_scope: 1, detail_only: 1 });
      const { data, cachedAt } = await loadOrCopy('sf2-day', actorId, copy, load);
      return withWaiting(day, { ...data, cachedAt });
    },
    async saveMark(save, subject) {
      const description = `SF2 period attendance · ${save.date} · ${name}`;
      const inWords = (record: MarkRecord) => markInWords(name, subject, record);
      const { section_id, date, term } = save;
      const place = { section_id, date, term, period: periodKeyOf(save) };
      // Each record is joined to the last one still waiting for the same learner and period, or to
      // undefined when none waits.
      const records = save.records.map((record) =>
        asPartOf(waitingFor(record.student_id, place).at(-1), record),
      );
      const submitting = submitDailyAttendance(actorId, { ...save, records }, description, inWords);
      const { queued, operation, response } = await write(save, submitting);
      // An older reason must not arrive after this one.
      void changeOutbox(overtaken(withTarget(operation), outboxOf(actorId)));
      // Comes after the broadcast and the outbox change, so that both still happen when another
      // mark stands and this throws.
      requireTaken(response);
      return queued;
    },
    async savePattern(save) {
      // The pattern "day" has the label "Whole day", so the description begins "SF2 whole day
      // attendance".
      const label = dayPatterns.find(({ key }) => key === save.pattern)?.label.toLowerCase();
      const description = `SF2 ${label} attendance · ${save.date} · ${name}`;
      const { queued } = await write(save, submitDayPattern(actorId, save, description));
      return queued;
    },
    async removeMark(shown, { sectionId, date }) {
      // Removal isn't handed to the outbox; if it fails, the broadcast below is skipped.
      await deleteAttendanceRecord(shown);
      broadcastAttendanceChanged({ section_id: sectionId, date });
    },
  };
}
