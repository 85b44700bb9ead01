import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';
import { listen } from '../tools/listen.ts';

it('leaves the records alone while an older server has the port', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'second-server-'));
  const { address, close } = await listen(() => new Response());
  const database = join(folder, 'school.sqlite');
  const second = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, PORT: new URL(address).port, SCHOOL_DB: database },
  });
  expect(await text(second.stderr)).toContain("If this school's server runs already, stop it first.");
  expect(existsSync(database)).toBe(false);
  close();
  rmSync(folder, { recursive: true });
});

it('leaves all records in one file when its window is closed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'closed-window-'));
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, PORT: '0', SCHOOL_DB: join(folder, 'school.sqlite') },
  });
  await once(server.stdout, 'data');
  server.kill('SIGHUP');
  expect(await once(server, 'exit')).toEqual([0, null]);
  expect(readdirSync(folder)).toEqual(['school.sqlite']);
  rmSync(folder, { recursive: true });
});
