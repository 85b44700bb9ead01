import { startTransition, useEffect, useState } from 'react';
import { ShownError } from '@/app/http/reply';
import { RequestError } from '@/app/http/send';
import { placeOf, type Target } from '@/app/saving/edits';
import { watchOutbox } from '@/app/saving/outbox';
import { completeEdits, dropEdits, putEdits, standingAt, waitingEntries } from '@/app/saving/placeEdits';
import { replayOfflineQueue } from '@/app/saving/sender';
import { type HistoryRecord, type MarkRecord, type MarksPlace, marksTarget } from '../api';
import { periodKeyOf } from '../periodKey';
import type { HistoryLearner } from './useLearnerHistory';

/**
 * Corrections in a learner's history. They leave only when the user saves them, but stand on the device as they are
 * typed: a reload or a link takes none away.
 */
export function useCorrections(
  actorId: number,
  learner: HistoryLearner,
  placeFor: (record: HistoryRecord) => Pick<MarksPlace, 'section_id' | 'term'>,
) {
  const [, redraw] = useState(0);
  const isOpen = learner.id > 0;
  useEffect(
    // A closed history must not draw the page with each mark.
    () => (isOpen ? watchOutbox(() => startTransition(() => redraw((count) => count + 1))) : undefined),
    [isOpen],
  );

  function targetOf(record: HistoryRecord): Target {
    const { date, attendance_schedule_id, schedule_id } = record;
    const period = periodKeyOf({ attendance_schedule_id: attendance_schedule_id || schedule_id });
    return {
      ...marksTarget({ ...placeFor(record), date, period }),
      description: `Attendance · ${learner.name} · ${date}`,
      form: `history ${learner.id}`,
    };
  }

  const correctionOf = (record: HistoryRecord) =>
    waitingEntries<MarkRecord>(actorId, targetOf(record)).find(({ student_id }) => student_id === learner.id);
  const drop = (record: HistoryRecord) => dropEdits(actorId, targetOf(record));

  function write(record: HistoryRecord): void {
    const { status, time_in, remarks } = record;
    const entry: MarkRecord = {
      student_id: learner.id,
      status,
      time_in: time_in || null,
      ...(remarks !== undefined && { remarks: (status !== 'present' && remarks) || null }),
    };
    putEdits(actorId, targetOf(record), [entry], { half: true });
  }

  return {
    isCorrected: (record: HistoryRecord) => correctionOf(record) !== undefined,
    drop,

    laidOver(record: HistoryRecord): HistoryRecord {
      const correction = correctionOf(record);
      if (!correction) return record;
      const { status, time_in, remarks = record.remarks } = correction;
      return { ...record, status, time_in, remarks };
    },

    edit(record: HistoryRecord, stored: HistoryRecord | undefined): void {
      const isStored =
        record.status === stored?.status &&
        (record.time_in || '') === (stored.time_in || '') &&
        (record.remarks || '') === (stored.remarks || '');
      if (isStored) drop(record);
      else write(record);
      // A field must show each letter before the next one comes.
      redraw((count) => count + 1);
    },

    /** Fails when the server has not taken it. */
    async save(record: HistoryRecord, extra?: Record<string, unknown>): Promise<void> {
      if (!correctionOf(record)) write(record);
      const target = targetOf(record);
      if (extra) completeEdits(actorId, target, extra);
      await replayOfflineQueue(actorId, placeOf(target));
      const { state, error } = standingAt(actorId, placeOf(target));
      if (state === 'saved') return;
      throw state === 'refused'
        ? new ShownError(error)
        : new RequestError('The correction is still waiting.');
    },
  };
}
