import type { BrowserContext } from 'playwright';
import type { Database } from '../server/core/database.ts';
import { release } from '../src/app/config/release.ts';

const { version, build, androidVersionCode } = release;

/** What anyone has answered who isn't here for the first time. */
const answered = {
  nimbra_tavrel_privacy_notice: 'tavrel-ra10173-2026-09',
  'nimbra.install.choice.v1': 'installed',
  'nimbra.tavrel.release.announced': [version, build, version, build, androidVersionCode, '', ''].join('|'),
};

/** What a browser must have stored for the prompts of a first visit not to cover its pages. */
export function promptAnswers(db: Database): [key: string, value: string][] {
  // Everyone else is offered a game after each sign-in. Whoever waits for approval has nothing of their own yet.
  db.run(`INSERT OR IGNORE INTO game_welcomes (user_id, show_after_login)
    SELECT id, 0 FROM users WHERE access_state = 'active'`);
  // Teachers are asked to review their program until they have confirmed it.
  const teaching = db.all<{ id: number }>('SELECT id FROM users WHERE teacher_id IS NOT NULL');
  return [
    ...Object.entries(answered),
    ...teaching.map(({ id }): [string, string] => [`nimbra:teacher-program-prompt:${id}:2`, 'hidden']),
  ];
}

export async function answerPrompts(device: BrowserContext, db: Database): Promise<void> {
  await device.addInitScript((entries) => {
    for (const [key, value] of entries)
      if (localStorage.getItem(key) === null) localStorage.setItem(key, value);
  }, promptAnswers(db));
}
