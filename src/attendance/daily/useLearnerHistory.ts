import { useCallback, useEffect, useRef, useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { noteFailure, noteSuccess } from '@/app/http/lostAnswers';
import { describeRequestError } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import { useLoad } from '@/app/http/useLoad';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { ownSource } from '../announceMarks';
import { type AttendanceHistory, deleteAttendanceRecord, type HistoryRecord } from '../api';
import { findAttendanceHistory } from '../learnerHistory';
import { recordKey } from './historyRecords';
import { positionFor } from './positionFor';
import type { AttendanceView, Selection } from './selection';
import { useCorrections } from './useCorrections';

/** Whom a history is about; before it is loaded, perhaps only the number is known. */
export type HistoryLearner = { id: number; name: string };

export type LearnerHistory = {
  learner: HistoryLearner;
  /** YYYY-MM */
  month: string;
  loadMonth: (month: string) => void;
  /** Whether the user may open the learner's page and School Form 2, which the calendar shows. */
  hasCalendar: boolean;
  view: AttendanceView;
  setView: (view: AttendanceView) => void;
  date: string;
  setDate: (date: string) => void;
  data: AttendanceHistory | null;
  loading: boolean;
  /** Why the history couldn't be loaded. */
  error: string;
  /** Why the last change couldn't be saved. */
  saveError: string;
  /** The record that is being saved or cleared. */
  saving: string;
  edit: (record: HistoryRecord) => void;
  save: (record: HistoryRecord) => Promise<void>;
  clear: (record: HistoryRecord) => Promise<void>;
  /** The calendar in it has changed marks. */
  onMarksChanged: () => void;
  /** Answers false when the user would rather stay with corrections that are not saved. */
  close: () => Promise<boolean>;
};

type Options = {
  actorId: number;
  identity: string;
  selection: Selection;
  /** A learner who sees the own record in place of the roster: their history is always loaded. */
  ownLearner: HistoryLearner | null;
  /** The one learner whose page a beadle may open. */
  onlyCalendarOf: number | null;
  needsLocation: boolean;
  flush: () => Promise<boolean>;
  reloadRoster: () => Promise<void>;
  /** Of the calendar's changes nobody else hears. */
  reloadRange: () => Promise<void>;
  confirmClear: (record: HistoryRecord) => Promise<boolean>;
  /** Asked when so many corrections would be lost. */
  confirmDrop: (count: number) => Promise<boolean>;
};

/** One learner's marks of a month, and the correction of single ones. */
export function useLearnerHistory(options: Options) {
  const { actorId, identity, selection, ownLearner, onlyCalendarOf, flush, reloadRoster } = options;
  const [opened, setOpened] = useState<{ learner: HistoryLearner; month: string } | null>(null);
  const [view, setView] = useState<AttendanceView>('month');
  const [date, setDate] = useState(() => manilaDate());
  const [saving, setSaving] = useState('');
  const lastWrite = useRef(Promise.resolve());
  const [failed, setFailed] = useState<{ record: HistoryRecord; text: string } | null>(null);

  const { learner, month } = ownLearner
    ? { learner: ownLearner, month: selection.date.slice(0, 7) }
    : (opened ?? { learner: { id: 0, name: '' }, month: '' });
  const { data, loading, error, reload } = useLoad<AttendanceHistory & { askedAt: number }>(
    async (signal) => {
      // What has just been marked belongs in it.
      await flush();
      const params = { month, term: selection.term, section_id: selection.section || undefined };
      const askedAt = performance.now();
      return { ...(await findAttendanceHistory(learner.id, params, { signal })), askedAt };
    },
    [identity, learner.id, month],
    { enabled: learner.id > 0, inDialog: true },
  );

  // The own row is a new one when the roster was read anew: what changed in it has changed the sums, too.
  const ownRow = useRef(ownLearner);
  useEffect(() => {
    if (ownLearner && ownRow.current && ownLearner !== ownRow.current) void reload();
    ownRow.current = ownLearner;
  }, [ownLearner, reload]);

  const hasCalendar = useCallback(
    ({ id }: HistoryLearner) => onlyCalendarOf === null || onlyCalendarOf === id,
    [onlyCalendarOf],
  );
  const open = useCallback(
    (who: HistoryLearner, on: string) => {
      setView(hasCalendar(who) ? 'calendar' : 'month');
      setDate(on);
      setFailed(null);
      setOpened({ learner: who, month: on.slice(0, 7) });
    },
    [hasCalendar],
  );

  const sectionOf = (record: HistoryRecord) => record.section_id ?? data?.section?.id ?? selection.section;
  const readAnew = ({ date }: HistoryRecord) =>
    Promise.all([reload(), date === selection.date && reloadRoster()]);
  const corrections = useCorrections({
    actorId,
    learner,
    askedAt: data?.askedAt ?? 0,
    placeFor: (record) => ({ section_id: sectionOf(record), term: record.term || selection.term }),
    onArrived: (record) => {
      setFailed((was) => (was && recordKey(was.record) === recordKey(record) ? null : was));
      void readAnew(record);
    },
  });

  /** One after the other, so that the user can go on to the next record meanwhile. */
  function write(record: HistoryRecord, request: () => Promise<unknown>): Promise<void> {
    setFailed(null);
    lastWrite.current = lastWrite.current.then(() => writeNow(record, request));
    return lastWrite.current;
  }

  async function writeNow(record: HistoryRecord, request: () => Promise<unknown>): Promise<void> {
    setSaving(recordKey(record));
    try {
      await request();
      noteSuccess(`history ${recordKey(record)}`);
    } catch (failure) {
      noteFailure(`history ${recordKey(record)}`, failure);
      setFailed({ record, text: describeRequestError(failure) });
      // A colleague may have changed or cleared it.
      if (!mayPass(failure)) await reload();
    } finally {
      setSaving('');
    }
  }

  const records = data?.records ?? [];
  /** Without what the user has corrected and not saved yet. */
  const storedOf = (record: HistoryRecord) => {
    const read = records.find((entry) => recordKey(entry) === recordKey(record));
    return read && corrections.asArrived(read);
  };
  const history: LearnerHistory | null = opened && {
    learner,
    month,
    loadMonth: (next) => next && setOpened({ ...opened, month: next }),
    hasCalendar: hasCalendar(learner),
    view,
    setView,
    date,
    setDate: (next) => {
      setDate(next);
      // Only its own month has the marks of a day.
      setOpened({ ...opened, month: next.slice(0, 7) });
    },
    data: data && { ...data, records: records.map(corrections.laidOver) },
    loading,
    error,
    saveError: failed?.text ?? '',
    saving,
    edit: (record) => corrections.edit(record, storedOf(record)),
    save: (record) =>
      write(record, async () => {
        if (corrections.isCorrected(record))
          await corrections.save(record, positionFor(options.needsLocation));
      }),
    clear: async (record) => {
      const stored = storedOf(record);
      if (!stored?.id || !(await options.confirmClear(record))) return;
      await write(record, async () => {
        corrections.drop(record);
        await deleteAttendanceRecord(stored);
        broadcastAttendanceChanged({ source: ownSource, section_id: sectionOf(record), date: record.date });
        await readAnew(record);
      });
    },
    onMarksChanged: () => void Promise.all([reload(), reloadRoster(), options.reloadRange()]),
    close: async () => {
      const corrected = corrections.unsaved();
      if (corrected.length > 0 && !(await options.confirmDrop(corrected.length))) return false;
      for (const record of corrected) corrections.drop(record);
      setOpened(null);
      return true;
    },
  };

  return { history, open, own: { data, loading, error } };
}
