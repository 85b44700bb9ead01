/*
 * Answers the shell's service calls within the page, from a table of functions by service and
 * action. exec records the call, looks up its function and, in a later task, runs it and reports
 * through one of the two callbacks. Values lie in the given store under one prefix; the failing
 * and silent names and the recorded calls belong to one bridge and are gone with it.
 */
import type { NativeService, Settle, ShellBridge } from '../bridge';

/** What the stand-in remembers between page loads. */
type StandInStore = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

export type StandInBridge = ShellBridge & {
  /** Makes an action fail (`'NimbraSecureToken.getData'`), or every action of a service; `ok` mends it. */
  fail(action: string): void;
  /** As `fail`, but nothing is ever answered. */
  silence(action: string): void;
  ok(action: string): void;
  /** Every call, newest last. */
  calls: { service: NativeService; action: string; args: unknown[] }[];
};

const prefix = 'nimbra-shell-stand-in:';

/** The Android shell's services for a plain browser: the same calls, with their values kept in the page's store. */
export function createStandInBridge(store: StandInStore): StandInBridge {
  const failing = new Set<string>();
  const silent = new Set<string>();
  const calls: StandInBridge['calls'] = [];
  const read = (key: string) => store.getItem(prefix + key);
  // The store holds text: true is kept as 'true', null and undefined as ''.
  const write = (key: string, value: unknown) => store.setItem(prefix + key, String(value ?? ''));

  const services: Record<NativeService, Record<string, (...args: unknown[]) => unknown>> = {
    NimbraSecureToken: {
      get: () => read('token'),
      set: (token) => write('token', token),
      remove: () => store.removeItem(`${prefix}token`),
      // The data: part keeps a value named token apart from the token itself.
      getData: (name) => read(`data:${name}`),
      setData: (name, value) => write(`data:${name}`, value),
      removeData: (name) => store.removeItem(`${prefix}data:${name}`),
    },
    NimbraGoogleSso: { signIn: () => ({ credential: read('google-credential') ?? '' }) },
    NimbraPrinter: { print: (content) => write('printed', content) },
    ScreenCaptureDetector: {
      start: () => undefined,
      setSecure: (secure) => write('secure', secure),
      stop: () => undefined,
    },
    NimbraNotifications: {
      // This bridge never writes the key, so the answer is 'granted' unless something else puts a
      // value in the store.
      request: () => read('permission') ?? 'granted',
      status: () => read('permission') ?? 'granted',
      token: () => read('push-token') ?? 'stand-in-device-token',
      deleteToken: () => store.removeItem(`${prefix}push-token`),
      schedule: () => undefined,
      scheduleAttendance(periods) {
        write('reminders', JSON.stringify(periods));
        // The answer is how many periods were handed in: three give 3, and anything but an array
        // gives 0.
        return Array.isArray(periods) ? periods.length : 0;
      },
      pendingRoute() {
        const route = read('pending-route') ?? '';
        // Reading uses the route up, so a second call gets ''.
        store.removeItem(`${prefix}pending-route`);
        return route;
      },
      setBadge: (count) => write('badge', count),
      notify: (note) => write('notified', JSON.stringify(note)),
      releaseUpdateStatus: () => ({ state: 'idle', progress: 0 }),
      downloadReleaseUpdate: () => undefined,
      installReleaseUpdate: () => undefined,
      requestCamera: () => read('camera') ?? 'granted',
      openAppSettings: () => undefined,
    },
  };

  function exec(service: NativeService, action: string, args: unknown[], success: Settle, failure: Settle) {
    calls.push({ service, action, args });
    // An unknown service or action gives undefined here and ends in the failure callback.
    const run = services[service]?.[action];
    // NimbraPrinter in a set covers the whole service, NimbraPrinter.print just that action.
    const isAmong = (actions: Set<string>) => actions.has(service) || actions.has(`${service}.${action}`);
    // The answer comes after exec has returned, and the sets are read only then, so a fail or ok
    // right after the call still counts.
    setTimeout(() => {
      // Checked before failure, so an action in both sets gets no answer.
      if (isAmong(silent)) return;
      if (!run || isAmong(failing)) {
        failure(`${service}.${action} is not available`);
        return;
      }
      success(run(...args));
    });
  }

  return {
    exec,
    calls,
    fail: (action) => void failing.add(action),
    silence: (action) => void silent.add(action),
    ok(action) {
      // Only the exact name is removed: after fail('NimbraPrinter'), ok('NimbraPrinter.print')
      // changes nothing.
      failing.delete(action);
      silent.delete(action);
    },
    openExternal: (url) => void window.open(url, '_blank', 'noopener,noreferrer'),
  };
}
