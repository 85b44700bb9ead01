import { copyFileSync, existsSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, inject } from 'vitest';
import { createSchoolServer } from './app.ts';

type Answer = { status: number; message?: string; errors?: Record<string, string[]>; data: Body };
// biome-ignore lint/suspicious/noExplicitAny: a test reads whatever the reply holds
type Body = any;
export type Send = (
  method: string,
  path: string,
  body?: Record<string, unknown> | FormData,
  headers?: Record<string, string>,
) => Promise<Answer>;

/** What a request brings that must succeed. */
export async function dataOf(reply: ReturnType<Send>): Promise<Body> {
  const { status, message, errors, data } = await reply;
  expect([status, message, errors]).toEqual([200, message, undefined]);
  return data;
}

/** The requests of someone who acts in one of several functions. */
export const inMode =
  (send: Send, mode: string): Send =>
  (method, path, body) =>
    send(method, path, body, { 'X-Nimbra-Work-Mode': mode });

export const demoPassword = 'Paaralan-2026';

const usualTime = '2026-10-06T09:05:00+08:00';
type SchoolSettings = Omit<
  Parameters<typeof createSchoolServer>[0],
  'databasePath' | 'demoPassword' | 'now'
> & { now: string };
let copies = 0;

/** A school with a database of its own. Filling one takes seconds, so each test gets a copy of one for the whole run. */
export function openCopiedSchool({ now, schoolSize = 'small', ...settings }: SchoolSettings) {
  const original = join(inject('seededSchools'), `${schoolSize} ${now.replaceAll(':', '')}.sqlite`);
  copies += 1;
  const copy = `${original}.${process.pid}.${copies}`;
  if (!existsSync(original)) {
    createSchoolServer({ databasePath: copy, demoPassword, now, schoolSize }).close();
    // Other test files may be at it too: they find a whole school or none.
    renameSync(copy, original);
  }
  copyFileSync(original, copy);
  const server = createSchoolServer({ databasePath: copy, demoPassword, now, ...settings });
  // It doesn't have to outlast a power cut, which each write would wait for.
  server.db.get('PRAGMA synchronous = OFF');
  return {
    ...server,
    close() {
      server.close();
      rmSync(copy, { force: true });
    },
  };
}

/** A demo school on a Tuesday morning, and the requests that people there send. */
export function openTestSchool({ now = usualTime, ...settings }: Partial<SchoolSettings> = {}) {
  const server = openCopiedSchool({ now, ...settings });
  // Time passes only when a test says so, however long a busy machine takes.
  const { clock } = server;
  clock.set = (moment) => {
    const time = new Date(moment ?? Date.now());
    clock.now = () => new Date(time);
  };
  clock.set(now);

  const sendAs =
    (token: string): Send =>
    async (method, path, body, headers) => {
      const request = new Request(`http://school.test/api/v1${path}`, {
        method,
        headers: { ...(token ? { Authorization: `Bearer ${token}` } : {}), ...headers },
        body: body instanceof FormData ? body : body && JSON.stringify(body),
      });
      const reply = await server.fetch(request);
      return { status: reply.status, ...((await reply.json()) as object) } as Answer;
    };

  const send = sendAs('');
  const signIn = async (identifier: string): Promise<Send> => {
    const { data } = await send('POST', '/auth/login', { identifier, password: demoPassword });
    return sendAs(data.access_token);
  };
  return { server, send, sendAs, signIn };
}
