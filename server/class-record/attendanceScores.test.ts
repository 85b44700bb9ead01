/*
 * Checks that the count of meetings held follows a class when its weekly hour is moved. It counts
 * the meetings of two days, shifts both by a day through the office's route, and counts again over
 * the same dates.
 */
import { expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';
import { meetingsHeld } from './attendanceScores.ts';

it('counts a class that was moved with its own former meetings, not those of the class whose hour it took', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  type Meeting = { id: number; day: string; section_id: number };
  // Runs anew on each call and takes only entries without an end date, so a moved meeting is found
  // under its new day.
  const week = () =>
    db.all<Meeting>(
      `SELECT e.* FROM schedule_entries e JOIN sections s ON s.id = e.section_id JOIN subjects b ON b.id = e.subject_id
       WHERE s.section_name = 'Sampaguita' AND b.name = 'Science 7' AND e.term = 2 AND e.effective_end IS NULL`,
    );
  const meetingOn = (day: string) => week().find((one) => one.day === day);
  const heldOn = (day: string) => {
    const meeting = meetingOn(day);
    const section = { id: meeting?.section_id ?? 0, school_id: 1, school_year_id: 2 };
    const coverage = { schedule_id: meeting?.id ?? 0, start: '2026-09-14', end: '2026-10-06' };
    return meetingsHeld(db, section, coverage, new Date('2026-10-06T09:05:00+08:00')).held;
  };
  const [monday, tuesday] = [heldOn('Monday'), heldOn('Tuesday')];
  // Equal counts would make the final comparison pass even if they were mixed up.
  expect(monday).not.toBe(tuesday);

  const office = await school.signIn('principal');
  const path = '/tavrel/class-program/schedules';
  const move = async (from: string, day_of_week: string) => {
    const meeting = meetingOn(from);
    const moved = await office('PUT', `${path}/${meeting?.id}`, { ...meeting, semester: 2, day_of_week });
    expect(moved.status).toBe(200);
  };
  // Wednesday is cleared first, then Tuesday and Monday move up in turn, so each target day is
  // free when its class arrives.
  await office('DELETE', `${path}/${meetingOn('Wednesday')?.id}`);
  await move('Tuesday', 'Wednesday');
  await move('Monday', 'Tuesday');
  expect([heldOn('Tuesday'), heldOn('Wednesday')]).toEqual([monday, tuesday]);
  school.server.close();
});
