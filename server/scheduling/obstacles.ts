import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { formatTimeRange } from '../../src/app/dates/clockText.ts';
import type { OverlapKind } from '../../src/scheduling/scheduleOverlaps.ts';
import { earliest, latest } from '../core/dates.ts';
import { type FieldErrors, invalid, type RequestError } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { always, differencesOf, type Hour, type Stretch } from './classPlan.ts';
import { lessonFrom, type StoredClass } from './storedClass.ts';
import { newClass, overlapsOf, type PlannedClass, timetableOf } from './timetable.ts';

export type Obstacle = { kind: OverlapKind; other: PlannedClass };

const fieldOf: Record<OverlapKind, string> = { teacher: 'teacher_id', class: 'time_start', room: 'room' };

/** What the class would get in the way of on some days, beyond what it does already. */
export function obstaclesOf(
  call: Call,
  { section_id, term: { term }, rows }: StoredClass,
  before: readonly Stretch[],
  after: readonly Stretch[],
): Obstacle[] {
  const own = rows[0]?.class_id;
  const neighbours = new Map<string, PlannedClass[]>();
  const on = (day: string) => {
    const known =
      neighbours.get(day) ??
      timetableOf(call.db, call.viewer, term, day).filter(({ class_id }) => class_id !== own);
    neighbours.set(day, known);
    return known;
  };
  const found = differencesOf(before, after).flatMap(({ start, end, was, is }) => {
    const overlaps = (hour: Hour | null) => {
      if (!hour) return [];
      const days = { effective_start: start || null, effective_end: end };
      return overlapsOf({ ...newClass, ...hour, section_id, term, ...days }, on(hour.day))
        .filter(({ b }) => meetWithin(hour.day, latest(start, b.effective_start ?? ''), end, b.effective_end))
        .flatMap(({ b: other, kinds }) => kinds.map((kind) => ({ kind, other })));
    };
    const known = new Set(overlaps(was).map(({ kind, other }) => `${other.id} ${kind}`));
    return overlaps(is).filter(({ kind, other }) => !known.has(`${other.id} ${kind}`));
  });
  return found.filter(
    ({ kind, other }, at) => found.findIndex((one) => one.kind === kind && one.other.id === other.id) === at,
  );
}

/** Whether the weekday comes between the days on which both classes are in the program. */
function meetWithin(day: string, start: string, ...ends: (string | null)[]): boolean {
  const end = ends.reduce<string>((first, one) => earliest(first, one ?? always), always);
  if (!start || end === always) return true;
  return lessonFrom({ day }, start) <= end;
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
  const when = `on ${day}, ${formatTimeRange(time_start, time_end)}${since}${until}`;
  if (kind === 'teacher')
    return `${teacher_name} already teaches ${subject_name} in ${section_name} ${when}.`;
  if (kind === 'class') return `${section_name} already has ${subject_name} ${when}.`;
  return `${section_name} is already in ${room} for ${subject_name} ${when}.`;
}
