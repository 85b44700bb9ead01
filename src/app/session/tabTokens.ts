import { newUuid } from '@/app/offline/uuid';
import { type AuthEnvironment, authEnvironment } from './authEnvironment';
import { readWebToken } from './webTokens';

type TabMessage = { kind?: 'token-request' | 'token-response'; nonce?: string; token?: unknown } | null;

const channelName = 'nimbra.auth.same-origin-tabs';
const patience = 700;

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
      const token = readWebToken(environment)?.token;
      if (token) channel.postMessage({ kind: 'token-response', nonce: data.nonce, token });
    });
    responders.set(sessionStorage, channel);
    return channel;
  } catch {
    return null;
  }
}

/** The first token that another tab offers, if one does in time. */
export function requestTokenFromTabs(
  environment: AuthEnvironment = authEnvironment(),
): Promise<string | null> {
  const channel = tabTokenResponder(environment);
  if (!channel) return Promise.resolve(null);
  const nonce = newUuid();
  return new Promise((resolve) => {
    function settle(token: string | null): void {
      clearTimeout(timer);
      channel?.removeEventListener('message', onMessage);
      resolve(token);
    }
    function onMessage({ data }: MessageEvent<TabMessage>): void {
      if (data?.kind !== 'token-response' || data.nonce !== nonce) return;
      if (data.token && typeof data.token === 'string') settle(data.token);
    }
    const timer = setTimeout(() => settle(null), patience);
    channel.addEventListener('message', onMessage);
    channel.postMessage({ kind: 'token-request', nonce });
  });
}
