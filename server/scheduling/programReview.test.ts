/*
 * Plays through how teachers review and change their own class program, over HTTP against a school
 * opened anew for each test. A posted proposal is either saved at once or becomes a request, which
 * the colleague concerned decides and the requester then applies. Lists are read again with `own`
 * after a step to see its effect for each side, and direct writes to the database put in place
 * what others have changed in the meantime.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { setClock } from '../../src/app/dates/clock.ts';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { awaitsTeacher } from '../../src/scheduling/review/reviewRules.ts';
import { openTestSchool, type Send } from '../testSchool.ts';
import { isStanding } from './standing.ts';

const path = '/tavrel/class-program/my-review';

let school: ReturnType<typeof openTestSchool>;
let asTeacher: Send;
let asAdviser: Send;
beforeEach(async () => {
  school = openTestSchool();
  asTeacher = await school.signIn('teacher');
  asAdviser = await school.signIn('adviser');
});
afterEach(() => school.server.close());

type Entry = { id: number; semester: number; subject_id: number; section_id: number; day: string };
const own = async (send: Send) => (await send('GET', path)).data;
/**
 * The list names the day and the id differently from the form, so both are given again under the
 * form's names. Changes come last and win: a `schedule_id` of undefined turns a change of the
 * entry into a wish for a new class.
 */
const proposal = (entry: Entry, changes: object = {}) => ({
  ...entry,
  day_of_week: entry.day,
  schedule_id: entry.id,
  ...changes,
});

it('saves what concerns nobody else, and asks the colleague about everything that does', async () => {
  const [first] = (await own(asTeacher)).entries.filter(({ semester }: Entry) => semester === 2);
  // Only the teacher's own class moves, to an hour that is free, so no colleague has to agree.
  const free = { time_start: '15:15', time_end: '16:00' };
  expect((await asTeacher('POST', path, proposal(first, free))).message).toBe('Schedule saved.');
  expect((await own(asTeacher)).entries).toContainEqual(expect.objectContaining(free));

  // English of the adviser, at an hour at which nobody has a class.
  const [english] = (await own(asAdviser)).entries.filter(({ semester }: Entry) => semester === 3);
  // Saturday keeps the hour itself free of conflict: what needs consent is that the adviser
  // teaches this subject.
  const taken = { ...proposal(english), schedule_id: undefined, day_of_week: 'Saturday' };
  const before = (await own(asTeacher)).entries.length;
  await asTeacher('POST', path, taken);
  // The second press must neither add a class nor ask twice, which the single request below shows.
  await asTeacher('POST', path, taken);
  const asked = await own(asTeacher);
  expect(asked.entries).toHaveLength(before);
  expect(asked.requests).toMatchObject([{ status: 'pending', is_requester: true, can_review: false }]);

  const [request] = (await own(asAdviser)).requests;
  expect(request).toMatchObject({ is_requester: false, can_review: true, approved: false });
  // The requester can't approve the own request, and can't apply it before the colleague has: the
  // first is refused with 403, the second with 422.
  expect((await asTeacher('POST', `${path}/${request.id}/decision`, { decision: 'approve' })).status).toBe(
    403,
  );
  expect((await asTeacher('POST', `${path}/${request.id}/apply`, {})).status).toBe(422);
  await asAdviser('POST', `${path}/${request.id}/decision`, { decision: 'approve' });
  expect((await asTeacher('POST', `${path}/${request.id}/apply`, {})).status).toBe(200);
  expect((await own(asTeacher)).entries).toHaveLength(before + 1);
  const news = async (send: Send) =>
    (await send('GET', '/notifications')).data.items.map(({ title }: { title: string }) => title);
  expect(await news(asTeacher)).toContain('Your schedule change was approved: apply it');
  expect(await news(asAdviser)).toContain('A schedule change you agreed on is in the class program');
  const { items } = (await asAdviser('GET', '/tavrel/audit-logs?q=class program')).data;
  // The newest entry of the log comes first, and it has to name the class as well as the consent.
  expect(items[0].details).toMatch(/^English 8, Grade 8 Narra: Saturday \d.+ · approved$/);
});

// Two colleagues are concerned here: one has the hour with Science, the other teaches English in
// the same section. They are asked one after the other, within a single request.
it('waits for whoever has the subject there, once the colleague at the hour has made room', async () => {
  const ofTerm = async (send: Send) =>
    (await own(send)).entries.filter(({ semester }: Entry) => semester === 3);
  const [science] = await ofTerm(asTeacher);
  const english = (await ofTerm(asAdviser)).find(
    ({ section_id }: Entry) => section_id === science.section_id,
  );
  const { time_start, time_end } = science;
  const asNext = await school.signIn('headteacher');
  const hour = { day_of_week: science.day, time_start, time_end };
  await asNext('POST', path, proposal(english, { ...hour, schedule_id: undefined }));
  const [{ id }] = (await own(asTeacher)).requests;
  const approve = (send: Send) => send('POST', `${path}/${id}/decision`, { decision: 'approve' });
  const apply = () => asNext('POST', `${path}/${id}/apply`, {});
  await approve(asTeacher);
  // Consent alone doesn't free the hour: the Science class still stands there, so applying fails,
  // and the teacher of English hasn't been asked yet.
  expect((await apply()).status).toBe(422);
  expect((await own(asAdviser)).requests).toEqual([]);
  // Once Science has moved to 15:15, the hour is free and the next attempt gets as far as the
  // question of the subject.
  await asTeacher('POST', path, proposal(science, { time_start: '15:15', time_end: '16:00' }));
  const before = (await own(asNext)).entries.length;
  // This attempt succeeds as a request but adds no class: it passes the question on to the
  // adviser.
  expect((await apply()).message).toContain('Another colleague teaches this subject there');
  expect((await own(asNext)).entries).toHaveLength(before);
  // The id is the same but `approved` is false again, since the first colleague's consent doesn't
  // count for the second.
  expect((await own(asAdviser)).requests).toMatchObject([{ id, can_review: true, approved: false }]);
  await approve(asAdviser);
  expect((await apply()).message).toBe('The class program was updated.');
  expect((await own(asNext)).entries).toHaveLength(before + 1);
});

it('asks whoever has the class now when the colleague who was asked before has left', async () => {
  const { db } = school.server;
  const [english] = (await own(asAdviser)).entries.filter(({ semester }: Entry) => semester === 3);
  const taken = { ...proposal(english), schedule_id: undefined, day_of_week: 'Saturday' };
  await asTeacher('POST', path, taken);
  const former = (await own(asAdviser)).teacher.id;
  const asNext = await school.signIn('headteacher');
  const next = (await own(asNext)).teacher.id;
  // The classes go to the headteacher before the adviser's resignation is entered, so the pending
  // request is left with someone who no longer has the subject.
  db.run('UPDATE schedule_entries SET teacher_id = ? WHERE teacher_id = ?', [next, former]);
  db.run(
    "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-10-05' WHERE id = ?",
    [former],
  );
  // Asking again has to redirect the request to the present teacher. The repeated press checks
  // that this leaves one request and one notice.
  await asTeacher('POST', path, taken);
  await asTeacher('POST', path, taken);
  expect((await own(asTeacher)).requests).toHaveLength(1);
  expect((await own(asNext)).requests).toMatchObject([{ status: 'pending', can_review: true }]);
  const { items } = (await asNext('GET', '/notifications')).data;
  expect(
    items.filter(({ title }: { title: string }) => title === 'A colleague asks for a schedule change'),
  ).toHaveLength(1);
});

it('doesn’t come up for a class that begins when the one of its hour has ended', async () => {
  const { db, clock } = school.server;
  // `awaitsTeacher` runs in the test itself and not on the server, so the app's clock has to
  // follow the school's; what `setClock` returns is run when the test ends.
  onTestFinished(setClock(clock.now));
  const [first, second] = (await own(asTeacher)).entries.filter(
    ({ semester, day }: Entry) => semester === 2 && day === 'Monday',
  );
  // With the program confirmed first, the overlap made below is what brings the review up again.
  await asTeacher('POST', `${path}/confirm`, {});
  db.run("UPDATE schedule_entries SET effective_end = '2026-10-16' WHERE id = ?", [first.id]);
  const follow = `UPDATE schedule_entries SET effective_start = ?, time_start = ?, time_end = ? WHERE id = ?`;
  const { time_start, time_end } = first;
  // From October 12 to 16 both classes have the same hour, and the 12th is a Monday, so they
  // really meet at once.
  db.run(follow, ['2026-10-12', time_start, time_end, second.id]);
  expect(awaitsTeacher(await own(asTeacher))).toBe(true);
  // Beginning on the 17th, the day after the other's last, the second class shares no day with the
  // first although weekday and hour are the same.
  db.run(follow, ['2026-10-17', time_start, time_end, second.id]);
  expect(awaitsTeacher(await own(asTeacher))).toBe(false);
});

it('takes a subject of the class alone, and tells its adviser and the planners once who teaches it now', async () => {
  const { db } = school.server;
  const subjectOf = (name: string) =>
    db.get<{ id: number }>('SELECT id FROM subjects WHERE name = ?', [name])?.id ?? 0;
  const { teacher_id, section_id } = db.get<{ teacher_id: number; section_id: number }>(
    `SELECT u.teacher_id, s.id AS section_id FROM users u JOIN sections s ON s.adviser_id = u.teacher_id
     WHERE u.username = 'adviser' AND s.school_year_id = 2`,
  ) ?? { teacher_id: 0, section_id: 0 };
  // Guards the fallback above: with the zeros, the rest of the test would run against no section.
  expect(teacher_id).toBeGreaterThan(0);
  // Ending the subject in this section leaves it without a teacher, so taking it over needs
  // nobody's consent.
  db.run("UPDATE schedule_entries SET effective_end = '2026-09-30' WHERE section_id = ? AND subject_id = ?", [
    section_id,
    subjectOf('Filipino 7'),
  ]);
  const wish = { section_id, semester: 3, day_of_week: 'Saturday', time_start: '08:00', time_end: '08:45' };
  // A subject of another grade is refused at its field, before the valid one is tried with the
  // same hour.
  const other = await asTeacher('POST', path, { ...wish, subject_id: subjectOf('Filipino 10') });
  expect(other.errors).toHaveProperty('subject_id');

  const subject_id = subjectOf('Filipino 7');
  await asTeacher('POST', path, { ...wish, subject_id });
  // The second hour of the same subject is no news any more: the teacher is already known in that
  // section, hence one notice for each recipient.
  await asTeacher('POST', path, { ...wish, subject_id, day_of_week: 'Sunday' });
  for (const send of [asAdviser, await school.signIn('principal')]) {
    const { items } = (await send('GET', '/notifications')).data;
    const told = items.filter(({ title }: { title: string }) =>
      title.includes('now teaches Filipino 7 in Grade 7'),
    );
    expect(told).toHaveLength(1);
  }
});

it('leaves what the office has changed meanwhile, and the dates that the form lacks', async () => {
  const [shown] = (await own(asTeacher)).entries.filter(({ semester }: Entry) => semester === 3);
  const { db } = school.server;
  const since = { time_start: '16:00', time_end: '16:45', effective_end: '2027-02-26' };
  // Written behind the teacher's back: `shown` still holds the former times and lacks the new end.
  db.run(
    'UPDATE schedule_entries SET time_start = :time_start, time_end = :time_end, effective_end = :effective_end WHERE id = :id',
    { ...since, id: shown.id },
  );
  // These are the values the form was opened with. By comparing them with what is sent, the server
  // can tell what the teacher has changed from what is merely out of date.
  const before = formerValues({ ...proposal(shown), schedule_id: undefined });
  // Just the room differs from the form's former values, so it is saved while the times and end
  // set meanwhile stay.
  expect((await asTeacher('POST', path, proposal(shown, { room: 'Garden' }), before)).status).toBe(200);
  // Looks the class up by `class_id` and not by row id, as a change of plan may leave it with
  // other rows.
  const present = `SELECT * FROM schedule_entries WHERE class_id = ? AND ${isStanding}`;
  expect(db.all(present, [shown.id])).toMatchObject([{ ...since, room: 'Garden' }]);
  // Now the teacher changes the times too, which someone else has changed since the form was
  // opened: that is a conflict, answered with 409.
  const later = proposal(shown, { time_start: '15:30', time_end: '16:15' });
  expect((await asTeacher('POST', path, later, before)).status).toBe(409);
});

it('moves a class whose subject the school offers no more', async () => {
  const [shown] = (await own(asTeacher)).entries.filter(({ semester }: Entry) => semester === 3);
  // Switching the subject off must not tie its existing classes to their hours.
  school.server.db.run('UPDATE subjects SET is_active = 0 WHERE id = ?', [shown.subject_id]);
  const later = proposal(shown, { time_start: '15:30', time_end: '16:15' });
  expect((await asTeacher('POST', path, later)).status).toBe(200);
});

it('doesn’t take a class back that the office has given to someone else', async () => {
  const [shown] = (await own(asTeacher)).entries.filter(({ semester }: Entry) => semester === 3);
  const [english] = (await own(asAdviser)).entries.filter(({ semester }: Entry) => semester === 3);
  // The teacher's existing class is to become English in the adviser's section, so applying it
  // would rewrite the row that is given away below.
  const wish = { section_id: english.section_id, subject_id: english.subject_id, day_of_week: 'Saturday' };
  await asTeacher('POST', path, proposal(shown, wish));
  const [request] = (await own(asAdviser)).requests;
  await asAdviser('POST', `${path}/${request.id}/decision`, { decision: 'approve' });
  school.server.db.run('UPDATE schedule_entries SET teacher_id = 1 WHERE id = ?', [shown.id]);
  // Even an approved request loses its force when the class it would change has another teacher;
  // it is shown as outdated and can't be found for applying.
  expect((await own(asTeacher)).requests).toMatchObject([{ status: 'outdated' }]);
  expect((await asTeacher('POST', `${path}/${request.id}/apply`, {})).status).toBe(404);
});

it('gives no class to a teacher who has asked for it and has left since', async () => {
  const [english] = (await own(asAdviser)).entries.filter(({ semester }: Entry) => semester === 3);
  await asTeacher('POST', path, proposal(english, { schedule_id: undefined, day_of_week: 'Saturday' }));
  const [{ id }] = (await own(asAdviser)).requests;
  school.server.db.run(
    "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-10-05' WHERE id = ?",
    [(await own(asTeacher)).teacher.id],
  );
  expect((await own(asAdviser)).requests).toMatchObject([{ id, status: 'outdated' }]);
  // Here the requester has left before the decision, so there is nothing left for the colleague to
  // approve.
  expect((await asAdviser('POST', `${path}/${id}/decision`, { decision: 'approve' })).status).toBe(404);
});

describe('an agreed change', () => {
  /** The adviser lets the teacher have a class at the hour of the own one, which ends then. */
  async function agree() {
    const ofTerm = async (send: Send) =>
      (await own(send)).entries.filter(({ semester }: Entry) => semester === 3);
    const [mine] = await ofTerm(asTeacher);
    // The same section on another day: the two classes don't clash now, but would if the teacher's
    // class moved to this hour.
    const theirs = (await ofTerm(asAdviser)).find(
      ({ section_id, day }: Entry) => section_id === mine.section_id && day !== mine.day,
    );
    const hour = { day_of_week: theirs.day, time_start: theirs.time_start, time_end: theirs.time_end };
    await asTeacher('POST', path, proposal(mine, hour));
    const [request] = (await own(asAdviser)).requests;
    await asAdviser('POST', `${path}/${request.id}/decision`, { decision: 'approve' });
    const asPrincipal = await school.signIn('principal');
    // The agreed hour has to be empty before the request can be applied; removing the colleague's
    // class does that.
    await asPrincipal('DELETE', `/tavrel/class-program/schedules/${theirs.id}`);
    // Handed back uncalled, so that each test can change something between the consent and its
    // use.
    const apply = () => asTeacher('POST', `${path}/${request.id}/apply`, {});
    return { mine, hour, asPrincipal, apply };
  }

  it('leaves the room that the office has given to the class since', async () => {
    const { mine, hour, asPrincipal, apply } = await agree();
    const location = { schedule_ids: [mine.id], room: 'Garden' };
    await asPrincipal('PATCH', '/tavrel/class-program/schedules/location', location);
    expect(await apply()).toMatchObject({ status: 200 });
    const { entries } = await own(asTeacher);
    const { day_of_week: day, ...times } = hour;
    // The request was made before the room was given. Applying it has to move the day and times
    // without bringing the former room back.
    expect(entries).toContainEqual(expect.objectContaining({ ...times, day, room: 'Garden', semester: 3 }));
  });

  it('isn’t applied to a section that was closed since', async () => {
    const { mine, asPrincipal, apply } = await agree();
    // The section closes after the consent, so it must be checked again when the request is
    // applied.
    await asPrincipal('DELETE', `/tavrel/sections/${mine.section_id}`);
    expect(await apply()).toMatchObject({
      status: 422,
      message: expect.stringMatching(/^Grade \d+ .* was closed, and takes no more classes\.$/),
    });
  });
});

it("changes nobody else's classes, and none outside the teacher's part of the school", async () => {
  const [english] = (await own(asAdviser)).entries;
  // With its `schedule_id`, the proposal would change the adviser's own row, which is refused
  // outright instead of becoming a request.
  expect((await asTeacher('POST', path, proposal(english))).status).toBe(403);
  const { id } = school.server.db.get<{ id: number }>(
    `SELECT s.id FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE g.level = 11 AND s.school_year_id = 2 LIMIT 1`,
  ) ?? { id: 0 };
  const [first] = (await own(asTeacher)).entries;
  // A new class on a free Saturday, so that the section of Grade 11 is what the answer objects to.
  const senior = { ...proposal(first), schedule_id: undefined, section_id: id, day_of_week: 'Saturday' };
  expect((await asTeacher('POST', path, senior)).errors).toHaveProperty('section_id');
  expect((await (await school.signIn('learner'))('GET', path)).status).toBe(403);
});

it('changes a class around the days of a substitute, and on these', async () => {
  const { entries } = await own(asTeacher);
  const planned = entries.find(({ semester, day }: Entry) => semester === 2 && day === 'Monday');
  const { db } = school.server;
  const { id } = db.run("INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Liza', 'Abueva')");
  const asPrincipal = await school.signIn('principal');
  const ill = { teacher_id: id, effective_start: '2026-10-19', effective_end: '2026-10-23' };
  // The substitute has the class from Monday to Friday of one week, which splits the plan into the
  // days before, during and after.
  await asPrincipal('PUT', `/tavrel/class-program/schedules/${planned.id}`, { ...proposal(planned), ...ill });
  // The list of the teacher is still the one from before the second press.
  for (const room of ['Stage', 'Garden']) await asTeacher('POST', path, proposal(planned, { room }));
  const present = `SELECT room, effective_end FROM schedule_entries WHERE class_id = ? AND ${isStanding} ORDER BY effective_start`;
  // Both presses reach all three stretches: the later room stands in each, and the boundaries of
  // the substitute's week, the 18th and the 23rd, remain as they were.
  expect(db.all(present, [planned.id])).toEqual([
    { room: 'Garden', effective_end: '2026-10-18' },
    { room: 'Garden', effective_end: '2026-10-23' },
    { room: 'Garden', effective_end: null },
  ]);
});
