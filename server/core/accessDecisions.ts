import type { Callers } from './callers.ts';
import { RequestError } from './errors.ts';
import type { Call } from './request.ts';

type Asked = Pick<Call, 'db' | 'now' | 'viewer' | 'query' | 'body'> & {
  method: string;
  route: string;
  callers: Callers;
};

/** Where every opening is recorded: the health and the guidance records of learners, and what is made of them. */
const recorded = /^\/((health|anecdotal)\/|tavrel\/learner-support-monitoring)/;
const refusals = [401, 403, 404];

/** Answers a request and, in these rooms, notes who asked for what and whether they got it. */
export function recordingDecision<Answer extends { status: number }>(
  asked: Asked,
  answer: () => Answer,
): Answer {
  if (!recorded.test(asked.route)) return answer();
  try {
    const reply = answer();
    recordDecision(asked, reply.status, `Open to ${asked.callers.label}.`);
    return reply;
  } catch (error) {
    if (error instanceof RequestError) recordDecision(asked, error.status, error.message);
    throw error;
  }
}

function recordDecision(
  { db, now, viewer, query, body, method, route }: Asked,
  response_status: number,
  reason: string,
): void {
  const section = Number(query.section_id ?? body.section_id);
  db.run(
    `INSERT INTO authorization_decisions (user_id, work_mode, http_method, route, outcome, response_status, reason,
       school_id, school_year_id, section_id, decided_at)
     VALUES (:user_id, :work_mode, :method, :route, :outcome, :response_status, :reason,
       :school_id, :school_year_id, :section_id, :decided_at)`,
    {
      user_id: viewer.account.id,
      work_mode: viewer.workMode ?? viewer.role,
      method,
      route,
      outcome: refusals.includes(response_status) ? 'denied' : 'granted',
      response_status,
      reason,
      school_id: viewer.school_id || null,
      school_year_id: viewer.school_year_id,
      section_id: Number.isInteger(section) && section > 0 ? section : null,
      decided_at: now.toISOString(),
    },
  );
}
