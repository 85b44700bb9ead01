import { groupedBy } from '@/app/groupedBy';
import { deviceIsOffline } from '@/app/http/retryable';
import { once } from '@/app/once';
import { readWordList } from '../../wordLists';
import { readScrabble, type ScrabbleDefinition } from '../api';
import { baseForms } from './baseForms';

/** What words mean: from the server, else from the study list that the client brings. It never decides what may be played. */

type StudyEntry = { part_of_speech?: string; definitions?: string[]; definition_types?: string[] };

/** A record with one word a line. It is so large that only the lines that are asked for are read. */
const loadStudyList = once(() =>
  readWordList('wordnet.json').catch(() => {
    throw new Error('Word study data is unavailable offline.');
  }),
);

function lineOf(list: string, word: string): StudyEntry | undefined {
  const key = `\n${JSON.stringify(word)}:`;
  const at = list.indexOf(key);
  if (at < 0) return undefined;
  const start = at + key.length;
  return JSON.parse(list.slice(start, list.indexOf('\n', start)).replace(/,$/, ''));
}

/** Of the word itself, else of the word that it is a form of. */
function entryOf(list: string, word: string): StudyEntry | undefined {
  const own = lineOf(list, word);
  if (own) return own;
  for (const { base, wordClasses } of baseForms(word)) {
    const { definitions = [], definition_types = [] } = lineOf(list, base) ?? {};
    const meant = definitions.flatMap((text, place) => {
      const type = definition_types[place] ?? '';
      return wordClasses.includes(type) ? { text, type: `${type} · form of ${base}` } : [];
    });
    if (meant.length === 0) continue;
    return { definitions: meant.map(({ text }) => text), definition_types: meant.map(({ type }) => type) };
  }
  return undefined;
}

export async function lookupWordOffline(word: string): Promise<ScrabbleDefinition> {
  const entry = entryOf(await loadStudyList(), word.toLowerCase());
  if (!entry?.definitions) {
    return {
      word,
      status: 'unavailable',
      message: 'No meaning is available for this word in the offline WordNet study list.',
    };
  }
  const { definitions, definition_types = [] } = entry;
  const typed = definitions.map((text, place) => ({ text, type: definition_types[place] ?? 'Meaning' }));
  return {
    ...entry,
    word,
    status: 'found',
    provider: 'WordNet 3.0 study list',
    meanings: [...groupedBy(typed, ({ type }) => type)].map(([type, group]) => ({
      type,
      definitions: group.map(({ text }) => text),
    })),
    pronunciation: null,
    audio_url: null,
    pronunciation_note: 'Use the device speech button for a spoken pronunciation.',
    license: 'WordNet 3.0 © Princeton University',
    reference_url: 'https://wordnet.princeton.edu/',
  };
}

const mostKept = 100;
const found = new Map<string, ScrabbleDefinition>();
const underWay = new Map<string, Promise<ScrabbleDefinition>>();

export const knownDefinition = (word: string) => found.get(word.toLowerCase());

/** Nobody waits longer for a dictionary while the study list is at hand. */
const patience = 5_000;

async function lookUp(word: string): Promise<ScrabbleDefinition> {
  const key = word.toLowerCase();
  const online = deviceIsOffline()
    ? null
    : await readScrabble<ScrabbleDefinition>(`words/${encodeURIComponent(key)}`, { timeout: patience }).catch(
        () => null,
      );
  if (online?.status === 'found') return online;
  const offline = await lookupWordOffline(word).catch(() => null);
  if (offline?.status === 'found') return offline;
  return (
    online ?? {
      word,
      status: 'unavailable',
      message: 'No definition is available for this word while offline.',
    }
  );
}

/** Never fails. A word that is asked for twice at once costs one request. */
export function lookupWordDefinition(word: string): Promise<ScrabbleDefinition> {
  const key = word.toLowerCase();
  const known = found.get(key);
  if (known) return Promise.resolve(known);
  const running = underWay.get(key);
  if (running) return running;
  const lookup = lookUp(word).then((definition) => {
    underWay.delete(key);
    if (definition.status === 'found') {
      const [oldest] = found.keys();
      if (found.size >= mostKept && oldest !== undefined) found.delete(oldest);
      found.set(key, definition);
    }
    return definition;
  });
  underWay.set(key, lookup);
  return lookup;
}
