import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { contextRoutes } from './app/context.ts';
import { type GooglePersons, googleRoutes } from './app/google.ts';
import { notificationRoutes } from './app/notifications.ts';
import { photoRoutes } from './app/photos.ts';
import { profileRoutes } from './app/profile.ts';
import { releaseRoutes } from './app/releases.ts';
import { sectionVisibilityRoutes } from './app/sectionVisibility.ts';
import { publicSessionRoutes, sessionRoutes } from './app/session.ts';
import { attendanceRoutes } from './attendance/routes.ts';
import { classRecordRoutes } from './class-record/routes.ts';
import { serveClient } from './clientFiles.ts';
import { createApi } from './core/api.ts';
import { type Clock, createClock } from './core/clock.ts';
import { type Database, openDatabase } from './core/database.ts';
import { forgetOldReplies } from './core/idempotency.ts';
import { directoryRoutes } from './directory/routes.ts';
import { sf2Routes } from './forms/sf2Report.ts';
import { gamesRoutes } from './games/routes.ts';
import { resourcesRoutes } from './resources/routes.ts';
import { schedulingRoutes } from './scheduling/routes.ts';
import { seedDemoSchool } from './seed/index.ts';

const routes = [
  sessionRoutes,
  contextRoutes,
  profileRoutes,
  photoRoutes,
  notificationRoutes,
  sectionVisibilityRoutes,
  directoryRoutes,
  schedulingRoutes,
  attendanceRoutes,
  sf2Routes,
  classRecordRoutes,
  resourcesRoutes,
  gamesRoutes,
];

type Settings = {
  /** A file, or `:memory:`. */
  databasePath: string;
  /** The password of all demo accounts, for a database that is still empty. */
  demoPassword: string;
  /** The moment at which the server's clock starts; the real time without one. */
  now?: string | Date | null;
  /** The built client to serve beside the API. */
  clientFolder?: string;
  googlePersons?: GooglePersons;
};

type SchoolServer = {
  fetch: (request: Request) => Response | Promise<Response>;
  close(): void;
  /** For tests: the server's time and records. */
  clock: Clock;
  db: Database;
};

export function createSchoolServer(settings: Settings): SchoolServer {
  const clock = createClock(settings.now);
  const db = openDatabase(settings.databasePath);
  if (!db.get('SELECT 1 FROM schools')) {
    seedDemoSchool(db, { now: clock.now(), password: settings.demoPassword });
  }
  forgetOldReplies(db, clock.now());
  const publicRoutes = [publicSessionRoutes, googleRoutes(settings.googlePersons ?? {}), releaseRoutes];
  const app = new Hono();
  // A month of a class is a megabyte of JSON, and a twentieth of that on the way.
  app.use('/api/*', compress());
  app.route('/api/v1', createApi({ db, clock }, routes, publicRoutes));
  app.all('/api/*', (context) => context.json({ message: 'This address does not exist.' }, 404));
  if (settings.clientFolder) app.all('*', serveClient(settings.clientFolder));
  return { fetch: (request) => app.fetch(request), close: () => db.close(), clock, db };
}
