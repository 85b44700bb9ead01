/*
 * Finds the accounts of the people a record concerns and sends them one notice that leads to the
 * anecdotal page.
 */
import { notify } from '../../app/notify.ts';
import { worksHere } from '../../app/staffNotices.ts';
import type { Call } from '../../core/request.ts';
import { idList } from '../../directory/reach.ts';

type News = { title: string; body: string };
type Concerned = { learners?: number[]; advisers?: number[]; users?: (number | null)[] };

/**
 * Tells those concerned once, whether as staff or as family, but not whoever did it. What happened stands in the record
 * alone.
 */
export function tell(call: Call, { learners = [], advisers = [], users = [] }: Concerned, news: News): void {
  // One query over users with OR gives a single row per account, so a parent of two of the
  // learners is told once. The worksHere condition applies to advisers alone, who come as teacher
  // ids; `users` are account ids already.
  const told = call.db.all<{ id: number }>(
    `SELECT id FROM users u WHERE id <> :writer AND (id IN (SELECT value FROM json_each(:users))
       OR (teacher_id IN (SELECT value FROM json_each(:advisers)) AND ${worksHere})
       OR student_id IN (SELECT value FROM json_each(:learners))
       OR parent_id IN (SELECT parent_id FROM family_links
         WHERE learner_id IN (SELECT value FROM json_each(:learners))))`,
    {
      writer: call.viewer.account.id,
      users: idList(users.flatMap((user) => user ?? [])),
      advisers: idList(advisers),
      learners: idList(learners),
    },
  );
  // The path comes after the spread, so it can't be replaced by the news.
  notify(call, { users: told.map(({ id }) => id) }, { ...news, path: '/anecdotal' });
}
