import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';

const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };

const served = readdirSync('dist', { recursive: true, withFileTypes: true })
  .filter((entry) => entry.isFile())
  .map((entry) => join(entry.parentPath, entry.name))
  .sort();

/** Names the service worker's cache: other files, be it a single picture, get a new one. */
function shellRelease(): string {
  const digest = createHash('sha256');
  for (const file of served) digest.update(file).update(readFileSync(file));
  const date = new Date().toISOString().slice(0, 10).replaceAll('-', '');
  return `v${version}-${date}-${digest.digest('hex').slice(0, 10)}`;
}

const define = {
  __SHELL_RELEASE__: JSON.stringify(shellRelease()),
  __CLIENT_FILES__: JSON.stringify(
    served.filter((file) => file.startsWith('dist/assets/')).map((file) => file.replace('dist', '')),
  ),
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
      emptyOutDir: false,
      rollupOptions: {
        input: `src/workers/${name}.ts`,
        output: { format: 'iife', entryFileNames: `${name}.js` },
      },
    },
  });
}
