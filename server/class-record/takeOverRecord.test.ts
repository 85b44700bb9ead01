/*
 * Follows the weights of a class from its teacher to a colleague and back, through the same
 * requests that the app sends. The teacher saves weights for a term without assessments, the
 * office reassigns the meetings, and whoever has the class then reads the weights. One case hands
 * over at once, the other on planned days, for which the clock is moved.
 */
import { expect, it } from 'vitest';
import { isStanding } from '../scheduling/standing.ts';
import { openTestSchool } from '../testSchool.ts';

it.each([
  ['at once', 3, undefined],
  ['from a later day on', 2, '2026-10-19'],
])(
  'keeps the weights of a class without assessments that goes to another teacher and back %s',
  async (_, term, day) => {
    const { server, signIn } = openTestSchool();
    const { db, clock } = server;
    const own = db.get<{ id: number; teacher_id: number }>(
      `SELECT l.* FROM teaching_loads l JOIN sections s ON s.id = l.section_id JOIN subjects b ON b.id = l.subject_id
     WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7'`,
    );
    if (!own) throw new Error('The demo school has no such class.');
    // Without assessments, the weights are all that the record of this term holds.
    db.run('DELETE FROM grade_items WHERE load_id = ? AND period = ?', [own.id, term]);
    const weights = { written_work: 20, performance_task: 60, quarterly_exam: 20 };
    const asTeacher = await signIn('teacher');
    await asTeacher('PUT', `/tavrel/class-records/${own.id}/weights`, { ...weights, period: term });

    // Left behind by a mistake of long ago.
    const { id: forgotten } = db.run(
      `INSERT INTO teaching_loads (section_id, subject_id, teacher_id)
       SELECT section_id, subject_id, (SELECT MIN(id) FROM teachers) FROM teaching_loads WHERE id = ?`,
      [own.id],
    );
    // These compete with the 20/60/20 saved above. Being the older ones, they must lose in
    // whatever order takeOverRecord goes through the former loads.
    db.run("INSERT INTO load_weights VALUES (?, ?, 30, 50, 20, '2026-06-01T00:00:00.000Z')", [
      forgotten,
      term,
    ]);

    const asOffice = await signIn('superadmin');
    const other = db.run(
      "INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, 'Liza', 'Abueva')",
    );
    // Meetings are found by section and subject, not by teacher, so the same helper serves both
    // directions.
    const giveTo = async (teacher_id: number, effective_start = day) => {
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
    // Links the one teacher login to the given person and signs in again. Each teacher has a load
    // of their own, so its id is looked up anew by section.
    const weightsFor = async (teacher_id: number) => {
      db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [teacher_id]);
      const send = await signIn('teacher');
      const { id } = (await send('GET', `/tavrel/loads?requested_period=${term}`)).data.data.find(
        (one: { section: { name: string } }) => one.section.name === 'Sampaguita',
      );
      return (await send('GET', `/tavrel/class-records/${id}?period=${term}`)).data.weights;
    };
    await giveTo(other.id);
    // A planned change leaves the record with the former teacher until its day, so that day has to
    // come first.
    if (day) clock.set(`${day}T07:00:00+08:00`);
    expect(await weightsFor(other.id)).toEqual(weights);
    // Stays undefined in the immediate case, and a week after the first change otherwise.
    await giveTo(own.teacher_id, day && '2026-10-26');
    if (day) clock.set('2026-10-26T07:00:00+08:00');
    expect(await weightsFor(own.teacher_id)).toEqual(weights);
    server.close();
  },
);
