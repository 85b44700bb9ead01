import { type Context, Hono } from 'hono';
import { describeWrite, type Origin, recordEvent } from './audit.ts';
import type { Clock } from './clock.ts';
import type { Database } from './database.ts';
import { invalid, RequestError } from './errors.ts';
import { isRecord } from './fields.ts';
import { firstReply, keepReply, recordedTime } from './idempotency.ts';
import { type Call, type PublicCall, viewerOf } from './request.ts';

type Route = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

/** The requests of a feature: `GET /tavrel/rooms` and the function that answers it. */
export type Routes = Record<Route, (call: Call) => unknown>;
/** Requests that need no sign-in. */
export type PublicRoutes = Record<Route, (call: PublicCall) => unknown>;

/**
 * A reply that is more than `{data: …}`. What a handler returns is kept, also with an error status; to undo
 * what it has written it throws a `RequestError`.
 */
export class Reply {
  constructor(
    readonly body: Record<string, unknown> | Uint8Array<ArrayBuffer>,
    readonly status = 200,
    readonly type = 'application/json',
  ) {}
}

type Server = { db: Database; clock: Clock };

export function createApi(server: Server, routes: Routes[], publicRoutes: PublicRoutes[]): Hono {
  const api = new Hono();
  const all = [
    ...publicRoutes.flatMap((table) => Object.entries(table)).map((entry) => ({ entry, open: true })),
    ...routes.flatMap((table) => Object.entries(table)).map((entry) => ({ entry, open: false })),
  ];
  // `/rooms/options` must be tried before `/rooms/:id`.
  all.sort((one, other) =>
    one.entry[0].replaceAll(':', '~') < other.entry[0].replaceAll(':', '~') ? -1 : 1,
  );
  for (const { entry, open } of all) {
    const [method = '', path = ''] = entry[0].split(' ');
    const handler = entry[1] as (call: PublicCall) => unknown;
    api.on(method, path, async (context) => {
      const body = method === 'GET' ? {} : await readBody(context);
      return answer(server, context, { method, path, open, handler, body });
    });
  }
  api.notFound((context) => context.json({ message: 'This address does not exist.' }, 404));
  api.onError(refuse);
  return api;
}

type Request = {
  method: string;
  path: string;
  open: boolean;
  handler: (call: PublicCall) => unknown;
  body: Record<string, unknown>;
};

/**
 * Answers one request from start to end without a pause, so no other one sees or disturbs half of its work.
 * A write, its audit event and its stored reply are one transaction.
 */
function answer({ db, clock }: Server, context: Context, request: Request): Response {
  const { method, path, open, handler, body } = request;
  const header = (name: string) => context.req.header(name) ?? '';
  const now = clock.now();
  const query = context.req.query();
  const params = context.req.param() as Record<string, string>;
  const call: PublicCall & Partial<Call> = {
    db,
    now,
    params,
    query,
    body,
    recordedAt: recordedTime(header('X-Offline-Recorded-At'), now),
    origin: originOf(header),
    event: describeWrite(method, path, params),
  };
  if (!open) {
    const workMode = header('X-Nimbra-Work-Mode');
    call.viewer = viewerOf(db, { authorization: header('Authorization'), workMode, path, query });
    call.event.user_id = call.viewer.account.id;
    call.event.school_id = call.viewer.school_id || null;
  }
  if (method === 'GET') return send(asReply(handler(call)));

  const key = header('Idempotency-Key');
  const write =
    call.viewer && key ? { userId: call.viewer.account.id, key, method, path: context.req.path } : null;
  return db.transaction(() => {
    const first = write && firstReply(db, write);
    if (first) return send(new Reply(JSON.parse(first.body), first.status));
    const reply = asReply(handler(call));
    recordEvent(db, call.event, call.origin, call);
    // A refused write changed nothing: the user may repair the cause and send it again under its key.
    if (write && reply.status < 400) keepReply(db, write, reply.status, JSON.stringify(reply.body), now);
    return send(reply);
  });
}

async function readBody(context: Context): Promise<Record<string, unknown>> {
  const text = await context.req.text();
  if (!text) return {};
  try {
    const body: unknown = JSON.parse(text);
    if (isRecord(body)) return body;
  } catch {
    // Answered below, like every body that isn't a record.
  }
  throw invalid({ body: ['The request body must be a JSON record.'] });
}

function originOf(header: (name: string) => string): Origin {
  const named = (name: string) => header(name).slice(0, 255) || null;
  return {
    client_source: named('X-Client-Source'),
    device_id: named('X-Device-Id'),
    device_name: named('X-Device-Name'),
  };
}

function asReply(result: unknown): Reply {
  return result instanceof Reply ? result : new Reply({ data: result ?? null });
}

function send({ body, status, type }: Reply): Response {
  const headers = { 'Content-Type': type, 'Cache-Control': 'no-store' };
  return new Response(body instanceof Uint8Array ? body : JSON.stringify(body), { status, headers });
}

function refuse(error: Error, context: Context): Response {
  const known = error instanceof RequestError ? error : refusedByDatabase(error);
  if (known) return context.json({ message: known.message, errors: known.errors }, known.status);
  console.error(`${context.req.method} ${context.req.path}`, error);
  return context.json({ message: 'The server could not complete this request.' }, 500);
}

/** The database's own rules are the last check of a value. */
function refusedByDatabase(error: Error): RequestError | null {
  // Of several columns that must be unique together, the last one is what the user has named.
  const taken = /UNIQUE constraint failed: .*\.(\w+)/.exec(error.message);
  if (taken?.[1]) return invalid({ [taken[1]]: ['This value is already in use.'] });
  const emptied = /NOT NULL constraint failed: \w+\.(\w+)/.exec(error.message);
  if (emptied?.[1]) return invalid({ [emptied[1]]: ['This value is required.'] });
  if (error.message.includes('FOREIGN KEY constraint failed'))
    return new RequestError(422, 'A linked record was not found.');
  return null;
}
