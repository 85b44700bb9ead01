/*
 * Starts WebKit through its driver on a virtual screen and returns the same send and stop as the
 * starter of Firefox. The order is fixed: the driver inherits the screen's name, and commands need
 * the session that ask has opened.
 */
import { spawn } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Command } from './otherBrowser.ts';

const libraries = '/usr/lib/x86_64-linux-gnu';

function findBrowser(): string {
  const folder = readdirSync(libraries).find((name) => name.startsWith('webkit2gtk-'));
  if (!folder) throw new Error('WebKit was not found.');
  return join(libraries, folder, 'MiniBrowser');
}

/** A screen that nobody sees: this browser can't do without. */
async function startScreen() {
  // Xvfb picks a free number and writes it to descriptor 3, the fourth entry of stdio. A 7 becomes
  // the display “:7”.
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1366x900x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const number = await new Promise((resolve, reject) => {
    screen.once('error', reject);
    screen.stdio[3]?.once('data', (data) => resolve(String(data).trim()));
  });
  return { name: `:${number}`, stop: () => screen.kill() };
}

/**
 * The last part of a command's address; a command needs its entry here before send can take it.
 */
const paths: Record<string, string> = {
  Navigate: 'url',
  SetTimeouts: 'timeouts',
  ExecuteAsyncScript: 'execute/async',
  TakeScreenshot: 'screenshot',
};

export async function startWebkit(): Promise<{ send: Command; stop: () => Promise<void> }> {
  const screen = await startScreen();
  // Keeps test processes that run side by side apart, mostly: process 45,123 gets 20,000 + 5,123 =
  // 25,123.
  const port = 20_000 + (process.pid % 20_000);
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], {
    stdio: 'ignore',
    env: { ...process.env, DISPLAY: screen.name },
  });
  // Empty at first, so the request that creates the session goes to /session itself.
  let session = '';
  const ask = async (method: string, path: string, body?: object) => {
    const reply = await fetch(`http://127.0.0.1:${port}/session${session}${path}`, {
      method,
      body: body && JSON.stringify(body),
    });
    const { value } = await reply.json();
    if (!reply.ok) throw new Error(`WebKit: ${value?.message || value?.error}`);
    return value;
  };
  const options = { binary: findBrowser(), args: ['--automation'] };
  const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': options } };
  // The driver may not listen yet, so a failure is tried again after 200 ms; the 52nd one is
  // thrown.
  for (let tries = 0; !session; tries++) {
    try {
      session = `/${(await ask('POST', '', { capabilities })).sessionId}`;
    } catch (error) {
      if (tries > 50) throw error;
      await pause(200);
    }
  }
  return {
    send: (name, parameters) =>
      name === 'TakeScreenshot'
        ? ask('GET', `/${paths[name]}`)
        : ask('POST', `/${paths[name]}`, parameters ?? {}),
    async stop() {
      // An error here is ignored, so that driver and screen are still ended.
      await ask('DELETE', '').catch(() => undefined);
      driver.kill();
      screen.stop();
    },
  };
}
