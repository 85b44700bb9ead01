import { useEffect, useRef, useState } from 'react';
import { isRefusal, mayPass } from '@/app/http/retryable';
import { useLoad } from '@/app/http/useLoad';
import type { AttendanceHistory, LearnerPeriod } from '../api';
import { keepFormerMarks } from '../daily/formerMarks';
import { patternMarks } from '../daily/rosterMarks';
import { MarkedElsewhere } from '../markedElsewhere';
import type { AttendanceMark, DayPattern } from '../marks';
import type { DayRequests } from './dayRequests';
import { type LearnerDay, type PeriodChange, periodSave, withMark } from './learnerDay';
import { type Progress, writesInTurn } from './writesInTurn';

type Target = `mark ${number}` | `remarks ${number}` | 'day-pattern';
/** By period: what the server hasn't told back yet. */
type Changes = Readonly<Record<number, PeriodChange | undefined>>;

/** A day without a schedule may still hold one mark, for the whole day. */
const keyOf = ({ schedule_id }: LearnerPeriod) => schedule_id ?? 0;

/** What the server will make of the periods; it alone knows of marks of an older schedule. */
function patternChanges({ studentId }: LearnerDay, periods: readonly LearnerPeriod[], pattern: DayPattern) {
  const made: Record<number, PeriodChange> = {};
  for (const period of periods) {
    if (period.stale_schedule) continue;
    const [mark] = patternMarks(pattern, [studentId], { ...period, closed: !period.can_edit });
    if (!mark) continue;
    const { status, time_in, remarks } = mark;
    made[keyOf(period)] = { status, time_in, ...(period.remarks !== undefined && { remarks }) };
  }
  return made;
}

const nothing: Progress<Target> = { saving: new Set(), saved: new Set(), error: '' };

/** The periods of one learner's day, each saved as soon as it is changed. */
export function useLearnerDay(
  given: LearnerDay,
  requests: DayRequests,
  onSaved?: (history: AttendanceHistory) => void,
) {
  const {
    data,
    error: loadError,
    reload,
    setData,
  } = useLoad((signal) => requests.read(given, signal), [], {
    inDialog: true,
  });
  const [changes, setChanges] = useState<Changes>({});
  const [progress, setProgress] = useState(nothing);
  const stored = useRef(new Set<PeriodChange | undefined>());
  /** By period: a press that got no answer. Once more it means the same, though the day may show it as done by then. */
  const unanswered = useRef(new Map<number, { chosen: AttendanceMark; clears: boolean }>());
  /** The last write waits on this device: there is nothing new to read from the server. */
  const waits = useRef(false);
  const day = { ...given, sectionId: data?.section?.id ?? given.sectionId };

  const periods = (data?.selected_date_periods ?? []).map((period) => ({
    ...period,
    ...changes[keyOf(period)],
  }));
  const [formerMarks] = useState(keepFormerMarks);
  const formerOf = (period: LearnerPeriod) => formerMarks(String(keyOf(period)), period);
  const save = (period: LearnerPeriod, given?: { amends: boolean }) =>
    requests.saveMark(periodSave(day, period, given), period.subject_name).catch(showLatest);
  const setChange = (key: number, change: PeriodChange | undefined) =>
    setChanges((was) => ({ ...was, [key]: change }));

  async function readAgain() {
    const history =
      waits.current && data
        ? await requests.withWaiting(day, { ...data, selected_date_periods: periods })
        : await requests.read(day);
    setData(history);
    // What was changed while the reply was on its way is newer than the reply.
    setChanges((was) =>
      Object.fromEntries(Object.entries(was).filter(([, change]) => !stored.current.has(change))),
    );
    onSaved?.(history);
  }

  /** A colleague has marked the period meanwhile: the user sees that before pressing again. */
  async function showLatest(failure: unknown): Promise<never> {
    if (isRefusal(failure) || failure instanceof MarkedElsewhere)
      await requests.read(day).then(setData, () => undefined);
    throw failure;
  }

  const latest = useRef({ readAgain, saveAllRemarks });
  latest.current = { readAgain, saveAllRemarks };
  const [{ write, arrived }] = useState(() =>
    writesInTurn<Target>(setProgress, () => latest.current.readAgain()),
  );

  const during = (...targets: Target[]) =>
    [...targets, 'day-pattern' as const].some((target) => progress.saving.has(target));

  function stateOf(period: LearnerPeriod) {
    const key = keyOf(period);
    const own = [`mark ${key}`, `remarks ${key}`] as const;
    return {
      marking: during(own[0]),
      locked: during(...own),
      saving: own.some((target) => progress.saving.has(target)),
      saved: own.some((target) => progress.saved.has(target)),
    };
  }

  /** The current mark clicked again clears it. */
  function mark(period: LearnerPeriod, chosen: AttendanceMark) {
    const key = keyOf(period);
    const target = `mark ${key}` as const;
    if (!period.can_edit || during(target)) return;
    const lost = unanswered.current.get(key);
    const clears = lost?.chosen === chosen ? lost.clears : period.status === chosen;
    const former = formerOf(period);
    const change = clears ? { status: null, remarks: '', time_in: null } : withMark(period, chosen, former);
    const send = async () => {
      // A mark that still waits on this device has no record to remove.
      const removes = clears && period.id;
      if (removes) await requests.removeMark(period, day).catch(showLatest);
      waits.current = !removes && (await save({ ...period, ...change }));
      stored.current.add(change);
      unanswered.current.delete(key);
    };
    const before = changes[key];
    const undo = (failure: unknown) => {
      if (mayPass(failure)) unanswered.current.set(key, { chosen, clears });
      else unanswered.current.delete(key);
      setChange(key, before);
    };
    if (write(target, send, undo)) setChange(key, change);
  }

  const typeRemarks = (period: LearnerPeriod, remarks: string) =>
    setChange(keyOf(period), { ...changes[keyOf(period)], remarks });

  /** A reason belongs to the mark that it was written for: where another one stands meanwhile, it goes. */
  function writeRemarks(period: LearnerPeriod, change: PeriodChange, undo = () => {}): boolean {
    const key = keyOf(period);
    const send = async () => {
      waits.current = await save({ ...period, ...change }, { amends: true });
      stored.current.add(change);
    };
    return write(`remarks ${key}`, send, (failure) =>
      failure instanceof MarkedElsewhere ? setChange(key, undefined) : undo(),
    );
  }

  /** Only what was typed, and only beside a mark: remarks alone are no record. */
  function saveRemarks(period: LearnerPeriod) {
    const change = changes[keyOf(period)];
    if (!change || stored.current.has(change) || stateOf(period).locked) return;
    if (!period.can_edit || !period.status) return;
    writeRemarks(period, change);
  }

  /** Remarks that were chosen from a list are saved at once, also when the choice is none. */
  function chooseRemarks(period: LearnerPeriod, remarks: string) {
    const key = keyOf(period);
    if (!period.can_edit || !period.status || stateOf(period).locked) return;
    const before = changes[key];
    const change = { ...before, remarks };
    if (writeRemarks(period, change, () => setChange(key, before))) setChange(key, change);
  }

  function saveAllRemarks() {
    for (const period of periods) saveRemarks(period);
  }
  // Closing the dialog from within a field is no leaving of the field.
  const givenUp = useRef(false);
  useEffect(
    () => () => {
      if (!givenUp.current) latest.current.saveAllRemarks();
    },
    [],
  );

  function applyPattern(pattern: DayPattern) {
    const chosen = { section_id: day.sectionId, date: day.date, pattern, student_ids: [day.studentId] };
    const made = patternChanges(day, periods, pattern);
    periods.forEach(formerOf);
    const before = Object.fromEntries(Object.keys(made).map((key) => [key, changes[Number(key)]]));
    const send = async () => {
      waits.current = await requests.savePattern(chosen);
      for (const change of Object.values(made)) stored.current.add(change);
    };
    const show = (shown: Changes) => setChanges((was) => ({ ...was, ...shown }));
    if (write('day-pattern', send, () => show(before))) show(made);
  }

  return {
    data,
    loadError,
    reload,
    periods,
    progress,
    stateOf,
    mark,
    typeRemarks,
    saveRemarks,
    chooseRemarks,
    applyPattern,
    /** What was saved last has not reached the server yet. */
    isWaiting: progress.saved.size > 0 && waits.current,
    /** Before the day is closed: sends what was typed. False when something has not reached the server. */
    settle: () => {
      saveAllRemarks();
      return arrived();
    },
    /** What was typed is not sent on closing. */
    giveUp: () => {
      givenUp.current = true;
    },
  };
}
