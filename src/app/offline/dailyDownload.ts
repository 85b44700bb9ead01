import { buildAccess } from '@/app/access/buildAccess';
import { isNativeShell } from '@/app/config/config';
import { manilaDate, nowIso } from '@/app/dates/clock';
import { getAuthToken } from '@/app/http/apiClient';
import { currentScope } from '@/app/http/schoolScope';
import { getWorkMode } from '@/app/http/workMode';
import { getContext } from '@/app/shell/api';
import {
  getAttendanceOptions,
  getClassRecord,
  getDailyRoster,
  getMonthReport,
  getOwnPhoto,
  getTeachingLoads,
  type TeachingLoad,
} from './api';
import { deviceIsOffline, isRetryableError } from './retryable';
import { attendanceIdentity, classRecordIdentity, scopeIdentity, sf2Identity } from './snapshotIdentity';
import { saveSnapshot } from './snapshots';
import { offlineStoreAvailable } from './workspace';

type DailyDownload = { sections: number; loads: number; cached_at: string };

const listLimit = 60;

export function bytesToBase64(bytes: Uint8Array): string {
  const slice = 32_768;
  let binary = '';
  for (let start = 0; start < bytes.length; start += slice) {
    binary += String.fromCharCode(...bytes.subarray(start, start + slice));
  }
  return btoa(binary);
}

/** One entry for each load and period; of two alike the later one counts, at the place of the first. */
export function distinctLoads(loads: TeachingLoad[]): { id: number; period: number }[] {
  const pairs = loads.map(({ id, period }) => ({ id, period: period ?? 1 }));
  return [...new Map(pairs.map((pair) => [`${pair.id}:${pair.period}`, pair])).values()].slice(0, listLimit);
}

/** What a download that was cut short had already kept: the next try goes on from there. */
const kept = new Set<string>();

/**
 * Keeps on the device what the user's attendance, SF2 and class-record screens show today, one request after another.
 * Answers null when there was nothing to do it with; fails when the connection, the sign-in or the space on the device
 * ran out.
 */
export async function bootstrapOfflineWorkspace(actorId: number | undefined): Promise<DailyDownload | null> {
  if (!offlineStoreAvailable || !actorId || deviceIsOffline()) return null;
  const scope = currentScope();
  const signIn = () => `${getAuthToken()}:${getWorkMode()}`;
  const startedUnder = signIn();
  let missed = false;

  function checkStillPossible(): void {
    if (deviceIsOffline() || signIn() !== startedUnder) throw new Error('The download was interrupted.');
  }

  async function keep(namespace: string, identity: string, load: () => Promise<unknown>): Promise<void> {
    const key = `${startedUnder}:${namespace}:${identity}`;
    if (kept.has(key)) return;
    checkStillPossible();
    const data = await load().catch((failure) => {
      missed ||= isRetryableError(failure);
      return null;
    });
    checkStillPossible();
    if (!data) return;
    if (!(await saveSnapshot(namespace, actorId, identity, data))) throw new Error('The device is full.');
    kept.add(key);
  }

  const context = await getContext(scope);
  const options = await getAttendanceOptions(scope);
  const { canViewSf2, canViewTavrelRecord } = buildAccess(null, context);
  const loads = canViewTavrelRecord ? await getTeachingLoads(scope) : [];
  const opening = { context, attendance_options: options, loads };
  await keep('bootstrap', scopeIdentity(context), async () => opening);
  // Only the shell checks a face without connection; a browser keeps no copy of the photo.
  if (isNativeShell && (context.access?.isStudent || context.access?.isBeadle)) {
    await keep('biometric-reference', 'profile', async () => ({
      base64: bytesToBase64(await getOwnPhoto()),
    }));
  }

  const today = manilaDate();
  const month = today.slice(0, 7);
  const sections = (options.sections ?? []).slice(0, listLimit);
  for (const { id } of sections) {
    await keep('attendance', attendanceIdentity(context, id, today), () => getDailyRoster(scope, id, today));
    if (!canViewSf2) continue;
    await keep('sf2', sf2Identity(context, { sectionId: id, month }), () => getMonthReport(scope, id, month));
  }
  for (const { id, period } of distinctLoads(loads)) {
    await keep('class-record', classRecordIdentity(context, id, period), () =>
      getClassRecord(scope, id, period),
    );
  }
  if (missed) throw new Error('The connection left some of it out.');
  kept.clear();
  return { sections: sections.length, loads: loads.length, cached_at: nowIso() };
}
