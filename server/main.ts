import { serve } from '@hono/node-server';
import { createSchoolServer } from './app.ts';
import { UnusableDatabase } from './core/database.ts';
import { demoAccounts } from './seed/index.ts';

const {
  PORT = '4310',
  HOST = '127.0.0.1',
  SCHOOL_DB = '.data/school.sqlite',
  DEMO_PASSWORD = 'Nimbra-demo-2026',
  SCHOOL_NOW,
  CLIENT_FOLDER = 'dist',
} = process.env;

function openSchool() {
  try {
    return createSchoolServer({
      databasePath: SCHOOL_DB,
      demoPassword: DEMO_PASSWORD,
      schoolSize: process.env.SCHOOL_SIZE === 'large' ? 'large' : 'small',
      now: SCHOOL_NOW || null,
      clientFolder: CLIENT_FOLDER,
    });
  } catch (error) {
    if (!(error instanceof UnusableDatabase)) throw error;
    console.error(error.message);
    process.exit(1);
  }
}

const school = openSchool();

const server = serve({ fetch: school.fetch, port: Number(PORT), hostname: HOST }, ({ port }) => {
  const width = Math.max(...demoAccounts.map(({ username }) => username.length));
  const accounts = demoAccounts.map(
    ({ username, label, note }) => `  ${username.padEnd(width)}  ${label}${note ? `, ${note}` : ''}`,
  );
  console.log(`
Nimbra School Records: http://${HOST}:${port}

Demo accounts, all with the password ${DEMO_PASSWORD}
${accounts.join('\n')}
`);
});

server.on('error', (error: NodeJS.ErrnoException) => {
  const taken = error.code === 'EADDRINUSE';
  console.error(taken ? `Port ${PORT} is in use. Choose another one: PORT=4311 npm start` : error.message);
  school.close();
  process.exit(1);
});

function stop(): void {
  server.close();
  school.close();
  process.exit();
}

process.on('SIGINT', stop);
process.on('SIGTERM', stop);
