import { readFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';

type Chunk = { file: string; name?: string; imports?: string[] };

const manifest = JSON.parse(readFileSync('dist/.vite/manifest.json', 'utf8')) as Record<string, Chunk>;

/** The files of the two first pages, by their names in vite.config.ts, and how much gzipped script they may load. */
const pages = [
  { name: 'Sign-in page', limit: 150_000, files: ['index'] },
  { name: 'Start page after sign-in', limit: 250_000, files: ['index', 'workspace'] },
];

function collect(chunk: Chunk | undefined, scripts: Set<string>): void {
  if (!chunk) throw new Error('The build lacks a file that tools/bundle-report.ts names.');
  if (scripts.has(chunk.file)) return;
  scripts.add(chunk.file);
  for (const imported of chunk.imports ?? []) collect(manifest[imported], scripts);
}

const kilobytes = (bytes: number) => `${(bytes / 1000).toFixed(1)} kB`;

for (const { name, limit, files } of pages) {
  const scripts = new Set<string>();
  for (const file of files)
    collect(
      Object.values(manifest).find((chunk) => chunk.name === file),
      scripts,
    );
  const sum = [...scripts].reduce((total, file) => total + gzipSync(readFileSync(`dist/${file}`)).length, 0);
  console.log(
    `${name}: ${kilobytes(sum)} of gzipped script in ${scripts.size} files, at most ${kilobytes(limit)}`,
  );
  if (sum > limit) process.exitCode = 1;
}
