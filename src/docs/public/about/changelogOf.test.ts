/*
 * Checks how headings divide the page text into changelog and running text, first with made-up
 * headings and then with the real release history.
 */
import { expect, test } from 'vitest';
import { plainSections } from '../pageText';
import { aboutText } from './aboutText';
import { changelogOf } from './changelogOf';

test('notes of one version stand together; what is no release note stays with the text', () => {
  // 'MINOR UPGRADE·2.2' counts as a note despite its capitals and missing spaces, but lacks a
  // three-part number and so lands under 'Earlier'.
  const sections = [
    'Feature update · 2.3.0 · Photos',
    'Patch update · 2.2.1 · Faster lists',
    'MINOR UPGRADE·2.2 · Menus',
    'Section update · 2.2.1 · Beadles',
    'Database and release controls · 2.1.4',
  ].map((heading) => [heading, ''] as const);
  expect(changelogOf({ sections }).map(({ version, notes }) => [version, notes.length])).toEqual([
    ['2.2.1', 2],
    ['Earlier', 1],
  ]);
  expect(plainSections({ title: '', intro: '', sections }).map(([heading]) => heading)).toEqual([
    'Feature update · 2.3.0 · Photos',
    'Database and release controls · 2.1.4',
  ]);
});

test('the release history goes from the newest version to the oldest', () => {
  const versions = changelogOf(aboutText).map(({ version }) => version);
  // A new release note with a new version changes the count and usually the first entry here.
  expect([versions.length, versions[0], versions.at(-1)]).toEqual([89, '2.15.120', '2.8.2']);
  // Numeric collation puts 2.15.120 above 2.15.97; comparing plain strings would reverse them.
  const byNumber = new Intl.Collator('en', { numeric: true });
  expect(versions.toSorted((a, b) => byNumber.compare(b, a))).toEqual(versions);
});
