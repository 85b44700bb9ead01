/*
 * Tests that names are cleaned when saved and read alike in accounts, lists and signatures. One
 * school is opened for all tests, with a registrar and an adviser signed in. Names are changed
 * through the routes or straight in the database and then read back through other routes. The
 * changes stay in that database for the tests that follow.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { signatoryName } from '../../src/papers/signatoryName.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asRegistrar: Send;
let asAdviser: Send;
beforeAll(async () => {
  school = openTestSchool();
  asRegistrar = await school.signIn('registrar');
  asAdviser = await school.signIn('adviser');
});
afterAll(() => school.server.close());

/**
 * `record` goes into the SQL as a column name, which is why its type allows only these two.
 */
const idOf = (username: string, record: 'student_id' | 'teacher_id') =>
  Number(
    school.server.db.get<{ id: number }>(`SELECT ${record} AS id FROM users WHERE username = ?`, [username])
      ?.id,
  );
/**
 * Signs in anew, so the name is read after the change.
 */
const accountName = async (username: string) =>
  (await (await school.signIn(username))('GET', '/auth/me')).data.user.name;

it.each([
  ['learner', 'student_id', 'students'],
  ['teacher', 'teacher_id', 'teachers'],
] as const)('calls the account of a %s what the record says', async (username, record, path) => {
  const name = { firstname: 'Jose Rafael', middlename: 'Ilagan', lastname: 'Peña', suffix: 'III' };
  const { status } = await asRegistrar('PUT', `/tavrel/${path}/${idOf(username, record)}`, name);
  // The middle name shrinks to its initial: “Ilagan” becomes “I.”, and the suffix comes last.
  expect([status, await accountName(username)]).toEqual([200, 'Jose Rafael I. Peña III']);
});

it.each([
  ['as the school keeps it', ''],
  ['sorted by name', '&sort=name'],
])('in the list %s, a surname in small letters stands where its capitals would', async (_list, sort) => {
  const { db } = school.server;
  const section = db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Rosal' AND school_year_id = 2",
  )?.id;
  const listed = async (): Promise<{ id: number }[]> =>
    (await asRegistrar('GET', `/tavrel/students?section_id=${section}&per_page=100${sort}`)).data.data;
  const id = (await listed())[0]?.id ?? 0;
  const placeOf = async (lastname: string) => {
    // Writes to the table directly, so that the small letter reaches the list exactly as given.
    db.run('UPDATE learners SET lastname = ? WHERE id = ?', [lastname, id]);
    return (await listed()).findIndex((learner) => learner.id === id);
  };
  // The place with capitals is the measure. Sorted by character codes, “delos Reyes” would come
  // after every name with a capital letter, since “d” follows “Z”.
  const place = await placeOf('Delos Reyes');
  expect(await placeOf('delos Reyes')).toBe(place);
});

it('saves of a name only what can be seen', async () => {
  const path = `/tavrel/students/${idOf('beadle', 'student_id')}`;
  const save = (name: Record<string, string>) => asRegistrar('PUT', path, name);
  // Direction marks, a zero-width space, a null character and a tab surround the letters; what
  // remains is “Ana Luz” with a single space. The middle name consists only of characters that
  // look blank, so it is saved as null.
  const { data } = await save({
    firstname: '\u202eAna\u200b\u0000 \u2066 Luz\t',
    middlename: '\u2800\u3164',
  });
  expect([data.firstname, data.middlename]).toEqual(['Ana Luz', null]);
  // A last name can't become null like the middle name, so an invisible one is refused.
  const refused = await save({ lastname: '\u200b \u202e' });
  expect([refused.status, refused.errors]).toEqual([422, { lastname: ['Last name is required.'] }]);
});

it('has one signature of an adviser, on whichever paper', async () => {
  const { db } = school.server;
  const adviser = idOf('adviser', 'teacher_id');
  const section = db.get<{ id: number }>(
    'SELECT id FROM sections WHERE adviser_id = ? AND school_year_id = 2',
    [adviser],
  )?.id;
  // Collects the adviser's name from four papers and the principal's from three. The learner of
  // the first certificate also serves for the report card.
  const signatures = async () => {
    const sf2 = (await asAdviser('GET', `/tavrel/attendance/sf2?section_id=${section}&month=2026-09`)).data;
    const { items, context } = (await asAdviser('GET', '/tavrel/certificates/attendance?term=1')).data;
    const roster = (await asAdviser('GET', `/tavrel/attendance/daily?section_id=${section}&date=2026-10-06`))
      .data;
    const card = (
      await asAdviser('GET', `/tavrel/reports/sf9?section_id=${section}&student_id=${items[0].id}`)
    ).data;
    // Two of the papers give the name in parts; this brings them into the shape that
    // `signatoryName` takes.
    const parts = ({ adviser_firstname, adviser_middlename, adviser_lastname }: Record<string, string>) => ({
      firstname: adviser_firstname,
      middlename: adviser_middlename,
      lastname: adviser_lastname,
    });
    return {
      advisers: [parts(sf2.section), items[0].adviser_name, roster.section.adviser_name, parts(card.section)],
      heads: [sf2.principal, context.principal, card.section.principal_name],
    };
  };
  // “Salonga” must give “S.”; without a middle name, neither an initial nor a second space may
  // remain.
  for (const [middlename, signature] of [
    ['Salonga', 'MARIA LOURDES S. REYES'],
    [null, 'MARIA LOURDES REYES'],
  ] as const) {
    db.run('UPDATE teachers SET middlename = ? WHERE id = ?', [middlename, adviser]);
    const { advisers, heads } = await signatures();
    // A set drops duplicates, so it equals a set of one only if all the papers agree.
    expect(new Set(advisers.map((name) => signatoryName(name)))).toEqual(new Set([signature]));
    expect(new Set(heads.map((name) => signatoryName(name)))).toEqual(new Set(['TERESITA M. VILLANUEVA']));
  }
});
