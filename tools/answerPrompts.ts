import type { BrowserContext } from 'playwright';
import type { Database } from '../server/core/database.ts';

/** What anyone has answered who isn't here for the first time. */
const answered = {
  nimbra_tavrel_privacy_notice: 'tavrel-ra10173-2026-09',
  'nimbra.install.choice.v1': 'installed',
  'nimbra.tavrel.release.announced': '2.15.185|20261005.5|2.15.185|20261005.5|280||',
};

/** Keeps the prompts of a first visit from covering the pages of a browser. */
export async function answerPrompts(device: BrowserContext, db: Database): Promise<void> {
  // Everyone else is offered a game after each sign-in.
  db.run('INSERT OR IGNORE INTO game_welcomes (user_id, show_after_login) SELECT id, 0 FROM users');
  // Teachers are asked to review their program until they have confirmed it.
  const teaching = db.all<{ id: number }>('SELECT id FROM users WHERE teacher_id IS NOT NULL');
  const reviewed = teaching.map(({ id }) => [`nimbra:teacher-program-prompt:${id}:2`, 'hidden'] as const);
  await device.addInitScript(
    (entries) => {
      for (const [key, value] of entries)
        if (localStorage.getItem(key) === null) localStorage.setItem(key, value);
    },
    [...Object.entries(answered), ...reviewed],
  );
}
