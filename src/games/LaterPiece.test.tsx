/*
 * Checks that LaterPiece recovers from a failed load when the browser reports that it is online
 * again, and that it then stops loading.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { pass } from '@/app/ui/testTime';
import { LaterPiece } from './LaterPiece';

beforeEach(() => {
  // Just the timers are replaced; other clocks and promises run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
});
afterEach(() => {
  vi.useRealTimers();
});

test('a piece whose file was lost on the way comes as soon as the connection is back', async () => {
  let isReachable = false;
  let loads = 0;
  const load = async () => {
    loads += 1;
    if (!isReachable) throw new TypeError('Failed to fetch');
    return ({ userId }: { userId: number }) => <p>Challenges for {userId}</p>;
  };
  const screen = await render(<LaterPiece userId={7} load={load} />);
  await pass(3);
  expect(loads).toBe(1);
  isReachable = true;
  window.dispatchEvent(new Event('online'));
  await expect.element(screen.getByText('Challenges for 7')).toBeVisible();
  // A retry still scheduled after the successful second load would raise the count here.
  await pass(60);
  expect(loads).toBe(2);
});
