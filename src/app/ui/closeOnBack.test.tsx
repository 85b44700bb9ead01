/*
 * Plays Back against two open dialogs in the browser's real history, with a second listener in the
 * router's place. Each Back must close one dialog and end on the same entry again.
 */
import { expect, test, vi } from 'vitest';
import { closeOnBack, listenForBack } from './closeOnBack';

test('Back closes the newest dialog, and the page stays', async () => {
  listenForBack();
  const routed = vi.fn();
  // It must come after `listenForBack`, whose listener can silence just those that were added
  // later.
  addEventListener('popstate', routed);
  for (const idx of [1, 2]) history.pushState({ idx }, '');
  const closed: string[] = [];
  const places: number[] = [];
  const openDialog = (name: string) => {
    const end = closeOnBack(() => {
      closed.push(name);
      places.push(history.state.idx);
      end();
    });
  };
  openDialog('list');
  openDialog('form');

  for (const expected of [['form'], ['form', 'list']]) {
    history.back();
    await expect.poll(() => closed).toEqual(expected);
    await expect.poll(() => history.state.idx).toBe(2);
  }
  expect(routed).not.toHaveBeenCalled();
  // What a dialog writes into the address as it closes belongs to its own page.
  expect(places).toEqual([2, 2]);

  // No dialog is open now, so this one gets through: from 2 to 1.
  history.back();
  await expect.poll(() => routed.mock.calls.length).toBe(1);
  expect(history.state.idx).toBe(1);
  removeEventListener('popstate', routed);
});
