import { serve } from '@hono/node-server';
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Page,
} from 'playwright';
import { createSchoolServer } from '../../server/app.ts';
import { chromiumPath } from '../../tools/chromium.ts';

const password = 'Paaralan-2026';
const noticeSeen = { key: 'nimbra_tavrel_privacy_notice', version: 'tavrel-ra10173-2026-09' };

/** A demo school on a port of its own, with the built client, and the people who use it in real browsers. */
export async function openSchool(now = '2026-10-06T09:05:00+08:00') {
  const server = createSchoolServer({
    databasePath: ':memory:',
    demoPassword: password,
    now,
    clientFolder: 'dist',
  });
  const listening = await new Promise<{ port: number; close: () => void }>((resolve) => {
    const http = serve({ fetch: server.fetch, port: 0, hostname: '127.0.0.1' }, ({ port }) =>
      resolve({ port, close: () => http.close() }),
    );
  });
  const address = `http://127.0.0.1:${listening.port}`;
  const browser: Browser = await chromium.launch({ executablePath: chromiumPath() });

  /** A person's own browser: nothing in it is shared with others. */
  async function newDevice(options: BrowserContextOptions = {}): Promise<BrowserContext> {
    const device = await browser.newContext({ baseURL: address, timezoneId: 'Asia/Manila', ...options });
    await device.addInitScript(({ key, version }) => localStorage.setItem(key, version), noticeSeen);
    return device;
  }

  async function signIn(page: Page, username: string, path = '/'): Promise<void> {
    await page.clock.install({ time: server.clock.now() });
    await page.goto(path);
    await page.getByLabel('Username or email address').fill(username);
    await page.getByLabel('Password', { exact: true }).fill(password);
    await page.getByRole('button', { name: 'Sign in securely' }).click();
    await page.locator('#main-content').waitFor();
  }

  return {
    address,
    db: server.db,
    clock: server.clock,
    password,
    newDevice,
    signIn,
    async close() {
      await browser.close();
      listening.close();
      server.close();
    },
  };
}
