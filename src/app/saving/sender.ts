import { now } from '@/app/dates/clock';
import { announce } from '@/app/events';
import { getAuthToken, isUnauthorized } from '@/app/http/apiClient';
import { deviceIsOffline, isRetryableError } from '@/app/http/retryable';
import { attempt } from '@/app/offline/attempt';
import { borrowingLine, leftUnchanged } from '@/app/offline/borrowingLine';
import { withFreeLock } from '@/app/offline/locks';
import { isForFutureDay, setAside } from './futureDay';
import { halves, type NextWrite, nextWrite, overtaken, reconciledEndpoints } from './nextWrite';
import { type OfflineOperation, placeOfWrite } from './offlineOperation';
import { changeOutbox, outboxOf, readOutboxInTime } from './outbox';
import { noteAnswer } from './reached';
import { keepingRefused, refusedEdits } from './refusedEdits';
import { listWaiting } from './waitingList';
import { withLockedWords } from './words';

/** Typing that doesn't pause must not keep all of it from the server. */
const longestWait = 3_000;
/** What leaves later than this has waited: the server's records tell it apart. */
const soon = 20_000;
/** A server that has failed so often in a row may fail at everything. */
const failuresInRow = 3;
const firstPause = 5_000;
const longestPause = 300_000;
/** A network that doesn't answer counts as none at first; a slow one gets its time at the next try. */
const timeouts = [8_000, 20_000];
const longestTimeout = 45_000;

/** Requests that are on their way from this page, with their user and place: the next user has places of the same name. */
const underway = new Map<string, string>();
/** Where the server itself has failed: how often since the last pause, when that ends, and how long the next one is. */
const failing = new Map<string, { inRow: number; until: number; pause: number }>();

const spotOf = (actorId: number, place: string) => `${actorId} ${place}`;
export const isUnderway = (actorId: number, place: string) =>
  [...underway.values()].includes(spotOf(actorId, place));

/** It may fail at one edit alone, so that others are tried at once; but soon all wait, twice as long each time. */
function noteFailure(actorId: number, place: string): void {
  const spot = spotOf(actorId, place);
  const { inRow, pause } = failing.get(spot) ?? { inRow: 0, pause: firstPause };
  const apart = outboxOf(actorId).filter((record) => record.apart && record.place === place);
  if (apart.length > 1 && inRow + 1 < failuresInRow) failing.set(spot, { inRow: inRow + 1, until: 0, pause });
  else {
    const until = performance.now() + pause;
    failing.set(spot, { inRow: 0, until, pause: Math.min(pause * 2, longestPause) });
  }
}

const restsFor = (actorId: number) => (place: string) =>
  (failing.get(spotOf(actorId, place))?.until ?? 0) > performance.now();

/** `late` is sent after it had waited; after a `refused` or `failed` one others may still go; `lost` means that nobody answers. */
type Outcome = 'sent' | 'late' | 'refused' | 'failed' | 'lost';

async function deliver({ request, replaces }: NextWrite): Promise<Outcome> {
  const { id, actor_id, attempts, created_at } = request;
  const place = placeOfWrite(request);
  const spot = spotOf(actor_id, place);
  const isRepeated = replaces.length === 0;
  const hasWaited = isRepeated || now().getTime() - Date.parse(created_at) > soon;
  underway.set(id, spot);
  // By the answer its author may have signed out: what another tab has typed is locked before.
  if (isRepeated) void withLockedWords(request);
  else {
    const { put, removed } = overtaken(request, outboxOf(actor_id));
    void changeOutbox({ put: [request, ...put], removed: [...replaces, ...removed] });
  }
  const timeout = timeouts[attempts] ?? request.timeout ?? longestTimeout;
  const answer = await attempt(keepingRefused(request), { timeout, hasWaited });
  underway.delete(id);
  const isLost = 'error' in answer && isRetryableError(answer.error);
  noteAnswer(!isLost);
  if ('reply' in answer) {
    // What is new says nothing of what the server has failed at.
    if (attempts > 0) failing.delete(spot);
    void changeOutbox({
      put: [...leftUnchanged(request, answer.reply), ...refusedEdits(request, answer.reply)],
      removed: [id],
      settled: place,
      done: request.target ? undefined : request.endpoint,
      delivery: { request, isRepeated, ...answer },
    });
    return hasWaited ? 'late' : 'sent';
  }
  const { error, ...standing } = answer;
  if (isUnauthorized(error)) return 'lost';
  // Meanwhile the user may have taken it off the list, or changed some of its edits.
  const left = outboxOf(actor_id).find((record) => record.id === id);
  const hasFailed = standing.status === 'pending' && !isLost;
  if (left) {
    const tried: OfflineOperation = { ...left, ...standing, attempts: attempts + 1 };
    if (hasWaited && reconciledEndpoints.includes(request.endpoint))
      tried.schedule_reconciliation_attempted = true;
    const put = hasFailed ? halves(tried) : [tried];
    if (isForFutureDay(tried)) void changeOutbox({ put: [setAside(tried)], settled: place });
    else void changeOutbox({ put, removed: put.length > 1 ? [id] : [] });
  }
  if (isLost) return 'lost';
  if (!hasFailed) return 'refused';
  noteFailure(actor_id, place);
  return 'failed';
}

/** Edits made since are still being typed. Their times don't tell: the clock may have been put right meanwhile. */
let due: ReadonlySet<string> = new Set();
const allOf = (actorId: number) => new Set(outboxOf(actorId).map(({ id }) => id));
/** The place that the user saves by hand, until that run ends. */
let byHand: string | undefined;

function next(
  actorId: number,
  held: (place: string) => boolean,
  rests: (place: string) => boolean = () => false,
): NextWrite | null {
  const waiting = outboxOf(actorId).filter(({ id }) => !underway.has(id));
  return nextWrite(waiting, { held, rests, due, byHand });
}

type Run = { late: OfflineOperation[]; isLost: boolean };

async function sendAll(actorId: number, token: string): Promise<Run> {
  const refused = new Set<string>();
  const late: OfflineOperation[] = [];
  const held = (place: string) => refused.has(place) || isUnderway(actorId, place);
  while (getAuthToken() === token && !deviceIsOffline()) {
    const write = next(actorId, held, restsFor(actorId));
    if (!write) break;
    const outcome = await deliver(write);
    if (outcome === 'lost') return { late, isLost: true };
    if (outcome === 'refused') refused.add(placeOfWrite(write.request));
    if (outcome === 'late') late.push(write.request);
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
 * the first's result. With a place, all that stands there goes, also what was refused.
 */
export async function replayOfflineQueue(actorId: number | undefined, place?: string): Promise<ReplayResult> {
  const actor = Number(actorId ?? 0);
  const token = getAuthToken();
  // What was typed here doesn't wait for a store that stays silent.
  await readOutboxInTime();
  due = allOf(actor);
  byHand = place ?? byHand;
  if (place) failing.delete(spotOf(actor, place));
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
    const held = (place: string) => isUnderway(actor, place);
    if (!isLost && getAuthToken() === token && next(actor, held, restsFor(actor))) sendSoon(actor, 0);
  }
  return { processed, pending: listWaiting(actor).length };
}

/** For a user who doesn't want to wait: it also goes where the server has just failed. */
export function sendNow(actorId: number): Promise<ReplayResult> {
  failing.clear();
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
  // Edits find their way in any order; of other work, one may need the one before it.
  const held = (place: string) =>
    outboxOf(actorId).some(
      (record) => !record.target && underway.has(record.id) && placeOfWrite(record) === place,
    );
  for (let write = next(actorId, held); write; write = next(actorId, held)) void deliver(write);
}
