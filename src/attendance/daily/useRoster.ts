import { startTransition, useCallback, useEffect, useRef } from 'react';
import { momentText } from '@/app/dates/clock';
import { listen } from '@/app/events';
import { unwrapResponseData } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { useQueuedWrites } from '@/app/offline/useQueuedWrites';
import { useAutosave } from '@/app/saving/useAutosave';
import { createStore, type Store } from '@/app/store';
import { counted } from '@/app/ui/counted';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { type DailyAttendanceReply, type MarkRecord, submitDailyAttendance } from '../api';
import type { DailyRoster, RosterLearner } from '../dailyRoster';
import { captureDeviceLocation } from '../deviceLocation';
import { periodKeyOf, periodKeyParams } from '../periodKey';
import { countQueued, dropReplacedMarks, type MarksPlace } from './queuedMarks';
import {
  keepRoster,
  placeOf,
  type RosterCopy,
  type RosterKey,
  readLatestRoster,
  readRoster,
} from './rosterCopy';
import { withMarks, withOwnReasons, withSameRows } from './rosterMarks';
import { showsOtherMarks } from './selection';

/** By this name the page knows its own changes among those that are announced. */
export const ownSource = 'attendance-page';

/** The learners with their marks as they stand now; a roster that was read holds those of that time. */
export type Learners = Store<readonly RosterLearner[]>;

type ShownRoster = RosterCopy & { learners: Learners };

const asItStands = ({ roster, learners }: ShownRoster): DailyRoster => ({
  ...roster,
  students: learners.get(),
});

/** All that is drawn beside the rows. Who only reads sees the own marks there. */
const besideRows = (roster: DailyRoster) =>
  JSON.stringify({ ...roster, read_at: null, students: roster.can_edit ? null : roster.students });

type Options = {
  key: RosterKey;
  say: (message: string) => void;
  /** For what is less urgent than a message that stands there. */
  note: (message: string) => void;
  /** Asked before each mark; true when the page has moved on to another roster instead. */
  movesOn: () => boolean;
};

/** The roster of one section, date and period, the marks made on it, and their way to the server. */
export function useRoster({ key, say, note, movesOn }: Options) {
  const { actorId, identity, asked } = key;
  const byHand = useRef(false);
  /** Counts the marks that arrived, so that a roster read meanwhile is known to lack some. */
  const arrivals = useRef(0);
  const asksForPeriod = useRef(false);
  const readAt = useRef<string>(undefined);
  /** When the server took over the marks that have been saved since it was read, by learner. */
  const savedAt = useRef(new Map<number, string>());
  /** A write of other marks that is under way. */
  const otherWrite = useRef<Promise<unknown>>(undefined);

  function noteRead(roster: DailyRoster): void {
    readAt.current = roster.read_at;
    savedAt.current.clear();
  }

  /** Reads until no mark arrives meanwhile. */
  async function readWhole<T>(read: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    for (;;) {
      const arrived = arrivals.current;
      const answer = await read();
      if (arrived === arrivals.current || signal?.aborted) return answer;
    }
  }

  const { data, loading, error, reload, change } = useLoad<ShownRoster>(
    async (signal): Promise<ShownRoster> => {
      // The school's clock moves on to the next period; a roster that is being marked must not.
      const shownPeriod = asksForPeriod.current ? '' : periodKeyOf(data?.roster.selected_schedule);
      asksForPeriod.current = false;
      const question = { ...key, asked: { ...asked, period: asked.period || shownPeriod } };
      const copy = await readWhole(() => readRoster(question, signal), signal);
      const isSamePeriod =
        periodKeyOf(copy.roster.selected_schedule) === periodKeyOf(data?.roster.selected_schedule);
      const known = data && isSamePeriod ? data.learners.get() : [];
      const students = withWaiting(withOwnReasons(known, copy.roster));
      const learners = data?.learners ?? createStore(students);
      if (!signal.aborted) {
        learners.set(withSameRows(learners.get(), students));
        noteRead(copy.roster);
        if (copy.cachedAt) note(`Working offline · secured ${momentText(copy.cachedAt)}`);
        else if (data?.cachedAt) note('');
      }
      return { ...copy, learners };
    },
    [actorId, identity, asked.term, asked.period],
    { enabled: asked.section > 0 },
  );

  // What was shown last: its marks may still be on their way when another roster is opened.
  const shown = useRef<{ key: RosterKey; copy: ShownRoster }>(undefined);
  if (data) shown.current = { key, copy: data };

  const isShown = (place: MarksPlace) =>
    shown.current !== undefined &&
    JSON.stringify(placeOf(shown.current.key.asked, shown.current.copy.roster)) === JSON.stringify(place);

  async function send(place: MarksPlace, edits: ReadonlyMap<string, MarkRecord>): Promise<void> {
    await otherWrite.current;
    say(byHand.current ? '' : 'Autosaving attendance…');
    const { period, ...day } = place;
    const records = [...edits.values()];
    const roster = shown.current?.copy.roster;
    const location = roster?.geofence?.required ? await captureDeviceLocation() : undefined;
    const { queued, operation, response } = await submitDailyAttendance(
      actorId,
      { ...day, ...periodKeyParams(period), records, ...(location && { location }) },
      `Attendance · ${roster?.section?.section_name ?? 'class'} · ${place.date}`,
    );
    arrivals.current += 1;
    await dropReplacedMarks(actorId, place, { id: operation.id, records });
    if (queued) {
      say('Attendance encrypted on this device and queued for synchronization.');
      return;
    }
    if (shown.current && !shown.current.copy.cachedAt) {
      void keepRoster(shown.current.key, asItStands(shown.current.copy));
    }
    const { kept = [], saved_at } = unwrapResponseData<Partial<DailyAttendanceReply>>(response);
    if (saved_at && isShown(place)) {
      const stayed = new Set(kept.map(({ student_id }) => student_id));
      for (const { student_id } of records) {
        if (!stayed.has(student_id)) savedAt.current.set(student_id, saved_at);
      }
    }
    if (kept.length > 0) {
      // Read once these marks no longer wait: they would cover those that stayed.
      setTimeout(() => void catchUp());
      say(
        `Saved, except for ${counted(kept.length, 'learner')} marked elsewhere meanwhile: that mark stays.`,
      );
    } else say(byHand.current ? 'Scheduled-period attendance saved.' : 'Attendance autosaved.');
    broadcastAttendanceChanged({ source: ownSource, section_id: place.section_id, date: place.date });
  }

  const autosave = useAutosave<MarksPlace, MarkRecord>({
    delay: 1200,
    eyebrow: 'Daily Attendance',
    send,
    leaves: showsOtherMarks,
    onDiscard: () => void reload(),
  });
  const { put, flush, settle } = autosave;

  const withWaiting = (roster: DailyRoster) =>
    withMarks(roster.students, autosave.waitingFor(placeOf(asked, roster)).values());

  async function readElsewhere(): Promise<DailyRoster | null> {
    if (!data) return null;
    const period = asked.period || periodKeyOf(data.roster.selected_schedule);
    const question = { ...key, asked: { ...asked, period } };
    try {
      const read = await readWhole(() => readLatestRoster(question));
      const roster = withOwnReasons(data.learners.get(), read);
      const copy = shown.current?.copy;
      // The user has moved on to another roster.
      if (copy?.learners !== data.learners) return null;
      copy.learners.set(withSameRows(copy.learners.get(), withWaiting(roster)));
      if (copy.cachedAt) say('');
      if (copy.cachedAt || besideRows(roster) !== besideRows(copy.roster)) {
        change((was) => ({ ...was, roster, cachedAt: undefined }));
      }
      noteRead(roster);
      return roster;
    } catch {
      return null;
    }
  }

  /**
   * Takes over what has been marked elsewhere, while the work goes on. Answers what the server has; that it can't be
   * asked is no failure of the page.
   */
  const reading = useRef<Promise<DailyRoster | null>>(undefined);
  const latestRead = useRef(readElsewhere);
  latestRead.current = readElsewhere;
  const catchUp = useCallback(() => {
    reading.current ??= latestRead.current().finally(() => {
      reading.current = undefined;
    });
    return reading.current;
  }, []);

  useEffect(() => {
    const onFocus = () => document.hidden || void catchUp();
    window.addEventListener('focus', onFocus);
    document.addEventListener('visibilitychange', onFocus);
    return () => {
      window.removeEventListener('focus', onFocus);
      document.removeEventListener('visibilitychange', onFocus);
    };
  }, [catchUp]);

  /**
   * For a write that sets marks of its own: those made before it go first, those made meanwhile wait for it. Answers
   * null when the user would rather stay with marks that can't be sent.
   */
  const writeInTurn = useCallback(
    async <T>(write: () => Promise<T>): Promise<T | null> => {
      if (!(await settle())) return null;
      const writing = write();
      otherWrite.current = writing.catch(() => undefined);
      return writing;
    },
    [settle],
  );

  /** Shows marks that such a write has left on the device. */
  const show = (records: readonly MarkRecord[]) => {
    if (!data) return;
    const students = withMarks(data.learners.get(), records);
    data.learners.set(withWaiting({ ...data.roster, students }));
  };

  const place = data ? placeOf(asked, data.roster) : null;
  const placeKey = JSON.stringify(place);
  const learners = data?.learners;

  /** The one way by which marks are made on the page. */
  const mark = useCallback(
    (records: readonly MarkRecord[], message = '') => {
      const to = JSON.parse(placeKey) as MarksPlace | null;
      if (!to || !learners || records.length === 0 || movesOn()) return;
      byHand.current = false;
      learners.set(withMarks(learners.get(), records));
      // The row shows its mark first; the rest of the page may follow.
      startTransition(() => {
        for (const record of records) put(to, String(record.student_id), record);
        say(message);
      });
    },
    [placeKey, learners, put, say, movesOn],
  );

  const saveNow = useCallback(async () => {
    byHand.current = true;
    await flush();
  }, [flush]);

  const { waiting, refused } = useQueuedWrites(
    async () => (place ? countQueued(actorId, place) : { waiting: 0, refused: 0 }),
    [actorId, placeKey],
    () => {
      say('');
      void reload();
    },
  );

  // Another screen has changed marks. Those made here are sent first; what can't be sent is laid over the new roster.
  const enabled = asked.section > 0;
  useEffect(() => {
    if (!enabled) return;
    return listen('nimbra:attendance:changed', (notice) => {
      if (notice?.source !== ownSource) void flush().then(reload);
    });
  }, [enabled, flush, reload]);

  const isOfflineCopy = Boolean(data?.cachedAt);
  useEffect(() => {
    if (!isOfflineCopy) return;
    const refresh = () => void flush().then(reload);
    window.addEventListener('online', refresh);
    return () => window.removeEventListener('online', refresh);
  }, [isOfflineCopy, flush, reload]);

  return {
    /** As it was read last; its marks have gone on in `learners`. */
    roster: data?.roster ?? null,
    learners: learners ?? null,
    isOfflineCopy,
    loading,
    error,
    reload,
    /** For a user who asks for it: without a chosen period, the server may show another one by now. */
    refresh: () => {
      asksForPeriod.current = true;
      return reload();
    },
    catchUp,
    /** The learners whose marks are not sent yet. */
    waitingLearners: () => new Set(place ? [...autosave.waitingFor(place).keys()].map(Number) : []),
    /** Until when this page knows a learner's mark, by the server's clock. */
    knownUntil: (learner: number) => savedAt.current.get(learner) ?? readAt.current,
    mark,
    show,
    saveNow,
    flush,
    settle,
    writeInTurn,
    saving: { state: autosave.state, error: autosave.error, queued: waiting, refused },
    question: autosave.question,
    asking: autosave.asking,
  };
}
