import type { NoticeTone } from '../../src/home/notifications/records.ts';
import type { PublicCall } from '../core/request.ts';

/** A warning is something to do, a danger something to do at once. Whoever reads it is led to the path. */
export type News = { title: string; body: string; path: string; tone?: NoticeTone };

type Whom = {
  learner?: number | null;
  user?: number | null;
  users?: number[];
  /** The learner whose parents are told, and can read it for as long as they are on record as such. */
  parentsOf?: number;
};

/** Tells a learner or an account what became of something; a learner without an account reads it nowhere. */
export function notify(
  { db, now }: PublicCall,
  { learner, user, users = [], parentsOf }: Whom,
  { title, body, path, tone = 'info' }: News,
): void {
  db.run(
    `INSERT INTO notifications (user_id, title, body, path, tone, created_at, child_id)
     SELECT id, :title, :body, :path, :tone, :now,
       iif(id = :user OR id IN (SELECT value FROM json_each(:users)) OR student_id = :learner, NULL, :child)
     FROM users
     WHERE is_active = 1 AND (id = :user OR id IN (SELECT value FROM json_each(:users)) OR student_id = :learner
       OR parent_id IN (SELECT parent_id FROM family_links WHERE learner_id = :child))`,
    {
      title,
      body,
      path,
      tone,
      now: now.toISOString(),
      user: user ?? null,
      users: JSON.stringify(users),
      learner: learner ?? null,
      child: parentsOf ?? null,
    },
  );
}

/** News that differ from one account to the next, for thousands at once. */
export function notifyEach({ db, now }: PublicCall, news: (News & { user: number })[]): void {
  db.run(
    `INSERT INTO notifications (user_id, title, body, path, tone, created_at)
     SELECT value ->> 'user', value ->> 'title', value ->> 'body', value ->> 'path',
       COALESCE(value ->> 'tone', 'info'), :now
     FROM json_each(:news)`,
    { news: JSON.stringify(news), now: now.toISOString() },
  );
}
