import { spawn } from 'node:child_process';

/** The school server and the client side by side; each starts anew when its files change. */
const children = [
  spawn('tsx', ['watch', '--clear-screen=false', 'server/main.ts'], { stdio: 'inherit' }),
  spawn('vite', { stdio: 'inherit' }),
];

function stop(): void {
  for (const child of children) child.kill();
}

for (const child of children) child.on('exit', stop);
process.on('SIGINT', stop);
process.on('SIGTERM', stop);
