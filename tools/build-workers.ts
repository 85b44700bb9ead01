import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { oldestBrowsers } from './oldestBrowsers.ts';

const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };

const served = readdirSync('dist', { recursive: true, withFileTypes: true })
  .filter((entry) => entry.isFile())
  .map((entry) => join(entry.parentPath, entry.name).replaceAll('\\', '/'))
  .sort();

function digestOf(files: string[]): string {
  const digest = createHash('sha256');
  for (const file of files) digest.update(file).update(readFileSync(file));
  return digest.digest('hex').slice(0, 10);
}

const date = new Date().toISOString().slice(0, 10).replaceAll('-', '');
// A document comes over the network, and so does the library that shows it. The face check is loaded when it starts.
// Of typefaces that are there twice, no browser in which the client runs reads the older format.
const clientFiles = served.filter(
  (file) => /^dist\/assets\/(?!pdf\/|face\/)/.test(file) && !file.endsWith('.woff'),
);
const wordLists = served.filter((file) => /^dist\/scrabble\/.*\.gz$/.test(file));
const addresses = (files: string[]) => JSON.stringify(files.map((file) => file.replace('dist', '')));

/** The releases name the service worker's caches: other files, be it a single picture, get a new one. */
const define = {
  __SHELL_RELEASE__: JSON.stringify(`v${version}-${date}-${digestOf(served)}`),
  __CLIENT_FILES__: addresses(clientFiles),
  __WORDS_RELEASE__: JSON.stringify(digestOf(wordLists)),
  __WORD_LISTS__: addresses(wordLists),
};

/** Each worker is one script at the site root: it may not import chunks, and its name never changes. */
for (const name of ['nimbra-tavrel-sw', 'nimbra-inventory-sw']) {
  await build({
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    define,
    build: {
      outDir: 'dist',
      target: oldestBrowsers,
      emptyOutDir: false,
      rollupOptions: {
        input: `src/workers/${name}.ts`,
        output: { format: 'iife', entryFileNames: `${name}.js` },
      },
    },
  });
}
