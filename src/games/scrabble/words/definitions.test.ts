/*
 * Checks the way from a word to its meaning: the guessed base forms, the server and the study
 * list. The second test is one sequence, since the loaded list and the found definitions stay in
 * the module from one step to the next.
 */
import { gzipSync } from 'node:zlib';
import { afterEach, expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { baseForms } from './baseForms';
import { lookupWordDefinition, lookupWordOffline } from './definitions';

afterEach(() => vi.unstubAllGlobals());

const cat = {
  part_of_speech: 'noun, verb',
  definitions: ['a pet', 'to be sick', 'a gossip'],
  definition_types: ['noun', 'verb', 'noun'],
};
/**
 * The lookup searches for a line break before the quoted word and reads to the next one, so each
 * entry needs a line of its own.
 */
const list = `{\n"cab":{},\n"cat":${JSON.stringify(cat)},\n"dog":{}\n}\n`;

test('a form of a word leads to the word that the study list explains', () => {
  const bases = (word: string) => baseForms(word).map(({ base }) => base);
  expect(bases('running')).toContain('run');
  expect(bases('cities')[0]).toBe('city');
  // Here the right base is not the first: "s" gives "boxe" before "es" gives "box".
  expect(bases('boxes')).toContain('box');
  expect(bases('happiest')[0]).toBe('happy');
  // Taking off the "s" leaves a single letter, which is too short for a base.
  expect(bases('is')).toEqual([]);
});

test('the server explains a word, else the study list; each is asked once', async () => {
  let reads = 0;
  vi.stubGlobal('fetch', async () => {
    reads += 1;
    // The first read gets a web page instead of the list and must fail; the next succeeds, which
    // shows that a failed load is not kept.
    return reads === 1 ? new Response('<h1>Free Wi-Fi</h1>') : new Response(gzipSync(list));
  });
  const server = startTestServer(({ url }) => {
    if (url.endsWith('/qi'))
      return { data: { data: { word: 'qi', status: 'found', definitions: ['energy'] } } };
    return { data: { data: { status: 'unavailable', message: 'No dictionary.' } } };
  });
  await expect(lookupWordOffline('CAT')).rejects.toThrow('Word study data is unavailable offline.');
  // The two spellings share one lower-case key, so the second call joins the lookup that is under
  // way.
  const [cat] = await Promise.all([lookupWordDefinition('Cat'), lookupWordDefinition('CAT')]);
  expect(cat).toMatchObject({
    status: 'found',
    meanings: [
      { type: 'noun', definitions: ['a pet', 'a gossip'] },
      { type: 'verb', definitions: ['to be sick'] },
    ],
  });
  expect(await lookupWordOffline('CATS')).toMatchObject({
    meanings: [{ type: 'noun · form of cat' }, { type: 'verb · form of cat' }],
  });
  expect((await lookupWordDefinition('QI')).definitions).toEqual(['energy']);
  await lookupWordDefinition('qi');
  expect(server.requests.map(({ url }) => url.split('/').at(-1))).toEqual(['cat', 'qi']);
  // The list is searched as text, so a name that every object inherits is not mistaken for an
  // entry, and the server's own answer comes back.
  expect(await lookupWordDefinition('constructor')).toMatchObject({ message: 'No dictionary.' });
});
