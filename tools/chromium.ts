import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from 'playwright';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/**
 * On Ubuntu a file of that name may only say how to install the snap package, whose own /tmp hides what the tests
 * share with the browser.
 */
function isUsable(path: string): boolean {
  const { status, stdout } = spawnSync(path, ['--version'], { encoding: 'utf8', timeout: 20_000 });
  return status === 0 && !stdout.includes('snap');
}

/** Where Chromium is: a setting, the PATH, or where Playwright keeps its own. */
export function findChromium(): string | null {
  const setting = process.env.CHROMIUM_PATH;
  if (setting) return setting;
  const own = chromium.executablePath();
  // On Windows it needs no libraries, and doesn't tell its version.
  if (process.platform === 'win32') return existsSync(own) ? own : null;
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const places = folders.flatMap((folder) => names.map((name) => join(folder, name)));
  return [...places, own].find(isUsable) ?? null;
}

export function chromiumPath(): string {
  const path = findChromium();
  if (!path) {
    throw new Error('Chromium was not found. Run "npm run browser" or set CHROMIUM_PATH to the browser.');
  }
  return path;
}

/**
 * Debian's browser draws the menus of its address bar for every page, though nobody sees them: half the work of a test.
 * Playwright's own list of what to leave out gives way to this one, so its entries stand here too.
 */
const leftOut = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
];

export const chromiumArgs = [`--disable-features=${leftOut}`];
