/*
 * Gathers, on each call, the storages, shell plugin, channel class and locks through which tokens
 * pass. Whatever the platform lacks comes back as null, so callers have one case to handle.
 */
import { isNativeShell } from '@/app/config/config';
import { pageStorage } from '@/app/storage';
import { type SecureTokenPlugin, shellBridge } from '@/plugins/bridge';

/** Where a token may live and through whom it may come; tests bring their own. */
export type AuthEnvironment = {
  nativeShell: boolean;
  sessionStorage: Storage | null;
  localStorage: Storage | null;
  secureToken: SecureTokenPlugin | null;
  /**
   * The class itself, not an open channel: whoever needs one constructs it.
   */
  Channel: typeof BroadcastChannel | null;
  locks: LockManager | null;
};

export function authEnvironment(): AuthEnvironment {
  return {
    nativeShell: isNativeShell,
    sessionStorage: pageStorage('session'),
    localStorage: pageStorage('local'),
    secureToken: shellBridge()?.plugins?.secureToken ?? null,
    Channel: globalThis.BroadcastChannel ?? null,
    locks: globalThis.navigator?.locks ?? null,
  };
}
