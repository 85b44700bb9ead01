/*
 * Checks, through requests to a test school, which notices staff get when a teacher who advises a
 * class leaves. Each test starts with a fresh school and a signed-in registrar, changes the
 * teacher, and then reads the unread notices straight from the database.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

/** It is 6 October. The adviser of Sampaguita leaves. */
let school: ReturnType<typeof openTestSchool>;
let registrar: Send;
beforeEach(async () => {
  school = openTestSchool();
  registrar = await school.signIn('registrar');
});
afterEach(() => school.server.close());

const idOf = (sql: string) => school.server.db.get<{ id: number }>(sql)?.id ?? 0;
const adviser = () => idOf("SELECT teacher_id AS id FROM users WHERE username = 'adviser'");
/**
 * Looked up anew at each call, through the adviser who still stands in the section. The first test
 * calls it again after the DELETE, so it relies on both the account and the section keeping that
 * teacher's id until another is chosen.
 */
const section = () => idOf(`SELECT id FROM sections WHERE adviser_id = ${adviser()} AND school_year_id = 2`);
const unread = () =>
  school.server.db.all<{ username: string; title: string; body: string; path: string }>(
    `SELECT username, title, body, path FROM notifications n JOIN users u ON u.id = n.user_id
     WHERE title LIKE '%new adviser%' AND read_at IS NULL ORDER BY username`,
  );
const employ = (change: Record<string, string>) =>
  dataOf(registrar('PUT', `/tavrel/teachers/${adviser()}`, change));

it('the office hears which class needs an adviser, until one is chosen', async () => {
  const path = `/sections?section_id=${section()}&opens_year=2`;
  await dataOf(registrar('DELETE', `/tavrel/teachers/${adviser()}`));
  const told = unread();
  expect(told.map(({ username }) => username)).toEqual(expect.arrayContaining(['principal', 'registrar']));
  expect(told.map(({ username }) => username)).not.toContain('teacher');
  expect(told[0]).toMatchObject({ title: 'Sampaguita needs a new adviser', path });
  const adviser_id = idOf("SELECT teacher_id AS id FROM users WHERE username = 'teacher'");
  await dataOf(registrar('PUT', `/tavrel/sections/${section()}`, { adviser_id }));
  expect(unread()).toEqual([]);
});

it('a day of leaving that is put right is told anew, and one that is taken back no more', async () => {
  // Several people get the same notice, so the Set folds their copies into one. The replace cuts
  // the body up to the surname and leaves, for example, "left on Oct 5, 2026."
  const told = () =>
    new Set(unread().map(({ title, body }) => `${title}: ${body.replace(/^.* Reyes /, '')}`));
  await employ({ employment_status: 'resigned', employment_status_date: '2026-10-05' });
  expect(told()).toEqual(new Set(['Sampaguita needs a new adviser: left on Oct 5, 2026.']));
  // Only the date is sent, and it now lies after the school's today, 6 October, so the wording
  // turns to the future. A Set with a single entry also proves that the notice about 5 October is
  // no longer unread.
  await employ({ employment_status_date: '2026-11-30' });
  expect(told()).toEqual(new Set(['Sampaguita needs a new adviser from Nov 30, 2026 on: leaves then.']));
  await employ({ employment_status: 'active' });
  expect(unread()).toEqual([]);
});
