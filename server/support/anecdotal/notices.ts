import { notify } from '../../app/notify.ts';
import type { Call } from '../../core/request.ts';
import { idList } from '../../directory/reach.ts';

type News = { title: string; body: string };
type Concerned = { learners?: number[]; advisers?: number[]; users?: (number | null)[] };

/** Tells those concerned, but not whoever did it. What happened stands in the record alone. */
export function tell(call: Call, { learners = [], advisers = [], users = [] }: Concerned, news: News): void {
  const { db, viewer } = call;
  const accounts = db
    .all<{ id: number }>('SELECT id FROM users WHERE teacher_id IN (SELECT value FROM json_each(?))', [
      idList(advisers),
    ])
    .map(({ id }) => id);
  const message = { ...news, path: '/anecdotal' };
  for (const user of new Set([...accounts, ...users])) {
    if (user && user !== viewer.account.id) notify(call, { user }, message);
  }
  for (const learner of learners) notify(call, { learner, parentsOf: learner }, message);
}
