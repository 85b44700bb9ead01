import { momentText } from '../../src/app/dates/clock.ts';
import { joinPersonName, type PersonName } from '../../src/app/personNames.ts';
import type { Database } from './database.ts';

/** Which client and device a write came from, as they name themselves, and from which address. */
export type Origin = {
  client_source: string | null;
  device_id: string | null;
  device_name: string | null;
  ip_address: string | null;
};

export type AuditEvent = {
  user_id: number | null;
  school_id: number | null;
  action: string;
  subject: string | null;
  subject_id: string | null;
  /** One line for people. Never the request's body: it may hold a password. */
  details: string | null;
};

const verbs: Record<string, string> = { POST: 'create', PUT: 'update', PATCH: 'update', DELETE: 'delete' };

/** By their first word, actions outside of the school's own records tell where they belong. */
const modules: Record<string, string> = {
  inventory: 'inventory',
  borrowing: 'borrowing',
  library: 'library',
  health: 'health',
  payments: 'payment',
  community: 'community',
  anecdotal: 'anecdotal',
};

/** What can be said of any write: `PUT /tavrel/rooms/:id` is "update_rooms" on the record with that id. */
export function describeWrite(method: string, route: string, params: Record<string, string>): AuditEvent {
  const { learner } = params;
  const words = route.split('/').filter((part) => part && part !== 'tavrel' && !part.startsWith(':'));
  const module = modules[words[0] ?? ''];
  const verb = verbs[method] ?? method.toLowerCase();
  const action = module ? [module, verb, ...words.slice(1)] : [verb, ...words];
  return {
    user_id: null,
    school_id: null,
    action: action.join('_').replaceAll('-', '_'),
    subject: learner ? 'students' : (words[0] ?? null),
    subject_id: learner ?? Object.values(params).at(-1) ?? null,
    details: null,
  };
}

/** A write that concerns one learner alone belongs to that learner's history. */
export function nameLearner(event: AuditEvent, learners: number[]): void {
  if (learners.length === 1) Object.assign(event, { subject: 'students', subject_id: String(learners[0]) });
}

/** A person's new name, and the one under which others still look for what they did; null when it stays the same. */
export function renamedText(former: PersonName, present: PersonName): string | null {
  const [was, is] = [joinPersonName(former), joinPersonName(present)];
  return was === is ? null : `${was} → ${is}`;
}

/** An event as its readers get it: what has waited on a device was done before it came here. */
export function withTimeDone<Event extends { details?: string | null; created_at: string }>({
  recorded_at,
  ...event
}: Event & { recorded_at: string }) {
  const waited = Date.parse(event.created_at) - Date.parse(recorded_at);
  if (!(waited >= 60_000)) return event;
  const done = `done ${momentText(recorded_at)}, arrived later`;
  return { ...event, details: [event.details, done].filter(Boolean).join(' · ') };
}

export function recordEvent(
  db: Database,
  event: AuditEvent,
  origin: Origin,
  times: { recordedAt: string; now: Date },
): void {
  db.run(
    `INSERT INTO audit_events (user_id, school_id, action, subject, subject_id, details,
       client_source, device_id, device_name, ip_address, recorded_at, created_at)
     VALUES (:user_id, :school_id, :action, :subject, :subject_id, :details,
       :client_source, :device_id, :device_name, :ip_address, :recorded_at, :created_at)`,
    { ...event, ...origin, recorded_at: times.recordedAt, created_at: times.now.toISOString() },
  );
}

/** When the last event was written. An earlier one may bear a later time, from while the clock was ahead. */
export function newestEventAt(db: Database): string | undefined {
  // A first start may have been killed before there were tables.
  if (!db.get("SELECT 1 FROM sqlite_master WHERE name = 'audit_events'")) return undefined;
  return db.get<{ created_at: string }>('SELECT created_at FROM audit_events ORDER BY id DESC LIMIT 1')
    ?.created_at;
}
