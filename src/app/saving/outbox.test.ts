import { afterEach, expect, test, vi } from 'vitest';
import { installPlugins } from '@/plugins/install';
import { createStandInBridge } from '@/plugins/stand-in/bridge';
import { buildWrite } from './offlineOperation';
import { outboxOf, readOutbox, readOutboxInTime, watchOutbox } from './outbox';

vi.mock('@/app/config/config', async (original) => ({
  ...(await original<typeof import('@/app/config/config')>()),
  isNativeShell: true,
}));

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a page doesn’t wait for a phone’s silent store, and hears of what stands there once it answers', async () => {
  const waiting = {
    ...buildWrite({ actorId: 5, endpoint: '/tavrel/x', description: 'Marks' }),
    place: 'today',
  };
  const values = new Map([
    ['nimbra-shell-stand-in:data:outbox', '50'],
    ['nimbra-shell-stand-in:data:outbox:1', JSON.stringify(waiting)],
  ]);
  const phone = createStandInBridge({
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, value),
    removeItem: (key) => void values.delete(key),
  });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { nimbraShell: phone }));
  installPlugins(phone);
  phone.silence('NimbraSecureToken');
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
  const started = Date.now();
  await readOutboxInTime();
  expect(Date.now() - started).toBeLessThan(4_000);
  expect(outboxOf(5)).toEqual([]);

  const heard: unknown[] = [];
  watchOutbox(({ put, elsewhere }) => elsewhere && heard.push(...(put ?? [])));
  phone.ok('NimbraSecureToken');
  await vi.waitFor(readOutbox);
  expect(heard).toContainEqual(waiting);
});
