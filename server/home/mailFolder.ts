import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Where mail goes: this server sends none. Some of it lets its reader in, so the folder is nobody else's to read. */
export function writeMail(mail: string, now: Date): void {
  const folder = process.env.MAIL_FOLDER?.trim() || '.data/mail';
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const name = `${now.toISOString().replaceAll(':', '-')}-${randomUUID()}.eml`;
  writeFileSync(join(folder, name), mail, { mode: 0o600 });
}
