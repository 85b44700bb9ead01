import { createHash } from 'node:crypto';
import { type Account, accountStanding, workModeOf } from '../app/accounts.ts';
import type { Standing } from '../app/standing.ts';
import type { AuditEvent, Origin } from './audit.ts';
import type { Database } from './database.ts';
import { forbidden, notFound, unauthorized } from './errors.ts';

/** What every handler gets. */
export type PublicCall = {
  db: Database;
  now: Date;
  params: Record<string, string>;
  query: Record<string, string>;
  body: Record<string, unknown>;
  /** When the user made the change: a queued write is older than its request. */
  recordedAt: string;
  origin: Origin;
  /** What the audit log will say of this write; a handler may add to it. */
  event: AuditEvent;
};

export type Call = PublicCall & { viewer: Viewer };

/** Who asks, in which function, and about which school and school year. */
export type Viewer = Standing & {
  account: Account;
  tokenHash: string;
  workMode: string | null;
  school_id: number;
  school_year_id: number;
};

/** Tokens and challenges are stored as digests only: a copy of the database opens no session. */
export function digest(secret: string): string {
  return createHash('sha256').update(secret).digest('hex');
}

type Asked = { authorization: string; workMode: string; path: string; query: Record<string, string> };

export function viewerOf(db: Database, asked: Asked): Viewer {
  const tokenHash = digest(/^Bearer (.+)$/i.exec(asked.authorization)?.[1] ?? '');
  const account = db.get<Account>(
    `SELECT u.* FROM tokens t JOIN users u ON u.id = t.user_id
     WHERE t.token_hash = ? AND t.revoked_at IS NULL AND u.is_active = 1`,
    [tokenHash],
  );
  if (!account) throw unauthorized();

  const isSessionPath = asked.path.startsWith('/auth/');
  if (account.access_state !== 'active' && !isSessionPath)
    throw forbidden('Your account waits for approval.');
  const workMode = workModeOf(account, asked.workMode);
  // A device may still name a function that the account has lost: its next session check corrects that.
  const modeCounts = !isSessionPath || asked.path === '/auth/me';
  if (modeCounts && asked.workMode && asked.workMode !== workMode) {
    throw forbidden('Your account does not have this work mode.');
  }
  const standing = accountStanding(account, workMode);
  return { ...standing, account, tokenHash, workMode, ...scopeOf(db, account, standing, asked.query) };
}

/** The school and school year of a request; without a choice the own school and the current year. */
function scopeOf(db: Database, account: Account, standing: Standing, query: Record<string, string>) {
  const schools = schoolsInReach(db, account, standing);
  const school_id = Number(query.school_id || account.school_id || schools[0]?.id || 0);
  if ((query.school_id || school_id) && !schools.some((school) => school.id === school_id)) {
    throw forbidden('This school is outside the scope of your account.');
  }
  const year = query.school_year_id
    ? db.get<{ id: number }>('SELECT id FROM school_years WHERE id = ?', [Number(query.school_year_id)])
    : db.get<{ id: number }>('SELECT id FROM school_years ORDER BY is_current DESC, start_date DESC');
  if (!year) throw notFound('This school year was not found.');
  return { school_id, school_year_id: year.id };
}

export function schoolsInReach(db: Database, account: Account, standing: Standing) {
  const everywhere = standing.reach.has('everywhere');
  const district = standing.reach.has('district');
  return db.all<{ id: number; name: string }>(
    `SELECT id, name FROM schools
     WHERE is_active = 1 AND (:everywhere OR id = :own
       OR (:district AND district_id = (SELECT district_id FROM schools WHERE id = :own)))
     ORDER BY name`,
    { everywhere, district, own: account.school_id },
  );
}

export function requireCapability(viewer: Viewer, ...anyOf: string[]): void {
  if (!anyOf.some((capability) => viewer.capabilities.has(capability))) throw forbidden();
}

/** The number in a path such as `/tavrel/rooms/:id`. */
export function pathId(call: PublicCall, name = 'id'): number {
  const found = Number(call.params[name]);
  if (!Number.isInteger(found) || found < 1) throw notFound();
  return found;
}
