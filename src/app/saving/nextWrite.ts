import { groupedBy } from '@/app/groupedBy';
import { newUuid } from '@/app/uuid';
import {
  entriesOf,
  isEdit,
  isRequest,
  newestEntries,
  type OutboxRecord,
  placeOfRecord,
  untried,
  type WaitingEdit,
  type WaitingRequest,
} from './edits';

export type NextWrite = {
  request: WaitingRequest;
  /** The records whose edits the request has taken over. */
  replaces: string[];
};

type Options = {
  /** Places that must wait: they are being sent, or have just failed. */
  held: (place: string) => boolean;
  /** Edits made since are still being typed. */
  due: ReadonlySet<string>;
  /** The place that the user saves by hand. */
  byHand?: string;
};

export const isHalf = (record: OutboxRecord) => isEdit(record) && Boolean(record.half);

/** Puts edits and a request that was refused into a new request. */
export function combined(records: readonly OutboxRecord[], last: WaitingEdit): WaitingRequest {
  const { actor_id, scope, place, target } = last;
  const entries = newestEntries(target, records.flatMap(entriesOf));
  const extra = Object.assign({}, ...records.filter(isEdit).map((edit) => edit.with));
  return {
    id: newUuid(),
    actor_id,
    scope,
    place,
    target,
    method: 'put',
    endpoint: target.endpoint,
    payload: { ...target.body, ...extra, [target.list]: entries },
    description: target.description,
    ...untried,
    created_at: records.map(({ created_at }) => created_at).sort()[0] ?? last.created_at,
  };
}

export const reconciledEndpoints = [
  '/tavrel/attendance/daily',
  '/tavrel/attendance/day-pattern',
  '/tavrel/attendance/self/requests',
];

/** A write refused for its class period gets one more try with the header that lets the server match the schedule. */
function mayFitNow({ endpoint, last_error, schedule_reconciliation_attempted }: WaitingRequest): boolean {
  return (
    reconciledEndpoints.includes(endpoint) &&
    !schedule_reconciliation_attempted &&
    /schedul|subject period|class period/i.test(last_error)
  );
}

function nextOfPlace(records: readonly OutboxRecord[], { due, byHand }: Options): NextWrite | null {
  const requests = records.filter(isRequest);
  const isByHand = placeOfRecord(records[0] as OutboxRecord) === byHand;
  // What has been tried keeps its content and its key; newer edits go after it.
  const tried = requests.find((request) => request.status === 'pending' || mayFitNow(request));
  if (tried) return { request: tried, replaces: [] };
  const ready = records.filter(isEdit).filter((edit) => isByHand || (due.has(edit.id) && !isHalf(edit)));
  const last = ready.at(-1);
  if (last) {
    const taken = [...requests.filter(({ target }) => target), ...ready];
    return { request: combined(taken, last), replaces: taken.map(({ id }) => id) };
  }
  const [refused] = requests;
  return isByHand && refused ? { request: refused, replaces: [] } : null;
}

/** The next request that can go out, the oldest place first. */
export function nextWrite(records: readonly OutboxRecord[], options: Options): NextWrite | null {
  for (const [place, own] of groupedBy(records, placeOfRecord)) {
    const next = options.held(place) ? null : nextOfPlace(own, options);
    if (next) return next;
  }
  return null;
}
