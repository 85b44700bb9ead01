/*
 * Reads sign-in replies whose shape isn't fixed, and turns them into a gate, a user, a token or a
 * text key. Each reader takes the first place that holds something and answers null when none
 * does; nothing is stored here.
 */
import type { AuthGate, AuthUser } from './types';

export type Payload = Record<string, unknown>;

/** In order of precedence. */
const gates = [
  {
    type: 'mfa',
    flag: 'mfa_required',
    message: 'Multi-factor verification is required before this account can continue.',
  },
  {
    type: 'privacy',
    flag: 'privacy_required',
    message: 'Please review and accept the current privacy notice before continuing.',
  },
  {
    type: 'password',
    flag: 'password_change_required',
    message: 'This account must change its password before continuing.',
  },
] as const;

/**
 * Empty strings and 0 count as missing too, which lets the ?? after a call move on to the next
 * source.
 */
function text(value: unknown): string | null {
  return value ? String(value) : null;
}

/** The step that the server demands before the sign-in can finish. Older replies name it only by a code. */
export function parseAuthGate(payload: Payload): AuthGate | null {
  const code = String(payload.code || payload.status || '').toLowerCase();
  // All flags are tried before the code. With password_change_required set and the code
  // "mfa_required", the first search already finds password; the second runs only when no flag is
  // set.
  const gate = gates.find(({ flag }) => payload[flag]) ?? gates.find(({ type }) => code.includes(type));
  if (!gate) return null;
  return {
    type: gate.type,
    message: text(payload.message) ?? gate.message,
    actionUrl: text(payload.action_url) ?? text(payload.redirect_url),
    challenge: text(payload.challenge),
    expiresAt: text(payload.challenge_expires_at),
    passwordRequired: Boolean(payload.password_change_required),
    privacyRequired: Boolean(payload.privacy_required),
    user: (payload.user as AuthGate['user']) ?? null,
  };
}

export function userFromPayload(payload: Payload): AuthUser | null {
  // The payload itself is taken for the user only if it has an id, so a bare message gives null.
  const user = payload.user || payload.account || (payload.id ? payload : null);
  return user as AuthUser | null;
}

/** The key stands beside the user's record: that is kept and shown. */
export function textKeyFromPayload(payload: Payload): string | null {
  return text(payload.text_key);
}

export function tokenFromPayload(payload: Payload): string | null {
  return text(payload.access_token) ?? text(payload.token);
}
