/*
 * Adds Google's identity script to the page and types the part of its global object that the
 * sign-in uses.
 */
import { buildConfig } from '@/app/config/config';
import { ShownError } from '@/app/http/reply';

export type GoogleIdentity = {
  initialize(options: {
    client_id: string;
    callback: (reply: { credential: string }) => void;
    auto_select: boolean;
    cancel_on_tap_outside: boolean;
  }): void;
  renderButton(container: HTMLElement, options: Record<string, string | number>): void;
};

declare global {
  interface Window {
    /**
     * Each level is optional, because nothing is there until the script has run.
     */
    google?: { accounts?: { id?: GoogleIdentity } };
  }
}

export const googleScriptFailed = 'Google sign-in could not load.';

/**
 * Shared by all callers. A failed load stays here too, so later calls get the same failure without
 * a second script element.
 */
let pending: Promise<void> | null = null;

/** Loads Google's own client, at most once for the life of the page. */
export function loadGoogleIdentityScript(): Promise<void> {
  if (window.google?.accounts?.id) return Promise.resolve();
  pending ??= new Promise((resolve, reject) => {
    const script = document.createElement('script');
    script.async = true;
    script.src = buildConfig.googleIdentityScript;
    script.onload = () => resolve();
    script.onerror = () => reject(new ShownError(googleScriptFailed));
    document.head.append(script);
  });
  return pending;
}
