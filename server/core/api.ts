import { type Context, Hono } from 'hono';
import { formerValuesHeader } from '../../src/app/http/formerValues.ts';
import { type Links, recordingDecision } from './accessDecisions.ts';
import { describeWrite, type Origin } from './audit.ts';
import { readForm, readRecord } from './body.ts';
import type { Callers } from './callers.ts';
import type { Clock } from './clock.ts';
import { recordWrite } from './corrections.ts';
import type { Database } from './database.ts';
import { enteredAt } from './deviceTimes.ts';
import { forbidden, invalid, RequestError, whereElse } from './errors.ts';
import { firstReply, keepReply, takeBack } from './idempotency.ts';
import type { Asked, Call, PublicCall, Viewer } from './request.ts';
import { stepsOf } from './steps.ts';

type Route = `${'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

export type Handler<C> = (call: C) => unknown;
/** For a form that brings files: the most bytes that it may have. */
export type Upload = { most: number; answer: Handler<Call> };

/** Who may call, and the function that answers them. */
export type NamedRoute = {
  callers: Callers;
  answer: Handler<Call> | Upload;
  /** A move in a game, some every second: no record of the school, and known again by the game itself. */
  isPlay?: boolean;
  /** Whether what a former reply told has been undone since. See `undoable`. */
  isUndone?: (call: Call, told: unknown) => boolean;
};

/** The requests of a feature: `GET /tavrel/rooms`, whom it is for and what answers it. */
export type Routes = Record<Route, NamedRoute>;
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
  viewerOf(db: Database, asked: Asked, callers: Callers): Viewer;
  linksOf: Links;
};

export function createApi(server: Server, routes: Routes[], publicRoutes: PublicRoutes[]): Hono {
  const api = new Hono();
  const all = [
    ...publicRoutes.flatMap(Object.entries<Handler<PublicCall>>).map(([route, answer]) => ({
      route,
      answer,
      callers: null,
      isPlay: false,
      isUndone: undefined,
    })),
    ...routes.flatMap(Object.entries<NamedRoute>).map(([route, named]) => ({ route, ...named })),
  ];
  // `/rooms/options` must be tried before `/rooms/:id`.
  all.sort((one, other) => (one.route.replaceAll(':', '~') < other.route.replaceAll(':', '~') ? -1 : 1));
  for (const { route, answer: given, callers, isPlay = false, isUndone } of all) {
    const [method = '', path = ''] = route.split(' ');
    const upload = typeof given === 'function' ? null : given;
    const handler = (upload?.answer ?? given) as Handler<PublicCall>;
    api.on(method, path, async (context) => {
      const request = context.req.raw;
      // Nobody can tell any more once the sender has left.
      const from = { address: addressOf(context), site: siteOf(context) };
      // A stranger's files aren't even read.
      const isStranger =
        upload &&
        callers &&
        !callers.include(server.viewerOf(server.db, askedBy(context, path, server.clock.now()), callers));
      const body =
        method === 'GET' || isStranger
          ? {}
          : upload
            ? await readForm(request, upload.most)
            : await readRecord(request);
      await ownTurn(context);
      return answer(server, context, { method, path, callers, handler, body, isPlay, isUndone, ...from });
    });
  }
  api.notFound((context) => context.json({ message: 'This address does not exist.' }, 404));
  api.onError(refuse);
  return api;
}

type Arrived = {
  method: string;
  path: string;
  /** Null for a request that needs no sign-in. */
  callers: Callers | null;
  handler: Handler<PublicCall>;
  body: Record<string, unknown>;
  isPlay: boolean;
  isUndone: NamedRoute['isUndone'];
  address: string;
  site: string;
};

/**
 * Answers one request from start to end without a pause, so no other one sees or disturbs half of its work; only an answer
 * in `Steps` lets others in between. A write, its audit event and its stored reply are one transaction.
 */
async function answer(server: Server, context: Context, arrived: Arrived): Promise<Response> {
  const { db, clock } = server;
  const { method, path, callers, body, address, site } = arrived;
  const header = (name: string) => context.req.header(name) ?? '';
  const now = clock.now();
  const params = context.req.param() as Record<string, string>;
  const steps: (() => unknown)[] = [];
  const call: PublicCall & Partial<Call> = {
    db,
    now,
    params,
    query: context.req.query(),
    body,
    formerValues: new URLSearchParams(header(formerValuesHeader)),
    recordedAt: now.toISOString(),
    replayKey: (header('X-Offline-Reconcile') === '1' && header('Idempotency-Key')) || null,
    afterwards: (step) => steps.push(step),
    address,
    site,
    origin: originOf(header, address),
    event: describeWrite(method, path, params),
    corrections: { made: [], areAll: false },
  };
  if (!callers) return send(await carryOut(server, context, arrived, call, steps));

  const viewer = server.viewerOf(db, askedBy(context, path, now), callers);
  call.viewer = viewer;
  call.recordedAt = enteredAt({ ...call, viewer }, header('X-Offline-Recorded-At'));
  call.event.user_id = viewer.account.id;
  call.event.school_id = viewer.school_id || null;
  const asked = { ...call, viewer, method, route: context.req.path.replace(/^\/api\/v1/, ''), callers };
  return send(
    await recordingDecision(asked, server.linksOf, () => {
      if (!callers.include(viewer)) {
        throw forbidden(viewer.otherFunctions.some(callers.include) ? whereElse : undefined);
      }
      return carryOut(server, context, arrived, call, steps);
    }),
  );
}

async function carryOut(
  { db }: Server,
  context: Context,
  { method, handler, isPlay, isUndone }: Arrived,
  call: PublicCall & Partial<Call>,
  afterwards: (() => unknown)[],
): Promise<Reply> {
  // Outside of a transaction, each of its reads would lock the file and unlock it again.
  if (method === 'GET' || isPlay) {
    const steps = stepsOf(() => handler(call));
    const takeStep = (outcome?: unknown) => db.transaction(() => steps.next(outcome));
    let step = takeStep();
    while (!step.done) step = takeStep(await step.value);
    return asReply(step.value);
  }

  const header = (name: string) => context.req.header(name) ?? '';
  const key = header('Idempotency-Key');
  const write = call.viewer &&
    key && {
      userId: call.viewer.account.id,
      key,
      method,
      path: context.req.path,
      // What a device sends again by itself was pressed once.
      isUndone: isUndone && ((told: unknown) => !call.replayKey && isUndone(call as Call, told)),
    };
  const replaced = header('X-Replaces-Key');
  const done = write && replaced && takeBack(db, write, replaced.split(','), call.now);
  if (done) return new Reply(done, 409);
  const steps = stepsOf(() => handler(call));
  const takeStep = (outcome: unknown) =>
    db.transaction(() => {
      const first = write && firstReply(db, write);
      if (first) return new Reply(first.body, first.status);
      const { done, value } = steps.next(outcome);
      if (!done) return value;
      const reply = asReply(value);
      recordWrite(call);
      // A refused write changed nothing: the user may repair the cause and send it again under its key.
      if (write && reply.status < 400) keepReply(db, write, reply.status, reply.body, call.now);
      return reply;
    });
  let taken = takeStep(undefined);
  while (!(taken instanceof Reply)) taken = takeStep(await taken);
  for (const step of afterwards) void Promise.resolve().then(step).catch(console.error);
  return taken;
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

/** The bodies of hundreds may arrive together; `turns.ts` says whose work begins. */
const ownTurn = async ({ env }: Context): Promise<void> => env?.ownTurn?.();

const peerOf = ({ env }: Context): string => env?.incoming?.socket.remoteAddress ?? '';

/** A web server on this machine passes requests on for others, and adds whom they came from and what they asked. */
function passedOn(context: Context, header: string): string {
  const isOurs = /^(::1|(::ffff:)?127\.)/.test(peerOf(context));
  return (isOurs && context.req.header(header)?.split(',').at(-1)?.trim()) || '';
}

function originOf(header: (name: string) => string, address: string): Origin {
  const named = (name: string) => header(name).slice(0, 255) || null;
  return {
    client_source: named('X-Client-Source'),
    device_id: named('X-Device-Id'),
    device_name: named('X-Device-Name'),
    ip_address: address || null,
  };
}

function asReply(result: unknown): Reply {
  return result instanceof Reply ? result : new Reply({ data: result ?? null });
}

/** With its length, a short reply isn't compressed: that would cost more than it saves. */
function send({ body, status, headers }: Reply): Response {
  const bytes = body instanceof Uint8Array ? body : Buffer.from(JSON.stringify(body));
  return new Response(bytes, {
    status,
    headers: {
      'Content-Type': 'application/json',
      'Content-Length': String(bytes.length),
      'Cache-Control': 'no-store',
      ...headers,
    },
  });
}

function refuse(error: Error, context: Context): Response {
  const known = error instanceof RequestError ? error : refusedByDatabase(error);
  if (known) {
    const { message, status, details } = known;
    const { errors = {}, conflicts, code = null, headers } = details;
    return context.json({ message, errors, conflicts, code }, status, headers);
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
