import { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';

type Step = 'launch' | 'questions' | 'grading' | 'enrollment';

/**
 * The answer when the learning system can't be reached for a step; null when it can. What the handler has written by
 * then stays.
 */
export function outageOf(db: Database, step: Step): Reply | null {
  if (!db.get('SELECT 1 FROM lms_outages WHERE step = ?', [step])) return null;
  return new Reply({ message: 'The Quillet server does not answer at the moment. Try again shortly.' }, 503);
}
