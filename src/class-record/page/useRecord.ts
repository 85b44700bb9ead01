import { startTransition, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { nowIso } from '@/app/dates/clock';
import { useLoad } from '@/app/http/useLoad';
import { mayPass } from '@/app/offline/retryable';
import { useQueuedWrites } from '@/app/offline/useQueuedWrites';
import { type Autosave, useAutosave } from '@/app/saving/useAutosave';
import { rubricsComplete, type ScoreEntry, scoreEntriesOf, scoreKey, withScores } from '../scores';
import { countQueued } from './queuedScores';
import {
  keepRecord,
  keepUnchanged,
  type RecordCopy,
  type RecordKey,
  readRecord,
  saveScores,
} from './recordCopy';
import { deletedItems, saveStatus } from './saveStatus';
import { opensOtherRecord } from './selection';
import { createTypedScores } from './typedScores';

type Place = Pick<RecordKey, 'identity' | 'load' | 'term'>;

/** The record of one load and term, the scores typed into it, and their way to the server. */
export function useRecord(key: RecordKey) {
  const { actorId, identity, load, term } = key;
  const [typed] = useState(createTypedScores);
  const [byHand, setByHand] = useState(false);
  const [saved, setSaved] = useState({ identity: '', message: '', deleted: [] as string[] });

  const open = useLoad<RecordCopy>((signal) => readRecord(key, signal), [actorId, identity], {
    enabled: load > 0 && term > 0,
    keepAs: 'class record',
    fallback: 'This class record could not be loaded.',
  });
  const { data, error, reload } = open;

  // As it is when a save is answered, not when it was sent.
  const shown = useRef({ identity, anyQueued: false, ...open });

  async function send(place: Place, scores: ReadonlyMap<string, ScoreEntry>): Promise<void> {
    const owner = { actorId, ...place };
    const { anyQueued, data: sent } = shown.current;
    const answer = await saveScores(owner, sent?.record.load.subject?.name, scores.values(), anyQueued).catch(
      (failure) => {
        // The term may have been finalized elsewhere: the page then offers to reopen it.
        if (!mayPass(failure) && shown.current.identity === place.identity) void shown.current.reload();
        throw failure;
      },
    );
    const { queued, message = 'Scores saved and grades recalculated.' } = answer;
    const deleted =
      answer.record && sent ? deletedItems(sent.record.items, answer.record.items, scores.values()) : [];
    setSaved((former) => ({
      identity: place.identity,
      message: queued ? '' : message,
      deleted: former.identity === place.identity ? [...former.deleted, ...deleted] : deleted,
    }));

    const { identity, data, loading, change, reload } = shown.current;
    if (!data || identity !== place.identity) return;
    const record = keepUnchanged(data.record, answer.record ?? withScores(data.record, scores.values()));
    void keepRecord(owner, record);
    change(({ cachedAt }) => ({ record, cachedAt: answer.record ? undefined : cachedAt }));
    // A record that is being read may lack what has just been saved.
    if (loading) void reload();
  }

  const autosave: Autosave<Place, ScoreEntry> = useAutosave<Place, ScoreEntry>({
    delay: 900,
    eyebrow: 'Tavrel Record',
    send,
    ready() {
      const record = shown.current.data?.record;
      if (!record?.items.some((item) => item.rubric_enabled)) return true;
      const asTyped = withScores(record, autosave.waitingFor({ identity, load, term }).values());
      return rubricsComplete(scoreEntriesOf(asTyped), record.items);
    },
    leaves: opensOtherRecord,
    onDiscard() {
      typed.keepOnly([]);
      void reload();
    },
  });
  const { put, flush, waitingFor } = autosave;

  // What the new record already holds is no longer laid over it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: that is once for each record
  useLayoutEffect(() => {
    typed.keepOnly(waitingFor({ identity, load, term }).values());
  }, [data?.record, identity]);

  /** `field` is the one typed into: the item's, or that of a criterion. */
  const putScore = useCallback(
    (entry: ScoreEntry, field: string, loweredFrom?: number) => {
      const timed = { ...entry, recorded_at: nowIso() };
      typed.put(timed, field, loweredFrom);
      // What the page says about it must not hold up the next key.
      startTransition(() => {
        put({ identity, load, term }, scoreKey(entry), timed);
        setByHand(false);
      });
    },
    [typed, put, identity, load, term],
  );

  /** Also asks for the new grades when nothing waits. */
  const saveNow = useCallback(async () => {
    setByHand(true);
    await flush({ identity, load, term });
    return undefined;
  }, [flush, identity, load, term]);

  const queue = useQueuedWrites(() => countQueued(key), [actorId, identity], reload);
  shown.current = { identity, anyQueued: queue.waiting > 0, ...open };

  const cachedAt = data?.cachedAt;
  useEffect(() => {
    if (!cachedAt) return;
    const readAnew = () => void reload();
    window.addEventListener('online', readAnew);
    return () => window.removeEventListener('online', readAnew);
  }, [cachedAt, reload]);

  return {
    record: data?.record ?? null,
    cachedAt,
    error,
    reload,
    typed,
    putScore,
    saveNow,
    settle: autosave.settle,
    saving: saveStatus({
      state: autosave.state,
      error: autosave.error,
      message: saved.identity === identity ? saved.message : '',
      deleted: saved.identity === identity ? saved.deleted : [],
      byHand,
      ...queue,
    }),
    question: autosave.question,
    asking: autosave.asking,
  };
}
