import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { build } from 'vite';

const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };

/** New client files, and only they, give the service worker a new cache. */
function shellRelease(): string {
  const files = createHash('sha256').update(readFileSync('dist/.vite/manifest.json'));
  const date = new Date().toISOString().slice(0, 10).replaceAll('-', '');
  return `v${version}-${date}-${files.update(readFileSync('dist/index.html')).digest('hex').slice(0, 10)}`;
}

/** Each worker is one script at the site root: it may not import chunks, and its name never changes. */
for (const name of ['nimbra-tavrel-sw', 'nimbra-inventory-sw']) {
  await build({
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    define: { __SHELL_RELEASE__: JSON.stringify(shellRelease()) },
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
