import type { Database } from '../core/database.ts';
import type { Call } from '../core/request.ts';
import { changeCard, moveTeacher } from './classPlan.ts';
import { tellOfPlan } from './planNews.ts';
import { isStanding } from './standing.ts';
import { type ClassRow, cardOf, storedClassOf } from './storedClass.ts';
import { writeClass } from './writeClass.ts';

/**
 * Classes go to another room, each by itself or with all that its teacher has of the subject in the section and term.
 * Answers how many. A room may be shared, such as the court.
 */
export function moveClasses(call: Call, rows: ClassRow[], room: string | null, isForAll: boolean): number {
  const moved = new Map(
    rows.flatMap((row) => (isForAll ? hoursWith(call.db, row) : [row])).map((row) => [row.class_id, row]),
  );
  for (const row of moved.values()) {
    const stored = storedClassOf(call, row);
    const plan = isForAll
      ? moveTeacher(stored.plan, stored.open, row.teacher_id, room)
      : changeCard(stored.plan, cardOf(call, row, stored), { set: { room } });
    const { before, after } = writeClass(call, stored, plan, { mayOverlap: true });
    tellOfPlan(call, stored, before, after);
  }
  return moved.size;
}

const hoursWith = (db: Database, { section_id, subject_id, teacher_id, term }: ClassRow): ClassRow[] =>
  db.all<ClassRow>(
    `SELECT * FROM schedule_entries WHERE ${isStanding} AND section_id = ? AND subject_id = ? AND teacher_id IS ?
       AND term = ?`,
    [section_id, subject_id, teacher_id, term],
  );

/** Class programs know their rooms by name; one that two rooms share may mean the other. */
export function renameRoom(db: Database, school: number, former: string | null, name: string): void {
  const isFree = `NOT EXISTS (SELECT 1 FROM rooms WHERE room_name = :former AND school_id = :school AND is_active = 1)`;
  const ofSchool = 'section_id IN (SELECT id FROM sections WHERE school_id = :school)';
  const change = { name, former, school };
  db.run(
    `UPDATE class_plans SET changes = json_set(changes, '$.room', :name) WHERE changes ->> 'room' = :former
       AND class_id IN (SELECT id FROM schedule_entries WHERE ${ofSchool}) AND ${isFree}`,
    change,
  );
  db.run(
    `UPDATE schedule_entries SET room = :name WHERE room = :former AND ${isStanding} AND ${ofSchool} AND ${isFree}`,
    change,
  );
}
