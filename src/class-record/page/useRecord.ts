import { useCallback, useEffect, useRef, useState } from 'react';
import { listen } from '@/app/events';
import { useLoad } from '@/app/http/useLoad';
import { type Autosave, useAutosave } from '@/app/saving/useAutosave';
import type { SavingState } from '@/app/saving/waitingEdits';
import { rubricsComplete, type ScoreEntry, scoreEntriesOf, withScores } from '../scores';
import type { ClassRecord } from '../types';
import { keepUnchanged, type RecordCopy, type RecordKey, readRecord, saveScores } from './recordCopy';
import { savedMessage, saveStatusText } from './saveStatus';
import { opensOtherRecord } from './selection';

type Place = Pick<RecordKey, 'identity' | 'load' | 'term'>;

/** `record` also shows what has been typed since the copy was read or saved. */
type OpenRecord = RecordCopy & { lastSaved: ClassRecord };

/** How the typed scores stand; the text is empty before the first one. */
export type Saving = { state: SavingState | 'queued'; text: string };

/** The record of one load and term, the scores typed into it, and their way to the server. */
export function useRecord(key: RecordKey, onOfflineCopy: (cachedAt: string) => void) {
  const { actorId, identity, load, term } = key;
  const [byHand, setByHand] = useState(false);
  const [savedHere, setSavedHere] = useState('');

  const { data, error, reload, setData, change } = useLoad<OpenRecord>(
    async (signal) => {
      const copy = await readRecord(key, signal);
      if (copy.cachedAt && !signal.aborted) onOfflineCopy(copy.cachedAt);
      const typed = autosave.waitingFor({ identity, load, term }).values();
      return { ...copy, record: withScores(copy.record, typed), lastSaved: copy.record };
    },
    [actorId, identity],
    { enabled: load > 0, fallback: 'This class record could not be loaded.' },
  );

  // What was shown last: its scores may still be on their way when another record is opened.
  const shown = useRef<{ key: RecordKey; copy: OpenRecord; show: typeof setData }>(undefined);
  if (data) shown.current = { key, copy: data, show: setData };

  async function send(place: Place, scores: ReadonlyMap<string, ScoreEntry>): Promise<string> {
    if (!shown.current) return '';
    const { key: openKey, copy, show } = shown.current;
    const result = await saveScores(openKey, copy, scores.values());
    const record = withScores(result.copy.record, autosave.waitingFor(place).values());
    show({
      ...result.copy,
      record: keepUnchanged(shown.current.copy.record, record),
      lastSaved: result.copy.record,
    });
    setSavedHere(place.identity);
    return savedMessage(result);
  }

  const lastMessage = useRef('');
  const autosave: Autosave<Place, ScoreEntry> = useAutosave<Place, ScoreEntry>({
    delay: 900,
    eyebrow: 'Tavrel Record',
    send: async (place, scores) => {
      lastMessage.current = await send(place, scores);
    },
    ready: () => {
      const record = shown.current?.copy.record;
      return !record || rubricsComplete(scoreEntriesOf(record), record.items);
    },
    leaves: opensOtherRecord,
    onDiscard: () => void reload(),
  });
  const { put, flush, waitingFor } = autosave;

  const putScores = useCallback(
    (entries: ScoreEntry[]) => {
      setByHand(false);
      for (const entry of entries) {
        put({ identity, load, term }, `${entry.student_id}:${entry.grade_item_id}`, entry);
      }
      change((copy) => ({ ...copy, record: withScores(copy.record, entries) }));
    },
    [put, change, identity, load, term],
  );

  /** Sends the whole map, also when nothing waits. Answers what the user is told. */
  async function saveNow(): Promise<string> {
    setByHand(true);
    const place = { identity, load, term };
    const waiting = waitingFor(place);
    if (waiting.size === 0) return send(place, waiting);
    return (await flush()) ? lastMessage.current : '';
  }

  // What waited on the device has been delivered: the server now has its grades.
  useEffect(() => {
    if (load > 0) return listen('nimbra:tavrel-data-synced', () => void reload());
  }, [load, reload]);

  const queued = Boolean(data?.queuedWrites.length);
  const lastSave = queued ? 'queued' : savedHere === identity ? 'sent' : undefined;
  const saving: Saving = {
    state: queued && autosave.state === 'saved' ? 'queued' : autosave.state,
    text: saveStatusText(autosave.state, byHand, lastSave),
  };
  return {
    record: data?.record ?? null,
    lastSaved: data?.lastSaved ?? null,
    error,
    reload,
    putScores,
    saveNow,
    settle: autosave.settle,
    saving,
    saveError: autosave.error,
    question: autosave.question,
    asking: autosave.asking,
  };
}
