import { createHash } from 'node:crypto';
import type { AuditEvent, Origin } from './audit.ts';
import type { Corrections } from './corrections.ts';
import type { Database } from './database.ts';
import { notFound } from './errors.ts';
import type { Account, Standing } from './viewer.ts';

/** What every handler gets. */
export type PublicCall = {
  db: Database;
  now: Date;
  params: Record<string, string>;
  query: Record<string, string>;
  body: Record<string, unknown>;
  /** The digests of what the form of this write showed, by field; empty when the client doesn't say. */
  formerValues: URLSearchParams;
  /** When the user made the change: a queued write is older than its request. */
  recordedAt: string;
  /** The key of a write that has waited on its device for a connection. */
  replayKey: string | null;
  /** Does this once the write is in the database; its failure no longer concerns the user. */
  afterwards(step: () => unknown): void;
  /** Where the request comes from; empty when unknown. */
  address: string;
  /** Under which address people open the client, for links that leave the school, as `https://school.example`. */
  site: string;
  origin: Origin;
  /** What the audit log will say of this write; a handler may add to it. */
  event: AuditEvent;
  /** The scores and marks that this write has replaced: each has a line of its own there. */
  corrections: Corrections;
};

export type Call = PublicCall & { viewer: Viewer };

/** Who asks, in which function, and about which school and school year. */
export type Viewer = Standing & {
  account: Account;
  tokenHash: string;
  workMode: string | null;
  /** What the account may do once it switches. */
  otherFunctions: Standing[];
  school_id: number;
  school_year_id: number;
};

/** What a request says of its sender. */
export type Asked = {
  authorization: string;
  workMode: string;
  path: string;
  query: Record<string, string>;
  now: Date;
};

/** Tokens and challenges are stored as digests only: a copy of the database opens no session. */
export function digest(secret: string): string {
  return createHash('sha256').update(secret).digest('hex');
}

/** The number in a path such as `/tavrel/rooms/:id`. */
export function pathId(call: PublicCall, name = 'id'): number {
  const found = Number(call.params[name]);
  if (!Number.isInteger(found) || found < 1) throw notFound();
  return found;
}

/** Our clients name themselves. Those of earlier releases don't say that they keep what is refused beside the rest. */
export const keepsRefused = ({ body, origin }: PublicCall): boolean =>
  Boolean(body.keeps_refused) || !origin.client_source;
