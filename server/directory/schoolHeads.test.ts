/*
 * Checks who counts as head of the school or of a department on a given day, when designations,
 * jobs and staff records change before or after that day. Most tests move the clock of a demo
 * school, send changes through its API as the office would, and then look back with headOn,
 * departmentHeadOn or the printed reports. One runs random changes from fixed seeds, and one opens
 * a database file of an older version twice. The rule behind them is that a change without a date
 * counts from the day it is entered, while a typed first or last day may also move days already
 * past.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createSchoolServer, schemas } from '../app.ts';
import { openDatabase } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';
import { departmentHeadOn, headOn } from './schoolHeads.ts';

/** Who signs papers of past days, after weeks in which offices changed hands. The demo school's principal is Villanueva. */
let school: ReturnType<typeof openTestSchool>;
// The tests change offices and move the clock, so each one needs a school of its own.
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * These are the ids of teachers in the demo school. The requests are built from them and nameOf
 * turns them back into names, so they must agree with the demo data.
 */
const people = { villanueva: 1, santiago: 4, quiambao: 8, magbanua: 10 };
type Person = keyof typeof people;
/**
 * Looks an id up in reverse. Null, or a teacher who is not in the list above, gives undefined,
 * which then shows up as a mismatch in the compared row.
 */
const nameOf = (id: number | null) => Object.entries(people).find(([, one]) => one === id)?.[0];

/**
 * A change is a request still to be sent: the table below can list it before any school is open,
 * and make supplies the signed-in office later.
 */
type Change = (office: Send) => ReturnType<Send>;
/**
 * Without a start, neither date is in the request, and an end would be dropped with it. A start of
 * null is different: both fields are then sent, as a form with empty dates would. An empty list of
 * names takes the teacher's designations off.
 */
const designate =
  (who: Person, names: string[], start?: string | null, end: string | null = null): Change =>
  (office) =>
    office('PUT', `/tavrel/teacher-designations/${people[who]}`, {
      designations: names.map((name) => ({ key: 'other', name })),
      ...(start !== undefined && { effective_start: start, effective_end: end }),
    });
/**
 * Sends just the fields given, so that a test can change the position or the employment status
 * alone.
 */
const employ =
  (who: Person, record: Record<string, unknown>): Change =>
  (office) =>
    office('PUT', `/tavrel/teachers/${people[who]}`, record);
const remove =
  (who: Person): Change =>
  (office) =>
    office('DELETE', `/tavrel/teachers/${people[who]}`);

/**
 * Plays one morning at the office: the clock is set first, so that the changes are entered on that
 * date. They are sent one after another, because a row may depend on their order, such as a new
 * head entered before the former one is taken off.
 */
async function make(date: string, ...changes: Change[]) {
  school.server.clock.set(`${date}T09:00:00+08:00`);
  // A date without changes still moves the clock, which the random test uses for its quiet days.
  if (changes.length === 0) return;
  const office = await school.signIn('superadmin');
  // A refused change fails here, at its own date, and not later as a puzzling wrong head.
  for (const change of changes) expect(await change(office)).toMatchObject({ status: 200 });
}

const head = ['School Principal'];
const inCharge = ['OIC School Principal'];
/**
 * Without a day the date is sent as null, so the retirement is entered without saying when it
 * happened.
 */
const retired = (day: string | null = null) => ({
  employment_status: 'retired',
  employment_status_date: day,
});
/**
 * One letter for each person keeps the expected rows below short enough to be read as a timeline.
 */
const [v, s, q, m] = ['villanueva', 'santiago', 'quiambao', 'magbanua'] as const;

// Each row has a story, the dates with their changes, and the head expected on the five days
// listed in the test body. In the first row q is in charge from 12 October to 13 November: 31
// October falls inside and gives q, while 5 October and 30 November fall outside and give v. That
// q is taken off the list on 16 November must not undo the fourth answer.
it.each<[string, [string, ...Change[]][], (Person | undefined)[]]>([
  [
    'an officer in charge is taken off the list when the time is over',
    [
      ['2026-10-06', designate(q, inCharge, '2026-10-12', '2026-11-13')],
      ['2026-11-16', designate(q, [])],
    ],
    [v, v, v, q, v],
  ],
  [
    'an officer in charge has a second time, in the same form',
    [
      ['2026-10-06', designate(q, inCharge, '2026-10-26', '2026-11-02')],
      ['2026-11-16', designate(q, inCharge, '2026-11-12', '2026-11-20')],
    ],
    [v, v, v, q, v],
  ],
  [
    'the last day of an officer in charge is cleared after it',
    [
      ['2026-10-06', designate(q, inCharge, '2026-10-12', '2026-10-30')],
      ['2026-11-16', designate(q, inCharge, '2026-10-12', null)],
    ],
    [v, v, v, v, q],
  ],
  [
    'a new head is entered ahead, and the former one taken off on the day',
    [
      ['2026-10-06', designate(q, head, '2026-10-20')],
      ['2026-10-20', designate(v, [])],
    ],
    [v, v, v, q, q],
  ],
  [
    'of a new head, the right first day is typed later',
    [
      ['2026-10-06', designate(q, head), designate(v, [])],
      ['2026-10-12', designate(q, head, '2026-09-21')],
    ],
    [v, q, q, q, q],
  ],
  [
    'of a new head, the first day was typed too early',
    [
      ['2026-10-06', designate(q, head, '2026-09-21'), designate(v, [])],
      ['2026-10-12', designate(q, head, '2026-10-05')],
    ],
    [v, v, q, q, q],
  ],
  [
    'within the time of a head with a first day, an officer in charge is tidied up',
    [
      ['2026-10-06', designate(s, head, '2026-09-21'), designate(v, [])],
      ['2026-10-07', designate(q, inCharge, '2026-10-08', '2026-11-06')],
      ['2026-11-16', designate(q, [])],
    ],
    [v, s, s, q, s],
  ],
  [
    'the head retires, an officer is in charge, and the head is back',
    [
      ['2026-10-09', employ(v, retired()), designate(q, inCharge)],
      ['2026-11-09', employ(v, { employment_status: 'active' }), designate(q, [])],
    ],
    [v, v, v, q, v],
  ],
  [
    'the head had left in September, which is entered late',
    [
      ['2026-10-06', employ(v, retired('2026-09-21'))],
      ['2026-10-08', designate(q, head)],
    ],
    [v, q, q, q, q],
  ],
  [
    'two heads after another are removed from the staff',
    [
      ['2026-10-07', designate(q, head)],
      ['2026-11-10', remove(v), remove(q), designate(m, head)],
    ],
    [v, v, v, q, m],
  ],
  [
    'two have a principal’s position, nobody is designated, and one leaves',
    [
      ['2026-10-06', employ(q, { position: 'Principal I' }), designate(v, [])],
      ['2026-11-10', employ(v, retired())],
    ],
    [v, v, v, v, q],
  ],
  [
    'the only one with a principal’s position, whom nobody has designated, gets another one, and a new head follows',
    [
      ['2026-10-06', designate(v, [])],
      ['2026-11-10', employ(v, { position: 'Teacher III' }), designate(q, head)],
    ],
    [v, v, v, v, q],
  ],
  [
    'the wrong teacher is made head since June, and taken off at once',
    [['2026-10-06', designate(q, head, '2026-06-01'), designate(q, [])]],
    [v, v, v, v, v],
  ],
  [
    'of a new head who is to come, the wrong year was typed',
    [
      ['2026-10-06', designate(q, head, '2025-11-12')],
      ['2026-10-12', designate(q, head, '2026-11-12')],
    ],
    [v, v, v, v, q],
  ],
  [
    'the head, who has an assistant, is said to have left in August, which is put right at once',
    [
      ['2026-10-06', designate(q, ['Assistant School Principal'])],
      ['2026-10-07', employ(v, retired('2026-08-03')), employ(v, { employment_status: 'active' })],
    ],
    [v, v, v, v, v],
  ],
])('%s', async (_story, weeks, expected) => {
  // The dates of a row must ascend, since each call sets the clock and later changes build on what
  // the earlier ones have stored.
  for (const [date, ...changes] of weeks) await make(date, ...changes);
  // All days are asked about from the same evening, after the last change. The first four are then
  // past, and the fifth is the present day.
  school.server.clock.set('2026-11-30T17:00:00+08:00');
  // The second and third day lie just before most first entries, which are made from 6 October on.
  // They therefore show whether a change reaches back: with a first day of 21 September typed
  // later, both go to q, but with one corrected to 5 October just the third does.
  const days = ['2026-06-30', '2026-09-30', '2026-10-05', '2026-10-31', '2026-11-30'];
  expect(days.map((day) => nameOf(headOn(school.server.db, 1, day)))).toEqual(expected);
});

// Nobody is designated here. The new principal is known by the account's role and position, and
// comes into question once the present head has retired.
it('report cards name the next principal, who is entered by account and position alone', async () => {
  const password = 'Unang-salita-2026';
  const account = {
    ...{
      username: 'nextprincipal',
      firstname: 'Rogelio',
      middlename: 'Santos',
      lastname: 'Abad',
      school_id: 1,
    },
    ...{ role: 'principal', roles: ['principal'], position: 'Principal III', is_active: true },
    ...{ password, password_confirmation: password },
  };
  // Asks for two papers at the same moment: a report card, which is given no date, and the monthly
  // report of October, which stays the same month whenever it is printed.
  const signing = async () => {
    const office = await school.signIn('superadmin');
    const card = await dataOf(office('GET', '/tavrel/reports/sf9?student_id=1&section_id=12'));
    const { school: paper } = await dataOf(office('GET', '/tavrel/reports/sf4?month=2026-10'));
    return [card.section.principal_name.lastname, paper.principal.lastname];
  };
  await make('2026-10-26', (office) => office('POST', '/tavrel/accounts', account));
  // A second person with a principal's position doesn't displace the head who is still in office.
  expect(await signing()).toEqual(['Villanueva', 'Villanueva']);
  await make('2026-11-03', employ(v, retired()));
  // After the retirement on 3 November the card has the new name, but October had ended before it,
  // so its report keeps the former one.
  expect(await signing()).toEqual(['Abad', 'Villanueva']);
});

// The seeds fix the whole course of changes, so a failure can be repeated by its number.
it.each([4, 5, 6])(
  'who has signed on an evening still has, whatever is changed after it (%i)',
  async (seed) => {
    let state = seed;
    // A multiplicative generator: each call advances the shared state and takes an item by its
    // remainder. Seed 4 gives 4 × 48271 = 193084, whose remainder by four is 0, so the first
    // person is v. The products stay below 2^53 and are exact. Since every call moves the state,
    // adding, dropping or reordering one changes all the choices after it. The lists must not be
    // empty.
    const pick = <Item>(items: readonly Item[]): Item => {
      state = (state * 48_271) % 2_147_483_647;
      return items[state % items.length] as Item;
    };
    const { db } = school.server;
    const evenings: { date: string; head: number | null; departmentHead: number | null }[] = [];
    // Has the shape of the stored evenings, so that asking again later can be compared with them
    // as a whole.
    const signersOn = (date: string) => ({
      date,
      head: headOn(db, 1, date),
      departmentHead: departmentHeadOn(db, 1, date),
    });
    // Dates written year first sort as text in calendar order, which makes the comparison work.
    // The loop covers 56 days, 6 October to 30 November.
    for (let date = '2026-10-06'; date < '2026-12-01'; date = addDays(date, 1)) {
      const who = pick([v, s, q, m]);
      // First days are today or later, never earlier. A typed day in the past may rightly change
      // who signed, as the table above shows, and would break the rule tested here. The inner pick
      // runs in any case, even when its date isn't the one chosen.
      const start = pick([undefined, null, date, addDays(date, pick([2, 5, 9]))]);
      // An end is drawn just when there is a first day, and lies after it, so that no period is
      // turned around or already over.
      const end = start ? pick([null, addDays(start, pick([1, 4, 12]))]) : null;
      // Names listed twice come up twice as often, which makes heads and officers in charge change
      // hands more than the other offices. The empty list takes the person's designations off.
      const names = pick([
        [],
        head,
        head,
        inCharge,
        inCharge,
        ['Department Head'],
        ['Assistant School Principal'],
      ]);
      // A retirement either has no date or lies three days ahead, so it doesn't reach back either.
      const leaves = retired(pick([null, addDays(date, 3)]));
      const position = pick(['Principal I', 'Teacher III']);
      // The designation stands here twice to be chosen in about two of three cases. These are
      // functions, so nothing is sent until make calls the one that was picked.
      const changes = [
        designate(who, names, start, end),
        designate(who, names, start, end),
        employ(who, pick([leaves, { employment_status: 'active' }, { position }])),
      ];
      // About a third of the days pass without a change, so that offices also begin and end by
      // their dates alone while nobody enters anything.
      await make(date, ...pick([[], [pick(changes)], [pick(changes)]]));
      // Written down after the changes of the day, since who is in office then is the one that
      // later changes must leave in place.
      evenings.push(signersOn(date));
    }
    // At least four different answers, no head being one of them, must have come up. Otherwise the
    // comparison below could hold simply because hardly anything had changed.
    expect(new Set(evenings.map((evening) => evening.head)).size).toBeGreaterThan(3);
    // What nobody has signed, the next one may.
    const signed = evenings.filter((evening) => evening.head && evening.departmentHead);
    // Asked again from the last day, after all changes. An evening on which either office was
    // vacant has been left out altogether, so the holder of the other one isn't compared for it.
    expect(signed.map(({ date }) => signersOn(date))).toEqual(signed);
  },
);

// The file is prepared directly in SQL and then opened by the server twice. The answers must be
// right after the first opening, and must stay so after the second, although the first days they
// came from have been changed in between.
it('an update writes down what followed from first days in former releases, once', () => {
  const folder = mkdtempSync(join(tmpdir(), 'heads-'));
  const databasePath = join(folder, 'school.sqlite');
  const now = '2026-10-06T09:00:00+08:00';
  // Works on the file without a server, so the SQL function today is defined here by hand, on the
  // same date as now. The version is set to 1 after the statements each time, so that the next
  // server to open the file finds it at that version again.
  const change = (statements: string[]) => {
    const db = openDatabase(databasePath, schemas);
    db.define('today', () => '2026-10-06');
    for (const sql of [...statements, 'PRAGMA user_version = 1']) db.run(sql);
    db.close();
  };
  // Starts a server on the file, asks for both offices on five days and closes it again, so that
  // the file can be changed before the next start.
  const heads = () => {
    const { db, close } = createSchoolServer({ databasePath, demoPassword: '', now });
    const found = ['2026-06-30', '2026-08-31', '2026-09-10', '2026-09-30', '2026-10-06'].map((day) => [
      headOn(db, 1, day),
      departmentHeadOn(db, 1, day),
    ]);
    close();
    return found;
  };
  change([
    "INSERT INTO districts VALUES (1, 'North', 'Division', 'Region')",
    "INSERT INTO schools (id, district_id, school_code, name, city_name, province_name) VALUES (1, 1, '1', 'High', 'City', 'Province')",
    "INSERT INTO teachers (id, school_id, firstname, lastname) VALUES (1, 1, 'A', 'A'), (2, 1, 'B', 'B'), (3, 1, 'C', 'C')",
    `INSERT INTO teachers (id, school_id, firstname, lastname, employment_status, employment_status_date)
       VALUES (4, 1, 'D', 'D', 'retired', '2026-09-07')`,
    `INSERT INTO teacher_designations VALUES (2, 0, 'other', 'OIC School Principal', '2026-08-15', '2026-09-05', 1),
       (3, 0, 'school_principal', 'School Principal', '2026-09-21', NULL, 0),
       (4, 0, 'department_head', 'Department Head', NULL, NULL, 0),
       (1, 0, 'other', 'Assistant Department Head', NULL, NULL, 0)`,
    `INSERT INTO former_heads (school_id, office, until, teacher_id) VALUES (1, 'School Principal', '2026-09-05', 2),
       (1, 'School Principal', '2026-10-05', 1), (1, 'Department Head', '2026-10-05', 1)`,
  ]);
  // Pairs of school head and department head. Teacher 2 is in charge from 15 August to 5
  // September, which gives the 2 on 31 August, and teacher 1 is back on 10 September. Teacher 3
  // has a first day of 21 September and so has 30 September, although a row in former_heads names
  // teacher 1 until 5 October. Teacher 4 retired on 7 September, after which the assistant,
  // teacher 1, stands for the department.
  const expected = [
    [1, 4],
    [2, 4],
    [1, 1],
    [3, 1],
    [3, 1],
  ];
  expect(heads()).toEqual(expected);
  // Without a condition this moves the first day of all designations to 1 October. The 3 expected
  // for 30 September can then no longer come from the typed day, but must have been kept by the
  // first opening.
  change(["UPDATE teacher_designations SET effective_start = '2026-10-01'"]);
  expect(heads()).toEqual(expected);
  rmSync(folder, { recursive: true });
});

/** It is 6 October; the year began in June. */
describe('the papers of past months', () => {
  // The fourth month is the current one. An undated change made today therefore shows in the last
  // column alone, and the first three show whether it has reached back.
  const section = 12;
  const months = ['2026-06', '2026-08', '2026-09', '2026-10'];
  let asOffice: Send;
  // Runs after the outer beforeEach, which has opened the school that is signed in to here.
  beforeEach(async () => {
    asOffice = await school.signIn('superadmin');
  });
  // An unknown name gives 0 and doesn't throw, so a misspelt one sends its request to a teacher
  // with the id 0.
  const teacher = (lastname: string) =>
    school.server.db.get<{ id: number }>('SELECT id FROM teachers WHERE lastname = ?', [lastname])?.id ?? 0;

  // A field left out isn't sent at all, while null is sent as an emptied date; the stories below
  // use both.
  type Period = {
    effective_start?: string | null;
    effective_end?: string | null;
    employment_status?: string;
    employment_status_date?: string;
  };
  // An office of true stands for the school's principal, a string for the designation of that
  // name, and false for an empty list, which takes the person off. The period goes into the
  // request as it is, so it can also carry an employment status.
  const appoint = (name: string, office: string | boolean, period: Period = {}) =>
    asOffice('PUT', `/tavrel/teacher-designations/${teacher(name)}`, {
      designations: office ? [{ key: 'other', name: office === true ? 'School Principal' : office }] : [],
      ...period,
    });
  // The four reports are asked for at once, but Promise.all keeps the order of the months, so the
  // answers line up with the expected names.
  const heads = () =>
    Promise.all(
      months.map(async (month) => {
        const { data } = await asOffice('GET', `/tavrel/reports/sf4?month=${month}`);
        return data.school.principal?.lastname;
      }),
    );

  // Each row completes the sentence of the title, makes its changes and names the head on the
  // reports of June, August, September and October. A past month goes to whoever was head at its
  // end: with an officer in charge from 15 August to 5 September, August has the officer and
  // September the head again. A last day still to come, such as 31 October, leaves the present
  // head on the October report even if the next one is entered already.
  it.each([
    [
      'took over today, without a date',
      async () => {
        await appoint('Santiago', true);
        await appoint('Villanueva', false);
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Santiago'],
    ],
    [
      'took over in September, as the designations say',
      async () => {
        await appoint('Villanueva', true, { effective_start: null, effective_end: '2026-09-10' });
        await appoint('Santiago', true, { effective_start: '2026-09-11', effective_end: null });
      },
      ['Villanueva', 'Villanueva', 'Santiago', 'Santiago'],
    ],
    [
      'retired today, without a date',
      async () => {
        await asOffice('PUT', `/tavrel/teachers/${teacher('Villanueva')}`, { employment_status: 'retired' });
        await appoint('Santiago', true);
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Santiago'],
    ],
    [
      'retired in September, which was entered today with the designations',
      async () => {
        const retired = { employment_status: 'retired', employment_status_date: '2026-09-10' };
        await appoint('Villanueva', true, retired);
        await appoint('Santiago', true);
      },
      ['Villanueva', 'Villanueva', 'Santiago', 'Santiago'],
    ],
    [
      'was designated by mistake for a moment',
      async () => {
        await appoint('Villanueva', false);
        await appoint('Santiago', true);
        await appoint('Santiago', false);
        await appoint('Villanueva', true);
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Villanueva'],
    ],
    [
      'is still on record when the next one is entered, also when that reaches the server twice',
      async () => {
        const open = { effective_start: null, effective_end: null };
        await appoint('Santiago', true, open);
        await appoint('Santiago', true, open);
        await appoint('Villanueva', 'School Principal');
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Santiago'],
    ],
    [
      'has a day, is still on record when the next one is entered, and comes back',
      async () => {
        await appoint('Villanueva', true, { effective_start: '2026-06-01', effective_end: null });
        await appoint('Santiago', true);
        await appoint('Santiago', false);
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Villanueva'],
    ],
    [
      'is still on record when an officer in charge is entered',
      () => appoint('Santiago', 'OIC School Principal'),
      ['Villanueva', 'Villanueva', 'Villanueva', 'Santiago'],
    ],
    [
      'is still on record when the officer in charge becomes the next one',
      async () => {
        await appoint('Santiago', 'OIC School Principal', { effective_start: '2026-08-15' });
        await appoint('Santiago', true);
      },
      ['Villanueva', 'Santiago', 'Santiago', 'Santiago'],
    ],
    [
      'was followed by two officers in charge',
      async () => {
        await appoint('Villanueva', true, { effective_start: null, effective_end: '2026-08-14' });
        await appoint('Santiago', 'Officer-in-Charge, School Principal', { effective_start: '2026-08-15' });
        await appoint('Reyes', 'Officer-in-Charge, School Principal');
      },
      ['Villanueva', 'Santiago', 'Santiago', 'Reyes'],
    ],
    [
      'takes over from an officer in charge who stays on record',
      async () => {
        await appoint('Villanueva', false);
        await appoint('Santiago', 'OIC School Principal', { effective_start: '2026-08-15' });
        await appoint('Reyes', true);
      },
      ['Villanueva', 'Santiago', 'Santiago', 'Reyes'],
    ],
    [
      'leaves next month, when the next one is entered already',
      async () => {
        const leaves = { employment_status: 'retired', employment_status_date: '2026-11-03' };
        await appoint('Villanueva', true, leaves);
        await appoint('Santiago', true);
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Villanueva'],
    ],
    [
      'is followed by a department head, whose own day the form shows',
      async () => {
        const period = { effective_start: '2025-06-02', effective_end: null };
        await appoint('Santiago', 'Department Head', period);
        const designations = ['Department Head', 'School Principal'].map((name) => ({ key: 'other', name }));
        const path = `/tavrel/teacher-designations/${teacher('Santiago')}`;
        await asOffice('PUT', path, { designations, ...period });
        await asOffice('PUT', path, { designations, ...period });
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Santiago'],
    ],
    [
      'stays until the end of the month, when the next one is entered already',
      async () => {
        await appoint('Villanueva', true, { effective_start: null, effective_end: '2026-10-31' });
        await appoint('Santiago', true);
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Villanueva'],
    ],
    [
      'has signed beside an officer in charge since before these signed',
      () =>
        school.server.db.run(
          `INSERT INTO teacher_designations (teacher_id, place, key, name, effective_start)
         VALUES (?, 9, 'other', 'OIC School Principal', '2024-08-01')`,
          [teacher('Santiago')],
        ),
      ['Villanueva', 'Villanueva', 'Villanueva', 'Villanueva'],
    ],
    [
      'is back from a leave, and the officer in charge was entered late',
      async () => {
        const leave = { effective_start: '2026-08-15', effective_end: null };
        await appoint('Santiago', 'OIC School Principal', leave);
        await appoint('Santiago', 'OIC School Principal', { ...leave, effective_end: '2026-09-05' });
      },
      ['Villanueva', 'Santiago', 'Villanueva', 'Villanueva'],
    ],
    [
      'is followed by the former officer in charge, who is still on record as that',
      async () => {
        await appoint('Santiago', 'OIC School Principal', { effective_start: '2026-09-01' });
        await appoint('Reyes', true, { effective_start: '2026-09-05' });
        await appoint('Santiago', true);
      },
      ['Villanueva', 'Villanueva', 'Reyes', 'Santiago'],
    ],
    [
      'has an assistant since August',
      () => appoint('Santiago', 'Assistant School Principal', { effective_start: '2026-08-03' }),
      ['Villanueva', 'Villanueva', 'Villanueva', 'Villanueva'],
    ],
    [
      'had an assistant since August, and was replaced today',
      async () => {
        await appoint('Reyes', 'Assistant School Principal', { effective_start: '2026-08-03' });
        await appoint('Villanueva', false);
        await appoint('Santiago', true);
      },
      ['Villanueva', 'Villanueva', 'Villanueva', 'Santiago'],
    ],
    [
      'left the school to an officer in charge, and that one to another head',
      async () => {
        await appoint('Villanueva', true, { effective_start: null, effective_end: '2026-08-14' });
        const period = { effective_start: '2026-08-15', effective_end: '2026-09-30' };
        await appoint('Santiago', 'OIC School Principal', period);
        await appoint('Reyes', true);
      },
      ['Villanueva', 'Santiago', 'Santiago', 'Reyes'],
    ],
  ])('a school head who %s', async (_how, change, expected) => {
    await change();
    expect(await heads()).toEqual(expected);
    // The first term ends in September.
    const sf3 = await asOffice('GET', `/library/reports/sf3?section_id=${section}&term=1`);
    // The library's report for the term must agree with the monthly report of September, the third
    // in the row.
    expect(sf3.data.principal.lastname).toBe(expected[2]);
    const { charts } = (await asOffice('GET', '/tavrel/school-organization')).data;
    // The chart shows the present, so it is compared with the last month. Its first tier must hold
    // exactly one person, also in the stories where two are on record as head. The last word of
    // the name is the surname.
    const [{ label, people }] = charts.staffing.tiers;
    expect([label, people.length, people[0].name.split(' ').at(-1)]).toEqual([
      'School Principal',
      1,
      expected[3],
    ]);
  });

  // The programs are asked for by school year and term. Year 1 is a former one and year 2 the
  // current one, whose first term is over, so today's change of heads may show in its second term
  // alone.
  it('has the programs of a former year or term approved by the head of that time', async () => {
    const approvedBy = async (year: number, term: number) => {
      const program = `/tavrel/class-program/teachers/${teacher('Reyes')}?period=${term}&school_year_id=${year}`;
      return (await asOffice('GET', program)).data.signatory.name;
    };
    // Read before the change and not spelled out, because what counts is that the name of the
    // former year stays as it was.
    const former = await approvedBy(1, 1);
    await appoint('Santiago', true);
    await appoint('Villanueva', false);
    expect(await approvedBy(1, 1)).toBe(former);
    expect(await approvedBy(2, 1)).toContain('Villanueva');
    expect(await approvedBy(2, 2)).toContain('Santiago');
  });

  it('an officer in charge of the school takes no office from the head of a department', async () => {
    await appoint('Dimaculangan', 'Mathematics Department Head');
    await appoint('Santiago', 'OIC School Principal');
    // The head of a single department counts as department head here, and must still do so after
    // the later entry of an officer whose designation also names a head's office, but that of the
    // school.
    expect(departmentHeadOn(school.server.db, 1, '2026-10-06')).toBe(teacher('Dimaculangan'));
  });
});
