/*
 * Checks which addresses the attendance and SF2 links get from a page's scope and the present
 * query string. A value of the scope wins, a month alone becomes its first day, and without either
 * the paths stay bare.
 */
import { expect, test } from 'vitest';
import { relatedRecords } from './relatedRecords';

test.each([
  [
    { sectionId: 7, date: '2026-10-06', term: 2 },
    '?section_id=1',
    ['/attendance?section_id=7&date=2026-10-06&term=2', '/attendance/sf2?section_id=7&month=2026-10'],
  ],
  [
    {},
    '?section_id=7&month=2026-09',
    ['/attendance?section_id=7&date=2026-09-01', '/attendance/sf2?section_id=7&month=2026-09'],
  ],
  [{}, '', ['/attendance', '/attendance/sf2']],
])('takes the scope %j with the address %s along', (scope, search, expected) => {
  const links = relatedRecords(scope, new URLSearchParams(search));
  expect(links.slice(0, 2).map(({ to }) => to)).toEqual(expected);
});
