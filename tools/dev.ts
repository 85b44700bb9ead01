import { spawn } from 'node:child_process';

/** By the file of the package, as Windows doesn't start its command without a shell. */
const start = (...args: string[]) => spawn(process.execPath, args, { stdio: 'inherit' });

/** The school server and the client side by side; each starts anew when its files change. */
const children = [
  start('node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'server/main.ts'),
  start('node_modules/vite/bin/vite.js'),
];

function stop(): void {
  for (const child of children) child.kill();
}

for (const child of children) child.on('exit', stop);
process.on('SIGINT', stop);
process.on('SIGTERM', stop);
