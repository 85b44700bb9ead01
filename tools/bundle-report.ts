import { readFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';

type Chunk = { file: string; imports?: string[] };

const manifest = JSON.parse(readFileSync('dist/.vite/manifest.json', 'utf8')) as Record<string, Chunk>;

/** What the two first pages load, and how much gzipped script that may be. */
const signIn = ['index.html', 'src/app/sign-in/LoginPage.tsx', 'src/app/routes/Overlays.tsx'];
const startScreen = Object.keys(manifest).filter((key) => key.endsWith('/DashboardPage.tsx'));
const pages = [
  { name: 'Sign-in page', limit: 150_000, chunks: signIn },
  {
    name: 'Start page after sign-in',
    limit: 250_000,
    chunks: [...signIn, 'src/app/routes/RoutedPages.tsx', 'src/app/shell/AppShell.tsx', ...startScreen],
  },
];

function collect(key: string, files: Set<string>): void {
  const chunk = manifest[key];
  if (!chunk)
    throw new Error(`The build has no chunk for ${key}; name its new place in tools/bundle-report.ts.`);
  if (files.has(chunk.file)) return;
  files.add(chunk.file);
  for (const imported of chunk.imports ?? []) collect(imported, files);
}

const kilobytes = (bytes: number) => `${(bytes / 1000).toFixed(1)} kB`;

for (const { name, limit, chunks } of pages) {
  const files = new Set<string>();
  for (const key of chunks) collect(key, files);
  const scripts = [...files].filter((file) => file.endsWith('.js'));
  const sum = scripts.reduce((total, file) => total + gzipSync(readFileSync(`dist/${file}`)).length, 0);
  console.log(`${name}: ${kilobytes(sum)} of gzipped script, at most ${kilobytes(limit)}`);
  if (sum > limit) process.exitCode = 1;
}
