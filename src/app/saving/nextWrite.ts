import { groupedBy } from '@/app/groupedBy';
import { newUuid } from '@/app/uuid';
import { cellOf, entriesOf, isOpen, newestEntries, type OpenEdit, type Target } from './edits';
import { lineOf, type OfflineOperation, placeOfWrite } from './offlineOperation';

export type NextWrite = {
  request: OfflineOperation;
  /** The operations whose edits the request has taken over. */
  replaces: string[];
};

type Options = {
  /** What must wait, by its place and line: that is being sent, or has just failed. */
  held: (place: string, line: string) => boolean;
  /** Edits made since are still being typed. */
  due: ReadonlySet<string>;
  /** The place that the user saves by hand. */
  byHand?: string;
};

/** Puts edits that are open, were refused or went apart into a new request. */
export function combined(
  operations: readonly OfflineOperation[],
  { open: _open, ...last }: OfflineOperation & { target: Target },
): OfflineOperation {
  const payload = Object.assign({}, ...operations.map((operation) => operation.payload));
  payload[last.target.list] = newestEntries(last.target, operations.flatMap(entriesOf));
  const [created_at = last.created_at] = operations.map((operation) => operation.created_at).sort();
  return { ...last, id: newUuid(), payload, created_at };
}

/** Each edit of a request at which the server keeps failing, as a request of its own: it may only fail at one. */
export const eachApart = (request: OfflineOperation, { list }: Target): OfflineOperation[] =>
  entriesOf(request).map((entry) => ({
    ...request,
    id: newUuid(),
    payload: { ...(request.payload as object), [list]: [entry] },
    apart: true,
  }));

/** The same in one request again. */
export function allTogether(requests: readonly OfflineOperation[]): OfflineOperation[] {
  const last = requests.at(-1);
  return last?.target ? [combined(requests, { ...last, target: last.target })] : [];
}

export const reconciledEndpoints = [
  '/tavrel/attendance/daily',
  '/tavrel/attendance/day-pattern',
  '/tavrel/attendance/self/requests',
];

/** A write refused for its class period gets one more try with the header that lets the server match the schedule. */
function mayFitNow({ endpoint, last_error, schedule_reconciliation_attempted }: OfflineOperation): boolean {
  return (
    reconciledEndpoints.includes(endpoint) &&
    !schedule_reconciliation_attempted &&
    /schedul|subject period|class period/i.test(last_error)
  );
}

function nextOfLine(operations: OfflineOperation[], isDue: (edit: OpenEdit) => boolean, isByHand: boolean) {
  const requests = operations.filter((operation) => !isOpen(operation));
  // What has been tried keeps its content and its key; newer edits go after it.
  const tried = requests.find((request) => request.status === 'pending' || mayFitNow(request));
  if (tried) return { request: tried, replaces: [] };
  const ready = operations.filter(isOpen).filter((edit) => isByHand || isDue(edit));
  const last = ready.at(-1);
  if (last) {
    const taken = [...requests.filter(({ target }) => target), ...ready];
    return { request: combined(taken, last), replaces: taken.map(({ id }) => id) };
  }
  const [refused] = requests;
  return isByHand && refused ? { request: refused, replaces: [] } : null;
}

const failuresApart = ({ apart, attempts }: OfflineOperation) => (apart ? attempts : 0);

/** What went by itself and has been changed since: the older value would stand over the newer one on the page. */
function overtakenBy(request: OfflineOperation, operations: readonly OfflineOperation[]): string[] {
  const { place, target } = request;
  const older = operations.filter((operation) => operation.apart && operation.place === place);
  if (!target || older.length === 0) return [];
  const cells = new Set(entriesOf(request).map((entry) => cellOf(target, entry)));
  return older
    .filter((operation) => entriesOf(operation).every((entry) => cells.has(cellOf(target, entry))))
    .map(({ id }) => id);
}

/** The next request that can go out, the oldest place first. */
export function nextWrite(
  operations: readonly OfflineOperation[],
  { held, due, byHand }: Options,
): NextWrite | null {
  const isDue = ({ id, open }: OpenEdit) => open === 'whole' && due.has(id);
  const lines = [...groupedBy(operations, lineOf)];
  // What the server fails at most often comes last: it may fail at several.
  lines.sort(([, [a]], [, [b]]) => failuresApart(a) - failuresApart(b));
  for (const [line, own] of lines) {
    const place = placeOfWrite(own[0]);
    const next = held(place, line) ? null : nextOfLine(own, isDue, place === byHand);
    if (!next) continue;
    // Only a new request holds what was typed since.
    if (next.replaces.length > 0) next.replaces.push(...overtakenBy(next.request, operations));
    return next;
  }
  return null;
}
