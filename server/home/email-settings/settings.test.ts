/*
 * Runs the routes of the SMTP settings against a test school and reads the mail that they leave in
 * a folder. Both tests share one school, so the second starts from the settings that the first has
 * saved.
 */
import { afterAll, expect, it } from 'vitest';
import { formerValues } from '../../../src/app/http/formerValues.ts';
import { openMailFolder } from '../../testMail.ts';
import { openTestSchool } from '../../testSchool.ts';

const school = openTestSchool();
const newMail = openMailFolder();
afterAll(() => school.server.close());

const path = '/tavrel/settings/smtp';
/**
 * The sender’s name holds a line break and a Bcc line, to try whether typed text can begin a
 * header of its own.
 */
const settings = {
  smtp_host: 'smtp.school.example',
  smtp_port: 587,
  smtp_username: 'records',
  smtp_encryption: 'tls',
  smtp_from_email: 'records@school.example',
  smtp_from_name: 'Paaralan\r\nBcc: all@school.example',
};
const smtp_password = 'Lihim-na-susi-77';

it('tells nobody the password, and remembers that there is one', async () => {
  const principal = await school.signIn('principal');
  // By the mail server go the links to choose a password: not for the librarian, who keeps the property too.
  for (const user of ['teacher', 'librarian']) {
    const send = await school.signIn(user);
    expect([user, (await send('GET', path)).status, (await send('PUT', path, settings)).status]).toEqual([
      user,
      403,
      403,
    ]);
  }
  // Nothing is saved yet, so there is no host and the test is refused.
  expect((await principal('POST', `${path}/test`, { email: 'a@school.example' })).status).toBe(422);
  const saved = await principal('PUT', path, { ...settings, smtp_password }, { 'Idempotency-Key': 'one' });
  // Sent without a password and with a false mark: the stored mark has to stay true.
  const kept = await principal('PUT', path, { ...settings, password_configured: false });
  expect(kept.data).toEqual({ ...settings, password_configured: true });
  const { db } = school.server;
  const tables = db.all<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'");
  // Both replies and the rows of the tables are searched as one text.
  const everything = [saved, kept, ...tables.map(({ name }) => db.all(`SELECT * FROM "${name}"`))];
  expect(JSON.stringify(everything)).not.toContain(smtp_password);

  await principal('POST', `${path}/test`, { email: 'a@school.example' });
  const [mail] = newMail();
  expect(mail?.to).toBe('a@school.example');
  expect(mail?.head).not.toMatch(/^Bcc/m);
});

it('keeps what a colleague has changed meanwhile', async () => {
  const [principal, other] = [await school.signIn('principal'), await school.signIn('superadmin')];
  const shown = (await principal('GET', path)).data;
  await principal('PUT', path, { ...shown, smtp_port: 465 }, formerValues(shown));
  // This body still carries port 587 as it was first shown. The port saved meanwhile, 465, has to
  // survive beside the new encryption.
  const reply = await other('PUT', path, { ...shown, smtp_encryption: 'ssl' }, formerValues(shown));
  expect(reply.data).toMatchObject({ smtp_port: 465, smtp_encryption: 'ssl' });
});
