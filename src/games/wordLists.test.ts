/*
 * Checks that a gzipped word list is unpacked and that a web page in its place is refused.
 */
import { gzipSync } from 'node:zlib';
import { afterEach, expect, test, vi } from 'vitest';
import { readWordList } from './wordLists';

afterEach(() => vi.unstubAllGlobals());

test('unpacks a word list, and takes no page of the network for one', async () => {
  const answers = [new Response(gzipSync('aba\nabaca\n')), new Response('<h1>Free Wi-Fi</h1>')];
  // Unpacking has to work without the browser's own `DecompressionStream`.
  vi.stubGlobal('DecompressionStream', undefined);
  vi.stubGlobal('fetch', async () => answers.shift());
  expect(await readWordList('enable1.txt')).toBe('aba\nabaca\n');
  await expect(readWordList('enable1.txt')).rejects.toThrow();
});
