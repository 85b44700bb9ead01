import { type Context, Hono } from 'hono';
import { describeWrite, type Origin, recordEvent } from './audit.ts';
import { readForm, readRecord } from './body.ts';
import { type Clock, madeAt } from './clock.ts';
import type { Database } from './database.ts';
import { invalid, RequestError } from './errors.ts';
import { firstReply, keepReply, takeBack } from './idempotency.ts';
import type { Asked, Call, PublicCall, Viewer } from './request.ts';

type Route = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

type Handler<C> = (call: C) => unknown;
/** For a form that brings files: the most bytes that it may have. */
export type Upload = { most: number; answer: Handler<Call> };

/** The requests of a feature: `GET /tavrel/rooms` and the function that answers it. */
export type Routes = Record<Route, Handler<Call> | Upload>;
/** Requests that need no sign-in. */
export type PublicRoutes = Record<Route, Handler<PublicCall>>;

/**
 * A reply that is more than `{data: …}`. What a handler returns is kept, also with an error status; to undo
 * what it has written it throws a `RequestError`.
 */
export class Reply {
  constructor(
    readonly body: Record<string, unknown> | Uint8Array<ArrayBuffer>,
    readonly status = 200,
    readonly headers: Record<string, string> = {},
  ) {}
}

type Server = {
  db: Database;
  clock: Clock;
  /** Refuses whoever isn't signed in. */
  viewerOf(db: Database, asked: Asked): Viewer;
};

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
    const upload = typeof entry[1] === 'function' ? null : entry[1];
    const handler = (upload?.answer ?? entry[1]) as Handler<PublicCall>;
    api.on(method, path, async (context) => {
      const request = context.req.raw;
      // A stranger's files aren't even read.
      if (upload) server.viewerOf(server.db, askedBy(context, path, server.clock.now()));
      const body =
        method === 'GET' ? {} : upload ? await readForm(request, upload.most) : await readRecord(request);
      return answer(server, context, { method, path, open, handler, body });
    });
  }
  api.notFound((context) => context.json({ message: 'This address does not exist.' }, 404));
  api.onError(refuse);
  return api;
}

type Arrived = {
  method: string;
  path: string;
  open: boolean;
  handler: Handler<PublicCall>;
  body: Record<string, unknown>;
};

/**
 * Answers one request from start to end without a pause, so no other one sees or disturbs half of its work.
 * A write, its audit event and its stored reply are one transaction.
 */
function answer({ db, clock, viewerOf }: Server, context: Context, arrived: Arrived): Response {
  const { method, path, open, handler, body } = arrived;
  const header = (name: string) => context.req.header(name) ?? '';
  const now = clock.now();
  const params = context.req.param() as Record<string, string>;
  const recorded = header('X-Offline-Recorded-At');
  const steps: (() => unknown)[] = [];
  const call: PublicCall & Partial<Call> = {
    db,
    now,
    params,
    query: context.req.query(),
    body,
    recordedAt: madeAt(recorded, now),
    afterwards: (step) => steps.push(step),
    address: addressOf(context),
    site: siteOf(context),
    origin: originOf(header),
    event: describeWrite(method, path, params),
  };
  if (!open) {
    call.viewer = viewerOf(db, askedBy(context, path, now));
    call.event.user_id = call.viewer.account.id;
    call.event.school_id = call.viewer.school_id || null;
  }
  // Outside of a transaction, each of its reads would lock the file and unlock it again.
  if (method === 'GET') return send(asReply(db.transaction(() => handler(call))));

  const key = header('Idempotency-Key');
  const write =
    call.viewer && key ? { userId: call.viewer.account.id, key, method, path: context.req.path } : null;
  const replaced = header('X-Replaces-Key');
  const done = write && replaced && takeBack(db, write, replaced.split(','), now);
  if (done) return send(new Reply(done, 409));
  const reply = db.transaction(() => {
    const first = write && firstReply(db, write);
    if (first) return new Reply(JSON.parse(first.body), first.status);
    const reply = asReply(handler(call));
    recordEvent(db, call.event, call.origin, call);
    // A refused write changed nothing: the user may repair the cause and send it again under its key.
    if (write && reply.status < 400) keepReply(db, write, reply.status, JSON.stringify(reply.body), now);
    return reply;
  });
  for (const step of steps) void Promise.resolve().then(step).catch(console.error);
  return send(reply);
}

function askedBy({ req }: Context, path: string, now: Date): Asked {
  const workMode = req.header('X-Nimbra-Work-Mode') ?? '';
  return { authorization: req.header('Authorization') ?? '', workMode, path, query: req.query(), now };
}

function addressOf(context: Context): string {
  return passedOn(context, 'X-Forwarded-For') || peerOf(context);
}

function siteOf(context: Context): string {
  const set = process.env.VITE_WEB_ORIGIN?.trim();
  if (set) return set.replace(/\/+$/, '');
  const { protocol, host } = new URL(context.req.url);
  const scheme = passedOn(context, 'X-Forwarded-Proto') === 'https' ? 'https:' : protocol;
  return `${scheme}//${passedOn(context, 'X-Forwarded-Host') || host}`;
}

const peerOf = ({ env }: Context): string => env?.incoming?.socket.remoteAddress ?? '';

/** A web server on this machine passes requests on for others, and adds whom they came from and what they asked. */
function passedOn(context: Context, header: string): string {
  const isOurs = /^(::1|(::ffff:)?127\.)/.test(peerOf(context));
  return (isOurs && context.req.header(header)?.split(',').at(-1)?.trim()) || '';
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

function send({ body, status, headers }: Reply): Response {
  return new Response(body instanceof Uint8Array ? body : JSON.stringify(body), {
    status,
    headers: { 'Content-Type': 'application/json', 'Cache-Control': 'no-store', ...headers },
  });
}

function refuse(error: Error, context: Context): Response {
  const known = error instanceof RequestError ? error : refusedByDatabase(error);
  if (known) {
    const { message, errors, status, headers } = known;
    return context.json({ message, errors }, status, headers);
  }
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
