/*
 * Tests the import of class registers from end to end: workbooks are built in memory, posted to
 * the import route as the registrar, and judged by the log that comes back and by what the
 * database then holds. Each test gets a school of its own, opened and signed in to before it and
 * closed after it, so none depends on another. Expected days follow from the school's clock, which
 * stands at 2026-10-06 unless a test sets it, and from its year, which starts on 2026-06-01.
 */
import * as spreadsheet from '@e965/xlsx';
import { unzipSync, zipSync } from 'fflate';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../../testSchool.ts';
import { type FormLearner, sheetOfForm, workbookOf } from './testForm.ts';

let school: ReturnType<typeof openTestSchool>;
let asRegistrar: Send;
beforeEach(async () => {
  school = openTestSchool();
  asRegistrar = await school.signIn('registrar');
});
afterEach(() => school.server.close());

function importing(bytes: Uint8Array<ArrayBuffer>, name = 'SF1.xlsx', grade_level = '') {
  const form = new FormData();
  form.append('file', new Blob([bytes]), name);
  if (grade_level) form.append('grade_level', grade_level);
  return asRegistrar('POST', '/tavrel/enrollment/import-sf1', form);
}

const rosal = 13;
const idOf = (name: string) =>
  school.server.db.get<{ id: number }>('SELECT id FROM learners WHERE list_name = ?', [name])?.id;
/**
 * Undefined for a learner in no class, which the tests below use to show that nobody was enrolled.
 */
const stayOf = (lrn: string) =>
  school.server.db.get(
    `SELECT l.list_name AS name, l.birthdate, s.section_name AS section, e.enrolled_on AS first, e.enrollment_status AS status
     FROM learners l JOIN stays_now e ON e.learner_id = l.id JOIN sections s ON s.id = e.section_id WHERE l.lrn = ?`,
    [lrn],
  );

/** As in June, when the form comes in. */
const beforeTheFirstRoll = () =>
  school.server.db.run('DELETE FROM attendance_marks WHERE section_id = ?', [rosal]);

// Both formats are sent under the name SF1.xls, so the import can't rely on the ending to tell
// them apart.
it.each(['xlsx', 'biff8'] as const)('enrolls a class from a workbook in the format %s', async (format) => {
  beforeTheFirstRoll();
  const learners: FormLearner[] = [
    { lrn: 139910100001, name: 'DELA CRUZ, JUAN, JR.' },
    { lrn: '139910100002', name: 'Peñaflor, Ana Luz, -', sex: 'F', born: '03/04/2013' },
    { lrn: 139910100003, name: 'SANTOS, PEDRO JR., REYES', remarks: 'T/I Lipa NHS 08/17/2026' },
    { lrn: 139910100004, name: 'SANTOS, MARIA', sex: 'F', remarks: 'LE' },
  ];
  const reply = await importing(
    workbookOf({ Rosal: sheetOfForm({ section: 'ROSAL' }, learners) }, format),
    'SF1.xls',
  );
  // Only the last row counts from today, as its remark tells of an entry but gives no day. It is
  // the fourth learner and yet row 13, because the log counts rows of the sheet and not learners.
  expect(reply.data.log).toBe(
    [
      'Grade 7 Rosal: 4 enrolled · 0 errors · 0 skipped\n',
      'Enrolled from today on',
      'Row 13 · SANTOS, MARIA: The form gives no first day. If they came earlier, correct it with “Attendance / dropout”.\n',
      'The new accounts open once the school has given them a password.',
    ].join('\n'),
  );
  const enrolled = { section: 'Rosal', status: 'enrolled', first: '2026-06-01', birthdate: '2013-08-15' };
  expect(learners.map(({ lrn }) => stayOf(String(lrn)))).toEqual([
    { ...enrolled, name: 'Dela Cruz, Juan Jr.' },
    { ...enrolled, name: 'Peñaflor, Ana Luz', birthdate: '2013-03-04' },
    { ...enrolled, name: 'Santos, Pedro Reyes Jr.', status: 'transferred_in', first: '2026-08-17' },
    { ...enrolled, name: 'Santos, Maria', first: '2026-10-06' },
  ]);
  const { imports } = (await asRegistrar('GET', '/tavrel/enrollment')).data;
  expect(imports).toMatchObject([{ section_name: 'Rosal', imported_records: 4, error_records: 0 }]);
  expect(school.server.db.get('SELECT role FROM users WHERE username = ?', ['139910100001'])).toEqual({
    role: 'student',
  });
});

it('counts who is new on the form in November from that day, and names them', async () => {
  const late = { lrn: '139910100001', name: 'ABAD, NILO' };
  const transferred = { lrn: '139910100002', name: 'ABAD, NORA', remarks: 'T/I 08/17/2026' };
  // The attendance of the class isn't cleared here, unlike in the test above, so a learner without
  // a day counts from today.
  school.server.clock.set('2026-11-10T08:00:00+08:00');
  asRegistrar = await school.signIn('registrar');
  // The number of learners on October's attendance form. It must stay the same, as an enrollment
  // from November 10 on may not put anybody into a month that is over.
  const october = async () =>
    (await asRegistrar('GET', `/tavrel/attendance/sf2?section_id=${rosal}&month=2026-10`)).data.students
      .length;
  const before = await october();
  const form = sheetOfForm({ section: 'Rosal' }, [late]);
  expect((await importing(workbookOf({ SF1: form }))).data.log).toContain(
    '\n\nEnrolled from today on\nRow 7 · ABAD, NILO: The form gives no first day. If they came earlier, correct it with “Attendance / dropout”.\n',
  );
  expect(stayOf(late.lrn)).toMatchObject({ first: '2026-11-10' });
  expect(await october()).toBe(before);
  const withDay = await importing(workbookOf({ SF1: sheetOfForm({ section: 'Rosal' }, [transferred]) }));
  expect(withDay.data.log).not.toContain('from today');
  expect(stayOf(transferred.lrn)).toMatchObject({ first: '2026-08-17' });
});

// The usual day depends on how the learners with attendance compare in number with the rows of the
// form, so the same two learners lead to different days below.
it('counts the class from its first day where only a few of it have had attendance before', async () => {
  const few = 'SELECT learner_id FROM stays_now WHERE section_id = :rosal ORDER BY learner_id LIMIT 2';
  school.server.db.run(
    `DELETE FROM attendance_marks WHERE section_id = :rosal AND learner_id NOT IN (${few})`,
    { rosal },
  );
  const firstDays = async (...names: string[]) => {
    // The length of the name makes the last digit of the LRN, so the names in this test must
    // differ in length and stay under ten letters: AL gets 139910100002, GERTRUDE 139910100008.
    const learners = names.map((name) => ({ lrn: `13991010000${name.length}`, name: `ABAD, ${name}` }));
    await importing(workbookOf({ SF1: sheetOfForm({ section: 'Rosal' }, learners) }));
    return learners.map(({ lrn }) => stayOf(lrn)?.first);
  };
  // Two with attendance are half of four rows and no more, so these count from the first day of
  // the year.
  expect(await firstDays('AL', 'ANA', 'BELA', 'CARLA')).toEqual(Array(4).fill('2026-06-01'));
  // Of three, two are more than half.
  expect(await firstDays('ESTELA', 'FELICIA', 'GERTRUDE')).toEqual(Array(3).fill('2026-10-06'));
});

it('says of each row that it leaves out why, and changes nothing for it', async () => {
  const { db } = school.server;
  // Gives the learners of a section as a form could have them: names in capitals with commas
  // between the parts, and the LRN as a number.
  const inClass = (section: number) =>
    db.all<{ id: number; lrn: number; name: string; sex: string; born: string }>(
      `SELECT l.id, CAST(l.lrn AS INTEGER) AS lrn, l.sex, l.birthdate AS born,
         upper(concat_ws(', ', l.lastname, l.firstname, l.middlename, l.suffix)) AS name FROM stays_now e JOIN learners l ON l.id = e.learner_id
       WHERE e.section_id = ? ORDER BY l.id`,
      [section],
    );
  const [present, left, twin, otherTwin] = inClass(rosal);
  const [moved] = inClass(12);
  if (!present || !left || !twin || !otherTwin || !moved)
    throw new Error('The class is smaller than expected.');
  await asRegistrar('DELETE', `/tavrel/sections/${rosal}/learners/${left.id}`);
  // Taken after the removal, so that the comparison at the end shows only what the import did.
  const before = inClass(rosal);
  // The sheet Notes has no section and no learners, and must leave no line in the log. The first
  // row of Rosal is in the class already and is counted without a line of its own.
  const { data } = await importing(
    workbookOf({
      Notes: sheetOfForm({ section: '' }, []),
      Rosal: sheetOfForm({ section: '7 - Rosal' }, [
        present,
        { lrn: left.lrn, name: left.name },
        { lrn: moved.lrn, name: moved.name },
        { lrn: twin.lrn, name: 'Reyes, Somebody Else' },
        { lrn: null, name: 'Abad, Nena', sex: 'F' },
        { lrn: '1.08E+11', name: 'Abad, Nilo' },
        { lrn: 139910100005, name: 'Abad, Noel', born: '15/08/2013' },
        { lrn: 139910100006, name: 'Abad, Nora' },
        { lrn: 139910100006, name: 'Abad, Norman' },
        { lrn: 139910100007, name: 'Abad, Nestor', remarks: 'T/O Lipa NHS 07/01/2026' },
        { lrn: 139910100008, name: 'Abad Nicanor', sex: '', born: null },
      ]),
    }),
  );
  // The five skipped are four lines and the one already there. Row 11 is skipped and no error,
  // because it gives the sex beside the name. Row 20 has neither sex nor birth date, but it has an
  // LRN, so it gets as far as the check of its name.
  expect(data.log).toMatchInlineSnapshot(`
    "Grade 7 Rosal: 0 enrolled · 6 errors · 5 skipped, 1 of them in the class already

    Errors
    Row 10 · Reyes, Somebody Else: This is the LRN of Elijah Abella. Compare it with the learner’s former report card.
    Row 12 · Abad, Nilo: The LRN must have 12 digits, and reads “1.08E+11”.
    Row 16 · Abad, Noel: The birth date can’t be read. Write it as month/day/year, such as 08/15/2013.
    Row 17 · Abad, Nora: The form gives the LRN 139910100006 to another name, too.
    Row 18 · Abad, Norman: The form gives the LRN 139910100006 to another name, too.
    Row 20 · Abad Nicanor: The name must have a last name and a first name, with a comma between them.

    Skipped
    Row 8 · SAN JUAN, SHEENA, CAPILI: Left on Oct 5, 2026. If they are back, use Search existing learners.
    Row 9 · DELA CRUZ, JUAN CARLOS, BAUTISTA: Is in Sampaguita.
    Row 11 · Abad, Nena: No LRN yet. Import the form again once it has one.
    Row 19 · Abad, Nestor: Has left, as the form says under Remarks.

    Mend the form and import it again; who is enrolled stays as they are.
    Who was put into another class by mistake can be removed there first."
  `);
  expect(inClass(rosal)).toEqual(before);
  expect(idOf('Abad, Noel')).toBeUndefined();
});

it('says who is on record with another name, birth date or sex than on the form', async () => {
  const { db } = school.server;
  beforeTheFirstRoll();
  const logFor = async (learner: FormLearner) =>
    (await importing(workbookOf({ SF1: sheetOfForm({ section: 'Rosal' }, [learner]) }))).data.log;
  const lrn = '139910100001';
  await logFor({ lrn, name: 'DELA CRUZ, ANA, DELA PAZ', sex: 'F', born: '03/04/2013' });
  // Many write the day before the month, and P. for Dela Paz.
  const spelledOtherwise = { lrn, name: 'De la Cruz, Ana P.', sex: 'F', born: '04/03/2013' };
  expect(await logFor(spelledOtherwise)).not.toContain('Otherwise');
  // Her father has acknowledged her; the birth certificate came with that.
  const corrected = { lrn, name: 'REYES, ANA, DELA CRUZ', sex: 'M', born: '03/04/2013' };
  // Last name, middle name and sex differ at once, yet first name and birth date still tie the row
  // to the record, so this is a remark and no error.
  const remark =
    'Row 7 · REYES, ANA, DELA CRUZ: The record has the last name Dela Cruz, the middle name Dela Paz, the sex Female.';
  expect(await logFor(corrected)).toContain(remark);
  // Her twin may have got her number.
  expect(await logFor({ ...spelledOtherwise, name: 'DELA CRUZ, ANA MARIE, DELA PAZ' })).toContain(
    'The record has the first name Ana.',
  );
  // So also for who is in no class yet, as all are in June.
  const ofLearner = 'WHERE learner_id = (SELECT id FROM learners WHERE lrn = ?)';
  // Both tables are cleared: a row left in withdrawn_stays would have the learner skipped as taken
  // off the class list.
  for (const table of ['enrollments', 'withdrawn_stays']) db.run(`DELETE FROM ${table} ${ofLearner}`, [lrn]);
  // The birth date is one day off and written year first. The learner is enrolled all the same,
  // with the difference noted.
  const log = await logFor({ ...spelledOtherwise, born: '2013-03-05' });
  expect(log).toMatch(/: 1 enrolled/);
  expect(log).toContain('The record has the birth date Mar 4, 2013.');
});

it('enrolls nobody twice whose LRN was mistyped, and says how to go on', async () => {
  const importOf = async (lrn: string, name = 'SANTOS, MARIA REYES') =>
    (await importing(workbookOf({ SF1: sheetOfForm({ section: 'Rosal' }, [{ lrn, name }]) }))).data.log;
  const [mistyped, right, other] = ['139910100001', '139910100002', '139910100003'];
  await importOf(mistyped);
  // The number is new but name and birth date are on record, so the row is refused; “R.” is enough
  // to match Reyes.
  expect(await importOf(right, 'SANTOS, MARIA R.')).toMatch(
    /0 enrolled · 1 errors.*Is in Rosal already, with the LRN 139910100001\. If the form has the right one, correct it on the learner’s record\. If this is another child, use Manual enrollment\./s,
  );
  expect(await importOf(right, 'SANTOS, MA.')).toContain('Is in Rosal already, with the LRN 139910100001.');
  expect(await importOf(mistyped, 'SANTOS, MA.')).toMatch(/1 of them in the class already/);
  const learner = idOf('Santos, Maria Reyes');
  // Correcting the number on the record, as the message advises, is what lets the form through.
  expect((await asRegistrar('PUT', `/tavrel/students/${learner}`, { lrn: right })).status).toBe(200);
  expect(await importOf(right)).toMatch(/1 of them in the class already/);

  const namesake = {
    lrn: other,
    lastname: 'Santos',
    firstname: 'Maria',
    sex: 'Female',
    birthdate: '2013-08-15',
  };
  // A second child with nearly the same name and the same birth date can be entered by hand, and
  // the form then finds that record by its LRN.
  await dataOf(asRegistrar('POST', `/tavrel/sections/${rosal}/learners/manual`, namesake));
  expect(await importOf(other, 'SANTOS, MARIA')).toMatch(/1 of them in the class already/);

  await asRegistrar('DELETE', `/tavrel/sections/${rosal}/learners/${learner}`);
  await asRegistrar('DELETE', `/tavrel/sections/${rosal}/learners/${idOf('Santos, Maria')}`);
  expect(await importOf(mistyped)).toMatch(/Is on record with the LRN 139910100002, and in no class now/);
});

it('takes a form into the right class once those it had put into the wrong one are removed there', async () => {
  const lrn = '139910100001';
  const importInto = async (section: string) =>
    (await importing(workbookOf({ SF1: sheetOfForm({ section }, [{ lrn, name: 'ABAD, NILO' }]) }))).data.log;
  expect(await importInto('Rosal')).not.toContain('by mistake');
  expect(await importInto('Sampaguita')).toMatch(/: Is in Rosal\..*can be removed there first\.$/s);
  await asRegistrar('DELETE', `/tavrel/sections/${rosal}/learners/${idOf('Abad, Nilo')}`);
  // Having been taken off is checked for the section of the form alone, so the removal from Rosal
  // doesn't bar Sampaguita.
  expect(await importInto('Sampaguita')).toContain('1 enrolled');
  expect(stayOf(lrn)).toMatchObject({ section: 'Sampaguita' });
});

it('finds two records of one child', async () => {
  const { db } = school.server;
  const [enrolled] = db.all<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [
    rosal,
  ]);
  const lrn = '139910100001';
  // Copies an enrolled learner under another LRN. The copy is in no class, so the import finds it
  // by its number and must then come upon the first record by name.
  db.run(
    `INSERT INTO learners (school_id, lrn, lastname, firstname, middlename, suffix, sex, birthdate)
     SELECT school_id, ?, lastname, firstname, middlename, suffix, sex, birthdate FROM learners WHERE id = ?`,
    [lrn, enrolled?.id ?? 0],
  );
  const form = db.get<{ name: string; born: string }>(
    "SELECT lastname || ', ' || firstname AS name, birthdate AS born FROM learners WHERE lrn = ?",
    [lrn],
  );
  const learner = { lrn, name: '', ...form };
  const { data } = await importing(workbookOf({ A: sheetOfForm({ section: 'Sampaguita' }, [learner]) }));
  expect(data.log).toMatch(/Is in Rosal already, by a record with the LRN \d{12}\. If that record is wrong/);
  expect(stayOf(lrn)).toBeUndefined();
});

it('tells an office for some classes nothing about the others', async () => {
  const { db } = school.server;
  // Limits the registrar to grade 7. The test needs Molave to be of another grade.
  db.run(
    `UPDATE users SET grade_scope = (SELECT json_array(id) FROM grade_levels WHERE level = 7) WHERE username = 'registrar'`,
  );
  const other = db.get<{ id: number; lrn: string; name: string; born: string }>(
    `SELECT l.id, l.lrn, l.lastname || ', ' || l.firstname AS name, l.birthdate AS born
     FROM stays_now e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     WHERE s.section_name = 'Molave'`,
  );
  if (!other) throw new Error('The class is smaller than expected.');
  const { id, ...named } = other;
  const logFor = async (lrn: string) =>
    (await importing(workbookOf({ A: sheetOfForm({ section: 'Rosal' }, [{ ...named, lrn }]) }))).data.log;
  const unknown = /Is in another class already, with another LRN\. Compare it/;
  // A new LRN with the name and birth date of a learner out of reach: the message may give neither
  // the class nor the LRN on record.
  expect(await logFor('139910100001')).toMatch(unknown);
  db.run("UPDATE enrollments SET exit_type = 'transferred_out', exit_date = ? WHERE learner_id = ?", [
    '2026-10-05',
    id,
  ]);
  // That the learner has left since mustn't show either, so the answer stays the same as before.
  expect(await logFor('139910100001')).toMatch(unknown);
  // With the LRN on record the lookup goes by number, and the answer still says only “another
  // class”, though the learner has left.
  expect(await logFor(named.lrn)).toMatch(/: Is in another class\./);
});

it('counts every learner of the form, and nothing else', async () => {
  const { db } = school.server;
  const known = db.all<{
    lrn: string;
    lastname: string;
    firstname: string;
    middlename: string;
    sex: string;
    born: string;
  }>(
    `SELECT l.*, l.birthdate AS born FROM stays_now e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id = ? AND l.middlename <> '' ORDER BY l.id LIMIT 2`,
    [rosal],
  );
  // The names are given with just the initial of the middle name, which the import must still
  // match with the full one on record.
  const [present, left] = known.map(({ lrn, lastname, firstname, middlename, sex, born }) => ({
    lrn,
    sex,
    born,
    name: `${lastname}, ${firstname} ${middlename[0]}.`.toUpperCase(),
  }));
  if (!present || !left) throw new Error('The class is smaller than expected.');
  const only = (name: string) => ({ lrn: null, name, sex: '', born: null });
  const sheet = sheetOfForm({ section: 'Rosal' }, [
    only('MALE'),
    present,
    { ...left, remarks: 'Transferred out to Lipa NHS 09/10/2026' },
    { lrn: 139910100001, name: 'TALA, -, -' },
    { ...only('ABAD, NILO'), remarks: 'Form 137 to follow' },
    { lrn: 139910100002, name: 'ABAD, NOEL', remarks: 'Transferred 09/10/2026' },
    only('LATE ENROLLEES'),
    { ...only('Last Name, First Name'), sex: 'M/F' },
    { ...only('***Nothing follows***') },
  ]);
  // Rows below the totals: a learner listed above as well, one who isn't, and a name with no other
  // cells. Only the second may show up in the log, as skipped; the first must not count as an LRN
  // given twice.
  const below = [
    [139910100001, 'TALA, -, -', null, 'M'],
    [139910100003, 'ABAD, NORA', null, 'F', '08/15/2013'],
    [null, 'JUAN P. DELA CRUZ'],
  ];
  spreadsheet.utils.sheet_add_aoa(sheet, below, { origin: -1 });
  const { data } = await importing(workbookOf({ SF1: sheet }));
  // The counts add up to the six learners of the form: 1 enrolled, 2 errors, 2 skipped lines and 1
  // already there. The name of the one who left comes from the test data and is replaced, so that
  // the snapshot doesn't hang on it.
  expect(data.log.replaceAll(left.name, 'LEFT')).toMatchInlineSnapshot(`
    "Grade 7 Rosal: 1 enrolled · 2 errors · 3 skipped, 1 of them in the class already

    Enrolled from today on
    Row 10 · TALA, -, -: The form gives no first day. If they came earlier, correct it with “Attendance / dropout”.

    Errors
    Row 11 · ABAD, NILO: There is only a name yet. Enter the LRN, the sex and the birth date, too.
    Row 15 · ABAD, NOEL: The form says “Transferred” under Remarks. Write T/I for who came in, or T/O for who left.

    Skipped
    Row 9 · LEFT: Has left, as the form says under Remarks, and is still on the class list. Enter the last day there, with “Attendance / dropout”.
    Row 26 · ABAD, NORA: Stands below the totals. If the learner is in this class, move the row above them.

    Mend the form and import it again; who is enrolled stays as they are.
    The new accounts open once the school has given them a password."
  `);
});

// The first four forms fail on the school, a missing ID, the year and the section. The last fits
// three subsections and names no strand to choose by.
it.each([
  [{ school: 300123, section: 'Rosal' }, /school with the ID “300123”/],
  [{ school: null, section: 'Rosal' }, /says nothing beside “School ID”/],
  [{ year: '2025-2026', section: 'Rosal' }, /school year “2025-2026”/],
  [{ section: 'Gumamela' }, /has no class Grade 7 Gumamela/],
  [
    { grade: 12, section: 'Bonifacio' },
    /several subsections: Bonifacio \(HUMSS\), Bonifacio \(ICT\), Bonifacio \(STEM\)/,
  ],
])('stores nothing of the form %o', async (form, reason) => {
  const { data } = await importing(
    workbookOf({ A: sheetOfForm(form, [{ lrn: 139910100001, name: 'Cruz, Juan' }]) }),
  );
  expect(data.log).toMatch(reason);
  expect(stayOf('139910100001')).toBeUndefined();
  const { imports } = (await asRegistrar('GET', '/tavrel/enrollment')).data;
  expect(imports).toMatchObject([{ status: 'refused', imported_records: 0 }]);
});

it('finds a subsection by its strand, and a chosen grade replaces that of the form', async () => {
  const form = { grade: 11, section: 'Bonifacio', track: 'Academic', strand: 'STEM' };
  const bytes = workbookOf({ A: sheetOfForm(form, [{ lrn: 139910100001, name: 'Cruz, Juan' }]) });
  // Grade 11 stands on the form and 12 is chosen. STEM then picks one of the three subsections of
  // Bonifacio.
  const { data } = await importing(bytes, 'SF1.xlsx', '12');
  expect(data.log).toMatch(/^Grade 12 was chosen in place of the grade on the form\./);
  expect(stayOf('139910100001')).toMatchObject({ section: 'Bonifacio (STEM)' });
});

it('finds a section that has a class of its own beside its subsections', async () => {
  // Turns one of the subsections into a class that bears the bare name. The form names no strand
  // or track, so only the section itself is left as the one match.
  school.server.db.run(
    "UPDATE sections SET section_name = 'Bonifacio', subsection = NULL WHERE section_name = 'Bonifacio (ICT)'",
  );
  const form = { grade: 12, section: 'Bonifacio' };
  await importing(workbookOf({ A: sheetOfForm(form, [{ lrn: 139910100001, name: 'Cruz, Juan' }]) }));
  expect(stayOf('139910100001')).toMatchObject({ section: 'Bonifacio' });
});

it('leaves no trace in a class whose name was wrong on the form', async () => {
  beforeTheFirstRoll();
  const lrn = '139910100001';
  await importing(workbookOf({ SF1: sheetOfForm({ section: 'Rosal' }, [{ lrn, name: 'SANTOS, MARIA' }]) }));
  const learner = idOf('Santos, Maria');
  expect((await asRegistrar('PUT', `/tavrel/students/${learner}`, { section_id: 12 })).status).toBe(200);
  // The move keeps the first day, and the count below shows that no enrollment in Rosal remains
  // beside the new one.
  expect(stayOf(lrn)).toMatchObject({ section: 'Sampaguita', first: '2026-06-01' });
  expect(
    school.server.db.all('SELECT id FROM enrollments WHERE learner_id = ?', [learner ?? 0]),
  ).toHaveLength(1);
});

it('reads no workbook that is broken, or would unpack to more than the server has room for', async () => {
  const good = unzipSync(workbookOf({ Rosal: sheetOfForm({ section: 'Rosal' }, []) }));
  // 101 MiB of zeros pack into a small file, so the size has to be judged by what it unpacks to
  // and not by the upload.
  const huge = zipSync({ ...good, 'xl/worksheets/sheet1.xml': new Uint8Array(101 * 1024 * 1024) });
  const broken = zipSync({ '[Content_Types].xml': new Uint8Array(9), 'xl/workbook.xml': new Uint8Array(9) });
  const { CFB } = spreadsheet;
  const locked = CFB.utils.cfb_new();
  // A workbook with a password is no zip archive but a compound file with these two streams, which
  // is why it is built with CFB.
  CFB.utils.cfb_add(locked, '/EncryptionInfo', Buffer.from([4, 0, 4, 0, 64, 0, 0, 0]));
  CFB.utils.cfb_add(locked, '/EncryptedPackage', Buffer.alloc(64));
  const withPassword = new Uint8Array(CFB.write(locked, { type: 'buffer' }) as Buffer);
  expect((await importing(withPassword)).message).toMatch(/If it has a password, remove it/);
  expect((await importing(huge)).message).toMatch(/too large/);
  expect((await importing(broken)).message).toMatch(/can’t be read/);
  // Here the bulk is in repeated text: 2,000 rows of 4 cells with 420 characters make 3,360,000
  // characters, though they pack into little.
  const repeated = spreadsheet.utils.aoa_to_sheet(Array(2_000).fill(Array(4).fill('Rosal '.repeat(70))));
  expect((await importing(workbookOf({ Rosal: repeated }))).message).toMatch(/too large/);
});
