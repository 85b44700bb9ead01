/*
 * Checks what remains of a section after it is closed in the middle of the year: its forms,
 * program, records and collections can still be seen, while new entries are refused. Most tests
 * read something, call `close`, and read it again to compare. `close` deletes the section through
 * the route and then moves the clock on, which leaves a span between the closing and the present
 * for entries typed in between. The last test closes the section around the end of the year
 * instead, when the totals must stay as they were.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool, type Send } from './testSchool.ts';

/** Sampaguita is closed on 6 October. What it has on record stays for those who could see it. */
let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;
let asAdviser: Send;
let section: number;
let learner: number;

beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
  asAdviser = await school.signIn('adviser');
  // The section is the adviser's own, so both the adviser and the principal have a reason to see
  // it.
  section = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  learner =
    school.server.db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")
      ?.id ?? 0;
});
afterEach(() => school.server.close());

/** At 9:05; then it is ten o'clock. */
async function close() {
  expect(await asPrincipal('DELETE', `/tavrel/sections/${section}`)).toMatchObject({ status: 200 });
  // Entries recorded at 9:30 are now later than the closing but not in the future, so a refusal
  // must come from the closing.
  school.server.clock.set('2026-10-06T10:00:00+08:00');
}

type Named = { id: number; name: string };
/**
 * Gives undefined when the section isn't listed, so a check of the name also proves that it is
 * there.
 */
const sectionIn = (sections: Named[]) => sections.find(({ id }) => id === section)?.name;

it('shows its forms as before, to the office and to its adviser', async () => {
  const sf2 = `/tavrel/attendance/sf2?section_id=${section}&month=2026-09`;
  const sf3 = `/library/reports/sf3?section_id=${section}&term=1`;
  // Picks the parts of both forms that must stay equal. The name is among them: on the form itself
  // it remains without the "(closed)" that the lists add.
  const seen = async (send: Send) => {
    const [report, books] = [await send('GET', sf2), await send('GET', sf3)];
    const { students, section: named, summary } = report.data;
    return {
      students: students.map(({ id, days }: { id: number; days: object }) => [id, days]),
      name: named.section_name,
      summary,
      books: books.data.students,
    };
  };
  const before = { office: await seen(asPrincipal), adviser: await seen(asAdviser) };
  // Two empty reports would be equal as well, so this makes sure that there is something to
  // compare.
  expect(before.adviser.students.length).toBeGreaterThan(10);
  await close();
  expect({ office: await seen(asPrincipal), adviser: await seen(asAdviser) }).toEqual(before);

  for (const send of [asPrincipal, asAdviser]) {
    const { sections } = (await send('GET', '/tavrel/attendance/options')).data;
    // In lists to choose from, the name tells that the section is closed.
    expect(sectionIn(sections)).toBe('Sampaguita (closed)');
    for (const kind of ['honors', 'attendance']) {
      const register = (await send('GET', `/tavrel/certificates/${kind}?term=1`)).data;
      // Tied to the end only, since the registers may put something before the name of the
      // section.
      expect(sectionIn(register.sections)).toMatch(/Sampaguita \(closed\)$/);
    }
    const cards = `/tavrel/reports/options?form=sf9&section_id=${section}`;
    expect((await send('GET', cards)).data.students.map(({ id }: Named) => id)).toContain(learner);
  }
});

it('shows its class program for the terms in which it had one, and takes no change of it', async () => {
  // Counts the hours that a teacher's own program has in this section. After the closing it still
  // has the 5 of the first term but none of the second, although the section's own program goes on
  // showing both terms.
  const hoursOfTeacher = async (period: number) => {
    const teacher = "SELECT teacher_id AS id FROM users WHERE username = 'teacher'";
    const path = `/tavrel/class-program/teachers/${school.server.db.get(teacher)?.id}?period=${period}`;
    const own = (await asPrincipal('GET', path)).data;
    return own.entries.filter(({ section_id }: { section_id: number }) => section_id === section).length;
  };
  const program = async (period: number) =>
    (await asPrincipal('GET', `/tavrel/class-program/sections/${section}?period=${period}`)).data;
  // Cut down to what must not change; flags such as `can_update_location` do change with the
  // closing.
  const hours = ({ entries }: { entries: { id: number; day: string; time_start: string }[] }) =>
    entries.map(({ id, day, time_start }) => [id, day, time_start]);
  const before = [await program(1), await program(2)];
  expect(hours(before[0]).length).toBeGreaterThan(10);
  await close();
  const after = [await program(1), await program(2)];
  expect(after.map(hours)).toEqual(before.map(hours));
  expect(after.map(({ can_manage }) => can_manage)).toEqual([false, false]);
  const [{ id, can_update_location }] = after[0].entries;
  expect(can_update_location).toBe(false);
  const location = { schedule_ids: [id], room: 'Garden' };
  // The flag above only tells the client what to offer. The route has to refuse the change by
  // itself, also for the principal.
  const moved = await asPrincipal('PATCH', '/tavrel/class-program/schedules/location', location);
  expect(moved.status).toBe(403);
  // It was closed in the second term.
  expect([await hoursOfTeacher(1), await hoursOfTeacher(2)]).toEqual([5, 0]);
  // The third term comes after the closing, so there is no program to show for it.
  expect((await program(3)).entries).toEqual([]);
  const { sections } = (await asPrincipal('GET', '/tavrel/class-program/options')).data;
  // `last_term` is 2 because the section was closed during the second term, and that one still
  // counts.
  expect(sections).toContainEqual(
    expect.objectContaining({ id: section, base_name: 'Sampaguita (closed)', last_term: 2 }),
  );
});

it('keeps its class records, which take no more scores', async () => {
  const asTeacher = await school.signIn('teacher');
  type Load = { id: number; section_id: number; period: number; section: { name: string } };
  const load = async (): Promise<Load> => {
    // The list has an entry per section and period, so both are needed to find the same load again
    // after the closing.
    const { data } = await asTeacher('GET', '/tavrel/loads');
    return data.data.find(({ section_id, period }: Load) => section_id === section && period === 2);
  };
  const path = `/tavrel/class-records/${(await load()).id}`;
  const record = async () => (await asTeacher('GET', `${path}?period=2`)).data;
  const before = await record();
  await close();
  expect((await load()).section.name).toBe('Sampaguita (closed)');
  const after = await record();
  const scoresIn = ({ students }: { students: { id: number; scores: object }[] }) =>
    students.map(({ id, scores }) => [id, scores]);
  expect(scoresIn(after)).toEqual(scoresIn(before));
  // The record can't be edited any more, but its grades can still be finalized.
  expect([before.can_edit, after.can_edit, after.can_finalize]).toEqual([true, false, true]);

  // The score is sent to an item with the source 'manual', so that nothing but the time of typing
  // decides the two replies.
  const item = after.items.find(({ source_type }: { source_type: string }) => source_type === 'manual');
  const save = (recorded_at: string) =>
    asTeacher('PUT', `${path}/scores`, {
      period: 2,
      scores: [{ student_id: learner, grade_item_id: item.id, score: 1, recorded_at }],
    });
  // 9:30 is after the closing at 9:05, so the score is refused, though the same request with an
  // earlier time is accepted next.
  expect((await save('2026-10-06T09:30:00+08:00')).status).toBe(422);
  // Typed before, on a phone without signal.
  expect((await save('2026-10-06T07:00:00+08:00')).status).toBe(200);
});

it('takes no new mark, only what was entered before it closed', async () => {
  // The date marked is the day before the closing in both requests. What differs is `recorded_at`,
  // the time at which the mark was entered.
  const mark = (recorded_at: string) =>
    asAdviser('PUT', '/tavrel/attendance/day-pattern', {
      section_id: section,
      date: '2026-10-05',
      pattern: 'absent',
      student_ids: [learner],
      recorded_at,
    });
  const daily = async () =>
    (await asAdviser('GET', `/tavrel/attendance/daily?section_id=${section}&date=2026-10-05`)).data;
  expect((await daily()).can_edit).toBe(true);
  await close();
  const { can_edit, students } = await daily();
  // The day can still be opened with its learners, just not changed.
  expect([can_edit, students.length > 10]).toEqual([false, true]);
  expect(await mark('2026-10-06T09:30:00+08:00')).toMatchObject({
    status: 422,
    message: 'This section was closed and takes no more attendance.',
  });
  // Entered on the afternoon before the closing, so it counts even though it arrives after it.
  expect((await mark('2026-10-05T17:00:00+08:00')).status).toBe(200);
});

it('takes no learner and no payment, and what was collected stays in the books', async () => {
  const { db } = school.server;
  // Written straight into the database as already approved, so that the adviser can collect for it
  // at once.
  const category = db.run(
    `INSERT INTO payment_categories (school_id, school_year_id, title, category_type, amount, status)
     VALUES (1, 2, 'Curtains', 'classroom_project', 5000, 'approved')`,
  ).id;
  db.run('INSERT INTO payment_category_sections VALUES (?, ?)', [category, section]);
  const pay = () =>
    asAdviser('POST', `/payments/${category}/collections`, {
      student_id: learner,
      amount_paid: 20,
      payment_date: '2026-10-05',
      payment_method: 'cash',
    });
  const notice = async (send: Send) =>
    (await send('GET', '/payments')).data.categories.find(({ id }: Named) => id === category);
  expect((await pay()).status).toBe(200);
  await close();
  for (const send of [asAdviser, asPrincipal]) {
    // The 20 paid before the closing remain in the total, for the adviser as for the principal.
    expect(await notice(send)).toMatchObject({ collected_total: 20, can_collect: false });
  }
  // The payment may be refused for lack of permission or as invalid; the test accepts both.
  expect([403, 422]).toContain((await pay()).status);
  const asRegistrar = await school.signIn('registrar');
  const add = { student_ids: [learner] };
  // The section no longer exists as a place to add learners to, hence 404. Naming it in a
  // learner's own enrollment is a fault of the input instead, hence 422.
  expect((await asRegistrar('POST', `/tavrel/sections/${section}/learners`, add)).status).toBe(404);
  const place = { section_id: section, grade_level: null, enrollment_status: 'enrolled' };
  expect((await asRegistrar('PUT', `/tavrel/students/${learner}`, place)).status).toBe(422);
});

it('keeps in sight what the other classes owe, whatever the closed one has paid', async () => {
  const owed = async () => {
    const { categories } = (await asPrincipal('GET', '/payments')).data;
    type Notice = { title: string; amount: number; is_per_parent: boolean; expected_total: number };
    // Notices per parent are passed over, because there the number of learners times the amount
    // needn't be what is owed.
    const notice = categories.find(({ is_per_parent }: Notice) => !is_per_parent);
    const { expected_total, collected_total, collected_count, eligible_count, amount } = notice;
    // What is still owed must fit those who haven't paid. With 30 eligible, 12 paid and an amount
    // of 50, that is 18 times 50, or 900. Payments from the closed section that stayed in one of
    // the sums alone would break this.
    expect(expected_total - collected_total).toBe((eligible_count - collected_count) * amount);
    return eligible_count;
  };
  const before = await owed();
  await close();
  // The closed section's learners are no longer counted. The call also repeats the check of the
  // sums, now for the classes that remain.
  expect(await owed()).toBeLessThan(before);
});

it('leaves those who were to come later in their present class', async () => {
  const { db } = school.server;
  const asRegistrar = await school.signIn('registrar');
  const rosal = db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Rosal' AND school_year_id = 2",
  );
  const [mate] = db.all<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [
    rosal?.id ?? 0,
  ]);
  // The move is planned for a day after the closing, so by then the section it leads to is gone.
  const move = { section_id: section, grade_level: null, enrollment_date: '2026-10-19' };
  expect((await asRegistrar('PUT', `/tavrel/students/${mate?.id}`, move)).status).toBe(200);
  await close();
  // One day past the planned move, when it would have taken effect.
  school.server.clock.set('2026-10-20T10:00:00+08:00');
  const { data } = await (await school.signIn('registrar'))('GET', `/tavrel/students/${mate?.id}`);
  // The learner is still in Rosal and doesn't count as having left, so the planned move was
  // dropped without ending the present stay.
  expect(data).toMatchObject({ section_id: rosal?.id, has_left: false });
});

it('leaves no trace of a section that was entered by mistake', async () => {
  const asRegistrar = await school.signIn('registrar');
  const grade = school.server.db.get<{ id: number }>('SELECT id FROM grade_levels WHERE level = 7')?.id;
  const added = await asPrincipal('POST', '/tavrel/sections', {
    section_name: 'Smpagiuta',
    grade_level_id: grade,
  });
  // Nobody was enrolled in this section and nothing was recorded, so it disappears from the lists,
  // where one with records would stay as closed.
  await asPrincipal('DELETE', `/tavrel/sections/${added.data.id}`);
  const { sections } = (await asRegistrar('GET', '/tavrel/attendance/options')).data;
  expect(sections.map(({ id }: Named) => id)).not.toContain(added.data.id);
});

// The second time is still on the last day of the year, but after classes, so the year must count
// as complete there too.
it.each([
  ['after the year is over', '2027-05-10T10:00:00+08:00'],
  ['on the afternoon of its last day', '2027-04-02T16:00:00+08:00'],
])('closed %s, or a graduate deactivated then, takes nothing from the year', async (_when, time) => {
  school.server.clock.set(time);
  asPrincipal = await school.signIn('principal');
  // Totals, card and lists that look back on the year, gathered into one object so that a learner
  // or section missing from one of them breaks the comparison.
  const year = async () => {
    const enrolled = (await asPrincipal('GET', '/tavrel/enrollment')).data.summary;
    const { selected_total } = (await asPrincipal('GET', '/tavrel/statistics')).data.current;
    const card = await asPrincipal('GET', `/tavrel/reports/sf9?section_id=${section}&student_id=${learner}`);
    const { rows } = (await asPrincipal('GET', '/tavrel/reports/sf4?month=2027-04')).data;
    const registered = rows.map((row: { registered: object }) => row.registered);
    const listed = (await asPrincipal('GET', '/tavrel/students')).data.data.length;
    return { enrolled, selected_total, card: card.data, registered, listed };
  };
  const before = await year();
  // Makes sure that the card was really found, so that the comparison below isn't one of two
  // failed requests.
  expect(before.card.student.id).toBe(learner);
  // The learner is deactivated before the section is closed, and the year is compared after both,
  // so neither may take the learner out of it.
  expect((await asPrincipal('DELETE', `/tavrel/students/${learner}`)).status).toBe(200);
  expect((await asPrincipal('DELETE', `/tavrel/sections/${section}`)).status).toBe(200);
  expect(await year()).toEqual(before);
});
