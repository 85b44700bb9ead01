/*
 * Checks who is told of a waiting family submission, and who may review it, when the class gets
 * another adviser or the learner changes class. Each case opens its own test school, makes the
 * changes through the registrar's requests and reads the notices as the advisers see them. The
 * test clock starts on October 6, 2026, so a later first day is a move still to come.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let registrar: Send;
let learner: number;
let present: number;
let next: number;
let nextAdviser: number;

/**
 * Answers 0 when no row is found, so a missing fixture shows up in a later request or expectation.
 */
const idOf = (sql: string) => school.server.db.get<{ id: number }>(sql)?.id ?? 0;

beforeEach(async () => {
  school = openTestSchool();
  registrar = await school.signIn('registrar');
  learner = idOf("SELECT student_id AS id FROM users WHERE username = 'learner'");
  present = idOf(`SELECT section_id AS id FROM stays_now WHERE learner_id = ${learner}`);
  next = idOf("SELECT id FROM sections WHERE school_year_id = 2 AND section_name = 'Rosal'");
  nextAdviser = idOf("SELECT teacher_id AS id FROM users WHERE username = 'teacher'");
});
afterEach(() => school.server.close());

const name = (section: number) =>
  registrar('PUT', `/tavrel/sections/${section}`, { adviser_id: nextAdviser });
/**
 * The date decides whether the learner changes class at once or on a coming day.
 */
const move = (first: string) =>
  registrar('PUT', `/tavrel/students/${learner}`, { section_id: next, enrollment_date: first });

async function sendFamily() {
  const asLearner = await school.signIn('learner');
  const members = [{ relationship: 'guardian', firstname: 'Luz', lastname: 'Cruz' }];
  const sent = await asLearner('POST', `/family-profile/students/${learner}`, { members });
  expect(sent.status).toBe(200);
}

type Notice = { title: string; message: string };
/** The classes that the news of family details names. */
const toldTo = async (adviser: Send) =>
  (await adviser('GET', '/notifications')).data.items
    .filter(({ title }: Notice) => title === 'Family details to review')
    .map(({ message }: Notice) => message.split(' · ')[1]);

// Until October 12 the learner stays in Sampaguita, so both advisers are told, each with their own
// class.
it('asks the next adviser too when the learner sends it between the entry of a move and its first day', async () => {
  await name(next);
  await move('2026-10-12');
  await sendFamily();
  expect(await toldTo(await school.signIn('teacher'))).toEqual(['Rosal, from Oct 12, 2026 on']);
  expect(await toldTo(await school.signIn('adviser'))).toEqual(['Sampaguita']);
});

it.each<[string, string, () => Promise<unknown>]>([
  ['the class gets another adviser', 'Sampaguita', () => name(present)],
  [
    'the learner changes class',
    'Rosal',
    async () => {
      // The adviser is named first, so that the new class has somebody to tell when the move is
      // entered.
      await name(next);
      await move('2026-10-06');
    },
  ],
  [
    'the learner changes class tomorrow',
    'Rosal, from Oct 7, 2026 on',
    async () => {
      await name(next);
      await move('2026-10-07');
      // The notice was written the day before, so it still names the first day although that has
      // come.
      school.server.clock.set('2026-10-07T07:00:00+08:00');
    },
  ],
])('asks the next adviser to review a family when %s', async (_, place, change) => {
  const former = await school.signIn('adviser');
  await sendFamily();
  const request = `/family-profile/requests/${idOf('SELECT MAX(id) AS id FROM family_requests')}`;
  expect((await former('GET', request)).status).toBe(200);

  await change();
  const adviser = await school.signIn('teacher');
  expect(await toldTo(adviser)).toEqual([place]);
  // The former adviser gets 403 and not 404 because the first notice was addressed to them.
  expect(await former('GET', request)).toMatchObject({
    status: 403,
    message: 'The learner’s present adviser reviews this submission.',
  });
  expect((await adviser('POST', `${request}/review`, { decision: 'approved' })).status).toBe(200);
});
