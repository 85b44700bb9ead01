import { type Browser, chromium } from 'playwright';
import { chromiumArgs, chromiumPath } from '../../tools/chromium.ts';

/** To close its windows takes it less than a second, on a busy machine some. */
const patience = 30_000;

const processes = new WeakMap<Browser, number>();

export async function launch(args: string[] = []): Promise<Browser> {
  const browser = await chromium.launch({ executablePath: chromiumPath(), args: [...chromiumArgs, ...args] });
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const main = processInfo.find(({ type }) => type === 'browser');
  if (main) processes.set(browser, main.id);
  return browser;
}

/** Chromium at times hangs as it closes a window. All of it is ended then, and the next journey opens another. */
export async function closeInTime(browser: Browser, close: () => Promise<unknown>): Promise<void> {
  const main = processes.get(browser);
  const timer = setTimeout(() => main && browser.isConnected() && process.kill(main, 'SIGKILL'), patience);
  await close().finally(() => clearTimeout(timer));
}
