/*
 * Pins down how a server reply is read: which gate wins when several are named, what a gate hands
 * to its form, and where the user is found.
 */
import { expect, test } from 'vitest';
import { parseAuthGate, userFromPayload } from './authGate';

// A flag beats a code, so the second row gives password although its code names mfa. Codes match
// in lower case and by part, and an empty one gives way to the status.
test.each([
  [{ privacy_required: true, mfa_required: true }, 'mfa'],
  [{ password_change_required: true, code: 'mfa_required' }, 'password'],
  [{ privacy_required: true, password_change_required: true }, 'privacy'],
  [{ code: 'MUST_CHANGE_PASSWORD' }, 'password'],
  [{ code: '', status: 'privacy_required' }, 'privacy'],
  [{ mfa_required: false, status: 'ok', access_token: 'token-1' }, undefined],
])('%j demands %s', (payload, type) => {
  expect(parseAuthGate(payload)?.type).toBe(type);
});

test('a gate carries what its form needs', () => {
  // The flag 1 must come out as true, and the empty expiry as null.
  const reply = { privacy_required: 1, redirect_url: '/consent', challenge: 'c-1', challenge_expires_at: '' };
  expect(parseAuthGate(reply)).toEqual({
    type: 'privacy',
    message: 'Please review and accept the current privacy notice before continuing.',
    actionUrl: '/consent',
    challenge: 'c-1',
    expiresAt: null,
    passwordRequired: false,
    privacyRequired: true,
    user: null,
  });
});

test.each([
  [{ user: { id: 1 }, account: { id: 2 }, id: 3 }, 1],
  [{ account: { id: 2 }, id: 3 }, 2],
  [{ id: 3 }, 3],
  [{ message: 'Welcome' }, undefined],
])('the user in %j is %s', (payload, id) => {
  expect(userFromPayload(payload)?.id).toBe(id);
});
