import { newUuid } from '@/app/uuid';
import { type AuthEnvironment, authEnvironment } from './authEnvironment';
import { hasTurn, tabUser } from './turn';
import { readWebToken } from './webTokens';

/** The tokens that have ended, and the person who has left: by another token, theirs may still open a tab. */
type SignOutNews = { tokens: string[]; userId?: number };

type TabMessage =
  | { kind?: 'token-request' | 'token-response'; nonce?: string; token?: unknown; textKey?: string | null }
  | ({ kind: 'signed-out' } & SignOutNews)
  | null;

const channelName = 'nimbra.auth.same-origin-tabs';
const holdersLock = 'nimbra.auth.token-holders';
/** For a tab that is known to have a token, and may only be busy; and for browsers that don't tell of any. */
const patience = { known: 5_000, unknown: 700 };

/** One channel for each tab, for asking too: a channel doesn't hear itself, so no tab answers its own question. */
const responders = new WeakMap<Storage, BroadcastChannel>();

/** Hands this tab's token to other tabs that ask for one. */
export function tabTokenResponder(environment: AuthEnvironment = authEnvironment()): BroadcastChannel | null {
  const { nativeShell, sessionStorage, Channel } = environment;
  if (nativeShell || !sessionStorage || !Channel) return null;
  const known = responders.get(sessionStorage);
  if (known) return known;
  try {
    const channel = new Channel(channelName);
    channel.addEventListener('message', ({ data }: MessageEvent<TabMessage>) => {
      if (data?.kind !== 'token-request' || !data.nonce) return;
      const held = readWebToken(environment);
      const user = tabUser();
      // Somebody else has signed in, and this tab has yet to end its session.
      if (!held || (user && !hasTurn(user))) return;
      const { token, textKey } = held;
      channel.postMessage({ kind: 'token-response', nonce: data.nonce, token, textKey });
    });
    responders.set(sessionStorage, channel);
    return channel;
  } catch {
    return null;
  }
}

const holding = new WeakMap<Storage, () => void>();

/** While this tab has a token, it holds a lock: a busy tab answers late, but the browser itself tells of its locks. */
export function showWhetherHolding(environment: AuthEnvironment = authEnvironment()): void {
  const { nativeShell, sessionStorage, locks } = environment;
  if (nativeShell || !sessionStorage || !locks) return;
  const holds = readWebToken(environment) !== null;
  if (holds === holding.has(sessionStorage)) return;
  if (!holds) {
    holding.get(sessionStorage)?.();
    holding.delete(sessionStorage);
    return;
  }
  const end = new Promise<void>((resolve) => holding.set(sessionStorage, resolve));
  locks.request(holdersLock, { mode: 'shared' }, () => end).catch(() => undefined);
}

/** Whether any tab has a token; null where the browser doesn't tell. */
export async function isTokenHeld({ locks } = authEnvironment()): Promise<boolean | null> {
  const known = await locks?.query().catch(() => null);
  return known ? (known.held?.some(({ name }) => name === holdersLock) ?? false) : null;
}

async function patienceWithOthers(environment: AuthEnvironment): Promise<number> {
  const isHeld = await isTokenHeld(environment);
  if (isHeld === null) return patience.unknown;
  return isHeld ? patience.known : 0;
}

export function tellTabsOfSignOut(news: SignOutNews): void {
  tabTokenResponder()?.postMessage({ kind: 'signed-out', ...news });
}

/** Returns the unsubscribe function. */
export function hearSignOuts(handler: (news: SignOutNews) => void): () => void {
  const channel = tabTokenResponder();
  const onMessage = ({ data }: MessageEvent<TabMessage>) => {
    if (data?.kind === 'signed-out') handler(data);
  };
  channel?.addEventListener('message', onMessage);
  return () => channel?.removeEventListener('message', onMessage);
}

type HandedOver = { token: string; textKey: string | null };

/** The first token that another tab offers, if one does in time. */
export async function requestTokenFromTabs(
  environment: AuthEnvironment = authEnvironment(),
): Promise<HandedOver | null> {
  const channel = tabTokenResponder(environment);
  if (!channel) return null;
  const wait = await patienceWithOthers(environment);
  if (!wait) return null;
  const nonce = newUuid();
  return new Promise((resolve) => {
    function settle(answer: HandedOver | null): void {
      clearTimeout(timer);
      channel?.removeEventListener('message', onMessage);
      resolve(answer);
    }
    function onMessage({ data }: MessageEvent<TabMessage>): void {
      if (data?.kind !== 'token-response' || data.nonce !== nonce) return;
      // A tab of an earlier release has no key.
      const { token, textKey = null } = data;
      if (token && typeof token === 'string') settle({ token, textKey });
    }
    const timer = setTimeout(() => settle(null), wait);
    channel.addEventListener('message', onMessage);
    channel.postMessage({ kind: 'token-request', nonce });
  });
}
