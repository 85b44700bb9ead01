/*
 * Checks what a query finds in the menu, in which order it stands with the server's results, and
 * what is suggested when nothing is found. Ranking is tried on a small menu, everyday words and
 * misspellings on the real one.
 */
import { expect, test } from 'vitest';
import { menuGroups } from '@/app/shell/menuGroups';
import type { SearchResult } from './api';
import { everydayWords } from './everydayWords';
import { withMenuMatches, withMenuSuggestions } from './searchMenu';

const entry = (title: string, subtitle: string, path: string): SearchResult => ({
  type: 'menu',
  id: path,
  title,
  subtitle,
  path,
});
const menu = [
  entry('Overview', 'Teaching & Attendance', '/'),
  entry('Daily Attendance', 'Teaching & Attendance', '/attendance'),
  entry('School Calendar', 'Teaching & Attendance', '/attendance/calendar'),
  entry('SF2 Attendance Report', 'Official Reports', '/attendance/sf2'),
];
/**
 * The second has the path and title of a menu entry, so it is dropped although its subtitle
 * differs.
 */
const found = [
  entry('Attendance kit', '₱20.00', '/payments?notice=1'),
  entry('Daily Attendance', 'again', '/attendance'),
];

// For "attend", two menu titles come first, then the kit by its title, then the two entries that
// match only through their group, "Teaching & Attendance".
test.each([
  ['attend', ['Daily Attendance', 'SF2 Attendance Report', 'Attendance kit', 'Overview', 'School Calendar']],
  ['sf2 report', ['SF2 Attendance Report']],
  ['teaching calendar', ['School Calendar']],
])('"%s" lists first what is called so, and nothing twice', (query, titles) => {
  const matching = query === 'attend' ? found : [];
  expect(withMenuMatches(query, menu, matching).map(({ title }) => title)).toEqual(titles);
});

const whole = menuGroups.flatMap(({ label, items }) =>
  items.map(([path, title]) => entry(title, label, path)),
);

test.each([
  ['grades', 'Tavrel Record'],
  ['Scores', 'Tavrel Record'],
  ['marks', 'Tavrel Record'],
  ['timetable', 'Class & Teacher Program'],
  ['chess', 'Chess'],
])('"%s" finds %s first', (query, title) => {
  expect(withMenuMatches(query, whole, [])[0]?.title).toBe(title);
});

test('a family that has no form for them finds its grades as report cards', () => {
  const menu = whole.filter(({ path }) => !path.startsWith('/reports/'));
  expect(withMenuMatches('report card', menu, [])[0]?.title).toBe('Tavrel Record');
});

// "gradez" may differ by two letters, and "grades" is one away; "grace" follows from the server.
// "13" is too short for any change.
test.each([
  ['attendence', ['attendance']],
  ['certficates', ['certificates']],
  ['gradez', ['grades', 'grace']],
  ['13', []],
])('"%s" is taken for %s', (query, expected) => {
  const names = query === 'gradez' ? [{ query: 'grace', label: 'grace' }] : [];
  expect(withMenuSuggestions(query, whole, names).map((suggestion) => suggestion.query)).toEqual(expected);
});

// The words are looked up by path, so those under a path that the menu lacks would never be found.
test('everyday words belong to pages of the menu', () => {
  const pages = whole.map(({ path }) => path);
  expect(Object.keys(everydayWords).filter((path) => !pages.includes(path))).toEqual([]);
});
