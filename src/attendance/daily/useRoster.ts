import { useCallback, useEffect, useRef } from 'react';
import { momentText } from '@/app/dates/clock';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';
import { useQueuedWrites } from '@/app/offline/useQueuedWrites';
import { useAutosave } from '@/app/saving/useAutosave';
import { periodKeyParams } from '@/class-record/periodKey';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { type MarkRecord, submitDailyAttendance } from '../api';
import { captureDeviceLocation } from '../deviceLocation';
import { countQueuedWrites, dropReplacedMarks, type MarksPlace } from './queuedMarks';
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

  const { data, loading, error, reload, change } = useLoad<RosterCopy>(
    async (signal) => {
      let copy: RosterCopy;
      let arrived: number;
      do {
        arrived = arrivals.current;
        copy = await readRoster(key, signal);
      } while (arrived !== arrivals.current && !signal.aborted);
      if (copy.cachedAt && !signal.aborted) {
        say(`Working offline · secured ${momentText(copy.cachedAt)}`);
      }
      const waiting = autosave.waitingFor(placeOf(asked, copy.roster)).values();
      return { ...copy, roster: withMarks(copy.roster, waiting) };
    },
    [actorId, identity, asked.term, asked.period],
    { enabled: asked.section > 0 },
  );

  // What was shown last: its marks may still be on their way when another roster is opened.
  const shown = useRef<{ key: RosterKey; copy: RosterCopy }>(undefined);
  if (data) shown.current = { key, copy: data };

  async function send(place: MarksPlace, edits: ReadonlyMap<string, MarkRecord>): Promise<void> {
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

  const place = data ? placeOf(asked, data.roster) : null;
  const placeKey = JSON.stringify(place);

  /** Shows marks that are on their way already. */
  const show = useCallback(
    (records: readonly MarkRecord[]) =>
      change((copy) => ({ ...copy, roster: withMarks(copy.roster, records) })),
    [change],
  );

  /** The one way by which marks are made on the page. */
  const mark = useCallback(
    (records: readonly MarkRecord[], message = '') => {
      const to = JSON.parse(placeKey) as MarksPlace | null;
      if (!to) return;
      byHand.current = false;
      for (const record of records) put(to, String(record.student_id), record);
      show(records);
      say(message);
    },
    [placeKey, put, show, say],
  );

  const saveNow = useCallback(async () => {
    byHand.current = true;
    await flush();
  }, [flush]);

  const { waiting, refused } = useQueuedWrites(
    async () => (place ? countQueuedWrites(actorId, place) : { waiting: 0, refused: 0 }),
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
    mark,
    show,
    saveNow,
    settle,
    saving: { state: autosave.state, error: autosave.error, queued: waiting, refused },
    question: autosave.question,
    asking: autosave.asking,
  };
}
