/*
 * Checks how circulationRows merges, sorts and fills in the status of both kinds of record.
 */
import { expect, test } from 'vitest';
import { circulationRows } from './circulation';

const book = { id: 1, book_title: 'Science 7' };

test('textbooks and loans are one list, the newest first', () => {
  // The empty status has to give way to the approval status, and the item with neither has to read
  // "recorded".
  const rows = circulationRows(
    [
      { ...book, assigned_date: '2026-08-15', status: 'assigned' },
      { ...book, assigned_date: '2026-06-08', status: '', approval_status: 'pending' },
      { ...book, assigned_date: null },
    ],
    [
      { ...book, borrow_date: '2026-08-03', status: 'return_requested' },
      { ...book, borrow_date: '2026-08-15', status: 'borrowed' },
    ],
  );
  // Both kinds have an item of 2026-08-15; the textbook stays ahead because equal dates keep their
  // order.
  expect(rows.map(({ type, date, status }) => [type.split(' ')[0], date, status])).toEqual([
    ['Textbook', '2026-08-15', 'assigned'],
    ['Short-term', '2026-08-15', 'borrowed'],
    ['Short-term', '2026-08-03', 'return_requested'],
    ['Textbook', '2026-06-08', 'pending'],
    ['Textbook', null, 'recorded'],
  ]);
});
