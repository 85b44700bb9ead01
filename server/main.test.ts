/*
 * Runs `server/main.ts` as a process of its own and checks its output, its answers, its exit code
 * and the files it leaves. Each test gives it a port and a database in a temporary folder through
 * the environment. The path to the script is relative, so the tests have to start in the project's
 * folder.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';
import { listen } from '../tools/listen.ts';
import { schemas } from './app.ts';
import { openDatabase } from './core/database.ts';

it('leaves the records alone while an older server has the port', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'second-server-'));
  const { address, close } = await listen(() => new Response());
  const database = join(folder, 'school.sqlite');
  const second = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, PORT: new URL(address).port, SCHOOL_DB: database },
  });
  // Waits until the process has closed its error output, so that the file is looked for after it
  // has given up.
  expect(await text(second.stderr)).toContain("If this school's server runs already, stop it first.");
  expect(existsSync(database)).toBe(false);
  close();
  rmSync(folder, { recursive: true });
});

it('stays closed by a clock that is behind the records, and opens once told that it is right', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'late-clock-'));
  const SCHOOL_DB = join(folder, 'school.sqlite');
  const { address, close } = await listen(() => new Response());
  // Just the address is wanted: its port was free a moment ago.
  close();
  const db = openDatabase(SCHOOL_DB, schemas);
  // One day ahead (86,400,000 ms), which puts the clock behind the records.
  const tomorrow = new Date(Date.now() + 86_400_000).toISOString();
  db.run("INSERT INTO audit_events (action, recorded_at, created_at) VALUES ('sign_in', :at, :at)", {
    at: tomorrow,
  });
  db.close();

  writeFileSync(join(folder, 'index.html'), 'The client');

  const answered = async (SCHOOL_NOW: string) => {
    const { port, origin } = new URL(address);
    const env = { ...process.env, PORT: port, SCHOOL_DB, SCHOOL_NOW, CLIENT_FOLDER: folder };
    const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], { env });
    // It speaks as soon as it can answer.
    await Promise.race([once(server.stdout, 'data'), once(server.stderr, 'data')]);
    const page = await (await fetch(origin)).text();
    const { status, headers } = await fetch(`${origin}/api/v1/auth/session`);
    server.kill();
    // The next call uses the same port and database, so this process has to be gone first.
    await once(server, 'exit');
    // A missing header becomes an empty text, whose date is NaN, and NaN > 0 is false.
    return { page, status, tellsTime: Date.parse(headers.get('X-Nimbra-School') ?? '') > 0 };
  };
  expect(await answered('')).toEqual({ page: 'The client', status: 503, tellsTime: false });
  expect(await answered('now')).toEqual({ page: 'The client', status: 401, tellsTime: true });
  rmSync(folder, { recursive: true });
});

// Windows ends it at once.
it.skipIf(process.platform === 'win32')('leaves one file, and no password in its closed window', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'closed-window-'));
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, PORT: '0', SCHOOL_DB: join(folder, 'school.sqlite'), DEMO_PASSWORD: 'Sikreto-1' },
  });
  expect(String(await once(server.stdout, 'data'))).not.toContain('Sikreto-1');
  server.kill('SIGHUP');
  // Exit code and signal. A process that the signal itself had ended would give [null, 'SIGHUP'].
  expect(await once(server, 'exit')).toEqual([0, null]);
  expect(readdirSync(folder)).toEqual(['school.sqlite']);
  rmSync(folder, { recursive: true });
});
