import { useCallback, useRef, useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useQueuedWrites } from '@/app/offline/useQueuedWrites';
import { type Autosave, useAutosave } from '@/app/saving/useAutosave';
import { rubricsComplete, type ScoreEntry, scoreEntriesOf, scoreKey, withScores } from '../scores';
import type { ClassRecord } from '../types';
import { countQueued } from './queuedScores';
import {
  keepRecord,
  keepUnchanged,
  type RecordCopy,
  type RecordKey,
  readRecord,
  saveScores,
} from './recordCopy';
import { savedMessage, saveStatus } from './saveStatus';
import { opensOtherRecord } from './selection';

type Place = Pick<RecordKey, 'identity' | 'load' | 'term'>;

/** `record` also shows what has been typed since the copy was read or saved. */
type OpenRecord = RecordCopy & { lastSaved: ClassRecord };

/** The record of one load and term, the scores typed into it, and their way to the server. */
export function useRecord(key: RecordKey, onOfflineCopy: (cachedAt: string) => void) {
  const { actorId, identity, load, term } = key;
  const [byHand, setByHand] = useState(false);
  const [savedHere, setSavedHere] = useState('');

  const open = useLoad<OpenRecord>(
    async (signal) => {
      const copy = await readRecord(key, signal);
      if (copy.cachedAt && !signal.aborted) onOfflineCopy(copy.cachedAt);
      const typed = autosave.waitingFor({ identity, load, term }).values();
      return { ...copy, record: withScores(copy.record, typed), lastSaved: copy.record };
    },
    [actorId, identity],
    { enabled: load > 0, fallback: 'This class record could not be loaded.' },
  );
  const { data, error, reload, change } = open;

  // As it is when a save is answered, not when it was sent.
  const shown = useRef({ identity, ...open });
  shown.current = { identity, ...open };

  const lastMessage = useRef('');
  async function send(place: Place, scores: ReadonlyMap<string, ScoreEntry>): Promise<void> {
    const owner = { actorId, ...place };
    const saved = await saveScores(owner, shown.current.data?.record.load.subject?.name, scores.values());
    lastMessage.current = savedMessage(saved);
    setSavedHere(saved.queued ? '' : place.identity);

    const { identity, data, loading, change, reload } = shown.current;
    if (!data || identity !== place.identity) return;
    const lastSaved = saved.record ?? withScores(data.lastSaved, scores.values());
    void keepRecord(owner, lastSaved);
    change(({ record }) => ({
      record: keepUnchanged(record, withScores(lastSaved, autosave.waitingFor(place).values())),
      lastSaved,
    }));
    // A record that is being read may lack what has just been saved.
    if (loading) void reload();
  }

  const autosave: Autosave<Place, ScoreEntry> = useAutosave<Place, ScoreEntry>({
    delay: 900,
    eyebrow: 'Tavrel Record',
    send,
    ready: () => {
      const record = shown.current.data?.record;
      return !record || rubricsComplete(scoreEntriesOf(record), record.items);
    },
    leaves: opensOtherRecord,
    onDiscard: () => void reload(),
  });
  const { put, flush } = autosave;

  const putScores = useCallback(
    (entries: ScoreEntry[]) => {
      setByHand(false);
      for (const entry of entries) put({ identity, load, term }, scoreKey(entry), entry);
      change((copy) => ({ ...copy, record: withScores(copy.record, entries) }));
    },
    [put, change, identity, load, term],
  );

  /** Also asks for the new grades when nothing waits. Answers what the user is told. */
  async function saveNow(): Promise<string> {
    setByHand(true);
    return (await flush({ identity, load, term })) ? lastMessage.current : '';
  }

  const queue = useQueuedWrites(() => countQueued(key), [actorId, identity], reload);
  return {
    record: data?.record ?? null,
    lastSaved: data?.lastSaved ?? null,
    error,
    reload,
    putScores,
    saveNow,
    settle: autosave.settle,
    saving: saveStatus({ state: autosave.state, byHand, savedHere: savedHere === identity, ...queue }),
    saveError: autosave.error,
    question: autosave.question,
    asking: autosave.asking,
  };
}
