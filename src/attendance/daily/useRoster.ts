import { useCallback, useEffect, useRef } from 'react';
import { momentText } from '@/app/dates/clock';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';
import { useQueuedWrites } from '@/app/offline/useQueuedWrites';
import { useAutosave } from '@/app/saving/useAutosave';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { type MarkRecord, submitDailyAttendance } from '../api';
import type { DailyRoster } from '../dailyRoster';
import { captureDeviceLocation } from '../deviceLocation';
import { periodKeyOf, periodKeyParams } from '../periodKey';
import { countQueued, dropReplacedMarks, type MarksPlace } from './queuedMarks';
import { keepRoster, placeOf, type RosterCopy, type RosterKey, readRoster } from './rosterCopy';
import { withMarks } from './rosterMarks';
import { showsOtherMarks } from './selection';

/** By this name the page knows its own changes among those that are announced. */
export const ownSource = 'attendance-page';

type Options = { key: RosterKey; say: (message: string) => void };

/** The roster of one section, date and period, the marks made on it, and their way to the server. */
export function useRoster({ key, say }: Options) {
  const { actorId, identity, asked } = key;
  const byHand = useRef(false);
  /** Counts the marks that arrived, so that a roster read meanwhile is known to lack some. */
  const arrivals = useRef(0);
  const asksForPeriod = useRef(false);
  /** A write of other marks that is under way. */
  const otherWrite = useRef<Promise<unknown>>(undefined);

  const { data, loading, error, reload, change } = useLoad<RosterCopy>(
    async (signal) => {
      // The school's clock moves on to the next period; a roster that is being marked must not.
      const shownPeriod = asksForPeriod.current ? '' : periodKeyOf(data?.roster.selected_schedule);
      asksForPeriod.current = false;
      const question = { ...key, asked: { ...asked, period: asked.period || shownPeriod } };
      let copy: RosterCopy;
      let arrived: number;
      do {
        arrived = arrivals.current;
        copy = await readRoster(question, signal);
      } while (arrived !== arrivals.current && !signal.aborted);
      if (!signal.aborted) {
        if (copy.cachedAt) say(`Working offline · secured ${momentText(copy.cachedAt)}`);
        else if (data?.cachedAt) say('');
      }
      return { ...copy, roster: withWaiting(copy.roster) };
    },
    [actorId, identity, asked.term, asked.period],
    { enabled: asked.section > 0 },
  );

  // What was shown last: its marks may still be on their way when another roster is opened.
  const shown = useRef<{ key: RosterKey; copy: RosterCopy }>(undefined);
  if (data) shown.current = { key, copy: data };

  async function send(place: MarksPlace, edits: ReadonlyMap<string, MarkRecord>): Promise<void> {
    await otherWrite.current;
    say(byHand.current ? '' : 'Autosaving attendance…');
    const { period, ...day } = place;
    const records = [...edits.values()];
    const roster = shown.current?.copy.roster;
    const location = roster?.geofence?.required ? await captureDeviceLocation() : undefined;
    const { queued, operation } = await submitDailyAttendance(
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
      void keepRoster(shown.current.key, shown.current.copy.roster);
    }
    say(byHand.current ? 'Scheduled-period attendance saved.' : 'Attendance autosaved.');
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
    withMarks(roster, autosave.waitingFor(placeOf(asked, roster)).values());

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
  const show = (records: readonly MarkRecord[]) =>
    change((copy) => ({ ...copy, roster: withWaiting(withMarks(copy.roster, records)) }));

  const place = data ? placeOf(asked, data.roster) : null;
  const placeKey = JSON.stringify(place);

  /** The one way by which marks are made on the page. */
  const mark = useCallback(
    (records: readonly MarkRecord[], message = '') => {
      const to = JSON.parse(placeKey) as MarksPlace | null;
      if (!to || records.length === 0) return;
      byHand.current = false;
      for (const record of records) put(to, String(record.student_id), record);
      change((copy) => ({ ...copy, roster: withMarks(copy.roster, records) }));
      say(message);
    },
    [placeKey, put, change, say],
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
    roster: data?.roster ?? null,
    isOfflineCopy,
    loading,
    error,
    reload,
    /** For a user who asks for it: without a chosen period, the server may show another one by now. */
    refresh: () => {
      asksForPeriod.current = true;
      return reload();
    },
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
