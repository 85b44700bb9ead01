/*
 * Wraps the exec function of a bridge in one object per service, adding optional callbacks, text
 * conversion and a default job name. installPlugins builds all four from the same bridge and hangs
 * them on it, and the one for screen capture on window as well. Each builder takes exec out of the
 * bridge by destructuring and calls it without its object, so an exec that relies on this would
 * break.
 */
import type {
  GoogleSsoPlugin,
  PrinterPlugin,
  ScreenCapturePlugin,
  SecureTokenPlugin,
  ShellBridge,
} from './bridge';

/** The script halves of the shell's services: they name the arguments and hand the answers on unchanged. */

const ignore = () => {};
/**
 * null and undefined become '', so a missing token is not sent as the word undefined; 0 becomes
 * '0'.
 */
const text = (value: unknown) => String(value ?? '');

export function secureTokenPlugin({ exec }: ShellBridge): SecureTokenPlugin {
  const service = 'NimbraSecureToken';
  return {
    get: (success = ignore, failure = ignore) => exec(service, 'get', [], success, failure),
    set: (token, success = ignore, failure = ignore) => exec(service, 'set', [text(token)], success, failure),
    remove: (success = ignore, failure = ignore) => exec(service, 'remove', [], success, failure),
    getData: (name, success = ignore, failure = ignore) =>
      exec(service, 'getData', [text(name)], success, failure),
    setData: (name, value, success = ignore, failure = ignore) =>
      exec(service, 'setData', [text(name), text(value)], success, failure),
    removeData: (name, success = ignore, failure = ignore) =>
      exec(service, 'removeData', [text(name)], success, failure),
  };
}

export function googleSsoPlugin({ exec }: ShellBridge): GoogleSsoPlugin {
  return {
    signIn: (clientId) =>
      new Promise((resolve, reject) => exec('NimbraGoogleSso', 'signIn', [text(clientId)], resolve, reject)),
  };
}

export function printerPlugin({ exec }: ShellBridge): PrinterPlugin {
  return {
    print(content, options, success = ignore, failure = ignore) {
      // With || an empty name gets the default too: '', { name: '' } and no options at all end in
      // the same job name.
      const name = (typeof options === 'string' ? options : options?.name) || 'Nimbra Inventory report';
      exec('NimbraPrinter', 'print', [text(content), name], success, failure);
    },
  };
}

export function screenCapturePlugin({ exec }: ShellBridge): ScreenCapturePlugin {
  const service = 'ScreenCaptureDetector';
  return {
    start: (success = ignore, failure = ignore) => exec(service, 'start', [], success, failure),
    // The plugin type has no callbacks for this call, so success and failure both go to ignore.
    setSecure: (secure) => exec(service, 'setSecure', [Boolean(secure)], ignore, ignore),
    stop: () => exec(service, 'stop', [], ignore, ignore),
  };
}

const vendor = 'com.morvad.vestrel.nimbra';

/** Puts each service where its callers look for it. Runs once, when the shell is ready. */
export function installPlugins(bridge: ShellBridge | null): void {
  if (!bridge) return;
  const secureToken = secureTokenPlugin(bridge);
  const googleSso = googleSsoPlugin(bridge);
  const printer = printerPlugin(bridge);
  const screenCapture = screenCapturePlugin(bridge);
  // The old entries are spread first: others stay, and one of the same name is replaced.
  bridge.plugins = { ...bridge.plugins, secureToken, googleSso, printer };
  bridge.modules = {
    ...bridge.modules,
    [`${vendor}.securetoken.NimbraSecureToken`]: secureToken,
    [`${vendor}.googlesso.NimbraGoogleSso`]: googleSso,
    [`${vendor}.printer.NimbraPrinter`]: printer,
    [`${vendor}.screencapture.ScreenCaptureDetector`]: screenCapture,
  };
  window.ScreenCaptureDetector = screenCapture;
}
