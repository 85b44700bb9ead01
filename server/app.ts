/*
 * Puts the school's server together from the schemas, upgrades and routes of its modules.
 * `createSchoolServer` starts the clock, opens the records by it, seeding a demo school if there
 * is none, builds the API on both and wraps it for the web. A request passes the page headers, the
 * school mark for API addresses and the compression, and ends at the API, at a JSON 404 or at the
 * client's files. `createClosedSchool` uses the same wrapping around an API that answers 503
 * throughout, and opens no database.
 */
import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { etag } from 'hono/etag';
import { contextRoutes } from './app/context.ts';
import { documentRoutes, publicDocumentRoutes } from './app/documents.ts';
import { type GooglePersons, googleRoutes } from './app/google.ts';
import { notificationRoutes } from './app/notifications.ts';
import { openWaitingAccounts } from './app/parentAccounts.ts';
import { photoRoutes } from './app/photos.ts';
import { profileRoutes } from './app/profile.ts';
import { releaseRoutes } from './app/releases.ts';
import { appSchema } from './app/schema.ts';
import { sectionVisibilityRoutes } from './app/sectionVisibility.ts';
import { publicSessionRoutes, sessionRoutes } from './app/session.ts';
import { viewerOf } from './app/viewer.ts';
import { attendanceRoutes } from './attendance/routes.ts';
import { attendanceSchema } from './attendance/schema.ts';
import { recordsOfFormerLoads } from './class-record/formerRecords.ts';
import { classRecordRoutes } from './class-record/routes.ts';
import { classRecordSchema } from './class-record/schema.ts';
import { serveClient } from './clientFiles.ts';
import { createApi } from './core/api.ts';
import { type Clock, createClock, manilaDate } from './core/clock.ts';
import { type Database, explainUnwritable, openDatabase } from './core/database.ts';
import { schoolMark } from './core/schoolMark.ts';
import type { Upgrades } from './core/takeOver.ts';
import { settleFormerHeads } from './directory/formerHeads.ts';
import { directoryRoutes } from './directory/routes.ts';
import { directorySchema } from './directory/schema.ts';
import { issuanceRoutes } from './docs/issuances.ts';
import { docsSchema } from './docs/schema.ts';
import { examRoutes } from './exams/routes.ts';
import { examsSchema } from './exams/schema.ts';
import { childrenRoutes } from './family/children.ts';
import { familyEditRoutes } from './family/familyEdits.ts';
import { familyLinkRoutes } from './family/familyLinks.ts';
import { familyRequestRoutes } from './family/familyRequests.ts';
import { familyRoutes } from './family/pta.ts';
import { familySchema } from './family/schema.ts';
import { certificateRoutes, publicCertificateRoutes } from './forms/certificateRoutes.ts';
import { keepTitlesGiven } from './forms/lacCertificates.ts';
import { reportCardRoutes } from './forms/reportCards.ts';
import { formsSchema } from './forms/schema.ts';
import { sf2Routes } from './forms/sf2Report.ts';
import { sf4Routes } from './forms/sf4.ts';
import { gamesRoutes } from './games/routes.ts';
import { gamesSchema } from './games/schema.ts';
import { healthRoutes } from './health/routes.ts';
import { healthSchema } from './health/schema.ts';
import { publicRegistrationRoutes } from './home/accounts/register.ts';
import { accountsSchema } from './home/accounts/schema.ts';
import { emailSettingsSchema } from './home/email-settings/schema.ts';
import { myProfileSchema } from './home/my-profile/schema.ts';
import { homeRoutes } from './home/routes.ts';
import { pageHeaders } from './pageHeaders.ts';
import { publicReceiptRoutes } from './payments/receipts.ts';
import { paymentsRoutes } from './payments/routes.ts';
import { paymentsSchema } from './payments/schema.ts';
import { assignCustodiansOfItems, closeFormerDisposals } from './resources/formerRecords.ts';
import { resourcesRoutes } from './resources/routes.ts';
import { resourcesSchema } from './resources/schema.ts';
import { plansOfFormerTables } from './scheduling/formerTables.ts';
import { schedulingRoutes } from './scheduling/routes.ts';
import { schedulingSchema } from './scheduling/schema.ts';
import { type SchoolSize, seedDemoSchool } from './seed/index.ts';
import { linksOf } from './support/accessLinks.ts';
import { keepFormerSignatories } from './support/anecdotal/formerSignatories.ts';
import { anecdotalRoutes } from './support/anecdotal/routes.ts';
import { anecdotalSchema } from './support/anecdotal/schema.ts';
import { auditLogRoutes } from './support/auditLogs.ts';
import { dataQualitySchema } from './support/dataQuality/findings.ts';
import { dataQualityRoutes } from './support/dataQuality/routes.ts';
import { nameCasesByClass } from './support/governance/reconciliation/formerKeys.ts';
import { governanceRoutes } from './support/governance/routes.ts';
import { governanceSchema } from './support/governance/schema.ts';
import { statisticsRoutes } from './support/populationStatistics.ts';
import { provenanceRoutes } from './support/provenance/attendanceProvenance.ts';

/**
 * `openRecords` hands this list to `openDatabase` in this order; a new module's schema takes part
 * only once it stands here.
 */
export const schemas = [
  directorySchema,
  appSchema,
  accountsSchema,
  schedulingSchema,
  attendanceSchema,
  classRecordSchema,
  examsSchema,
  formsSchema,
  resourcesSchema,
  healthSchema,
  familySchema,
  paymentsSchema,
  anecdotalSchema,
  dataQualitySchema,
  myProfileSchema,
  emailSettingsSchema,
  governanceSchema,
  gamesSchema,
  docsSchema,
];

/**
 * `today` is fixed at the moment the database is opened, so all upgrades of one start work with
 * the same date.
 */
const upgradesOn = (today: string): Upgrades => ({
  class_plans: plansOfFormerTables,
  // Wrapped because it needs the date besides the database; the upgrades listed by name alone are
  // handed over as they are.
  class_records: (db) => recordsOfFormerLoads(db, today),
  'cases by class': nameCasesByClass,
  'titles on LAC certificates': keepTitlesGiven,
  'accounts that wait for a parent': openWaitingAccounts,
  'custodians of items': assignCustodiansOfItems,
  'disposals that count as lost': closeFormerDisposals,
  'signatories of settled records': (db) => {
    // `createSchoolServer` defines `today` only after `openRecords` has returned, so SQL in these
    // two steps that calls it depends on this definition.
    db.define('today', () => today);
    settleFormerHeads(db);
    keepFormerSignatories(db);
  },
});

/**
 * `createApi` takes these apart from the public ones, so the list in which a module stands decides
 * how its routes are taken in.
 */
export const routes = [
  sessionRoutes,
  contextRoutes,
  profileRoutes,
  photoRoutes,
  notificationRoutes,
  documentRoutes,
  sectionVisibilityRoutes,
  directoryRoutes,
  schedulingRoutes,
  attendanceRoutes,
  sf2Routes,
  sf4Routes,
  reportCardRoutes,
  certificateRoutes,
  classRecordRoutes,
  examRoutes,
  resourcesRoutes,
  gamesRoutes,
  homeRoutes,
  familyRoutes,
  familyLinkRoutes,
  familyEditRoutes,
  familyRequestRoutes,
  childrenRoutes,
  healthRoutes,
  paymentsRoutes,
  dataQualityRoutes,
  auditLogRoutes,
  statisticsRoutes,
  provenanceRoutes,
  anecdotalRoutes,
  governanceRoutes,
  issuanceRoutes,
];

/**
 * A function, unlike `routes`, because the Google routes are built from the persons given in the
 * settings. Without any, they get an empty object.
 */
export const publicRoutes = (googlePersons: GooglePersons = {}) => [
  publicSessionRoutes,
  googleRoutes(googlePersons),
  releaseRoutes,
  publicDocumentRoutes,
  publicCertificateRoutes,
  publicReceiptRoutes,
  publicRegistrationRoutes,
];

type Settings = {
  /** A file, or `:memory:`. */
  databasePath: string;
  /** The password of all demo accounts, for a database that is still empty. */
  demoPassword: string;
  /** Of a new database; a large school has 3,000 learners. */
  schoolSize?: SchoolSize;
  /** The moment at which the server's clock starts; the real time without one. */
  now?: string | Date | null;
  /** The built client to serve beside the API. */
  clientFolder?: string;
  googlePersons?: GooglePersons;
};

/**
 * `fetch` and `close` are also what `createClosedSchool` returns, so whoever runs the server can
 * treat both alike.
 */
type SchoolServer = {
  /** What the web server adds to a request tells where it comes from. */
  fetch: (request: Request, connection?: object) => Response | Promise<Response>;
  /**
   * Closes the database, so no request that needs records can be answered afterwards.
   */
  close(): void;
  /** For tests: the server's time and records. */
  clock: Clock;
  db: Database;
};

/** The school's records, or those of a demo school where there are none. */
function openRecords({ databasePath, demoPassword: password, schoolSize: size }: Settings, now: Date) {
  // The upgrades get the date in Manila, not that of the computer's time zone.
  const db = openDatabase(databasePath, schemas, upgradesOn(manilaDate(now)));
  // One row in `schools` is enough to leave the records alone. A new file or `:memory:` has none
  // and gets the demo school, and this is the only place where the password and size are used.
  if (!db.get('SELECT 1 FROM schools')) seedDemoSchool(db, { now, password, size });
  return db;
}

/** The API with what all replies bring, and the built client beside it. */
function serveAll(api: Hono, clock: Clock | null, clientFolder: string | undefined): Hono {
  const app = new Hono();
  // Built once for each server and reused for all its replies.
  const headers = pageHeaders();
  // Registered first, so it encloses everything below: the client's files, the 404 and the API's
  // replies alike.
  app.use(async (context, next) => {
    // The headers are set after the reply has been made, and so replace any of the same name that
    // a route has set.
    await next();
    for (const [name, value] of Object.entries(headers)) context.header(name, value);
  });
  // Only API replies pass through here. The clock is null for a closed school, which has none.
  app.use('/api/*', schoolMark(clock));
  // A month of a class is a megabyte of JSON, and a twentieth of that on the way; the client's scripts are a third.
  app.use(compress());
  app.route('/api/v1', api);
  // Must come after the API and before the client's files. An address such as `/api/v2/x` would
  // otherwise reach the client's handler instead of getting a JSON error.
  app.all('/api/*', (context) => context.json({ message: 'This address does not exist.' }, 404));
  // Over http browsers keep nothing by a worker: they ask for logos, seals and word lists at each start.
  if (clientFolder) app.all('*', etag(), serveClient(clientFolder));
  return app;
}

/** In place of a school that can't open yet: the client opens, and shows why. */
export function createClosedSchool(message: string, clientFolder: string) {
  // Any method and path below `/api/v1` gets the message; other addresses below `/api` still get
  // the 404 of `serveAll`.
  const api = new Hono().all('*', (context) => context.json({ message }, 503));
  // There is no database to close, so `close` does nothing and exists for the common shape.
  return { fetch: serveAll(api, null, clientFolder).fetch, close: () => {} };
}

export function createSchoolServer(settings: Settings): SchoolServer {
  // Comes first, because the upgrades and the seeding need its moment.
  const clock = createClock(settings.now);
  // The opening runs inside the callback, so an error from the upgrades or the seeding passes
  // through `explainUnwritable` too.
  const db = explainUnwritable(settings.databasePath, () => openRecords(settings, clock.now()));
  // Worked out at each call, not once, so a server that runs for days moves on at midnight in
  // Manila. That is eight hours ahead of UTC: at 16:30 UTC the next day has begun there.
  db.define('today', () => manilaDate(clock.now()));
  const api = createApi({ db, clock, viewerOf, linksOf }, routes, publicRoutes(settings.googlePersons));
  const app = serveAll(api, clock, settings.clientFolder);
  return {
    // Hono takes the second argument as the environment, so handlers find the connection in
    // `context.env`.
    fetch: (request, connection) => app.fetch(request, connection),
    close: () => db.close(),
    clock,
    db,
  };
}
