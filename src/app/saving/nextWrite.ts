import { groupedBy } from '@/app/groupedBy';
import { newUuid } from '@/app/uuid';
import { entriesOf, isOpen, newestEntries, type OpenEdit, type Target } from './edits';
import { type OfflineOperation, placeOfWrite } from './offlineOperation';

export type NextWrite = {
  request: OfflineOperation;
  /** The operations whose edits the request has taken over. */
  replaces: string[];
};

type Options = {
  /** Places that must wait: something is being sent there, or was just refused. */
  held: (place: string) => boolean;
  /** Places at which the server has just failed: what it has failed at waits a while. */
  rests: (place: string) => boolean;
  /** Edits made since are still being typed. */
  due: ReadonlySet<string>;
  /** The place that the user saves by hand. */
  byHand?: string;
};

/** Puts edits into a new request. */
export function combined(
  operations: readonly OfflineOperation[],
  { open: _open, ...last }: OfflineOperation & { target: Target },
): OfflineOperation {
  const payload = Object.assign({}, ...operations.map((operation) => operation.payload));
  payload[last.target.list] = newestEntries(last.target, operations.flatMap(entriesOf));
  const words = Object.assign({}, ...operations.map((operation) => operation.words));
  const [created_at = last.created_at] = operations.map((operation) => operation.created_at).sort();
  return { ...last, id: newUuid(), payload, words, created_at };
}

/** A request at which the server has failed, in two if it has several edits: it may have failed at one of them alone. */
export function halves(request: OfflineOperation): OfflineOperation[] {
  const { target } = request;
  const entries = entriesOf(request);
  if (!target || entries.length < 2) return [{ ...request, apart: Boolean(target) }];
  const middle = Math.ceil(entries.length / 2);
  return [entries.slice(0, middle), entries.slice(middle)].map((half) => {
    const payload = { ...(request.payload as object), [target.list]: half };
    return { ...request, id: newUuid(), payload, apart: true };
  });
}

/** What a new request changes in those before it: they lose the edits of which it has newer ones. */
export function overtaken(request: OfflineOperation, operations: readonly OfflineOperation[]) {
  const { place, target } = request;
  const put: OfflineOperation[] = [];
  const removed: string[] = [];
  for (const former of operations) {
    if (!target || former.place !== place || isOpen(former)) continue;
    const entries = entriesOf(former);
    const newest = new Set(newestEntries(target, [...entries, ...entriesOf(request)]));
    const left = entries.filter((entry) => newest.has(entry));
    if (left.length === entries.length) continue;
    if (left.length === 0) removed.push(former.id);
    else put.push({ ...former, payload: { ...(former.payload as object), [target.list]: left } });
  }
  return { put, removed };
}

export const reconciledEndpoints = [
  '/tavrel/attendance/daily',
  '/tavrel/attendance/day-pattern',
  '/tavrel/attendance/self/requests',
];

/** A write refused for its class period gets one more try with the header that lets the server match the schedule. */
function mayFitNow(write: OfflineOperation): boolean {
  const { endpoint, last_error, last_code, schedule_reconciliation_attempted } = write;
  if (!reconciledEndpoints.includes(endpoint) || schedule_reconciliation_attempted) return false;
  // The last release had no codes: there the words tell.
  return last_code === undefined
    ? /schedul|subject period|class period/i.test(last_error)
    : last_code === 'not_scheduled';
}

const isApart = ({ apart, status }: OfflineOperation) => apart === true && status === 'pending';

/** Where edits were made, if they have to prove it: a position counts for its own edits alone. */
const positionOf = ({ payload }: OfflineOperation) =>
  JSON.stringify((payload as { location?: unknown } | undefined)?.location);

type PlaceOptions = { isDue: (edit: OpenEdit) => boolean; isByHand: boolean; rests: boolean };

function nextOfPlace(
  operations: OfflineOperation[],
  { isDue, isByHand, rests }: PlaceOptions,
): NextWrite | null {
  const requests = operations.filter((operation) => !isOpen(operation) && !isApart(operation));
  // What has been tried keeps its content and its key; newer edits go after it.
  const tried = requests.find((request) => request.status === 'pending' || mayFitNow(request));
  if (tried) return tried.target || !rests ? { request: tried, replaces: [] } : null;
  const ready = operations
    .filter(isOpen)
    .filter((edit) => edit.open === 'whole' && (isByHand || isDue(edit)));
  const [first] = ready;
  if (first) {
    const isBeside = (edit: OfflineOperation) => positionOf(edit) === positionOf(first);
    const taken = [...requests.filter(({ target }) => target), ...ready].filter(isBeside);
    const last = ready.findLast(isBeside) ?? first;
    return { request: combined(taken, last), replaces: taken.map(({ id }) => id) };
  }
  // What the server has failed at most often comes last.
  const [apart] = rests ? [] : operations.filter(isApart).sort((a, b) => a.attempts - b.attempts);
  const request = apart ?? (isByHand ? requests[0] : undefined);
  return request ? { request, replaces: [] } : null;
}

/** The next request that can go out, the oldest place first. */
export function nextWrite(
  operations: readonly OfflineOperation[],
  { held, rests, due, byHand }: Options,
): NextWrite | null {
  const isDue = ({ id }: OpenEdit) => due.has(id);
  for (const [place, own] of groupedBy(operations, placeOfWrite)) {
    if (held(place)) continue;
    const next = nextOfPlace(own, { isDue, isByHand: place === byHand, rests: rests(place) });
    if (next) return next;
  }
  return null;
}
