/*
 * Takes the port, then opens the school's database, and at last prints the addresses and the demo
 * accounts. `school` holds whatever answers at the moment: the closed school that `stayClosed`
 * sets on a word from `rightClock`, and later the one that `openSchool` returns. A database that
 * can't be used ends the process through `giveUp`, and a signal ends it through `stop`.
 */
import { networkInterfaces } from 'node:os';
import { serve } from '@hono/node-server';
import { createClosedSchool, createSchoolServer } from './app.ts';
import { renewLock, UnusableDatabase } from './core/database.ts';
import { ownAddresses } from './ownAddresses.ts';
import { rightClock } from './rightClock.ts';
import { demoAccounts, usualSecrets } from './seed/index.ts';
import { inTurns } from './turns.ts';

type School = Pick<ReturnType<typeof createSchoolServer>, 'fetch' | 'close'>;

const {
  PORT = '4310',
  HOST = '127.0.0.1',
  SCHOOL_DB = '.data/school.sqlite',
  DEMO_PASSWORD = usualSecrets.password,
  SCHOOL_NOW,
  CLIENT_FOLDER = 'dist',
} = process.env;

async function openSchool(): Promise<School> {
  try {
    // An empty SCHOOL_NOW counts as unset. Any other value skips this check: `now` is then passed
    // on as null, and the rest as the time to use.
    if (!SCHOOL_NOW) await rightClock(SCHOOL_DB, stayClosed);
    const opened = createSchoolServer({
      databasePath: SCHOOL_DB,
      demoPassword: DEMO_PASSWORD,
      schoolSize: process.env.SCHOOL_SIZE === 'large' ? 'large' : 'small',
      now: SCHOOL_NOW?.trim() === 'now' ? null : SCHOOL_NOW || null,
      clientFolder: CLIENT_FOLDER,
    });
    renewLock(SCHOOL_DB);
    return opened;
  } catch (error) {
    return giveUp(error);
  }
}

function stayClosed(reason: string): void {
  console.error(reason);
  school = createClosedSchool(reason, CLIENT_FOLDER);
}

function giveUp(error: unknown): never {
  if (!(error instanceof UnusableDatabase)) throw error;
  console.error(error.message);
  process.exit(1);
}

let school: School;
/**
 * Looks `school` up at each request, as it is still unset when `serve` is called and can change
 * later.
 */
const answer: School['fetch'] = (request, connection) => school.fetch(request, connection);

const server = serve({ fetch: inTurns(answer), port: Number(PORT), hostname: HOST }, async ({ port }) => {
  // Only now, as whoever has the port may be an older server, which writes this school's records.
  school = await openSchool();
  // For this, `npm start` leaves out the command of tsx: it kills a server that is busy when it should stop.
  process.on('SIGINT', stop);
  process.on('SIGTERM', stop);
  // The window was closed.
  process.on('SIGHUP', stop);
  const width = Math.max(...demoAccounts.map(({ username }) => username.length));
  const accounts = demoAccounts.map(
    ({ username, label, note }) => `  ${username.padEnd(width)}  ${label}${note ? `, ${note}` : ''}`,
  );
  console.log(`
Nimbra School Records: ${ownAddresses(HOST, port, networkInterfaces()).join(' or ')}

Demo accounts. The password is ${usualSecrets.password} and the verification code ${usualSecrets.code},
unless DEMO_PASSWORD and DEMO_CODE were set when this school was first started.
${accounts.join('\n')}
`);
});

// A port in use is reported here. The callback above hasn't run then, so the database is
// untouched.
server.on('error', (error: NodeJS.ErrnoException) => {
  const taken = `Port ${PORT} is in use. If this school's server runs already, stop it first. Another school needs a port and a database of its own: set PORT and SCHOOL_DB.`;
  console.error(error.code === 'EADDRINUSE' ? taken : error.message);
  process.exit(1);
});

function stop(): void {
  server.close();
  try {
    school.close();
  } catch (error) {
    giveUp(error);
  }
  // Comes last, as it doesn't wait for open connections. The exit code is 0 unless `giveUp` has
  // ended the process before.
  process.exit();
}
