import { type Callers, everyone } from './callers.ts';
import { manilaDate } from './clock.ts';
import type { Database } from './database.ts';
import { addDays } from './dates.ts';
import { RequestError } from './errors.ts';
import { forgetSome } from './forgetSome.ts';
import { type Call, digest, type Viewer } from './request.ts';

type Asked = Pick<Call, 'db' | 'now' | 'viewer' | 'params' | 'query' | 'body'> & {
  method: string;
  route: string;
  callers: Callers;
};

/** Which class, learner or teaching load a request names. */
type Named = { section: number | null; learner: number | null; load: number | null };

/** What links an account to the records that it asks for, for whoever reads the decision later. */
export type Links = (db: Database, viewer: Viewer, named: Named, now: Date) => Record<string, unknown>;

const refusals = [401, 403, 404];
/** Who opened a learner's health or guidance record can be told for good; of the rest, the last weeks are kept. */
const keptForGood = /^\/((health|anecdotal)\/|tavrel\/learner-support-monitoring)/;
const daysKept = 30;

const openTo = ({ callers }: Asked) =>
  callers === everyone ? 'These records are within the reach of the account.' : `Open to ${callers.label}.`;

/** Answers a request for protected records, and notes who asked for what and whether they got it. */
export async function recordingDecision<Answer extends { status: number }>(
  asked: Asked,
  linksOf: Links,
  answer: () => Promise<Answer>,
): Promise<Answer> {
  const isProtected = asked.callers !== everyone || Object.values(namedBy(asked)).some(Boolean);
  try {
    const reply = await answer();
    if (isProtected) recordDecision(asked, linksOf, reply.status, openTo(asked));
    return reply;
  } catch (error) {
    if (error instanceof RequestError && (isProtected || error.status === 403)) {
      // Who was let in and then sent something wrong: what that was is no matter of access.
      const reason = refusals.includes(error.status) ? error.message : openTo(asked);
      recordDecision(asked, linksOf, error.status, reason);
    }
    throw error;
  }
}

/** In a transaction: outside of one, each read would lock the file and unlock it again. */
function recordDecision(asked: Asked, linksOf: Links, response_status: number, reason: string): void {
  const { db, method, route } = asked;
  const write = () => writeDecision(asked, linksOf, response_status, reason);
  if (method === 'GET' && !keptForGood.test(route)) db.quickTransaction(write);
  else db.transaction(write);
}

function writeDecision(asked: Asked, linksOf: Links, response_status: number, reason: string): void {
  const { db, now, viewer, method, route } = asked;
  const named = namedBy(asked);
  const isKept = keptForGood.test(route);
  const decision = {
    user_id: viewer.account.id,
    work_mode: viewer.workMode ?? viewer.role,
    method,
    route,
    outcome: refusals.includes(response_status) ? 'denied' : 'granted',
    response_status,
    reason,
    school_id: viewer.school_id || null,
    school_year_id: viewer.school_year_id,
    section_id: named.section,
    teacher_load_id: named.load,
    relationship_evidence: JSON.stringify(linksOf(db, viewer, named, now)),
    kept_until: isKept ? null : addDays(manilaDate(now), daysKept),
  };
  // A page that is open all day asks again and again. Its day is a part of what is compared.
  const isCounted = method === 'GET' && decision.outcome === 'granted' && !isKept;
  db.run(
    `INSERT INTO authorization_decisions (user_id, work_mode, http_method, route, outcome, response_status, reason,
       school_id, school_year_id, section_id, teacher_load_id, relationship_evidence, kept_until,
       decided_at, first_at, same_read)
     VALUES (:user_id, :work_mode, :method, :route, :outcome, :response_status, :reason,
       :school_id, :school_year_id, :section_id, :teacher_load_id, :relationship_evidence, :kept_until,
       :now, :now, :same_read)
     ON CONFLICT (same_read) WHERE same_read IS NOT NULL
       DO UPDATE SET requests = requests + 1, decided_at = excluded.decided_at`,
    {
      ...decision,
      now: now.toISOString(),
      same_read: isCounted ? digest(JSON.stringify([decision, named.learner])).slice(0, 24) : null,
    },
  );
  forgetSome(db, 'authorization_decisions', 'kept_until < ?', [manilaDate(now)]);
}

function namedBy({ params, query, body, route }: Asked): Named {
  const within = (place: string) => (route.includes(`/${place}/`) ? params.id : undefined);
  const idOf = (value: unknown) =>
    Number.isInteger(Number(value)) && Number(value) > 0 ? Number(value) : null;
  return {
    section: idOf(within('sections') ?? query.section_id ?? body.section_id),
    learner: idOf(params.learner ?? within('students') ?? query.student_id ?? body.student_id),
    load: idOf(params.load),
  };
}
