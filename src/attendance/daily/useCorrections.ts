import { startTransition, useEffect, useRef, useState } from 'react';
import { ShownError } from '@/app/http/reply';
import { type Reply, RequestError } from '@/app/http/send';
import { entriesOf, placeOf, type Target } from '@/app/saving/edits';
import { watchOutbox } from '@/app/saving/outbox';
import {
  type Complement,
  completeEdits,
  dropEdits,
  hasHalfEdits,
  putEdits,
  standingAt,
  waitingEntries,
} from '@/app/saving/placeEdits';
import { replayOfflineQueue } from '@/app/saving/sender';
import { type HistoryRecord, type MarkRecord, type MarksPlace, marksTarget } from '../api';
import { requireTaken } from '../markedElsewhere';
import { markInWords } from '../markWords';
import { periodKeyOf } from '../periodKey';
import { withRecord } from './rosterMarks';
import type { HistoryLearner } from './useLearnerHistory';

type Options = {
  actorId: number;
  learner: HistoryLearner;
  /** When the history that is shown was asked for, by `performance.now()`. */
  askedAt: number;
  placeFor: (record: HistoryRecord) => Pick<MarksPlace, 'section_id' | 'term'>;
  /** The server has the correction, perhaps long after it was saved: the history is to be read anew. */
  onArrived: (record: HistoryRecord) => void;
};

type Correction = { record: HistoryRecord; entry: MarkRecord };

/**
 * Corrections in a learner's history. They leave only when the user saves them, but stand on the device as they are
 * typed: a reload or a link takes none away. One that has left is shown until a later reading has it.
 */
export function useCorrections(options: Options) {
  const { actorId, learner, askedAt, placeFor } = options;
  const latest = useRef(options);
  latest.current = options;
  /** Those that wait, by place: another tab may send them, and doesn't tell what they were. */
  const waiting = useRef(new Map<string, Correction>());
  const arrived = useRef(new Map<string, { entry: MarkRecord; at: number; reply: Reply | undefined }>());
  const [, redraw] = useState(0);
  useEffect(() => {
    return watchOutbox(({ settled = '', delivery, elsewhere }) => {
      const left = waiting.current.get(settled);
      waiting.current.delete(settled);
      if (left && (delivery || elsewhere)) {
        const [entry = left.entry] = delivery ? (entriesOf(delivery.request) as MarkRecord[]) : [];
        arrived.current.set(settled, { entry, at: performance.now(), reply: delivery?.reply });
        latest.current.onArrived(left.record);
      }
      // A closed history must not draw the page with each mark.
      if (latest.current.learner.id > 0) startTransition(() => redraw((count) => count + 1));
    });
  }, []);

  function targetOf(record: HistoryRecord): Target {
    const { date, attendance_schedule_id, schedule_id } = record;
    const period = periodKeyOf({ attendance_schedule_id: attendance_schedule_id || schedule_id });
    return {
      ...marksTarget({ ...placeFor(record), date, period }),
      description: `Attendance · ${learner.name} · ${date}`,
      form: `history ${learner.id}`,
    };
  }

  function correctionOf(record: HistoryRecord): MarkRecord | undefined {
    const target = targetOf(record);
    const entry = waitingEntries<MarkRecord>(actorId, target).find(
      ({ student_id }) => student_id === learner.id,
    );
    if (entry) waiting.current.set(placeOf(target), { record, entry });
    return entry;
  }
  const drop = (record: HistoryRecord) => dropEdits(actorId, targetOf(record));

  /** What the server has, as far as this page knows. */
  function asArrived(record: HistoryRecord): HistoryRecord {
    const correction = arrived.current.get(placeOf(targetOf(record)));
    return correction && correction.at > askedAt ? withRecord(record, correction.entry) : record;
  }

  /** A time or a reason for the mark that stands there leaves that its maker's. */
  function write(record: HistoryRecord, stored: HistoryRecord | undefined): void {
    const { status, time_in, remarks } = record;
    const former = correctionOf(record);
    const amends = status !== null && status === stored?.status && (!former || former.amends);
    const isSaid = (name: 'time_in' | 'remarks') =>
      !amends || former?.[name] !== undefined || (record[name] || '') !== (stored[name] || '');
    const entry: MarkRecord = {
      student_id: learner.id,
      status,
      ...(isSaid('time_in') && { time_in: time_in || null }),
      ...(remarks !== undefined &&
        isSaid('remarks') && { remarks: (status !== 'present' && remarks) || null }),
      ...(amends && { amends }),
    };
    putEdits(actorId, targetOf(record), [entry], {
      half: true,
      inWords: (mark) => markInWords(learner.name, record.subject_name, mark),
    });
  }

  return {
    isCorrected: (record: HistoryRecord) => correctionOf(record) !== undefined,
    /**
     * Also those of a month that was shown before. What was saved without a connection leaves by itself, also when the
     * history is closed.
     */
    unsaved: (): HistoryRecord[] =>
      [...waiting.current.values()]
        .filter(({ entry }) => entry.student_id === learner.id)
        .map(({ record }) => record)
        .filter((record) => hasHalfEdits(actorId, targetOf(record))),
    drop,
    asArrived,

    laidOver(record: HistoryRecord): HistoryRecord {
      const correction = correctionOf(record);
      return correction ? withRecord(record, correction) : asArrived(record);
    },

    edit(record: HistoryRecord, stored: HistoryRecord | undefined): void {
      const isStored =
        record.status === stored?.status &&
        (record.time_in || '') === (stored.time_in || '') &&
        (record.remarks || '') === (stored.remarks || '');
      if (isStored) drop(record);
      // What is on its way already can't be dropped, only corrected again.
      if (!isStored || correctionOf(record)) write(record, stored);
      // A field must show each letter before the next one comes.
      redraw((count) => count + 1);
    },

    /** Fails when the server has not taken it. */
    async save(record: HistoryRecord, complement: Complement): Promise<void> {
      const target = targetOf(record);
      await completeEdits(actorId, target, complement);
      await replayOfflineQueue(actorId, placeOf(target));
      const { state, error } = standingAt(actorId, placeOf(target));
      if (state === 'saved') return requireTaken(arrived.current.get(placeOf(target))?.reply);
      throw state === 'refused'
        ? new ShownError(error)
        : new RequestError('The correction is still waiting.');
    },
  };
}
