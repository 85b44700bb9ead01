/*
 * Checks what a tap on a notification does, with a stubbed worker scope in place of a browser.
 * `tap` records each call as it happens and the test compares the whole list, so the order counts
 * too: close, then focus, then navigate.
 */
import { expect, test, vi } from 'vitest';
import { openFromNotification } from './notifications';

const origin = 'https://school.example';

/** A browser with pages open at these addresses; answers what a tap on a notification did there. */
async function tap(url: string, openPages: string[]): Promise<string[]> {
  const done: string[] = [];
  const pages = openPages.map((page) => ({
    url: page,
    focus: async () => done.push(`focus ${page}`),
    navigate: async (address: string) => done.push(`navigate to ${address}`),
  }));
  const openWindow = async (address: string) => done.push(`open ${address}`);
  vi.stubGlobal('self', { location: { origin }, clients: { matchAll: async () => pages, openWindow } });
  const notification = { close: () => done.push('close'), data: { url } } as unknown as Notification;
  await openFromNotification(notification, '/class-record');
  return done;
}

test('a tapped notification opens in the client that is open already, else in a new window', async () => {
  const client = `${origin}/attendance`;
  // The first address merely begins with the text of the origin; comparing parsed origins passes
  // over it.
  expect(await tap('/notifications', ['https://school.example.evil/', client])).toEqual([
    'close',
    `focus ${client}`,
    `navigate to ${origin}/notifications`,
  ]);
  // An empty address falls back to the default.
  expect(await tap('', [])).toEqual(['close', `open ${origin}/class-record`]);
});
