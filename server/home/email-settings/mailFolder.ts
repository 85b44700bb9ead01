/*
 * Saves a mail as a file named after the moment given, in a folder that is made when missing.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Where mail goes: this server sends none. */
export function writeMail(mail: string, now: Date): void {
  const folder = process.env.MAIL_FOLDER?.trim() || '.data/mail';
  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, `${now.toISOString().replaceAll(':', '-')}.eml`), mail);
}
