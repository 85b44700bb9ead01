/*
 * Reads the source tree as text and checks its imports, style classes and patterns against the
 * rules of the project. The file list and the contents are gathered once at load; importsOf finds
 * the import names in a file and resolve turns them into paths of that list. The tests collect
 * offenders and expect none, so a failure prints the paths to look at.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path/posix';
import { expect, test } from 'vitest';

/** Who may lean on whom. What these tests refuse belongs in another room. */

const root = import.meta.dirname;
/**
 * Helpers such as app/testServer.ts are left out as well.
 */
const isTest = (file: string) => /\.test\.tsx?$|\/test[A-Z]\w*\.tsx?$/.test(file);
/**
 * Windows separates with backslashes, while the rooms and the posix join below count on slashes.
 */
const all = readdirSync(root, { recursive: true, encoding: 'utf8' }).map((file) =>
  file.replaceAll('\\', '/'),
);
const files = all.filter((file) => /\.tsx?$/.test(file) && !isTest(file));
const known = new Set(files);

/**
 * Leaves out `import type` and dynamic imports: the first are gone at run time and the second load
 * later, so neither closes a circle at start. anyImport takes both in, as they still make one room
 * know another.
 */
const importLine = /^(?:import|export)\s(?!type\s)[^;]*?from '([^']+)'|^import '([^']+)'/gm;
const anyImport = /(?:from|import\() ?'([^']+)'/g;

/**
 * Gives null for packages and for what isn't in the list, such as style sheets and tests;
 * importsOf then drops them.
 */
function resolve(from: string, name: string): string | null {
  if (!name.startsWith('.') && !name.startsWith('@/')) return null;
  const path = name.startsWith('@/') ? name.slice(2) : join(dirname(from), name);
  return [path, `${path}.ts`, `${path}.tsx`].find((file) => known.has(file)) ?? null;
}

const sources = new Map(files.map((file) => [file, readFileSync(join(root, file), 'utf8')]));
const importsOf = (file: string, pattern: RegExp) =>
  [...(sources.get(file) ?? '').matchAll(pattern)].flatMap(
    (match) => resolve(file, match[1] ?? match[2] ?? '') ?? [],
  );

const shared = ['app', 'papers', 'plugins', 'workers'];
const roomOf = (file: string) => file.split('/')[0] ?? '';
/**
 * A file directly in the root, such as main.tsx, is no feature, so the first test binds it too.
 */
const isFeature = (file: string) => file.includes('/') && !shared.includes(roomOf(file));

test('of the shared rooms, only the routes and the shell know the features', () => {
  const mayKnow = /^app\/(routes|shell)\//;
  const found = files
    .filter((file) => !isFeature(file) && !mayKnow.test(file))
    .flatMap((file) =>
      importsOf(file, anyImport)
        .filter(isFeature)
        .map((to) => `${file} -> ${to}`),
    );
  expect(found).toEqual([]);
});

test("a feature's subfolders are its own", () => {
  // From outside, 'home/routes.tsx' may be imported, having two parts, but not
  // 'home/notifications/notices.ts', which has three.
  const found = files.flatMap((file) =>
    importsOf(file, anyImport)
      .filter((to) => isFeature(to) && roomOf(to) !== roomOf(file) && to.split('/').length > 2)
      .map((to) => `${file} -> ${to}`),
  );
  expect(found).toEqual([]);
});

test('no file needs itself by way of others', () => {
  const circles: string[] = [];
  const done = new Set<string>();
  function follow(file: string, path: string[]): void {
    // `path` is the chain of imports that led here. Meeting a file again in it closes a circle,
    // and the slice drops the files that merely led up to it.
    const at = path.indexOf(file);
    if (at >= 0) {
      circles.push([...path.slice(at), file].join(' -> '));
      return;
    }
    // Its imports have been followed to the end already; without this, shared files would be
    // walked again for each importer.
    if (done.has(file)) return;
    for (const next of importsOf(file, importLine)) follow(next, [...path, file]);
    done.add(file);
  }
  for (const file of files) follow(file, []);
  expect(circles).toEqual([]);
});

test('a style class is defined in one file', () => {
  const homes = new Map<string, Set<string>>();
  for (const sheet of all.filter((file) => file.endsWith('.css'))) {
    const text = readFileSync(join(root, sheet), 'utf8').replace(/\/\*.*?\*\/|\([^()]*\)/gs, '');
    // Counts a class only where it is a whole selector, as in `.card, .panel {`, and not
    // `.card:hover` or `.list .card`. The comma is only looked at, so it can still lead in the
    // next name.
    for (const [, name = ''] of text.matchAll(/(?:^|[},])\s*\.([\w-]+)\s*(?=[,{])/g)) {
      homes.set(name, (homes.get(name) ?? new Set()).add(sheet));
    }
  }
  const twice = [...homes]
    .filter(([, sheets]) => sheets.size > 1)
    .map(([name, sheets]) => `${name}: ${[...sheets]}`);
  expect(twice).toEqual([]);
});

test('no pattern looks behind: an older iPhone could not even read the file', () => {
  expect(files.filter((file) => /\(\?<[=!]/.test(sources.get(file) ?? ''))).toEqual([]);
});
