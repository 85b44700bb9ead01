import { useCallback, useEffect, useRef, useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { describeRequestError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import {
  type AttendanceHistory,
  type DailyAttendanceSave,
  deleteAttendanceRecord,
  type HistoryRecord,
  putDailyAttendance,
} from '../api';
import { captureDeviceLocation } from '../deviceLocation';
import { periodSave } from '../learner-day/learnerDay';
import { findAttendanceHistory } from '../learnerHistory';
import { recordKey } from './historyRecords';
import type { AttendanceView, Selection } from './selection';
import { ownSource } from './useRoster';

/** Whom a history is about; before it is loaded, perhaps only the number is known. */
export type HistoryLearner = { id: number; name: string };

export type LearnerHistory = {
  learner: HistoryLearner;
  /** YYYY-MM */
  month: string;
  loadMonth: (month: string) => void;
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
  identity: string;
  selection: Selection;
  /** A learner who sees the own record in place of the roster: their history is always loaded. */
  ownLearner: HistoryLearner | null;
  needsLocation: boolean;
  flush: () => Promise<boolean>;
  writeInTurn: <T>(write: () => Promise<T>) => Promise<T | null>;
  reloadRoster: () => Promise<void>;
  confirmClear: (record: HistoryRecord) => Promise<boolean>;
  /** Asked when so many corrections would be lost. */
  confirmDrop: (count: number) => Promise<boolean>;
};

/** By record: what has been changed and not yet saved. Saving one record reads all of them anew and keeps the rest. */
type Edits = Readonly<Record<string, Pick<HistoryRecord, 'status' | 'time_in' | 'remarks'>>>;

/** One learner's marks of a month, and the correction of single ones. */
export function useLearnerHistory(options: Options) {
  const { identity, selection, ownLearner, flush, writeInTurn, reloadRoster } = options;
  const [opened, setOpened] = useState<{ learner: HistoryLearner; month: string } | null>(null);
  const [view, setView] = useState<AttendanceView>('month');
  const [date, setDate] = useState(() => manilaDate());
  const [saving, setSaving] = useState('');
  const lastWrite = useRef(Promise.resolve());
  const [saveError, setSaveError] = useState('');
  const [edits, setEdits] = useState<Edits>({});

  const { learner, month } = ownLearner
    ? { learner: ownLearner, month: selection.date.slice(0, 7) }
    : (opened ?? { learner: { id: 0, name: '' }, month: '' });
  const { data, loading, error, reload } = useLoad<AttendanceHistory>(
    async (signal) => {
      // What has just been marked belongs in it.
      await flush();
      const params = { month, term: selection.term, section_id: selection.section || undefined };
      return findAttendanceHistory(learner.id, params, { signal });
    },
    [identity, learner.id, month],
    { enabled: learner.id > 0 },
  );

  // The own row is a new one when the roster was read anew: what changed in it has changed the sums, too.
  const ownRow = useRef(ownLearner);
  useEffect(() => {
    if (ownLearner && ownRow.current && ownLearner !== ownRow.current) void reload();
    ownRow.current = ownLearner;
  }, [ownLearner, reload]);

  const open = useCallback((who: HistoryLearner, on: string) => {
    setView('calendar');
    setDate(on);
    setSaveError('');
    setEdits({});
    setOpened({ learner: who, month: on.slice(0, 7) });
  }, []);

  const sectionOf = (record: HistoryRecord) => record.section_id ?? data?.section?.id ?? selection.section;

  /** One after the other, so that the user can go on to the next record meanwhile. */
  function write(record: HistoryRecord, request: () => Promise<unknown>): Promise<void> {
    setSaveError('');
    lastWrite.current = lastWrite.current.then(() => writeNow(record, request));
    return lastWrite.current;
  }

  /** Marks that wait on the roster go first: sent later, they would undo what is written here. */
  async function writeNow(record: HistoryRecord, request: () => Promise<unknown>): Promise<void> {
    const key = recordKey(record);
    const edit = edits[key];
    setSaving(key);
    try {
      const written = await writeInTurn(async () => {
        await request();
        return true;
      });
      if (!written) return;
      broadcastAttendanceChanged({ source: ownSource, section_id: sectionOf(record), date: record.date });
      await Promise.all([reload(), record.date === selection.date && reloadRoster()]);
      setEdits(({ [key]: last, ...others }) => (last && last !== edit ? { ...others, [key]: last } : others));
    } catch (failure) {
      setSaveError(describeRequestError(failure));
    } finally {
      setSaving('');
    }
  }

  const history: LearnerHistory | null = opened && {
    learner,
    month,
    loadMonth: (next) => next && setOpened({ ...opened, month: next }),
    view,
    setView,
    date,
    setDate,
    data: data && {
      ...data,
      records: data.records?.map((record) => ({ ...record, ...edits[recordKey(record)] })),
    },
    loading,
    error,
    saveError,
    saving,
    edit: ({ status, time_in, remarks, ...record }) => {
      const key = recordKey(record);
      const stored = data?.records?.find((entry) => recordKey(entry) === key);
      const isStored =
        status === stored?.status &&
        (time_in || '') === (stored.time_in || '') &&
        (remarks || '') === (stored.remarks || '');
      setEdits(({ [key]: _, ...others }) =>
        isStored ? others : { ...others, [key]: { status, time_in, remarks } },
      );
    },
    save: (record) =>
      write(record, async () => {
        const location = options.needsLocation ? await captureDeviceLocation() : undefined;
        const place = { studentId: learner.id, sectionId: sectionOf(record), date: record.date, scope: {} };
        const save: DailyAttendanceSave = periodSave(place, {
          ...record,
          term: record.term || selection.term,
        });
        await putDailyAttendance({ ...save, ...(location && { location }) });
      }),
    clear: async (record) => {
      if (!record.id || !(await options.confirmClear(record))) return;
      await write(record, () => deleteAttendanceRecord(Number(record.id)));
    },
    onMarksChanged: () => void Promise.all([reload(), reloadRoster()]),
    close: async () => {
      const unsaved = Object.keys(edits).length;
      if (unsaved > 0 && !(await options.confirmDrop(unsaved))) return false;
      setOpened(null);
      return true;
    },
  };

  return { history, open, own: { data, loading, error } };
}
