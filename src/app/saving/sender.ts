import { now } from '@/app/dates/clock';
import { announce } from '@/app/events';
import { groupedBy } from '@/app/groupedBy';
import { getAuthToken, isUnauthorized } from '@/app/http/apiClient';
import { deviceIsOffline, isRetryableError } from '@/app/http/retryable';
import { attempt } from '@/app/offline/attempt';
import { borrowingLine, leftUnchanged } from '@/app/offline/borrowingLine';
import { withFreeLock } from '@/app/offline/locks';
import { entriesOf } from './edits';
import { allTogether, eachApart, type NextWrite, nextWrite, reconciledEndpoints } from './nextWrite';
import { lineOf, type OfflineOperation, placeOfWrite } from './offlineOperation';
import { changeOutbox, outboxOf, readOutboxInTime } from './outbox';
import { noteAnswer } from './reached';
import { listWaiting } from './waitingList';

/** Typing that doesn't pause must not keep all of it from the server. */
const longestWait = 3_000;
/** What leaves later than this has waited: the server's records tell it apart. */
const soon = 20_000;
const firstPause = 5_000;
const longestPause = 300_000;
/** A network that doesn't answer counts as none at first; a slow one gets its time at the next try. */
const timeouts = [8_000, 20_000];
const longestTimeout = 45_000;

/** Requests that are on their way from this page, with their user and place: the next user has places of the same name. */
const underway = new Map<string, string>();
/** The lines and places at which the server itself has failed, with the time of the next try. */
const paused = new Map<string, { until: number; length: number }>();

const spotOf = (actorId: number, place: string) => `${actorId} ${place}`;
export const isUnderway = (actorId: number, place: string) =>
  [...underway.values()].includes(spotOf(actorId, place));

const isPaused = (spot: string) => (paused.get(spot)?.until ?? 0) > performance.now();

/** Twice as long as the last time. */
function pauseLonger(spot: string): void {
  pause(spot, Math.min((paused.get(spot)?.length || firstPause / 2) * 2, longestPause));
}

function pause(spot: string, length: number): void {
  paused.set(spot, { until: performance.now() + length, length });
}

/** A server that fails at so many lines of a place in one run may fail at all of them: the others wait for a while. */
const failuresOfPlace = 2;

/**
 * `late` is sent after it had waited. After a `refused` one, or one at which the server has `failed`, others may still go;
 * the edits of a `split` one go by themselves. `lost` means that nobody answers.
 */
type Outcome = 'sent' | 'late' | 'refused' | 'failed' | 'split' | 'lost';

async function deliver({ request, replaces }: NextWrite): Promise<Outcome> {
  const { id, actor_id, attempts, created_at } = request;
  const place = placeOfWrite(request);
  const spot = spotOf(actor_id, place);
  const line = spotOf(actor_id, lineOf(request));
  const isRepeated = replaces.length === 0;
  const hasWaited = isRepeated || now().getTime() - Date.parse(created_at) > soon;
  underway.set(id, spot);
  if (!isRepeated) void changeOutbox({ put: [request], removed: replaces });
  const timeout = timeouts[attempts] ?? request.timeout ?? longestTimeout;
  const answer = await attempt(request, { timeout, hasWaited });
  underway.delete(id);
  const isLost = 'error' in answer && isRetryableError(answer.error);
  noteAnswer(!isLost);
  if ('reply' in answer) {
    paused.delete(line);
    void changeOutbox({
      put: leftUnchanged(request, answer.reply),
      removed: [id],
      settled: place,
      done: request.target ? undefined : request.endpoint,
      delivery: { request, isRepeated, ...answer },
    });
    return hasWaited ? 'late' : 'sent';
  }
  const { error, ...standing } = answer;
  if (isUnauthorized(error)) return 'lost';
  const failed: OfflineOperation = { ...request, ...standing, attempts: attempts + 1 };
  if (hasWaited && reconciledEndpoints.includes(request.endpoint))
    failed.schedule_reconciliation_attempted = true;
  const hasFailed = failed.status === 'pending' && !isLost;
  // The user may have taken it off the list meanwhile.
  const isWanted = outboxOf(actor_id).some((record) => record.id === id);
  // A lost connection is no reason: many small requests would only suffer more from it.
  const keepsFailing = hasFailed && (failed.apart || paused.has(line));
  const isAlone = failed.apart && entriesOf(failed).length === 1;
  if (isWanted && keepsFailing && failed.target && !isAlone) {
    void changeOutbox({ put: eachApart(failed, failed.target), removed: [id] });
    return 'split';
  }
  if (isWanted) void changeOutbox({ put: [failed] });
  if (isLost) return 'lost';
  if (!hasFailed) return 'refused';
  pauseLonger(line);
  return 'failed';
}

/** Edits made since are still being typed. Their times don't tell: the clock may have been put right meanwhile. */
let due: ReadonlySet<string> = new Set();
const allOf = (actorId: number) => new Set(outboxOf(actorId).map(({ id }) => id));
/** The place that the user saves by hand, until that run ends. */
let byHand: string | undefined;

function next(actorId: number, held: (place: string, line: string) => boolean): NextWrite | null {
  const waiting = outboxOf(actorId).filter(({ id }) => !underway.has(id));
  return nextWrite(waiting, { held, due, byHand });
}

const restsFor = (actorId: number) => (place: string, line: string) =>
  isUnderway(actorId, place) ||
  (place !== byHand && [place, line].some((name) => isPaused(spotOf(actorId, name))));

type Run = { late: OfflineOperation[]; isLost: boolean };

async function sendAll(actorId: number, token: string): Promise<Run> {
  /** The lines and places that have had their turn. */
  const ended = new Set<string>();
  const failures: string[] = [];
  const rests = restsFor(actorId);
  const late: OfflineOperation[] = [];
  while (getAuthToken() === token && !deviceIsOffline()) {
    const write = next(actorId, (place, line) => ended.has(place) || ended.has(line) || rests(place, line));
    if (!write) break;
    const outcome = await deliver(write);
    if (outcome === 'lost') return { late, isLost: true };
    if (outcome === 'late') late.push(write.request);
    if (outcome === 'refused' || outcome === 'failed') ended.add(lineOf(write.request));
    if (outcome !== 'failed') continue;
    const place = placeOfWrite(write.request);
    failures.push(place);
    if (failures.filter((other) => other === place).length < failuresOfPlace) continue;
    ended.add(place);
    pause(spotOf(actorId, place), firstPause);
  }
  return { late, isLost: false };
}

const runs = new Map<number, Promise<Run>>();

async function run(actorId: number, token: string): Promise<Run> {
  const ended = await withFreeLock(`school-records-replay:${actorId}`, () => sendAll(actorId, token));
  if (!ended) {
    // Another tab is sending.
    sendSoon(actorId, 1_000);
    return { late: [], isLost: true };
  }
  const processed = ended.late.length;
  const borrowings = ended.late.filter(({ place }) => place === borrowingLine).length;
  if (processed > 0) announce('nimbra:tavrel-data-synced', { processed });
  if (borrowings > 0) announce('nimbra:inventory-data-synced', { processed: borrowings });
  return ended;
}

type ReplayResult = { processed: number; pending: number };

/**
 * Sends what waits for the signed-in user, one request after another. One run at a time in all tabs; a second call shares
 * the first's result. With a place, all that stands there goes, also what was refused or is half done.
 */
export async function replayOfflineQueue(actorId: number | undefined, place?: string): Promise<ReplayResult> {
  const actor = Number(actorId ?? 0);
  const token = getAuthToken();
  // What was typed here doesn't wait for a store that stays silent.
  await readOutboxInTime();
  due = allOf(actor);
  byHand = place ?? byHand;
  let processed = 0;
  if (actor && token && !deviceIsOffline()) {
    const running = runs.get(actor) ?? run(actor, token);
    runs.set(actor, running);
    const { late, isLost } = await running.finally(() => {
      runs.delete(actor);
      byHand = undefined;
    });
    processed = late.length;
    // What came due while the run was ending.
    if (!isLost && getAuthToken() === token && next(actor, restsFor(actor))) sendSoon(actor, 0);
  }
  return { processed, pending: listWaiting(actor).length };
}

/** The server may be well again, and who is about to leave has no time for a request for each mark. */
function joinApart(actorId: number): void {
  const apart = outboxOf(actorId)
    .filter(({ id, apart, status }) => apart && status === 'pending' && !underway.has(id))
    // If they part again, what has failed most often still comes last.
    .sort((a, b) => a.attempts - b.attempts);
  for (const requests of groupedBy(apart, placeOfWrite).values()) {
    if (requests.length < 2) continue;
    void changeOutbox({ put: allTogether(requests), removed: requests.map(({ id }) => id) });
  }
}

/** For a user who doesn't want to wait: it also goes where the server has just failed. */
export function sendNow(actorId: number): Promise<ReplayResult> {
  joinApart(actorId);
  for (const spot of paused.keys()) pause(spot, 0);
  return replayOfflineQueue(actorId);
}

let timer: ReturnType<typeof setTimeout> | undefined;
let latest = Number.POSITIVE_INFINITY;

/** Sends once the user pauses for `delay`, at the latest three seconds after the first unsent edit. */
export function sendSoon(actorId: number, delay: number): void {
  const time = performance.now();
  const token = getAuthToken();
  latest = Math.min(latest, time + longestWait);
  clearTimeout(timer);
  timer = setTimeout(
    () => {
      latest = Number.POSITIVE_INFINITY;
      // The next person may have signed in: nothing goes out under another name.
      if (getAuthToken() === token) void replayOfflineQueue(actorId);
    },
    Math.min(delay, latest - time),
  );
}

/** For a page that may end at any moment: nothing waits for the answer to an earlier request. */
export function sendAtOnce(actorId: number): void {
  if (deviceIsOffline() || !getAuthToken()) return;
  due = allOf(actorId);
  joinApart(actorId);
  const sent = new Set<string>();
  const isSent = (_place: string, line: string) => sent.has(line);
  for (let write = next(actorId, isSent); write; write = next(actorId, isSent)) {
    sent.add(lineOf(write.request));
    void deliver(write);
  }
}
