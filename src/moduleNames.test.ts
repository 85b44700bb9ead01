/*
 * Gathers the module paths of four top folders and groups them by a key that ignores case,
 * expecting no group to hold two.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { groupedBy } from './app/groupedBy';

test('no two modules differ only in case: on a Mac and on Windows, an import would find either', () => {
  const root = join(import.meta.dirname, '..');
  const modules = ['src', 'server', 'tools', 'journeys'].flatMap((room) =>
    readdirSync(join(root, room), { recursive: true, encoding: 'utf8' })
      .filter((file) => /\.(tsx?|mjs)$/.test(file))
      .map((file) => join(room, file)),
  );
  // The ending goes too, so Clock.ts and clock.tsx in one folder share a key.
  const alike = groupedBy(modules, (file) => file.replace(/\.\w+$/, '').toLowerCase());
  expect([...alike.values()].filter(({ length }) => length > 1)).toEqual([]);
});
