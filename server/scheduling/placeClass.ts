import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import type { OverlapKind } from '../../src/scheduling/scheduleOverlaps.ts';
import { goOnCounting } from '../class-record/attendanceScores.ts';
import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays, earliest, latest, weekday } from '../core/dates.ts';
import { type FieldErrors, invalid, type RequestError } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { weekdayNames } from './schoolDays.ts';
import { always, goesOn } from './successors.ts';
import {
  neighboursOn,
  newClass,
  othersThan,
  overlapsOf,
  type Place,
  type PlannedClass,
} from './timetable.ts';

type Hour = Omit<Place, 'teacher_id'> & { teacher_id: number | null };
export type StoredClass = Hour & { id: number };

const fieldOf: Record<OverlapKind, string> = { teacher: 'teacher_id', class: 'time_start', room: 'room' };

export type Placed = {
  /** The first day of the class, if it has one. */
  since: string | null;
  /** The day from which on it meets again as it did before, if it was changed for some days only. */
  back: string | null;
};

/** Adds a class, or changes the stored one. It must not get in the way of others more than it does already. */
export function placeClass(call: Call, place: Place, stored?: StoredClass): Placed {
  const obstacles = obstaclesOf(call, place, stored);
  if (obstacles.length > 0) throw refusalOf(obstacles);
  if (!stored) return { since: addClass(call, place).effective_start, back: null };
  const back = dayBack(call, place, stored);
  if (!back) return { since: changeClass(call, place, stored).effective_start, back };
  const changed = changeClass(call, { ...place, effective_end: stored.effective_end }, stored, true);
  if (latest(changed.effective_start ?? '', termOf(call, stored).start_date) >= back) {
    throw invalid({ effective_end: ['Choose days on which the class is still to meet.'] });
  }
  goBack(call, stored, changed.id, back);
  return { since: changed.effective_start, back };
}

/**
 * With a substitute, another hour or room for some days, the class meets as before after the last one. That day is answered.
 * A last day alone ends the class.
 */
export function dayBack(call: Call, place: Place, stored: StoredClass): string | null {
  if (!place.effective_end || isOnlyDated(place, stored)) return null;
  const last = earliest(stored.effective_end ?? always, termOf(call, stored).end_date);
  return place.effective_end < last ? addDays(place.effective_end, 1) : null;
}

/** What is changed from a day on, or for some days, are days of the class: its own dates are moved first. */
export function requireWithin(call: Call, place: Place, stored: StoredClass): void {
  if (isOnlyDated(place, stored)) return;
  const { effective_start: start, effective_end: end } = stored;
  const first = place.effective_start ?? '';
  const isBefore = start && latest(first, manilaDate(call.now)) < start && dayBack(call, place, stored);
  const limit = isBefore
    ? `begins on ${dateLabel(start)}. Choose days from then on`
    : end && first > end && `ends on ${dateLabel(end)}. Choose days until then`;
  if (limit) {
    throw invalid({ effective_start: [`This class ${limit}, or change its dates alone first.`] });
  }
}

const termOf = ({ db, viewer }: Call, { term }: Hour) =>
  termsOf(db, viewer.school_year_id).find((one) => one.term === term) ?? { start_date: '', end_date: always };

function goBack(call: Call, { id: _, ...before }: StoredClass, changed: number, day: string): void {
  call.db.run('UPDATE schedule_entries SET archived_on = ? WHERE id = ?', [day, changed]);
  continueIn(call, changed, { ...before, effective_start: day });
  call.db.run('UPDATE schedule_entries SET effective_end = ? WHERE id = ?', [addDays(day, -1), changed]);
}

function changeClass(call: Call, place: Place, stored: StoredClass, isForSomeDays = false) {
  if (!restatesPast(call, place, stored) && !leavesDaysBefore(call, place, stored, isForSomeDays)) {
    const first = { ...place, effective_start: firstDay(call, place, stored) };
    const effective_start = isSameClass(place, stored)
      ? first.effective_start
      : startOf(call, first, stored.id);
    updateClass(call, { ...place, effective_start }, stored.id);
    return { id: stored.id, effective_start };
  }
  const { effective_start: first } = place;
  const next = planFor(call.db, stored.id);
  // A substitute who has begun keeps the class until then: it would be nobody's.
  const pauses = isOnlyDated(place, stored) && !(next && isReturn(call.db, next.id));
  const end = endClass(call, stored.id, pauses ? null : first);
  return continueIn(call, stored.id, { ...place, effective_start: latest(end, first ?? '') });
}

function continueIn(call: Call, former: number, place: Hour) {
  const next = insertClass(call, place, former);
  passPlanOn(call.db, former, next.id);
  goOnCounting(call.db, former, next.id);
  return next;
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

function sentenceOf(kind: OverlapKind, other: PlannedClass): string {
  const { teacher_name, section_name, subject_name, room, day, time_start, time_end } = other;
  const since = other.effective_start ? `, from ${dateLabel(other.effective_start)}` : '';
  const until = other.effective_end ? `, until ${dateLabel(other.effective_end)}` : '';
  const when = `on ${day}, ${time_start}–${time_end}${since}${until}`;
  if (kind === 'teacher')
    return `${teacher_name} already teaches ${subject_name} in ${section_name} ${when}.`;
  if (kind === 'class') return `${section_name} already has ${subject_name} ${when}.`;
  return `${section_name} is already in ${room} for ${subject_name} ${when}.`;
}

const identity = ['section_id', 'subject_id', 'teacher_id', 'term', 'day', 'time_start', 'time_end'] as const;
const isSameClass = (place: Place, stored: StoredClass) =>
  identity.every((field) => place[field] === stored[field]);
export const isOnlyDated = (place: Place, stored: StoredClass) =>
  isSameClass(place, stored) && place.room === stored.room;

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

/**
 * A change for a later day, or for some days only: until then the class meets as it does now, or is to meet. With new dates
 * alone it is the class itself that moves.
 */
function leavesDaysBefore(call: Call, place: Place, stored: StoredClass, isForSomeDays: boolean): boolean {
  const start = stored.effective_start ?? '';
  const first = latest(
    termOf(call, stored).start_date,
    isForSomeDays ? start : latest(manilaDate(call.now), start),
  );
  return !isOnlyDated(place, stored) && (place.effective_start ?? '') > first;
}

/**
 * Lets a class meet no more, from today on or, when it has begun today, from tomorrow: its attendance may still be on a
 * device without signal. One that another follows goes on until then. Answers that day.
 */
export function endClass({ db, viewer, now }: Call, id: number, next: string | null = null): string {
  const today = manilaDate(now);
  const hasBegun = db.get(
    `SELECT 1 FROM schedule_entries WHERE id = :id AND term = :term AND day = :day AND time_start <= :time
       AND COALESCE(effective_start <= :today, 1)
     UNION ALL SELECT 1 FROM attendance_marks WHERE schedule_id = :id AND date = :today LIMIT 1`,
    {
      id,
      today,
      term: termOn(termsOf(db, viewer.school_year_id), today),
      day: weekdayNames[weekday(today) - 1] ?? '',
      time: manilaTime(now),
    },
  );
  const end = latest(hasBegun ? addDays(today, 1) : today, next ?? '');
  db.run(
    `UPDATE schedule_entries SET archived_on = :end,
       effective_end = iif(effective_end = date(archived_on, '-1 day'), date(:end, '-1 day'), effective_end)
     WHERE id = :id`,
    { id, end },
  );
  return end;
}

type Plan = StoredClass & { effective_start: string };

/** The change that is planned for a class. */
export const planFor = (db: Database, id: number, present = 0): Plan | undefined =>
  db.get<Plan>(
    `SELECT id, section_id, subject_id, teacher_id, term, day, time_start, time_end, room, effective_start, effective_end
     FROM schedule_entries WHERE follows = ? AND id <> ? AND ${goesOn}`,
    [id, present],
  );

/** Until its next change, a class goes on; without one, until its own last day. */
export const lastDay = (next: Plan | undefined, own: Pick<StoredClass, 'effective_end'>): string | null =>
  next ? addDays(next.effective_start, -1) : own.effective_end;

/** A change that is planned for a class is then one of the class that meets in its place until that day. */
export function passPlanOn(db: Database, former: number, present: number): void {
  const plan = planFor(db, former, present);
  if (!plan) return;
  const end = isReturn(db, plan.id) ? addDays(plan.effective_start, -1) : plan.effective_end;
  db.run('UPDATE schedule_entries SET follows = ? WHERE id = ?', [present, plan.id]);
  db.run('UPDATE schedule_entries SET archived_on = ?, effective_end = ? WHERE id = ?', [
    plan.effective_start,
    end,
    present,
  ]);
}

/** After the days of a substitute, which end by themselves, a class is again what it was before them. */
export const isReturn = (db: Database, id: number): boolean =>
  db.get(
    `SELECT 1 FROM schedule_entries e JOIN schedule_entries p ON p.id = e.follows
     WHERE e.id = ? AND p.effective_end < e.effective_start`,
    [id],
  ) !== undefined;

/**
 * When a planned change is called off, the class goes on as it meets now, unless its hour has been given away. It does so
 * until the next change: a substitution is followed by the class as it was before. A substitute has no more days when the
 * class ends after them.
 */
export function resumeFormer(call: Call, { id }: StoredClass): Place | undefined {
  const former = call.db.get<Place & { id: number }>(
    `SELECT p.* FROM schedule_entries e JOIN schedule_entries p ON p.id = e.follows
     WHERE e.id = ? AND p.archived_on = e.effective_start AND p.archived_on > ?`,
    [id, manilaDate(call.now)],
  );
  if (!former || isReturn(call.db, id)) return undefined;
  const effective_end = lastDay(planFor(call.db, id), former);
  if (obstaclesOf(call, { ...former, effective_end }, former).length > 0) return undefined;
  call.db.run('UPDATE schedule_entries SET archived_on = NULL WHERE id = ?', [former.id]);
  passPlanOn(call.db, id, former.id);
  return former;
}

/** With the first day of a planned change, the last one of the class that goes on until then moves along. */
function firstDay(
  call: Call,
  { effective_start }: Place,
  stored: Pick<StoredClass, 'id' | 'effective_start'>,
): string | null {
  const former = call.db.get<{ id: number; start: string | null; end: string }>(
    `SELECT p.id, p.effective_start AS start, p.archived_on AS end FROM schedule_entries e JOIN schedule_entries p ON p.id = e.follows
     WHERE e.id = ? AND p.archived_on IS NOT NULL`,
    [stored.id],
  );
  if (!former || effective_start === stored.effective_start) return effective_start;
  const today = manilaDate(call.now);
  const first = latest(effective_start ?? '', former.end);
  const isPlanned = former.end === stored.effective_start && former.end >= today && first > today;
  if (!isPlanned) return first;
  if (former.start && former.start > today && former.start >= (effective_start ?? '')) {
    const text = `Before this, the class changes on ${dateLabel(former.start)}. Choose a later day.`;
    throw invalid({ effective_start: [text] });
  }
  return endClass(call, former.id, effective_start);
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

/** At an hour at which the section had another class before, one begins when that one ended. */
function startOf({ db }: Call, place: Hour, own = 0): string | null {
  const { section_id, term, day, time_start, time_end, effective_start } = place;
  // One that was taken out of the program without having met was entered by mistake.
  const before = db.get<{ ended: string | null }>(
    `SELECT MAX(min(COALESCE(e.archived_on, '${always}'), COALESCE(date(e.effective_end, '+1 day'), '${always}'))) AS ended
     FROM schedule_entries e
     WHERE e.section_id = :section_id AND e.term = :term AND e.day = :day AND e.time_start < :time_end
       AND e.time_end > :time_start AND e.is_async = 0 AND e.id <> :own
       AND iif(e.archived_on IS NULL, e.effective_end < (SELECT today()),
         EXISTS (SELECT 1 FROM attendance_marks m WHERE m.schedule_id = e.id))`,
    { section_id, term, day, time_start, time_end, own },
  );
  const ended = before?.ended;
  return ended ? latest(effective_start ?? ended, ended) : effective_start;
}

function insertClass(call: Call, place: Hour, follows: number | null = null) {
  const { db, now } = call;
  const effective_start = startOf(call, place);
  const { id } = db.run(
    `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end, room,
       effective_start, effective_end, follows, updated_at)
     VALUES (:section_id, :subject_id, :teacher_id, :term, :day, :time_start, :time_end, :room,
       :effective_start, :effective_end, :follows, :now)`,
    { ...place, follows, effective_start, now: now.toISOString() },
  );
  // What no form shows stays as it was.
  db.run(
    `UPDATE schedule_entries SET (is_async, weekly_hours, async_availability, added_on) =
       (SELECT is_async, weekly_hours, async_availability, added_on FROM schedule_entries WHERE id = :follows)
     WHERE id = :id AND :follows IS NOT NULL`,
    { id, follows },
  );
  return { id, effective_start };
}

/**
 * The end that a planned change has set stays with that change, unless the form names another. With an earlier first day,
 * attendance asks for the class from that one on.
 */
function updateClass({ db, now }: Call, place: Place, id: number): void {
  const isEarlier = ':effective_start < added_on AND :effective_start IS NOT effective_start';
  const keepsEnd = "COALESCE(:effective_end = date(archived_on, '-1 day'), 0)";
  db.run(
    `UPDATE schedule_entries SET section_id = :section_id, subject_id = :subject_id, teacher_id = :teacher_id,
       term = :term, day = :day, time_start = :time_start, time_end = :time_end, room = :room,
       effective_start = :effective_start,
       added_on = iif(${isEarlier}, :effective_start, added_on),
       effective_end = iif(${keepsEnd}, effective_end, :effective_end),
       archived_on = iif(${keepsEnd}, archived_on, NULL), staffing_marked = 0,
       updated_at = :now WHERE id = :id`,
    { ...place, id, now: now.toISOString() },
  );
}

export function moveClass({ db, now }: Call, id: number, room: string | null): void {
  db.run('UPDATE schedule_entries SET room = ?, updated_at = ? WHERE id = ?', [room, now.toISOString(), id]);
}
