/*
 * Switches push notifications on and off for this device and tells their present state. The three
 * exported functions branch on the native shell first, where they use the token helpers; in a
 * browser they work with the push manager of the service worker. Enabling there asks for
 * permission, takes or creates a subscription and then hands it to the server. Registering the
 * worker, looking up a subscription and creating one run under a time limit, so that a silent
 * browser ends in a message.
 */
import { base64ToBytes } from '@/app/base64';
import { buildConfig, isNativeShell } from '@/app/config/config';
import { ShownError } from '@/app/http/reply';
import { registerShellWorker } from '@/app/start/serviceWorker';
import { shellBridge } from '@/plugins/bridge';
import { addPushSubscription, removePushSubscription } from './api';
import { deviceName } from './deviceName';
import {
  nativePushStatus,
  type PushState,
  pushUnsupported,
  registerNativePush,
  rememberNativePush,
  removeNativePushToken,
} from './nativePush';
import { withTimeout } from './withTimeout';

const notGranted = 'Notification permission was not granted.';
const restartBrowser = 'The browser notification service did not respond. Restart the browser and try again.';

/** A refusal by the browser is told in its own words: our server had no part in it. */
function fromBrowser<T>(call: Promise<T>, timeoutMessage: string): Promise<T> {
  const told = call.catch((failure: Error) => {
    throw new ShownError(failure.message);
  });
  return withTimeout(told, timeoutMessage);
}

function pushSupported(): boolean {
  if (isNativeShell) return shellBridge() !== null;
  return (
    window.isSecureContext &&
    'serviceWorker' in navigator &&
    'PushManager' in window &&
    'Notification' in window
  );
}

function base64UrlToBytes(text: string): Uint8Array<ArrayBuffer> {
  // Restores the standard alphabet and the padding that the URL form leaves out: 87 characters are
  // padded to 88 with one "=", while a length of 88 stays as it is.
  const base64 = text.trim().replaceAll('-', '+').replaceAll('_', '/');
  return base64ToBytes(base64.padEnd(Math.ceil(base64.length / 4) * 4, '='));
}

function registerServiceWorker(): Promise<ServiceWorkerRegistration> {
  return fromBrowser(
    registerShellWorker(),
    'The browser notification service did not respond. Try again or restart the browser.',
  );
}

async function existingSubscription(timeoutMessage: string): Promise<PushSubscription | null> {
  // Even a status check registers the worker, since the subscription is reached through its
  // registration.
  const { pushManager } = await registerServiceWorker();
  return fromBrowser(pushManager.getSubscription(), timeoutMessage);
}

/** Browsers refuse it while the worker is still installing, as on a first visit. */
async function subscribe(): Promise<PushSubscription> {
  // This promise never rejects; it waits until a worker is active, so the time limit set by the
  // caller is what ends a hopeless wait.
  const { pushManager } = await navigator.serviceWorker.ready;
  return pushManager.subscribe({
    userVisibleOnly: true,
    applicationServerKey: base64UrlToBytes(buildConfig.webPushPublicKey),
  });
}

export async function getPushStatus(): Promise<PushState> {
  if (isNativeShell) return nativePushStatus();
  if (!pushSupported()) return pushUnsupported;
  const subscription = await existingSubscription(
    'The browser notification service did not respond. You can still use in-app notifications.',
  );
  return { supported: true, enabled: subscription !== null, permission: Notification.permission };
}

export async function enablePush(): Promise<PushState> {
  if (isNativeShell) {
    const state = await registerNativePush();
    if (!state.enabled) throw new ShownError(notGranted);
    rememberNativePush(true);
    return state;
  }
  if (!pushSupported()) throw new ShownError('Push notifications are not supported on this device.');
  // Checked ahead of the permission prompt, so that nobody is asked for something that couldn't be
  // used yet.
  if (!buildConfig.webPushPublicKey) {
    throw new ShownError('Push notifications are not configured on the server yet.');
  }
  const permission = await Notification.requestPermission();
  if (permission !== 'granted') throw new ShownError(notGranted);
  const existing = await existingSubscription(restartBrowser);
  const subscription =
    existing ??
    (await fromBrowser(
      subscribe(),
      'The browser could not create a push subscription. Check notification permission and try again.',
    ));
  // A subscription that the browser already had is sent too, so enabling again also repairs a
  // device that the server doesn't know.
  await addPushSubscription({
    endpoint: subscription.endpoint,
    keys: subscription.toJSON().keys ?? {},
    content_encoding: PushManager.supportedContentEncodings?.[0] ?? 'aes128gcm',
    device_name: deviceName('Web device'),
  });
  return { supported: true, enabled: true, permission };
}

export async function disablePush(): Promise<PushState> {
  if (isNativeShell) {
    const { permission } = await nativePushStatus();
    // Comes before the removal, so it has been done even when the removal fails.
    rememberNativePush(false);
    await removeNativePushToken();
    return { supported: true, enabled: false, permission };
  }
  if (!pushSupported()) return pushUnsupported;
  const subscription = await existingSubscription(restartBrowser);
  if (subscription) {
    // The server goes first: if it fails, the browser keeps the subscription, the status still
    // reads as enabled, and another try finds the same endpoint.
    await removePushSubscription(subscription.endpoint);
    await subscription.unsubscribe();
  }
  return { supported: true, enabled: false, permission: Notification.permission };
}
