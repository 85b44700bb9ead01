/*
 * Starts Firefox on a new profile and speaks to it over a local socket. portIn waits until the
 * port is known, send writes numbered commands, and the socket's handler cuts what comes back into
 * replies and gives them to the promise waiting under that number. The session is opened before
 * startFirefox returns, so its caller can send at once, and must call stop in the end.
 */
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Command } from './otherBrowser.ts';

const settings = {
  'marionette.port': 0,
  'browser.shell.checkDefaultBrowser': false,
  'datareporting.policy.dataSubmissionEnabled': false,
  'app.update.disabledForTesting': true,
};

/** The port that Firefox has chosen stands in its profile, once it listens there. */
async function portIn(profile: string): Promise<number> {
  const file = join(profile, 'MarionetteActivePort');
  for (let tries = 0; tries < 300; tries++) {
    // A missing file gives false and an empty one 0, and both lead to another try, for about 30
    // seconds in all.
    const port = existsSync(file) && Number(readFileSync(file, 'utf8'));
    if (port) return port;
    await pause(100);
  }
  throw new Error('Firefox did not start.');
}

/** Firefox without a window. It takes WebDriver's commands as `length:[0, id, name, parameters]`. */
export async function startFirefox(): Promise<{ send: Command; stop: () => Promise<void> }> {
  const profile = mkdtempSync(join(tmpdir(), 'firefox-'));
  const lines = Object.entries(settings).map(
    ([name, value]) => `user_pref(${JSON.stringify(name)}, ${value});`,
  );
  writeFileSync(join(profile, 'user.js'), lines.join('\n'));
  const firefox = spawn(
    'firefox-esr',
    ['--headless', '--marionette', '--no-remote', '--profile', profile, 'about:blank'],
    { stdio: 'ignore', env: { ...process.env, MOZ_HEADLESS_WIDTH: '1366', MOZ_HEADLESS_HEIGHT: '900' } },
  );
  // Listens from the start, so that stop doesn't wait forever for a Firefox that has already
  // ended.
  const ended = new Promise((resolve) => firefox.once('exit', resolve));
  const stop = async () => {
    firefox.kill();
    await ended;
    rmSync(profile, { recursive: true, force: true });
  };

  const waiting = new Map<number, (reply: { error: { message: string } | null; value: unknown }) => void>();
  const socket = connect(await portIn(profile), '127.0.0.1');
  let received = Buffer.alloc(0);
  socket.on('data', (data) => {
    received = Buffer.concat([received, data]);
    for (;;) {
      // Data may hold part of a reply or several. For `5:[1,2]`, start is 2 and end 7; with fewer
      // than 7 bytes, or no colon yet, what came is kept for the next time.
      const start = received.indexOf(':') + 1;
      const end = start + Number(received.subarray(0, start - 1).toString());
      if (!start || received.length < end) return;
      const reply = JSON.parse(received.subarray(start, end).toString());
      received = received.subarray(end);
      // The first one only greets.
      if (Array.isArray(reply)) waiting.get(reply[1])?.({ error: reply[2], value: reply[3] });
    }
  });

  let last = 0;
  const send: Command = (name, parameters = {}) =>
    new Promise((resolve, reject) => {
      const id = ++last;
      waiting.set(id, ({ error, value }) => {
        waiting.delete(id);
        if (error) reject(new Error(`Firefox: ${error.message}`));
        else resolve((value as { value?: unknown } | null)?.value ?? value);
      });
      const text = JSON.stringify([0, id, `WebDriver:${name}`, parameters]);
      // The length counts bytes, not characters: an “é” in a script counts as two.
      socket.write(`${Buffer.byteLength(text)}:${text}`);
    });
  await send('NewSession', {});
  return { send, stop };
}
