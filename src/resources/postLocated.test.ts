/*
 * Checks which idempotency key a located write carries when it is sent again after its reply was
 * lost, for a plain request and for a form.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { postLocated } from './postLocated';

test.each([
  ['a request', undefined, 'the first again'],
  // The server may have done the changed one: taken for the first, that would pass for what was sent last.
  ['a form', { about: 'inventory transaction' }, 'another'],
])(
  '%s without a reply is the same write from a step further, until it is changed',
  async (_, options, last) => {
    const server = startTestServer(() => 'unreachable');
    const sent = ['loose stand', 'loose stand', 'new stand', 'loose stand'];
    for (const [step, remarks] of sent.entries()) {
      // The latitude grows by 0.00001 with each press, so equal keys show that the position isn't
      // part of what is compared.
      const location = { latitude: 14 + step / 1e5, longitude: 121.4, accuracy_meters: 12, captured_at: '' };
      await expect(
        postLocated('/inventory/transactions', { ...{ remarks }, location }, options),
      ).rejects.toThrow();
    }
    // The fourth send repeats the first text: a plain request gets the first key back, a form
    // doesn't.
    const [first, again, changed, back] = server.header('Idempotency-Key');
    expect(again).toBe(first);
    expect(changed).not.toBe(first);
    expect(back === first ? 'the first again' : 'another').toBe(last);
  },
);
