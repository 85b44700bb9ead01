/*
 * Checks the rules that decide how an inventory record looks and reads: its icon, its picture
 * address, its dates and its list of facts. Nothing is rendered or loaded; plain values go in and
 * the results are compared.
 */
import { expect, test } from 'vitest';
import { formatInventoryDate, formatMediumDate } from './formats';
import { classifyInventoryIcon, httpsImageUrl } from './icons';
import { recordFacts } from './recordDetails';

// The order of the signs matters in these cases: `Library office` fits both the book and the
// facility sign, and the book comes first. `constructor` must end as a box because inherited keys
// of the icon map do not count.
test.each([
  [{ icon: 'bi-printer', name: 'Router' }, 'printer'],
  [{ icon: 'bi-fire', name: 'Welding machine' }, 'tool'],
  [{ name: 'Science laboratory printer' }, 'printer'],
  [{ item_name: 'Chart', location_name: 'Library office' }, 'book'],
  [{ icon: 'constructor' }, 'box'],
  [{ room_type: 'gym' }, 'location'],
  [{}, 'box'],
])('%j looks like a %s', (record, icon) => {
  expect(classifyInventoryIcon(record)).toBe(icon);
});

test('only pictures from secure addresses are shown', () => {
  expect(httpsImageUrl({ image_url: ' HTTPS://school.ph/a.png ' })).toBe('HTTPS://school.ph/a.png');
  expect(httpsImageUrl({ image_url: 'http://school.ph/a.png' })).toBe('');
  expect(httpsImageUrl({ logo_url: 'javascript:alert(1)' })).toBe('');
});

// 23:05 in UTC is 7:05 the next morning at UTC+8, so the day moves on too, while a bare date must
// not shift.
test('moments are told in school time, and dates without one', () => {
  expect(formatInventoryDate('2026-10-05T23:05:00Z')).toBe('Oct 6, 2026, 7:05 AM');
  expect(formatInventoryDate('2026-10-06')).toBe('Oct 6, 2026');
  expect(formatMediumDate('2026-10-05T23:05:00Z')).toBe('Oct 6, 2026');
  expect([formatInventoryDate(null), formatInventoryDate('soon')]).toEqual(['—', 'soon']);
});

// Zero and false are facts and stay in; an empty text is not one and drops out.
test('the details of a record leave out what only the system needs', () => {
  const record = {
    id: 7,
    item_id: 3,
    can_edit: true,
    borrower_name: 'Tala',
    quantity: 0,
    is_active: false,
    assigned_date: '2026-10-06',
    remarks: '',
  };
  expect(recordFacts(record)).toEqual([
    ['Borrower Name', 'Tala'],
    ['Quantity', '0'],
    ['Is Active', 'No'],
    ['Assigned Date', 'Oct 6, 2026'],
  ]);
});
