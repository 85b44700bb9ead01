/*
 * Tests the organization charts and the saving of officers and positions by sending requests to a
 * test school, as users of different roles. The tests share two variables, the school and the
 * principal's session, which are set anew before each one. Many change the database directly to
 * bring about what would otherwise take time, such as a transfer, a retirement or a new school
 * year, and then read the charts again. The last test needs no server data and calls staffTiers on
 * a small list. Counts and names that are expected outright, such as twelve officers or teacher 3,
 * come from the data the test school starts with.
 */
import { afterEach, beforeEach, expect, it, test } from 'vitest';
import type { ChartPerson, OrganizationChart } from '../../src/directory/chartRecords.ts';
import { openTestSchool, type Send } from '../testSchool.ts';
import { staffTiers } from './organizationTiers.ts';

let school: ReturnType<typeof openTestSchool>;
/**
 * One test signs in again and replaces this session, so helpers that use it act as whoever signed
 * in last.
 */
let asPrincipal: Send;

beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
});
afterEach(() => school.server.close());

const government = '/tavrel/sslg/organization-chart';
const association = '/tavrel/faculty-association';
const organization = '/tavrel/school-organization';
const classChart = (send: Send, section: number) =>
  send('GET', `/tavrel/sections/${section}/organization-chart?term=2`);

/** Everyone who stands anywhere in a reply. */
function peopleIn(value: unknown): ChartPerson[] {
  // Strings, numbers and null end the search. Arrays need no case of their own, because
  // Object.values walks them too, and a person's own fields are searched as well, so people nested
  // inside another person are found.
  if (typeof value !== 'object' || value === null) return [];
  const person = 'person_type' in value ? [value as ChartPerson] : [];
  return [...person, ...Object.values(value).flatMap(peopleIn)];
}

it('says of others no more than the directory tells the same reader', async () => {
  // The adviser's class is used for all six readers below, each of whom is expected to be allowed
  // to open its chart.
  const ownSection = (await (await school.signIn('adviser'))('GET', '/context')).data.tavrel
    .advisory_section_ids[0];
  for (const user of ['learner', 'parent', 'teacher', 'adviser', 'librarian', 'registrar']) {
    const send = await school.signIn(user);
    // Maps each id to the row that this reader's own directory list gives, which is the measure
    // for what the charts may say.
    const directory = async (type: string) => {
      const { data } = (await send('GET', `/tavrel/${type}`)).data;
      return new Map<number, Record<string, unknown>>(data.map((row: { id: number }) => [row.id, row]));
    };
    const known = { student: await directory('students'), teacher: await directory('teachers') };
    const replies = [
      await send('GET', government),
      await send('GET', association),
      await send('GET', organization),
      await classChart(send, ownSection),
    ];
    expect(replies.map(({ status }) => status)).toEqual([200, 200, 200, 200]);
    const people = peopleIn(replies);
    // Without this, the loop below would pass on charts that name nobody.
    expect(people.length).toBeGreaterThan(100);
    for (const person of people) {
      const record = known[person.person_type as 'student' | 'teacher'].get(person.id ?? 0);
      for (const field of ['birthdate', 'lrn', 'sex', 'employee_id', 'major_specialization'] as const) {
        // An absent field is fine. One that is present must equal the directory's value, so it
        // fails if the reader's directory lacks the person or withholds the field.
        if (person[field]) expect(person[field], `${field}, to the ${user}`).toBe(record?.[field]);
      }
      // Only the presence of the field is compared here, not its text.
      if (person.designation) expect(record).toHaveProperty('designation');
    }
    // The lists to choose from belong to those who may edit, and none of these six may.
    for (const { data } of replies) {
      for (const list of ['eligible_students', 'eligible_teachers', 'teachers', 'positions']) {
        expect(data).not.toHaveProperty(list);
      }
      expect(data.can_manage).toBe(false);
    }
  }
});

it('names the advisers of the own school, with the classes that are open', async () => {
  const { db } = school.server;
  // People on the advisory chart without classes count as an empty list.
  const classesNamed = async () => {
    const { tiers }: OrganizationChart = (await asPrincipal('GET', organization)).data.charts.advisory;
    return (tiers ?? []).flatMap(({ people }) => people.flatMap(({ section_names }) => section_names || []));
  };
  const before = await classesNamed();
  // Makes sure that both classes are on the chart at first, so that the later absence of
  // Sampaguita means something.
  expect(before).toEqual(expect.arrayContaining(['Sampaguita', 'Rosal']));
  // A class of another school whose adviser has come from there.
  db.run(
    `INSERT INTO sections (school_id, school_year_id, grade_level_id, base_name, section_name, adviser_id, curriculum)
     SELECT 2, school_year_id, grade_level_id, 'Orchid', 'Orchid', adviser_id, curriculum
     FROM sections WHERE school_year_id = 2 AND section_name = 'Rosal'`,
  );
  const closed = db.get<{ id: number }>(
    "SELECT id FROM sections WHERE school_year_id = 2 AND section_name = 'Sampaguita'",
  )?.id;
  expect((await asPrincipal('DELETE', `/tavrel/sections/${closed}`)).status).toBe(200);
  // One comparison covers both changes: Sampaguita is gone because it was closed, and Orchid,
  // whose adviser also has Rosal here, does not appear because it belongs to another school.
  expect(await classesNamed()).toEqual(before.filter((name) => name !== 'Sampaguita'));
});

it('opens a class to its own people, and tells an adviser the ages', async () => {
  const asAdviser = await school.signIn('adviser');
  const section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  const chart: OrganizationChart = (await classChart(asAdviser, section)).data;
  expect(chart.officers).toHaveLength(7);
  expect(chart.members?.[0]).toMatchObject({ birthdate: expect.any(String), lrn: expect.any(String) });
  // The single term comes from term=2 in the path of classChart.
  expect(chart.subject_teachers?.[0]?.subjects).toEqual([{ name: expect.any(String), terms: [2] }]);
  expect(chart.section?.adviser).toMatchObject({ name: 'Maria Lourdes S. Reyes', position: 'Class Adviser' });
  const asLearner = await school.signIn('learner');
  expect((await classChart(asLearner, section)).status).toBe(200);
  // The next section id is a class that the learner does not belong to.
  expect((await classChart(asLearner, section + 1)).status).toBe(403);
});

it('draws the subsections of a class as one', async () => {
  // Rizal has two sections in this year; ordered by id, the academic one comes first.
  const [academic, techpro] = school.server.db.all<{ id: number }>(
    "SELECT id FROM sections WHERE base_name = 'Rizal' AND school_year_id = 2 ORDER BY id",
  );
  const one: OrganizationChart = (await classChart(asPrincipal, academic?.id ?? 0)).data;
  const other: OrganizationChart = (await classChart(asPrincipal, techpro?.id ?? 0)).data;
  expect(one.section).toMatchObject({ name: 'Rizal', subsections: ['Academic', 'TechPro'] });
  // Asking by either subsection must give the same members, in the same order.
  expect(other.members).toEqual(one.members);
  // Shows that the shared list really holds learners of both subsections, not twice those of one.
  expect(new Set(one.members?.map(({ subsection_name }) => subsection_name)).size).toBe(2);

  // The officers belong to the class and outlast the subsection that came first.
  const president = other.members?.find(({ subsection_name }) => subsection_name === 'TechPro')?.id;
  // The president is saved through the path of the second subsection, then the first is deleted.
  // Had the officers been tied to the deleted section, the two reads at the end would find none.
  const path = `/tavrel/sections/${techpro?.id}`;
  await asPrincipal('PUT', `${path}/officers`, {
    officers: [{ position: 'president', student_id: president }],
  });
  await (await school.signIn('registrar'))('DELETE', `/tavrel/sections/${academic?.id}`);
  expect((await asPrincipal('GET', `${path}/officers`)).data.officers).toHaveLength(1);
  expect((await classChart(asPrincipal, techpro?.id ?? 0)).data.officers).toMatchObject([{ id: president }]);
});

it('shows the photo that the school has taken of a learner, as the class list does', async () => {
  // Gives two flags for the same learner: the one on the officer's card and the one in the list of
  // candidates. Both must agree at each step.
  const person = async () => {
    const { officers, eligible_students }: OrganizationChart = (await asPrincipal('GET', government)).data;
    const candidate = eligible_students?.find(({ id }) => id === officers?.[0]?.id);
    return [officers?.[0]?.profile_photo_ready, candidate?.profile_photo_ready];
  };
  const learner = (await asPrincipal('GET', government)).data.officers[0].id;
  // With the learners' own photos gone, the school's photo inserted below is the only one that can
  // turn the flags to true.
  school.server.db.run("DELETE FROM photos WHERE owner_type = 'student'");
  expect(await person()).toEqual([false, false]);
  school.server.db.run(
    "INSERT INTO photos SELECT 'school_photo', ?, MIN(id), '2026-10-06T01:05:00Z' FROM files",
    [learner],
  );
  expect(await person()).toEqual([true, true]);
});

it('elects eligible learners, each to one office, and representatives from their own grade', async () => {
  const { positions, eligible_students, officers, legal_reference }: OrganizationChart = (
    await asPrincipal('GET', government)
  ).data;
  // Representatives close the list, the higher grade before the lower.
  expect(positions?.map(({ key }) => key).slice(-2)).toEqual([
    'grade_representative_8',
    'grade_representative_7',
  ]);
  expect(officers).toHaveLength(12);
  expect(legal_reference?.url).toMatch(/^https:.*\.pdf$/);
  const ofGrade = (grade: number) =>
    (eligible_students ?? []).filter(({ grade_level }) => grade_level === grade).map(({ id }) => id);
  // The default of 0 only satisfies the types; no learner with that id is expected.
  const [first = 0, second = 0] = ofGrade(7);
  const [older = 0] = ofGrade(8);
  // Grade level 1 is Grade 7, as the position key expected below shows; the id and the level are
  // different numbers.
  const seventh = { position: 'grade_representative', grade_level_id: 1 };
  const president = { position: 'president', student_id: first };
  // No version is sent, so these saves are never refused as overtaken and the 422s below come from
  // the lists themselves.
  const save = (list: Record<string, unknown>[], send = asPrincipal) =>
    send('PUT', '/tavrel/sslg/officers', { school_year_id: 2, officers: list });

  const saved = await save([president, { ...seventh, student_id: second }]);
  // A representative is sent with a grade level id and comes back with a key that carries the
  // grade, since each grade has its own seat.
  expect(saved.data.officers).toMatchObject([
    { id: first, position: 'president', position_key: 'president' },
    { id: second, position: 'grade_representative', position_key: 'grade_representative_7' },
  ]);
  // In turn: one learner in two offices, two learners in one office, a learner of Grade 8 for the
  // seat of Grade 7, an office that does not exist, and a learner who does not exist.
  for (const wrong of [
    [president, { position: 'secretary', student_id: first }],
    [president, { position: 'president', student_id: second }],
    [{ ...seventh, student_id: older }],
    [{ position: 'emperor', student_id: first }],
    [{ position: 'president', student_id: 1_000_000 }],
  ]) {
    expect((await save(wrong)).status).toBe(422);
  }
  expect((await save([], await school.signIn('registrar'))).status).toBe(403);
  // Year 1 is not the current one, and its officers can no longer be changed, not even with an
  // empty list.
  const lastYear = { school_year_id: 1, officers: [] };
  expect((await asPrincipal('PUT', '/tavrel/sslg/officers', lastYear)).status).toBe(422);
  // Still the two officers saved first: none of the refused requests has altered anything.
  expect((await asPrincipal('GET', government)).data.officers).toHaveLength(2);

  // The president's enrollment ends without any new save, and the office must fall vacant on the
  // chart by itself.
  const left = "exit_type = 'transferred_out', exit_date = '2026-10-05'";
  school.server.db.run(`UPDATE enrollments SET ${left} WHERE learner_id = ?`, [first]);
  expect((await asPrincipal('GET', government)).data.officers).toHaveLength(1);
});

it('elects the officers of the faculty among those who serve', async () => {
  const { officers, eligible_teachers }: OrganizationChart = (await asPrincipal('GET', association)).data;
  expect(officers).toHaveLength(8);
  const [first, second] = eligible_teachers ?? [];
  // Retired after the list of candidates was read, so choosing this teacher imitates a form that
  // was opened too early.
  school.server.db.run("UPDATE teachers SET employment_status = 'retired' WHERE id = ?", [second?.id ?? 0]);
  // Offices go by place in the arguments: the first id is president, the second auditor. Passing
  // the same id twice therefore asks for two offices for one person.
  const save = (...ids: (number | undefined)[]) =>
    asPrincipal('PUT', `${association}/officers`, {
      officers: ids.map((teacher_id, index) => ({ position: ['president', 'auditor'][index], teacher_id })),
    });
  // Eight officers were stored before; the reply with one shows that a save replaces the whole
  // list.
  expect((await save(first?.id)).data.officers).toMatchObject([{ id: first?.id, position: 'president' }]);
  expect((await save(first?.id, first?.id)).status).toBe(422);
  expect((await save(second?.id)).status).toBe(422);
  expect((await asPrincipal('GET', association)).data.officers).toHaveLength(1);
});

it('keeps those who have left since on the charts of an earlier year', async () => {
  const { db, clock } = school.server;
  const officers = async (year: number) =>
    (await asPrincipal('GET', `${association}?school_year_id=${year}`)).data.officers;
  const before = await officers(2);
  // Collects the charts of year 2 in one object, so that the state before and after the changes
  // can be compared whole.
  const charts = async () => {
    const { data } = await asPrincipal('GET', '/tavrel/school-organization?school_year_id=2');
    const { officers, class_officers } = (await asPrincipal('GET', `${government}?school_year_id=2`)).data;
    return { ...data.charts, officers, class_officers };
  };
  const chartsBefore = await charts();
  // The flag is cleared first, so that the year inserted next is the only current one.
  db.run('UPDATE school_years SET is_current = 0');
  const { id: next } = db.run(
    "INSERT INTO school_years (label, start_date, end_date, is_current) VALUES ('2027-2028', '2027-06-07', '2028-04-07', 1)",
  );
  clock.set('2027-06-08T09:00:00+08:00');
  // From here on, the session is one that began in the new school year.
  asPrincipal = await school.signIn('principal');
  // The date lies before the new year starts on 2027-06-07, so whoever leaves then belongs to the
  // old charts and not to the new ones.
  const left = { employment_status: 'resigned', employment_status_date: '2027-05-31' };
  expect((await asPrincipal('PUT', `/tavrel/teachers/${before[0].id}`, left)).status).toBe(200);
  expect(await officers(2)).toEqual(before);
  const { members } = (await asPrincipal('GET', `${association}?school_year_id=${next}`)).data;
  // The counterpart of the comparison above: the same teacher remains among the officers of year 2
  // but is no longer a member in the new year.
  expect(members.map(({ id }: ChartPerson) => id)).not.toContain(before[0].id);
  const position = { teacher_id: before[0].id, position: 'Teacher I', is_grade_level_coordinator: false };
  const management = '/tavrel/school-organization/management?school_year_id=2';
  // Naming year 2 in the path does not help: a position can be given only to someone who serves
  // today.
  expect((await asPrincipal('PUT', management, position)).status).toBe(422);

  // A new head, a new teacher, and last year's classes closed.
  const designation = { designations: [{ key: 'school_principal', name: 'School Principal' }] };
  // The first person on the top tier of the staffing chart is the head of the school.
  const head = chartsBefore.staffing.tiers[0].people[0].id;
  expect((await asPrincipal('PUT', `/tavrel/teachers/${head}`, left)).status).toBe(200);
  // The head has just resigned, so a superadmin carries on and names the school in the requests
  // that write. As charts() uses the same variable, the final reading is made in this session too.
  asPrincipal = await school.signIn('superadmin');
  const newcomer = {
    firstname: 'Ligaya',
    lastname: 'Abad',
    position: 'Principal I',
    employment_status: 'active',
    date_hired: '2027-06-01',
  };
  const added = await asPrincipal('POST', '/tavrel/teachers?school_id=1', newcomer);
  expect(added.status).toBe(200);
  await asPrincipal('PUT', `/tavrel/teacher-designations/${added.data.id}?school_id=1`, designation);
  // Closing these classes removes what the advisory and class officer charts of year 2 would show
  // if they looked only at open ones.
  const classes = db.all<{ id: number }>(
    'SELECT id FROM sections WHERE school_year_id = 2 AND school_id = 1 AND is_active = 1',
  );
  for (const { id } of classes) {
    const closed = await asPrincipal('DELETE', `/tavrel/sections/${id}?school_id=1&school_year_id=2`);
    expect(closed.status).toBe(200);
  }
  // After two departures, a new head and the closed classes, year 2 must read exactly as it did.
  expect(await charts()).toEqual(chartsBefore);
});

it('refuses officers chosen over others whom someone has saved meanwhile', async () => {
  const section = (await (await school.signIn('adviser'))('GET', '/context')).data.tavrel
    .advisory_section_ids[0];
  // Each row gives the path to read, the path to write, the field with the candidates and the name
  // of the id field, so that the same steps run for all three kinds of officers.
  for (const [read, write, candidates, person] of [
    [government, '/tavrel/sslg/officers', 'eligible_students', 'student_id'],
    [association, `${association}/officers`, 'eligible_teachers', 'teacher_id'],
    [
      `/tavrel/sections/${section}/officers`,
      `/tavrel/sections/${section}/officers`,
      'students',
      'student_id',
    ],
  ] as const) {
    const { officers_version, [candidates]: people } = (await asPrincipal('GET', read)).data;
    // Chooses one candidate as president. A version left undefined drops out of the request, as
    // from a client that sends none.
    const save = (index: number, version?: string) => {
      const officers = [{ position: 'president', [person]: people[index].id }];
      return asPrincipal('PUT', write, { officers, officers_version: version });
    };
    const first = await save(0, officers_version);
    expect(first.status).toBe(200);
    // Same old version as the first save, but another person: this would undo the first choice
    // unseen, so it is refused.
    expect(await save(1, officers_version)).toMatchObject({ status: 409, message: expect.any(String) });
    // The refusal must leave the first choice in place.
    expect((await asPrincipal('GET', read)).data.officers).toEqual(first.data.officers);
    // The reply to the first try was lost; the user has seen the new officers; a client that knows no versions.
    expect((await save(0, officers_version)).status).toBe(200);
    // The version from the first reply is still current, because the repeated save stored the same
    // officers.
    expect((await save(1, first.data.officers_version)).status).toBe(200);
    expect((await save(2)).status).toBe(200);
  }
});

it('moves a teacher to another position and grade, and keeps the other designations', async () => {
  const path = `${organization}/management`;
  const reyes = { teacher_id: 3, position: 'Master Teacher I', is_grade_level_coordinator: true };
  // Read from the teacher's own record, not from the chart, to show that the designations
  // themselves have changed.
  const designation = async () => (await asPrincipal('GET', '/tavrel/teachers/3')).data.designation;
  expect((await asPrincipal('PUT', path, { ...reyes, grade_level_id: 1 })).status).toBe(200);
  // The advisership was there before, and only the coordination has been added to it.
  expect(await designation()).toBe('Class Adviser | Grade 7 Coordinator');
  await asPrincipal('PUT', path, { ...reyes, grade_level_id: 2 });
  // Grade 8 takes the place of Grade 7 rather than joining it, since a present coordination is
  // dropped before the new one is added.
  expect(await designation()).toBe('Class Adviser | Grade 8 Coordinator');
  const { grade_level_coordinators, charts } = (await asPrincipal('GET', organization)).data;
  expect(grade_level_coordinators).toContainEqual({
    grade_level_id: 2,
    grade_name: 'Grade 8',
    teacher_id: 3,
    teacher_name: 'Maria Lourdes S. Reyes',
  });
  expect(charts.advisory.tiers.map(({ label }: { label: string }) => label)[0]).toBe('Grade 12');

  // In turn: a coordinator without a grade, a position that the school's list lacks, and a teacher
  // who cannot be chosen.
  for (const wrong of [
    { ...reyes, grade_level_id: null },
    { ...reyes, grade_level_id: 1, position: 'Emperor' },
    { ...reyes, grade_level_id: 1, teacher_id: 26 },
  ]) {
    expect((await asPrincipal('PUT', path, wrong)).status).toBe(422);
  }
  await asPrincipal('PUT', path, { ...reyes, is_grade_level_coordinator: false, grade_level_id: null });
  // Without the coordinator's flag the present coordination ends and nothing follows it.
  expect(await designation()).toBe('Class Adviser');
  // A duty of last year stays on its chart.
  const { db } = school.server;
  // The duty ended on 2026-05-20, before the clock of the test, and is for a grade other than the
  // one given next.
  db.run(
    `INSERT INTO teacher_designations (teacher_id, place, key, name, effective_end)
     VALUES (3, 9, 'other', 'Grade 9 Coordinator', '2026-05-20')`,
  );
  await asPrincipal('PUT', path, { ...reyes, grade_level_id: 1 });
  const ended = "SELECT effective_end FROM teacher_designations WHERE name = 'Grade 9 Coordinator'";
  // saveManagement writes the designations anew but carries this one over with its end date,
  // because it is neither present nor for Grade 7.
  expect(db.get(ended)).toEqual({ effective_end: '2026-05-20' });
  const asRegistrar = await school.signIn('registrar');
  expect((await asRegistrar('PUT', path, { ...reyes, grade_level_id: 1 })).status).toBe(403);
});

test('everyone on the staff stands on one tier, the highest that fits', () => {
  const member = (position: string, designations: string | null = null) => ({ position, designations });
  // The order is mixed on purpose, so that the tiers expected below cannot come from the order of
  // the list.
  const staff = [
    member('Teacher I'),
    member('Registrar'),
    member('Teacher II', 'Class Adviser | Grade 7 Coordinator'),
    member('Head Teacher I', 'School Principal'),
    member('Master Teacher II'),
    member('Head Teacher III', 'Grade 8 Coordinator'),
  ];
  // The head is known by designation alone; the position of the same person is Head Teacher I.
  const isHead = ({ designations }: (typeof staff)[number]) => designations === 'School Principal';
  // Three members fit more than one tier. The principal is also a head teacher and stands on the
  // top tier only; Head Teacher III also coordinates Grade 8 and stays with the head teachers;
  // Teacher II coordinates Grade 7 and stands above the teachers.
  expect(
    staffTiers(staff, isHead).map(({ label, people }) => [label, people.map(({ position }) => position)]),
  ).toEqual([
    ['School Principal', ['Head Teacher I']],
    ['Head Teachers', ['Head Teacher III']],
    ['Coordinators', ['Teacher II']],
    ['Master Teachers', ['Master Teacher II']],
    ['Teachers', ['Teacher I']],
    ['Other Personnel', ['Registrar']],
  ]);
});
