import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findChromium } from './chromium.ts';

/** The tests open real pages. Finds Chromium, or installs it the way this machine allows. */

function run(command: string, ...args: string[]): boolean {
  console.log(`> ${command} ${args.join(' ')}`);
  return spawnSync(command, args, { stdio: 'inherit' }).status === 0;
}

function install(): boolean {
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    process.env.DEBIAN_FRONTEND = 'noninteractive';
    if (run('apt-get', 'update') && run('apt-get', 'install', '-y', '--no-install-recommends', 'chromium')) {
      return findChromium() !== null;
    }
  }
  return run('npx', 'playwright', 'install', 'chromium') && findChromium() !== null;
}

if (!findChromium() && !install()) {
  console.error(
    'The tests need Chromium and it could not be installed. Install it yourself (Debian: "sudo apt-get install ' +
      'chromium"), or set CHROMIUM_PATH to a Chromium or Chrome that is on this machine.',
  );
  process.exit(1);
}
