/*
 * Checks how a list keeps its rows in place from one reading to the next: who has left is still
 * drawn, with a word on what became of them, until a reading that somebody asked for begins anew.
 * Each result is handed to the next `heldRows` call, which knows the former rows and their order
 * from it.
 */
import { expect, test } from 'vitest';
import { heldRows } from './heldRows';

const keyOf = (name: string) => name;

/** The rows as they are drawn after several readings of one list, those that have left with what became of them. */
function drawnAfter(readings: string[][], hasNextPage = false, isUnasked = true) {
  let held: ReturnType<typeof heldRows<string>> | null = null;
  // Each reading passes its own array as `data` and so counts as new data; the same `data` again
  // would begin the list anew.
  for (const rows of readings) held = heldRows(held, { data: rows, isUnasked }, { rows, keyOf, hasNextPage });
  return [...(held?.rows.keys() ?? [])].map((key) =>
    [key, held?.gone.get(String(key))].filter(Boolean).join(': '),
  );
}

// The cases that end in `true` have a next page. There Ana is done, because Ben, who stood behind
// her, is still here; Ben, with nobody left behind him, may just have been pushed to the next
// page.
test.each([
  [
    'who was decided about stays in place',
    [
      ['Ana', 'Ben', 'Cora'],
      ['Ana', 'Cora'],
    ],
    ['Ana', 'Ben: Done', 'Cora'],
  ],
  [
    'new ones come last',
    [
      ['Ana', 'Ben'],
      ['Dan', 'Ana', 'Ben'],
    ],
    ['Ana', 'Ben', 'Dan'],
  ],
  [
    'who moves up from the next page comes last',
    [
      ['Ana', 'Ben'],
      ['Ben', 'Cora'],
      ['Cora', 'Dan'],
    ],
    ['Ana: Done', 'Ben: Done', 'Cora', 'Dan'],
    true,
  ],
  [
    'who was pushed off the page is not done',
    [
      ['Ana', 'Ben'],
      ['Dan', 'Ana'],
    ],
    ['Ana', 'Ben: Next page', 'Dan'],
    true,
  ],
  ['who comes back has their buttons again', [['Ana', 'Ben'], ['Ben'], ['Ana', 'Ben']], ['Ana', 'Ben']],
])('%s', (_, readings, drawn, hasNextPage = false) => {
  expect(drawnAfter(readings, hasNextPage)).toEqual(drawn);
});

test('another list begins anew, and so does another order or part of the same data', () => {
  expect(drawnAfter([['Ana', 'Ben'], ['Ben']], false, false)).toEqual(['Ben']);
  // The same `data` in every call means that nothing new was read: only the order or the filter
  // differs, so no row is held.
  const reading = { data: 'all', isUnasked: true };
  const first = heldRows(null, reading, { rows: ['Ana', 'Ben'], keyOf });
  for (const rows of [['Ben', 'Ana'], ['Ben']]) {
    expect([...heldRows(first, reading, { rows, keyOf }).rows.keys()]).toEqual(rows);
  }
});

test('on a later page, the first ones may have moved to the former', () => {
  const drawn = (rows: string[]) => {
    const page = { keyOf, hasFormerPage: true };
    const before = heldRows(null, { data: 1, isUnasked: false }, { rows: ['Ana', 'Ben', 'Cora'], ...page });
    return [...heldRows(before, { data: 2, isUnasked: true }, { rows, ...page }).gone];
  };
  // Ana stood before Ben, who is still here, so she may have slipped to the former page. Cora
  // stood behind him and can't have.
  expect(drawn(['Ben', 'Dan'])).toEqual([
    ['Ana', 'Done or moved'],
    ['Cora', 'Done'],
  ]);
  // With none of the three left, nothing tells where the page now begins, so even the last one may
  // have moved.
  expect(drawn(['Dan'])).toHaveLength(3);
  expect(new Map(drawn(['Dan'])).get('Cora')).toBe('Done or moved');
});

test('who is on another page of a list that the client has whole keeps place and state', () => {
  const row = (id: number, status: string) => ({ id, status });
  // The page shows one row, while `all` tells whether a row that isn't on it still exists.
  const pageOf = (all: ReturnType<typeof row>[]) => ({
    rows: all.slice(0, 1),
    all,
    keyOf: ({ id }: { id: number }) => id,
    hasFormerPage: true,
    hasNextPage: true,
  });
  const before = heldRows(
    null,
    { data: 1, isUnasked: false },
    pageOf([row(1, 'pending'), row(2, 'pending')]),
  );
  const after = heldRows(
    before,
    { data: 2, isUnasked: true },
    pageOf([row(2, 'pending'), row(1, 'approved')]),
  );
  // Row 1 has left the page but is found in `all`, so it keeps its first place with its new
  // status, and row 2 comes after it.
  expect([...after.rows.values()]).toEqual([row(1, 'approved'), row(2, 'pending')]);
  expect(after.gone.size).toBe(0);
  const last = heldRows(after, { data: 3, isUnasked: true }, pageOf([row(1, 'approved')]));
  // Row 2 is missing from `all` too, so it is plainly done, although there are pages on both
  // sides.
  expect([...last.gone]).toEqual([[2, 'Done']]);
});
