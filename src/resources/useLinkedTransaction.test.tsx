/*
 * Mounts a small page that notes each id handed to its open callback, then follows links on that
 * page to see which navigations open the record again. The loader answers at once with the id it
 * was given, so the printed list is the exact sequence of openings.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { expect, test } from 'vitest';
import { announce } from '@/app/events';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { useLinkedTransaction } from './useLinkedTransaction';

function Desk() {
  const [opened, setOpened] = useState<number[]>([]);
  // The functional update keeps earlier openings, so a repeated opening shows as a second 8
  // instead of replacing the first.
  useLinkedTransaction(
    async (id) => ({ id }),
    ({ id }) => setOpened((before) => [...before, id]),
  );
  return (
    <>
      <Link to="?transaction=8">Your return needs correction</Link>
      <Link to="?transaction=8&q=lens">Search</Link>
      <p>Opened: {opened.join(', ')}</p>
    </>
  );
}

test('a link that is followed again opens its record again, a filter or a lost answer doesn’t', async () => {
  const { screen } = await openInWorkspace(<Desk />, '/inventory/transactions?transaction=8');
  await expect.element(screen.getByText('Opened: 8', { exact: true })).toBeVisible();
  announce('nimbra:maybe-saved');
  await screen.getByText('Your return needs correction').click();
  await expect.element(screen.getByText('Opened: 8, 8', { exact: true })).toBeVisible();
  // The first press adds q=lens to the address, which counts as a filter and opens nothing. The
  // second repeats the same address and opens 8 once more, hence three eights and not four.
  await screen.getByText('Search').click();
  await screen.getByText('Search').click();
  await expect.element(screen.getByText('Opened: 8, 8, 8', { exact: true })).toBeVisible();
});
