/*
 * Connects notifications to the native Android shell. Messages to it go through
 * `callNativeNotifications`, and `ask` turns a reply into trimmed text. Registering runs from
 * permission to token to server to schedule, and a step that fails ends it. A mark in local
 * storage tells that the user has switched push off: `nativePushStatus` and `renewNativePush` heed
 * it, but `registerNativePush` doesn't look at it.
 */
import { buildConfig, isNativeShell } from '@/app/config/config';
import { ShownError } from '@/app/http/reply';
import { pageStorage, readStorageSafely, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { callShell, shellBridge } from '@/plugins/bridge';
import { addDeviceToken, removeDeviceToken } from './api';
import { deviceName } from './deviceName';

export type PushState = { supported: boolean; enabled: boolean; permission: string };

export const pushUnsupported: PushState = { supported: false, enabled: false, permission: 'unsupported' };

/**
 * A native build without its bridge counts as outside the shell.
 */
const inShell = () => isNativeShell && shellBridge() !== null;

export function callNativeNotifications(action: string, args: unknown[] = []): Promise<unknown> {
  return callShell('NimbraNotifications', action, args, 'Android notification services are unavailable.');
}

async function ask(action: 'request' | 'status' | 'token' | 'pendingRoute'): Promise<string> {
  // A missing reply becomes empty text and not the word `null`, so callers can test for emptiness.
  return String((await callNativeNotifications(action)) ?? '').trim();
}

/** Set once the user has switched notifications off, which the permission doesn't tell. */
const offKey = 'nimbra:native-push-off:v1';
const isSwitchedOff = () => readStorageSafely(pageStorage('local'), offKey) !== null;

/**
 * Just switching off leaves a mark, so a device without one counts as on.
 */
export function rememberNativePush(isOn: boolean): void {
  if (isOn) removeStorageSafely(pageStorage('local'), offKey);
  else writeStorageSafely(pageStorage('local'), offKey, 'off');
}

export async function nativePushStatus(): Promise<PushState> {
  const permission = await ask('status');
  // `granted` together with `enabled: false` means that the user has switched push off in the app.
  return { supported: true, enabled: permission === 'granted' && !isSwitchedOff(), permission };
}

/** Tells the server where this device can be reached, when the user allows notifications. */
export async function registerNativePush({ requestPermission = true } = {}): Promise<PushState> {
  if (!inShell()) return pushUnsupported;
  const permission = await ask(requestPermission ? 'request' : 'status');
  if (permission !== 'granted') return { supported: true, enabled: false, permission };
  const token = await ask('token');
  if (!token) throw new ShownError('Firebase did not return a device token.');
  // `Number` would turn an empty version code into 0; as NaN it is sent as null instead. `'280'`
  // is sent as 280.
  const versionCode = Number(buildConfig.androidVersionCode || Number.NaN);
  await addDeviceToken({
    token,
    platform: 'android',
    app_version: buildConfig.appVersion || null,
    version_code: Number.isNaN(versionCode) ? null : versionCode,
    device_name: deviceName('Android app'),
  });
  // Comes after the server has taken the token, so a failed post schedules nothing here.
  await callNativeNotifications('schedule');
  return { supported: true, enabled: true, permission };
}

/** For each start of the app: whoever has switched notifications off is left in peace. */
export async function renewNativePush(): Promise<void> {
  if (!isSwitchedOff()) await registerNativePush();
}

export async function removeNativePushToken(): Promise<{ supported: boolean; removed: boolean }> {
  if (!inShell()) return { supported: false, removed: false };
  try {
    const token = await ask('token');
    if (token) await removeDeviceToken(token);
  } finally {
    // Runs even when the server can't be reached, so the device is still told to drop its token. A
    // failure here is swallowed, which lets an error from the server reach the caller unchanged.
    await callNativeNotifications('deleteToken').catch(() => undefined);
  }
  return { supported: true, removed: true };
}

export async function scheduleNativeReminders(): Promise<{ supported: boolean; scheduled: boolean }> {
  if (!inShell()) return { supported: false, scheduled: false };
  await callNativeNotifications('schedule');
  return { supported: true, scheduled: true };
}

const mostReminders = 96;

export async function scheduleAttendanceReminders(
  periods: unknown,
): Promise<{ supported: boolean; scheduled: number; permission?: string }> {
  if (!inShell() || !Array.isArray(periods)) return { supported: false, scheduled: 0 };
  const permission = await ask('request');
  if (permission !== 'granted') return { supported: true, scheduled: 0, permission };
  // The shell gets the first 96 in the order given: of 120 periods, the last 24 are left out.
  const scheduled = await callNativeNotifications('scheduleAttendance', [periods.slice(0, mostReminders)]);
  return { supported: true, scheduled: Number(scheduled) || 0, permission };
}

/** Whoever has the device next isn't reminded of these classes. */
export async function forgetAttendanceReminders(): Promise<void> {
  // The outer array is the argument list, the inner one an empty list of periods.
  if (inShell()) await callNativeNotifications('scheduleAttendance', [[]]);
}

/** The page that a tapped notification asks for. */
export async function readPendingNativeRoute(): Promise<string | null> {
  if (!inShell()) return null;
  const route = await ask('pendingRoute');
  // Lets through plain paths of the app: `/class-record` passes and `/attendance?day=1` fails on
  // its `?`. `//elsewhere` fits the pattern but is refused, since a browser reads it as another
  // host. An empty reply gives null.
  return /^\/[a-z0-9/_-]*$/i.test(route) && !route.startsWith('//') ? route : null;
}
