import { existsSync } from 'node:fs';
import type { Browser, BrowserContext, BrowserContextOptions, Page } from 'playwright';
import { openCopiedSchool, demoPassword as password } from '../../server/testSchool.ts';
import { answerPrompts } from '../../tools/answerPrompts.ts';
import { listen } from '../../tools/listen.ts';
import { closeInTime, launch } from './browser.ts';
import { pressByHand } from './hand.ts';

export const menuItem = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Main menu' }).getByRole('link', { name, exact: true });

let usual: Browser | undefined;

/** Serves all journeys of this process, and ends with it. */
async function usualBrowser(): Promise<Browser> {
  if (!usual?.isConnected()) usual = await launch();
  return usual;
}

type DeviceOptions = BrowserContextOptions & { minutesFast?: number };

export type School = Awaited<ReturnType<typeof openSchool>>;

/** A demo school on a port of its own, with the built client, and the people who use it in real browsers. */
export async function openSchool({
  now = '2026-10-06T09:05:00+08:00',
  clientFolder = process.env.CLIENT_FOLDER ?? 'dist',
  browserArgs = undefined as string[] | undefined,
} = {}) {
  if (!existsSync(`${clientFolder}/index.html`)) {
    throw new Error(
      `There is no client in ${clientFolder}: run "npm run build" and "npm run build:shell-demo".`,
    );
  }
  const server = openCopiedSchool({ now, clientFolder });
  // The review of learners' check-ins would come up by itself, over any page of a teacher.
  server.db.run('DELETE FROM attendance_requests');
  const { address, close: stopListening } = await listen(server.fetch);
  const browser = browserArgs ? await launch(browserArgs) : await usualBrowser();
  const devices: BrowserContext[] = [];

  /**
   * A person's own browser: nothing in it is shared with others. Its clock shows the school's time, or is wrong by the
   * minutes given. To store the client takes it longer than most journeys: only those that leave the network, or are
   * about that, say `serviceWorkers: 'allow'`.
   */
  async function newDevice({ minutesFast = 0, ...options }: DeviceOptions = {}): Promise<BrowserContext> {
    const device = await browser.newContext({
      baseURL: address,
      timezoneId: 'Asia/Manila',
      serviceWorkers: 'block',
      ...options,
    });
    devices.push(device);
    device.once('page', pressByHand);
    device.setDefaultTimeout(120_000);
    await device.clock.install({ time: server.clock.now().getTime() + minutesFast * 60_000 });
    await answerPrompts(device, server.db);
    return device;
  }

  /** Fills in the sign-in form on the page and sends it, whatever comes of it. */
  async function giveCredentials(page: Page, username: string, secret = password): Promise<void> {
    await page.getByLabel('Username or email address').fill(username);
    await page.getByLabel('Password', { exact: true }).fill(secret);
    await page.getByRole('button', { name: 'Sign in securely' }).click();
  }

  async function signIn(page: Page, username: string, path = '/'): Promise<void> {
    await page.goto(path);
    await giveCredentials(page, username);
    await page.locator('#main-content').waitFor();
  }

  async function signOut(page: Page): Promise<void> {
    await page.locator('.account-button').click();
    await page.getByRole('button', { name: 'Sign out' }).click();
    // Without a connection it asks first.
    const anyway = page.getByRole('button', { name: 'Sign out anyway' });
    const signedOut = page.getByRole('button', { name: 'Sign in securely' });
    await anyway.or(signedOut).waitFor();
    if (await anyway.isVisible()) await anyway.click();
    await signedOut.waitFor();
  }

  /** Waits until the device has what a school day without network needs. */
  async function prepareForOffline(page: Page): Promise<void> {
    await page.evaluate(() => navigator.serviceWorker.ready);
    await page.getByRole('button', { name: 'Open synchronization details' }).click();
    // The download leaves most of the line to the page.
    await page.getByText('Offline workspace secured').waitFor({ timeout: 150_000 });
    await page.keyboard.press('Escape');
  }

  return {
    address,
    db: server.db,
    clock: server.clock,
    password,
    newDevice,
    giveCredentials,
    signIn,
    signOut,
    prepareForOffline,
    async close() {
      await closeInTime(browser, async () => {
        // At times it crashes instead: the window is closed then, too.
        await Promise.allSettled(devices.map((device) => device.close()));
        if (browserArgs) await browser.close();
      });
      stopListening();
      server.close();
    },
  };
}
