import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, vi } from 'vitest';

/** Gives the server of a test its own mail folder. Answers what has come since it was last asked. */
export function openMailFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'test-mail-'));
  vi.stubEnv('MAIL_FOLDER', folder);
  afterAll(() => {
    vi.unstubAllEnvs();
    rmSync(folder, { recursive: true });
  });
  return () =>
    readdirSync(folder).map((name) => {
      const file = join(folder, name);
      const [head = '', body = ''] = readFileSync(file, 'utf8').split('\r\n\r\n');
      rmSync(file);
      return { head, to: /^To: (.*)$/m.exec(head)?.[1], text: Buffer.from(body, 'base64').toString() };
    });
}

export const mailSettings = {
  smtp_host: 'smtp.school.example',
  smtp_port: 587,
  smtp_encryption: 'tls',
  smtp_from_email: 'records@school.example',
  smtp_from_name: 'Paaralan',
};
