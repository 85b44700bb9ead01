import { expect, it } from 'vitest';
import { isStanding } from '../scheduling/standing.ts';
import { openTestSchool } from '../testSchool.ts';

/** A class of the demo school that the office gives to other teachers. */
async function openClass(term: number) {
  const { server, signIn } = openTestSchool();
  const { db } = server;
  const own = db.get<{ id: number; teacher_id: number }>(
    `SELECT l.* FROM teaching_loads l JOIN sections s ON s.id = l.section_id JOIN subjects b ON b.id = l.subject_id
     WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7'`,
  );
  if (!own) throw new Error('The demo school has no such class.');
  const asOffice = await signIn('superadmin');
  const newTeacher = (firstname: string) =>
    db.run("INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, ?, 'Abueva')", [firstname]).id;
  const giveTo = async (teacher_id: number, effective_start?: string) => {
    const meetings = db.all<{ id: number; day: string }>(
      `SELECT e.* FROM schedule_entries e JOIN teaching_loads l ON l.section_id = e.section_id
       AND l.subject_id = e.subject_id WHERE l.id = ? AND e.term = ? AND ${isStanding}`,
      [own.id, term],
    );
    for (const meeting of meetings) {
      const change = { ...meeting, semester: term, day_of_week: meeting.day, teacher_id, effective_start };
      const saved = await asOffice('PUT', `/tavrel/class-program/schedules/${meeting.id}`, change);
      expect(saved.status).toBe(200);
    }
  };
  /** The class record as its teacher opens it. */
  const openRecord = async (teacher_id: number) => {
    db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [teacher_id]);
    const send = await signIn('teacher');
    const { id } = (await send('GET', `/tavrel/loads?requested_period=${term}`)).data.data.find(
      (one: { section: { name: string } }) => one.section.name === 'Sampaguita',
    );
    const path = `/tavrel/class-records/${id}`;
    return { send, path, record: (await send('GET', `${path}?period=${term}`)).data };
  };
  return { server, own, newTeacher, giveTo, openRecord };
}

it.each([
  ['at once', 3, undefined],
  ['from a later day on', 2, '2026-10-19'],
])(
  'keeps the weights of a class without assessments that goes to another teacher and back %s',
  async (_, term, day) => {
    const { server, own, newTeacher, giveTo, openRecord } = await openClass(term);
    const { db, clock } = server;
    db.run('DELETE FROM grade_items WHERE load_id = ? AND period = ?', [own.id, term]);
    const weights = { written_work: 20, performance_task: 60, quarterly_exam: 20 };
    const { send, path } = await openRecord(own.teacher_id);
    await send('PUT', `${path}/weights`, { ...weights, period: term });

    const other = newTeacher('Liza');
    await giveTo(other, day);
    if (day) clock.set(`${day}T07:00:00+08:00`);
    expect((await openRecord(other)).record.weights).toEqual(weights);
    await giveTo(own.teacher_id, day && '2026-10-26');
    if (day) clock.set('2026-10-26T07:00:00+08:00');
    expect((await openRecord(own.teacher_id)).record.weights).toEqual(weights);
    server.close();
  },
);

it.each([true, false])(
  'lets families see partial grades (%s) as the last teacher did, not those before',
  async (isShown) => {
    const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
    const show = async (teacher: number, show_partial_grades: boolean) => {
      const { send, path } = await openRecord(teacher);
      expect((await send('PUT', `${path}/publication`, { show_partial_grades })).status).toBe(200);
    };
    const [second, third] = [newTeacher('Liza'), newTeacher('Mario')];
    await show(own.teacher_id, !isShown);
    await giveTo(second);
    server.clock.set('2026-10-12T07:00:00+08:00');
    expect((await openRecord(second)).record.show_partial_grades).toBe(!isShown);
    await show(second, isShown);
    await giveTo(third);
    server.clock.set('2026-10-19T07:00:00+08:00');
    expect((await openRecord(third)).record).toMatchObject({
      show_partial_grades: isShown,
      partial_periods: isShown ? [2] : [1, 3],
    });
    await giveTo(own.teacher_id);
    server.clock.set('2026-10-26T07:00:00+08:00');
    expect((await openRecord(own.teacher_id)).record.show_partial_grades).toBe(isShown);
    server.close();
  },
);

it('offers the next teacher only groups of terms that the former one has released', async () => {
  const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
  const next = newTeacher('Liza');
  await giveTo(next);
  server.clock.set('2026-10-12T07:00:00+08:00');
  const termsWithGroups = async () => {
    const { group_templates } = (await openRecord(next)).record;
    return [...new Set(group_templates.map(({ period }: { period: number }) => period))];
  };
  expect(await termsWithGroups()).toEqual([1, 2]);
  server.db.run('DELETE FROM finalized_terms WHERE load_id = ?', [own.id]);
  expect(await termsWithGroups()).toEqual([2]);
  server.close();
});

it('takes what the former teacher has typed before, and nothing later', async () => {
  const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
  const next = newTeacher('Liza');
  await giveTo(next, '2026-10-12');
  server.clock.set('2026-10-12T09:00:00+08:00');
  const asNext = await openRecord(next);
  const { items, students } = asNext.record;
  const item = items.find((one: { source_type: string }) => one.source_type === 'manual');
  const scoresAt = (moments: (string | undefined)[]) => ({
    period: 2,
    scores: moments.flatMap((recorded_at, at) =>
      recorded_at
        ? [{ student_id: students[at].id, grade_item_id: item.id, score: at + 1, recorded_at }]
        : [],
    ),
  });
  const typedByNext = scoresAt([undefined, '2026-10-12T08:30:00+08:00']);
  expect((await asNext.send('PUT', `${asNext.path}/scores`, typedByNext)).status).toBe(200);

  server.clock.set('2026-10-13T07:00:00+08:00');
  server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [own.teacher_id]);
  const { send } = asNext;
  const friday = '2026-10-09T16:00:00+08:00';
  const reply = (await send(
    'PUT',
    `${asNext.path}/scores`,
    scoresAt([friday, friday, '2026-10-12T07:00:00+08:00', '2026-10-13T06:50:00+08:00']),
  )) as Awaited<ReturnType<typeof send>> & { refused?: object };
  expect(reply).toMatchObject({
    status: 200,
    // Nothing of the class that is a colleague's by now.
    data: null,
    refused: { entries: [{ student_id: students[3].id, grade_item_id: item.id }] },
  });
  const later = scoresAt([undefined, undefined, undefined, '2026-10-13T06:55:00+08:00']);
  expect((await send('PUT', `${asNext.path}/scores`, later)).status).toBe(403);
  const stored = (await openRecord(next)).record.students.map(
    ({ scores }: { scores: Record<number, number> }) => scores[item.id],
  );
  expect(stored.slice(0, 3)).toEqual([1, 2, 3]);
  expect(stored[3]).toBe(students[3].scores[item.id]);
  server.close();
});

it('tells a former teacher who has the class now, and shows no other term in its place', async () => {
  const { server, own, newTeacher, giveTo, openRecord } = await openClass(2);
  const [next, stranger] = [newTeacher('Liza'), newTeacher('Mario')];
  const { send, path } = await openRecord(own.teacher_id);
  const openAs = (teacher: number) => {
    server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [teacher]);
    return send('GET', `${path}?period=2`);
  };
  const isWith = (name: string) => ({
    status: 403,
    message: `${name} has Science 7 of Sampaguita in Term 2 now.`,
  });
  await giveTo(next, '2026-10-12');
  server.clock.set('2026-10-12T07:00:00+08:00');
  expect(await openAs(own.teacher_id)).toMatchObject(isWith('Liza Abueva'));
  await giveTo(own.teacher_id, '2026-10-19');
  server.clock.set('2026-10-19T07:00:00+08:00');
  expect(await openAs(next)).toMatchObject(isWith('Jose Rafael I. Santiago'));
  server.clock.set('2026-10-20T07:00:00+08:00');
  const typed = { period: 2, scores: [] };
  expect(await send('PUT', `${path}/scores`, typed)).toMatchObject(isWith('Jose Rafael I. Santiago'));
  expect((await openAs(stranger)).status).toBe(404);
  server.close();
});
