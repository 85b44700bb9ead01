import { expect, test } from 'vitest';
import { buildAccess } from '@/app/access/buildAccess';
import { featureVisible, visibleMenu } from './featureVisible';
import { menuGroups } from './menuGroups';
import { openItemOf } from './openItemOf';
import { documentTitle, pageTitle, pageTitles } from './pageTitles';

const learner = { id: 1, role: 'student' };
const administrator = { id: 2, role: 'superadmin' };

test('a learner sees what concerns learners', () => {
  const menu = visibleMenu(buildAccess(learner, {}), learner);
  expect(menu.map(({ label, items }) => [label, ...items.map(([, item]) => item)])).toEqual([
    [
      'Teaching & Attendance',
      'Overview',
      'Quillet Courses & Assessments',
      'Class & Teacher Program',
      'Daily Attendance',
      'School Calendar',
    ],
    ['Games', 'Scrabble', 'Chess', 'Game of the Generals', 'Battle of the Generals', 'Dama', 'Damath'],
    ['Learning Resources', 'Borrowing & Returns'],
    ['Learner Support', 'PTA Management'],
    ['Family & Health', 'Family Directory & Tree'],
    ['School Directory', 'Sections', 'Teachers', 'Students', 'School Organization'],
    ['Account, Settings & Security', 'My Profile'],
    [
      'Help & Compliance',
      'Notifications',
      'Update Alerts',
      'Documentation',
      'Morvad Orders & Legal',
      'Data Privacy',
      'About',
    ],
  ]);
});

test('every item can be reached by someone', () => {
  const flags = Object.keys(buildAccess(null, {})).map((flag) => [flag, true]);
  const access = {
    ...buildAccess(administrator, {}),
    ...Object.fromEntries(flags),
    isStudent: false,
    isFamily: false,
  };
  expect(visibleMenu(access, administrator)).toEqual(menuGroups);
  expect(menuGroups.flatMap(({ items }) => items)).toHaveLength(77);
});

test.each([
  ['/library/borrowing', '/library/borrowing'],
  ['/library/titles/4', '/library'],
  ['/certificates/honors', '/certificates/attendance'],
  ['/health/learners/7', undefined],
  ['/', '/'],
])('the menu marks one page for %s', (page, item) => {
  expect(openItemOf(menuGroups, page)).toBe(item);
});

test('an unknown feature key hides its item', () => {
  expect(featureVisible('holograms', buildAccess(administrator, {}), administrator)).toBe(false);
});

test.each([
  ['/health/statistics', 'Health Statistics & Reports'],
  ['/parents', 'Parents & Guardians'],
  ['/health/', 'Nimbra School Records'],
  ['/students/7', 'Nimbra School Records'],
])('%s is called %s', (path, title) => {
  expect(pageTitle(path)).toBe(title);
  expect(documentTitle(path)).toBe(`${title} - Nimbra School Records`);
});

test('79 pages have a title', () => {
  expect(Object.keys(pageTitles)).toHaveLength(79);
});
