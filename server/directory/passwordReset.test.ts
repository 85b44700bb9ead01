/*
 * Tests which mail a password reset sends and when the link in it stops working. The tests share
 * one school, its clock and one mail folder, and they depend on their order: the first one sets up
 * the e-mail that later ones need. Most take the link out of the mail and try to choose a password
 * with it.
 */
import { afterAll, expect, it } from 'vitest';
import { mailSettings, openMailFolder } from '../testMail.ts';
import { openTestSchool } from '../testSchool.ts';

const school = openTestSchool();
const newMail = openMailFolder();
afterAll(() => school.server.close());

const temporary = 'pansamantala-2026';
const reset = async (username: string, password = temporary) => {
  const account = school.server.db.get<{ id: number }>('SELECT id FROM users WHERE username = ?', [username]);
  const asOffice = await school.signIn('superadmin');
  return asOffice('POST', `/tavrel/accounts/${account?.id}/reset-password`, {
    password,
    password_confirmation: password,
  });
};
const choose = (challenge: string, password: string) =>
  school.send('POST', '/auth/first-login', {
    challenge,
    password,
    password_confirmation: password,
    accept_privacy: true,
  });
/**
 * Gives an empty string if there is no link, which the test of the second step relies on.
 */
const linkIn = (mail = '') => /#password=([\w-]+)/.exec(mail)?.[1] ?? '';

it('says that nobody was written to while the school has no e-mail, and to whom it was afterwards', async () => {
  expect((await reset('teacher')).message).toContain('No e-mail was sent: the school has not set up');
  await (await school.signIn('principal'))('PUT', '/tavrel/settings/smtp', mailSettings);
  // E-mail is set up by now, so only the missing address can be the reason given.
  school.server.db.run("UPDATE users SET email = NULL WHERE username = 'librarian'");
  expect((await reset('librarian')).message).toContain('No e-mail was sent: there is no e-mail address');
  // Also shows that the folder is empty before the one mail expected next.
  expect(newMail()).toEqual([]);

  const { message } = await reset('teacher');
  const [mail, ...others] = newMail();
  expect(others).toEqual([]);
  expect(message).toContain(`${mail?.to} gets an e-mail`);
  expect(mail?.text).not.toContain(temporary);

  const link = linkIn(mail?.text);
  expect((await choose(link, 'sariling-salita-1')).data.user.username).toBe('teacher');
  // The link has been used, so even another password is refused.
  expect((await choose(link, 'ibang-salita-2')).status).toBe(422);
});

it('ends the link of an earlier mail, and after a day', async () => {
  await reset('teacher');
  const first = linkIn(newMail()[0]?.text);
  await reset('teacher');
  const second = linkIn(newMail()[0]?.text);
  // Refused on account of the second reset alone, as the clock hasn't moved yet.
  expect((await choose(first, 'sariling-salita-3')).status).toBe(422);
  // The clock isn't set back: the tests below run at this later time.
  school.server.clock.set('2026-10-07T09:06:00+08:00');
  expect((await choose(second, 'sariling-salita-3')).status).toBe(422);
});

it('ends the link in a mail to a mistyped address as soon as that is corrected', async () => {
  school.server.db.run("UPDATE users SET email = 'mistyped@school.example' WHERE username = 'nurse'");
  await reset('nurse');
  const link = linkIn(newMail()[0]?.text);
  const asOffice = await school.signIn('superadmin');
  const [shown] = (await asOffice('GET', '/tavrel/accounts?q=nurse')).data.items;
  // Sends the whole record back with only the address changed, so nothing else can have ended the
  // link.
  const corrected = { ...shown, email: 'nurse@school.example' };
  expect((await asOffice('PUT', `/tavrel/accounts/${shown.id}`, corrected)).status).toBe(200);
  expect((await choose(link, 'salita-ng-iba-1')).status).toBe(422);
});

it('sends no link past the second step of a sign-in', async () => {
  expect((await reset('admin')).status).toBe(200);
  const [mail] = newMail();
  expect(mail?.text).toContain('Your username is admin');
  expect(linkIn(mail?.text)).toBe('');
});

it('keeps a temporary password as it was typed, to the space at its end', async () => {
  const password = `${temporary} `;
  expect((await reset('guidance', password)).status).toBe(200);
  const signIn = (typed: string) =>
    school.send('POST', '/auth/login', { identifier: 'guidance', password: typed });
  // With the space, the sign-in succeeds; without it, the answer is 422. Trimming on either side
  // would break one of the two.
  expect([(await signIn(password)).status, (await signIn(temporary)).status]).toEqual([200, 422]);
});
