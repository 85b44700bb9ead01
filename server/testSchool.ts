import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { createSchoolServer } from './app.ts';
import type { SchoolSize } from './seed/index.ts';

type Answer = { status: number; message?: string; errors?: Record<string, string[]>; data: Body };
// biome-ignore lint/suspicious/noExplicitAny: a test reads whatever the reply holds
type Body = any;
export type Send = (
  method: string,
  path: string,
  body?: Record<string, unknown> | FormData,
  headers?: Record<string, string>,
) => Promise<Answer>;

export const demoPassword = 'Paaralan-2026';

const now = '2026-10-06T09:05:00+08:00';
const folder = mkdtempSync(join(tmpdir(), 'test-school-'));
const seeded = new Map<SchoolSize, string>();
let copies = 0;
afterAll(() => rmSync(folder, { recursive: true }));

/** Filling a school takes half a second, so it is done once and each test gets a copy. */
function copyOfSchool(schoolSize: SchoolSize = 'small'): string {
  const original = seeded.get(schoolSize) ?? join(folder, `${schoolSize}.sqlite`);
  if (!seeded.has(schoolSize)) {
    createSchoolServer({ databasePath: original, demoPassword, now, schoolSize }).close();
    seeded.set(schoolSize, original);
  }
  copies += 1;
  const copy = join(folder, `${copies}.sqlite`);
  copyFileSync(original, copy);
  return copy;
}

/** A demo school on a Tuesday morning, and the requests that people there send. */
export function openTestSchool(settings: Partial<Parameters<typeof createSchoolServer>[0]> = {}) {
  const server = createSchoolServer({
    databasePath: copyOfSchool(settings.schoolSize),
    demoPassword,
    now,
    ...settings,
  });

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
