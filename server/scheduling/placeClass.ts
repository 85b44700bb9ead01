import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import type { OverlapKind } from '../../src/scheduling/scheduleOverlaps.ts';
import { goOnCounting } from '../class-record/attendanceScores.ts';
import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays, latest, weekday } from '../core/dates.ts';
import { type FieldErrors, invalid, type RequestError } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { weekdayNames } from './schoolDays.ts';
import {
  neighboursOn,
  newClass,
  othersThan,
  overlapsOf,
  type Place,
  type PlannedClass,
} from './timetable.ts';

export type StoredClass = Omit<Place, 'teacher_id'> & { id: number; teacher_id: number | null };

const fieldOf: Record<OverlapKind, string> = { teacher: 'teacher_id', class: 'time_start', room: 'room' };

/**
 * Adds a class, or changes the stored one. It must not get in the way of others more than it does already. Answers its
 * first day, if it has one.
 */
export function placeClass(call: Call, place: Place, stored?: StoredClass): string | null {
  const obstacles = obstaclesOf(call, place, stored);
  if (obstacles.length > 0) throw refusalOf(obstacles);
  if (!stored) return addClass(call, place).effective_start;
  if (!restatesPast(call, place, stored) && !leavesDaysBefore(call, place, stored)) {
    const effective_start = firstDay(call, place, stored);
    updateClass(call, { ...place, effective_start }, stored.id);
    return effective_start;
  }
  const successor = insertClass(
    call,
    { ...place, effective_start: endClass(call, stored.id, place.effective_start) },
    stored.id,
  );
  passPlanOn(call.db, stored.id, successor.id);
  goOnCounting(call.db, stored.id, successor.id);
  return successor.effective_start;
}

export type Obstacle = { kind: OverlapKind; other: PlannedClass };

/** What the class would get in the way of, beyond what the stored one does already. */
export function obstaclesOf({ db, viewer, now }: Call, place: Place, stored?: StoredClass): Obstacle[] {
  const neighbours = neighboursOn(db, viewer, place, now);
  const others = othersThan(db, stored?.id, neighbours);
  const before = neighbours.find(({ id }) => id === stored?.id);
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
  { teacher_name, section_name, subject_name, room, day, time_start, time_end, effective_end }: PlannedClass,
): string {
  const until = effective_end ? `, until ${dateLabel(effective_end)}` : '';
  const when = `on ${day}, ${time_start}–${time_end}${until}`;
  if (kind === 'teacher')
    return `${teacher_name} already teaches ${subject_name} in ${section_name} ${when}.`;
  if (kind === 'class') return `${section_name} already has ${subject_name} ${when}.`;
  return `${section_name} is already in ${room} for ${subject_name} ${when}.`;
}

const identity = ['section_id', 'subject_id', 'teacher_id', 'term', 'day', 'time_start', 'time_end'] as const;
const isSameClass = (place: Place, stored: StoredClass) =>
  identity.every((field) => place[field] === stored[field]);

/**
 * Attendance hangs on the class that it was taken in: whether a learner missed the morning or the afternoon follows from
 * its hour, and a day before its first one doesn't count.
 */
function restatesPast({ db }: Call, place: Place, stored: StoredClass): boolean {
  const taken = `SELECT 1 FROM attendance_marks WHERE schedule_id = :id AND date < :until
    UNION ALL SELECT 1 FROM attendance_requests WHERE schedule_id = :id AND date < :until LIMIT 1`;
  const until = isSameClass(place, stored) ? (place.effective_start ?? '') : '9999-12-31';
  return db.get(taken, { id: stored.id, until }) !== undefined;
}

/** A change for a later day: until then the class meets as it does now. */
function leavesDaysBefore({ db, viewer, now }: Call, place: Place, stored: StoredClass): boolean {
  const today = manilaDate(now);
  const term = termsOf(db, viewer.school_year_id).find((one) => one.term === stored.term);
  return (
    !isSameClass(place, stored) &&
    (stored.effective_start ?? '') <= today &&
    (place.effective_start ?? '') > latest(today, term?.start_date ?? '')
  );
}

/**
 * Lets a class meet no more, from today on or, when it has begun today, from tomorrow: its attendance may still be on a
 * device without signal. One that another follows goes on until then. Answers that day.
 */
export function endClass({ db, now }: Call, id: number, next: string | null = null): string {
  const today = manilaDate(now);
  const hasBegun = db.get(
    `SELECT 1 FROM schedule_entries WHERE id = :id AND day = :day AND time_start <= :time
     UNION ALL SELECT 1 FROM attendance_marks WHERE schedule_id = :id AND date = :today LIMIT 1`,
    { id, today, day: weekdayNames[weekday(today) - 1] ?? '', time: manilaTime(now) },
  );
  const end = latest(hasBegun ? addDays(today, 1) : today, next ?? '');
  db.run('UPDATE schedule_entries SET archived_on = ? WHERE id = ?', [end, id]);
  return end;
}

/** A change that is planned for a class is then one of the class that meets in its place until that day. */
function passPlanOn(db: Database, former: number, present: number): void {
  const plan = db.get<{ id: number; start: string; end: string | null }>(
    `SELECT id, effective_start AS start, effective_end AS end FROM schedule_entries
     WHERE follows = ? AND id <> ? AND archived_on IS NULL`,
    [former, present],
  );
  if (!plan) return;
  db.run('UPDATE schedule_entries SET follows = ? WHERE id = ?', [present, plan.id]);
  const { start, end } = plan;
  db.run('UPDATE schedule_entries SET archived_on = ?, effective_end = ? WHERE id = ?', [
    start,
    end,
    present,
  ]);
}

/** When a planned change is called off, the class goes on as it meets now, unless its hour has been given away. */
export function resumeFormer(call: Call, { id }: StoredClass): Place | undefined {
  const former = call.db.get<Place & { id: number }>(
    `SELECT p.* FROM schedule_entries e JOIN schedule_entries p ON p.id = e.follows
     WHERE e.id = ? AND p.archived_on = e.effective_start AND p.archived_on > ?`,
    [id, manilaDate(call.now)],
  );
  if (!former || obstaclesOf(call, former, former).length > 0) return undefined;
  call.db.run('UPDATE schedule_entries SET archived_on = NULL WHERE id = ?', [former.id]);
  return former;
}

/** With the first day of a planned change, the last one of the class that goes on until then moves along. */
function firstDay(
  call: Call,
  { effective_start }: Place,
  stored: Pick<StoredClass, 'id' | 'effective_start'>,
): string | null {
  const former = call.db.get<{ id: number; end: string }>(
    `SELECT p.id, p.archived_on AS end FROM schedule_entries e JOIN schedule_entries p ON p.id = e.follows
     WHERE e.id = ?`,
    [stored.id],
  );
  if (!former || effective_start === stored.effective_start) return effective_start;
  const today = manilaDate(call.now);
  const first = latest(effective_start ?? '', former.end);
  const isPlanned = former.end === stored.effective_start && former.end >= today && first > today;
  return isPlanned ? endClass(call, former.id, effective_start) : first;
}

/** Attendance asks for the periods of a new class from today on, or from the first day given. */
function addClass(call: Call, place: Place) {
  const added = insertClass(call, place);
  call.db.run('UPDATE schedule_entries SET added_on = COALESCE(?, (SELECT today())) WHERE id = ?', [
    place.effective_start,
    added.id,
  ]);
  return added;
}

/** At an hour at which the section had another class before, it begins when that one ended. */
function insertClass({ db }: Call, place: Place, follows: number | null = null) {
  const { section_id, term, day, time_start, time_end, effective_start } = place;
  const before = db.get<{ ended: string | null }>(
    `SELECT MAX(e.archived_on) AS ended FROM schedule_entries e
     WHERE e.section_id = :section_id AND e.term = :term AND e.day = :day AND e.time_start < :time_end
       AND e.time_end > :time_start AND EXISTS (SELECT 1 FROM attendance_marks m WHERE m.schedule_id = e.id)`,
    { section_id, term, day, time_start, time_end },
  );
  const ended = before?.ended ?? null;
  const first = ended ? latest(effective_start ?? ended, ended) : effective_start;
  const { id } = db.run(
    `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end, room,
       effective_start, effective_end, follows, added_on)
     VALUES (:section_id, :subject_id, :teacher_id, :term, :day, :time_start, :time_end, :room,
       :effective_start, :effective_end, :follows, (SELECT added_on FROM schedule_entries WHERE id = :follows))`,
    { ...place, follows, effective_start: first },
  );
  return { id, effective_start: first };
}

/**
 * The end that a planned change has set stays with that change, unless the form names another. With an earlier first day,
 * attendance asks for the class from that one on.
 */
function updateClass({ db }: Call, place: Place, id: number): void {
  const isEarlier = ':effective_start < added_on AND :effective_start IS NOT effective_start';
  const keepsEnd = "COALESCE(:effective_end = date(archived_on, '-1 day'), 0)";
  db.run(
    `UPDATE schedule_entries SET section_id = :section_id, subject_id = :subject_id, teacher_id = :teacher_id,
       term = :term, day = :day, time_start = :time_start, time_end = :time_end, room = :room,
       effective_start = :effective_start,
       added_on = iif(${isEarlier}, :effective_start, added_on),
       effective_end = iif(${keepsEnd}, effective_end, :effective_end),
       archived_on = iif(${keepsEnd}, archived_on, NULL), staffing_marked = 0 WHERE id = :id`,
    { ...place, id },
  );
}
