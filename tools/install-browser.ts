import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { findChromium } from './chromium.ts';

/**
 * The tests open real pages. Finds Chromium, or installs it the way this machine allows; with `--all` also Firefox and
 * WebKit, which only Debian has in a form that takes commands.
 */

const system = '/etc/os-release';
const isRoot = process.getuid?.() === 0;
const isDebian = existsSync(system) && /^ID="?debian"?$/m.test(readFileSync(system, 'utf8'));

function run(command: string, ...args: string[]): boolean {
  console.log(`> ${command} ${args.join(' ')}`);
  return spawnSync(command, args, { stdio: 'inherit' }).status === 0;
}

function installPackages(...names: string[]): void {
  process.env.DEBIAN_FRONTEND = 'noninteractive';
  run('apt-get', 'update');
  run('apt-get', 'install', '-y', '--no-install-recommends', ...names);
}

function install(): boolean {
  if (isRoot && isDebian) {
    installPackages('chromium');
    if (findChromium()) return true;
  }
  // With the libraries that it needs, where we may install them.
  // By its own file, as Windows doesn't start `npx` without a shell.
  const playwright = [process.execPath, 'node_modules/playwright/cli.js'] as const;
  run(...playwright, 'install', ...(isRoot ? ['--with-deps'] : []), 'chromium');
  return findChromium() !== null;
}

if (!findChromium() && !install()) {
  console.error(`
The tests need Chromium, and it could not be installed. One of these helps:
  Debian:  sudo apt-get install chromium
  Ubuntu:  npx playwright install chromium && sudo npx playwright install-deps chromium
  or set CHROMIUM_PATH to a Chromium or Chrome that is on this machine.
`);
  process.exit(1);
}

const others = { 'firefox-esr': 'firefox-esr', WebKitWebDriver: 'webkit2gtk-driver', Xvfb: 'xvfb' };
const isMissing = (program: string) => spawnSync('which', [program]).status !== 0;

if (process.argv.includes('--all') && Object.keys(others).some(isMissing)) {
  if (isRoot && isDebian) installPackages(...Object.values(others));
  if (Object.keys(others).some(isMissing)) {
    console.error(`
Firefox and WebKit are needed too. On Debian:  sudo apt-get install ${Object.values(others).join(' ')}
`);
    process.exit(1);
  }
}
