import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { isRefusal } from '@/app/http/retryable';
import type { Reply } from '@/app/http/send';
import { type Loaded, useLoad } from '@/app/http/useLoad';
import { withTimeout } from '@/app/push/withTimeout';
import { watchOutbox } from '@/app/saving/outbox';
import { useEdits } from '@/app/saving/useEdits';
import { classRecordPath, getClassRecord, type ScoresReply, scoresTarget } from '../api';
import { rubricsComplete, type ScoreEntry, type ScoreNote, type ScoreTyping, withScores } from '../scores';
import type { ClassRecord } from '../types';
import { entryOf, learnerIn } from './groups/sharedScores';
import {
  keepRecord,
  keepUnchanged,
  type OpenedRecord,
  type RecordKey,
  readRecord,
  withWaiting,
} from './recordCopy';
import { deletedItems, type Saving } from './saveStatus';
import { scoreInWords } from './scoreWords';
import { createTypedScores, type TypedScores } from './typedScores';

function formerScore(entry: ScoreEntry, typed: TypedScores, record: ClassRecord): ScoreEntry {
  const { student_id, grade_item_id: id } = entry;
  const learner = learnerIn(record, student_id);
  return typed.of(student_id).entries.get(id) ?? (learner ? entryOf(learner, { id }) : entry);
}

const nothingSaved = { message: '', deleted: [] as string[] };

/** The record of one load and term, the scores typed into it, and their way to the server. */
export function useRecord(key: RecordKey) {
  const { actorId, identity, load, term } = key;
  const [typed] = useState(createTypedScores);
  const byHand = useRef(false);
  const usedAt = useRef(0);
  const [saved, setSaved] = useState({ identity: '', ...nothingSaved });

  const open: Loaded<OpenedRecord> = useLoad<OpenedRecord>(
    async (signal) => {
      const read = await readRecord(key, signal);
      const before = shown.current.identity === identity && shown.current.data;
      return before ? { ...read, record: keepUnchanged(before.record, read.record) } : read;
    },
    [actorId, identity],
    {
      enabled: load > 0 && term > 0,
      keepAs: 'class record',
      fallback: 'This class record could not be loaded.',
    },
  );
  const { data, error, reload } = open;
  const shown = useRef({ identity, ...open });
  shown.current = { identity, ...open };
  const newest = useRef<ClassRecord | null>(null);
  newest.current = data?.saved ?? null;

  function onSettled(entries: readonly ScoreEntry[], reply?: Reply, isRepeated = false) {
    const { data: before, loading, change } = shown.current;
    const { data: answer, message = 'Scores saved and grades recalculated.' } = (reply?.data ??
      {}) as ScoresReply;
    // A record that is being read may lack what has just been saved.
    if (!reply || !before || loading || isRepeated) void reload();
    if (!reply || !before) return;
    const now = answer?.students ? (answer as ClassRecord) : null;
    const deleted = now ? deletedItems(before.record.items, now.items, entries) : [];
    setSaved((former) => ({
      identity,
      message,
      deleted: former.identity === identity ? [...former.deleted, ...deleted] : deleted,
    }));
    if (isRepeated) return;
    if (now) {
      newest.current = now;
      usedAt.current = performance.now();
      void keepRecord(key, now);
    }
    const record = withWaiting(key, now ?? withScores(before.record, entries));
    change((was) => ({
      record: keepUnchanged(before.record, record),
      saved: now ?? was.saved,
      cachedAt: now ? undefined : was.cachedAt,
    }));
  }

  const subject = data?.record.load.subject?.name;
  const target = useMemo(
    () => (load > 0 && term > 0 ? scoresTarget(load, term, subject) : null),
    [load, term, subject],
  );
  const edits = useEdits<ScoreEntry>({
    actorId,
    target,
    inWords: (entry) => (data ? scoreInWords(data.record, entry) : ''),
    delay: 900,
    onSettled,
    onWaiting: () => typed.keepOnly(edits.waiting()),
  });
  const { put, takeBack, waiting, refusals, standing } = edits;

  /** Autosave waits for the rest of a rubric; whatever the user asks for doesn't. */
  const save = useCallback(async () => {
    await edits.complete(async () => ({}));
    return edits.save();
  }, [edits]);

  // What the new record already holds is no longer laid over it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: that is once for each record
  useLayoutEffect(() => {
    typed.keepOnly(waiting());
  }, [data?.record, identity]);

  /** `field` is the one typed into: the item's, or that of a criterion. */
  const putScores = useCallback(
    (entries: readonly ScoreEntry[], field: string, typing?: ScoreTyping, note?: ScoreNote) => {
      const record = shown.current.data?.record;
      if (typing && record)
        typing.current ??= { former: entries.map((entry) => formerScore(entry, typed, record)) };
      put(entries, { half: !rubricsComplete(entries, record?.items ?? []), typing: typing?.current });
      for (const entry of entries) typed.put(entry, field, note);
      byHand.current = false;
    },
    [typed, put],
  );

  /** For a text that is no score: what stood there before it was typed stands there again. */
  const takeBackScores = useCallback(
    (field: string, typing: ScoreTyping, said?: { student_id: number; note?: ScoreNote }) => {
      if (typing.current) {
        takeBack(typing.current);
        for (const entry of typing.current.former) typed.put(entry, field);
        typing.current = null;
      }
      if (said) typed.say(said.student_id, field, said.note);
    },
    [typed, takeBack],
  );

  /** For a user who asks for it. */
  const saveNow = useCallback(async () => {
    byHand.current = true;
    await save();
    // There may have been nothing to send.
    setSaved((former) =>
      former.identity === identity && former.message
        ? former
        : { identity, ...nothingSaved, message: 'All scores are saved.' },
    );
    return undefined;
  }, [save, identity]);

  /**
   * The record as the school has it now, for a paper: sums and grades belong to its scores. The last score may still be on
   * its way, and another device may have changed others; a weak network holds the paper up only so long. It then has what
   * was read last, and `lacksScores` if some are still to be saved.
   */
  async function readSaved(): Promise<{ saved: ClassRecord | null; lacksScores: boolean }> {
    const before = newest.current;
    let isSaved = standing.get().state === 'saved';
    const readNow = async () => {
      isSaved ||= await save();
      return getClassRecord(load, term);
    };
    const now = await withTimeout(readNow(), 'The connection is slow.').catch((failure) => {
      // The class may be a colleague's now: what this page still shows is no official record.
      if (isRefusal(failure)) throw new ShownError(describeRequestError(failure));
      return null;
    });
    const last = shown.current.identity === identity ? newest.current : before;
    return { saved: now ?? last, lacksScores: !isSaved };
  }

  // The term may have been finalized elsewhere: the page then offers to reopen it.
  useEffect(
    () =>
      standing.subscribe(() => {
        if (standing.get().state === 'refused') void reload();
      }),
    [standing, reload],
  );

  // An item or weights that have waited on the device show only in what the server answers now.
  useEffect(
    () =>
      watchOutbox(({ done }) => {
        if (done?.startsWith(`${classRecordPath(load)}/`)) void reload();
      }),
    [load, reload],
  );

  // Meanwhile the record may have been changed on another device.
  useEffect(() => {
    const watching = new AbortController();
    const { signal } = watching;
    const readAnew = () => {
      if (!document.hidden) void reload();
    };
    window.addEventListener('online', readAnew, { signal });
    window.addEventListener('focus', readAnew, { signal });
    // Beside a phone, the window keeps the focus: whoever comes back moves the mouse first. Saved scores have brought the
    // whole record, too.
    usedAt.current = performance.now();
    const onUse = (event: Event) => {
      const isBack = event.timeStamp - usedAt.current > 20_000;
      usedAt.current = event.timeStamp;
      const isMouse = event instanceof PointerEvent && event.pointerType === 'mouse';
      if (isBack && isMouse && document.hasFocus() && !shown.current.loading) readAnew();
    };
    for (const use of ['pointermove', 'focus']) window.addEventListener(use, onUse, { signal });
    return () => watching.abort();
  }, [reload]);

  const isByHand = () => byHand.current;
  const saving: Saving = { standing, ...(saved.identity === identity ? saved : nothingSaved), isByHand };
  return {
    record: data?.record ?? null,
    readSaved,
    cachedAt: data?.cachedAt,
    error,
    reload,
    typed,
    refusals,
    putScores,
    takeBackScores,
    saveNow,
    /** Sends what was typed, before something that depends on it; false when some of it has to wait. */
    settle: save,
    saving,
  };
}
