import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { findChromium } from './chromium.ts';

/** The tests open real pages. Finds Chromium, or installs it the way this machine allows. */

const system = '/etc/os-release';
const isRoot = process.getuid?.() === 0;
const isDebian = existsSync(system) && /^ID="?debian"?$/m.test(readFileSync(system, 'utf8'));

function run(command: string, ...args: string[]): boolean {
  console.log(`> ${command} ${args.join(' ')}`);
  return spawnSync(command, args, { stdio: 'inherit' }).status === 0;
}

function install(): boolean {
  if (isRoot && isDebian) {
    process.env.DEBIAN_FRONTEND = 'noninteractive';
    run('apt-get', 'update');
    run('apt-get', 'install', '-y', '--no-install-recommends', 'chromium');
    if (findChromium()) return true;
  }
  // With the libraries that it needs, where we may install them.
  run('npx', 'playwright', 'install', ...(isRoot ? ['--with-deps'] : []), 'chromium');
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
