import type { OverlapKind } from '../../src/scheduling/scheduleOverlaps.ts';
import { handOverRecord } from '../class-record/handOver.ts';
import { manilaDate } from '../core/clock.ts';
import { addDays, latest } from '../core/dates.ts';
import { type FieldErrors, invalid, type RequestError } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { newClass, overlapsOf, type Place, type PlannedClass, timetableOf } from './timetable.ts';

export type StoredClass = Omit<Place, 'teacher_id'> & { id: number; teacher_id: number | null };

const fieldOf: Record<OverlapKind, string> = { teacher: 'teacher_id', class: 'time_start', room: 'room' };

/** Adds a class, or changes the stored one. It must not get in the way of others more than it does already. */
export function placeClass(call: Call, place: Place, stored?: StoredClass): void {
  const obstacles = obstaclesOf(call, place, stored);
  if (obstacles.length > 0) throw refusalOf(obstacles);
  if (!stored) insertClass(call, place);
  else if (isTheSame(place, stored) || !hasMet(call, stored.id)) updateClass(call, place, stored.id);
  else {
    const until = endClass(call, stored.id);
    insertClass(call, { ...place, effective_start: latest(place.effective_start ?? until, until) });
  }
  if (stored?.teacher_id && stored.teacher_id !== place.teacher_id) {
    handOverRecord(call, { ...stored, teacher_id: stored.teacher_id }, place.teacher_id);
  }
}

export type Obstacle = { kind: OverlapKind; other: PlannedClass };

/** What the class would get in the way of, beyond what the stored one does already. */
export function obstaclesOf({ db, viewer, now }: Call, place: Place, stored?: StoredClass): Obstacle[] {
  const timetable = timetableOf(db, viewer, place.term, now);
  const others = timetable.filter(({ id }) => id !== stored?.id);
  const before = timetable.find(({ id }) => id === stored?.id);
  const known = new Set(
    before && overlapsOf(before, others).flatMap(({ b, kinds }) => kinds.map((kind) => `${b.id} ${kind}`)),
  );
  const candidate = { ...newClass, ...place, id: stored?.id ?? 0 };
  return overlapsOf(candidate, others).flatMap(({ b: other, kinds }) =>
    kinds.filter((kind) => !known.has(`${other.id} ${kind}`)).map((kind) => ({ kind, other })),
  );
}

export function refusalOf(obstacles: Obstacle[]): RequestError {
  const errors: FieldErrors = {};
  for (const { kind, other } of obstacles) errors[fieldOf[kind]] ??= [sentenceOf(kind, other)];
  return invalid(errors);
}

function sentenceOf(
  kind: OverlapKind,
  { teacher_name, section_name, subject_name, room, day, time_start, time_end }: PlannedClass,
): string {
  const when = `on ${day}, ${time_start}–${time_end}`;
  if (kind === 'teacher')
    return `${teacher_name} already teaches ${subject_name} in ${section_name} ${when}.`;
  if (kind === 'class') return `${section_name} already has ${subject_name} ${when}.`;
  return `${section_name} is already in ${room} for ${subject_name} ${when}.`;
}

const identity = ['section_id', 'subject_id', 'teacher_id', 'term', 'day'] as const;

const isTheSame = (place: Place, stored: StoredClass) =>
  identity.every((field) => place[field] === stored[field]);

/** Attendance hangs on the class that it was taken in. */
function hasMet({ db }: Call, id: number): boolean {
  const taken = `SELECT 1 FROM attendance_marks WHERE schedule_id = :id
    UNION ALL SELECT 1 FROM attendance_requests WHERE schedule_id = :id LIMIT 1`;
  return db.get(taken, { id }) !== undefined;
}

/** Lets a class meet no more, from today on or, when its attendance of today is taken, from tomorrow. Answers that day. */
export function endClass({ db, now }: Call, id: number): string {
  const today = manilaDate(now);
  const isTaken = db.get('SELECT 1 FROM attendance_marks WHERE schedule_id = ? AND date = ?', [id, today]);
  const end = isTaken ? addDays(today, 1) : today;
  db.run('UPDATE schedule_entries SET archived_on = ? WHERE id = ?', [end, id]);
  return end;
}

function insertClass({ db }: Call, place: Place): void {
  db.run(
    `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end, room,
       effective_start, effective_end)
     VALUES (:section_id, :subject_id, :teacher_id, :term, :day, :time_start, :time_end, :room,
       :effective_start, :effective_end)`,
    place,
  );
}

function updateClass({ db }: Call, place: Place, id: number): void {
  db.run(
    `UPDATE schedule_entries SET section_id = :section_id, subject_id = :subject_id, teacher_id = :teacher_id,
       term = :term, day = :day, time_start = :time_start, time_end = :time_end, room = :room,
       effective_start = :effective_start, effective_end = :effective_end, staffing_marked = 0 WHERE id = :id`,
    { ...place, id },
  );
}
