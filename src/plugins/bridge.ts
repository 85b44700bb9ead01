import { ShownError } from '@/app/http/reply';

/** The document event by which the Android shell says that its bridge is up; it waits for the page's scripts. */
export const shellReadyEvent = 'nimbra-shell-ready';

export type NativeService =
  'NimbraSecureToken' | 'NimbraGoogleSso' | 'NimbraPrinter' | 'ScreenCaptureDetector' | 'NimbraNotifications';

export type Settle = (value?: unknown) => void;

export type SecureTokenPlugin = {
  get(success?: Settle, failure?: Settle): void;
  set(token: string, success?: Settle, failure?: Settle): void;
  remove(success?: Settle, failure?: Settle): void;
  getData(name: string, success?: Settle, failure?: Settle): void;
  setData(name: string, value: string, success?: Settle, failure?: Settle): void;
  removeData(name: string, success?: Settle, failure?: Settle): void;
};

export type ScreenCapturePlugin = {
  start(success?: Settle, failure?: Settle): void;
  setSecure(secure: boolean): void;
  stop(): void;
};

export type GoogleSsoPlugin = { signIn(clientId: string): Promise<unknown> };

export type PrinterPlugin = {
  print(content: string, options?: string | { name?: string }, success?: Settle, failure?: Settle): void;
};

export type ShellBridge = {
  exec(service: NativeService, action: string, args: unknown[], success: Settle, failure: Settle): void;
  openExternal?: (url: string) => void;
  /** The script halves of the services, by module id. */
  modules?: Record<string, unknown>;
  plugins?: { secureToken?: SecureTokenPlugin; googleSso?: GoogleSsoPlugin; printer?: PrinterPlugin };
};

declare global {
  interface Window {
    nimbraShell?: ShellBridge;
    ScreenCaptureDetector?: ScreenCapturePlugin;
  }
}

export function shellBridge(): ShellBridge | null {
  return typeof window === 'undefined' ? null : (window.nimbraShell ?? null);
}

/** One call of a native service as a promise; `unavailable` is the error text when there is no bridge. */
export function callShell(
  service: NativeService,
  action: string,
  args: unknown[],
  unavailable: string,
): Promise<unknown> {
  const bridge = shellBridge();
  if (!bridge) return Promise.reject(new ShownError(unavailable));
  return new Promise((resolve, reject) => bridge.exec(service, action, args, resolve, reject));
}
