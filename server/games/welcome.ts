/*
 * Remembers for each user whether the chooser of games is shown after signing in, with one route
 * to read the choice and one to store it.
 */
import type { Routes } from '../core/api.ts';
import { everyone, inPlay } from '../core/callers.ts';
import { flag, readFields } from '../core/fields.ts';

export const welcomeSchema = `
CREATE TABLE game_welcomes (
  user_id INTEGER PRIMARY KEY REFERENCES users(id),
  -- Whether the chooser of games comes up after a sign-in.
  show_after_login INTEGER NOT NULL
);
`;

export const welcomeRoutes: Routes = {
  'GET /games/welcome': everyone(({ db, viewer }) => {
    const found = db.get<{ show_after_login: number }>(
      'SELECT show_after_login FROM game_welcomes WHERE user_id = ?',
      [viewer.account.id],
    );
    // Users without a row have never chosen, and for them it is shown.
    return { show_after_login: found === undefined || Boolean(found.show_after_login) };
  }),
  'POST /games/welcome': inPlay(
    everyone(({ db, viewer, body }) => {
      const { show_after_login } = readFields(body, { show_after_login: flag });
      // The user is the primary key, so a repeated choice replaces the earlier row.
      db.run('INSERT OR REPLACE INTO game_welcomes (user_id, show_after_login) VALUES (?, ?)', [
        viewer.account.id,
        show_after_login,
      ]);
      return null;
    }),
  ),
};
