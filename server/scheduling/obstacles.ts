/*
 * Finds what a changed class would newly collide with and turns that into form errors. The plans
 * before and after are compared stretch by stretch, each differing hour is laid over the other
 * classes of its day, and collisions that the old hour had already are dropped. What is left goes
 * to refusalOf, which returns the error and leaves the throwing to its caller.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { formatTimeRange } from '../../src/app/dates/clockText.ts';
import { mayBeOneClass, type OverlapKind } from '../../src/scheduling/scheduleOverlaps.ts';
import { type FieldErrors, invalid, type RequestError } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { differencesOf, type Hour, type Stretch } from './classPlan.ts';
import type { StoredClass } from './storedClass.ts';
import { newClass, overlapsOf, type PlannedClass, timetableOf } from './timetable.ts';

export type Obstacle = {
  kind: OverlapKind;
  other: PlannedClass;
  /** The same room in both would make one class of them. */
  lacksRoom?: boolean;
};

const fieldOf: Record<OverlapKind, string> = { teacher: 'teacher_id', class: 'time_start', room: 'room' };

/** What the class would get in the way of on some days, beyond what it does already. */
export function obstaclesOf(
  call: Call,
  { section_id, term: { term }, rows }: StoredClass,
  before: readonly Stretch[],
  after: readonly Stretch[],
): Obstacle[] {
  // Without stored rows this is undefined; otherwise all entries with the same class_id are left
  // out, so that a class is never in its own way.
  const own = rows[0]?.class_id;
  const neighbours = new Map<string, PlannedClass[]>();
  // The timetable of a day is read once per call, however many stretches fall on it.
  const on = (day: string) => {
    const known =
      neighbours.get(day) ??
      timetableOf(call.db, call.viewer, term, day).filter(({ class_id }) => class_id !== own);
    neighbours.set(day, known);
    return known;
  };
  const found = differencesOf(before, after).flatMap(({ start, end, was, is }) => {
    // An empty start means that the stretch has no first day, which the planned class holds as
    // null.
    const days = { effective_start: start || null, effective_end: end };
    const planned = (hour: Hour) => newClass(call.db, { ...hour, section_id, term, ...days });
    const overlaps = (hour: Hour | null) =>
      hour
        ? overlapsOf(planned(hour), on(hour.day)).flatMap(({ a, b: other, kinds }) =>
            kinds.map((kind) => ({ kind, other, lacksRoom: mayBeOneClass(a, other) })),
          )
        : [];
    // Kind and class count together: if the old hour met class 7 only by its teacher, "7 teacher"
    // is known, but "7 room" is still new.
    const known = new Set(overlaps(was).map(({ kind, other }) => `${other.id} ${kind}`));
    // Sections that have a class together are changed one after the other.
    const wasTogether = (other: PlannedClass) => was !== null && mayBeOneClass(planned(was), other);
    return overlaps(is).filter(({ kind, other }) => !known.has(`${other.id} ${kind}`) && !wasTogether(other));
  });
  // The same collision can turn up in several stretches; only the first of them is kept.
  return found.filter(
    ({ kind, other }, at) => found.findIndex((one) => one.kind === kind && one.other.id === other.id) === at,
  );
}

export function refusalOf(call: Call, obstacles: Obstacle[]): RequestError {
  const errors: FieldErrors = {};
  // Each field keeps the sentence of its first obstacle, so the order of the obstacles decides
  // which one is told.
  for (const obstacle of obstacles) errors[fieldOf[obstacle.kind]] ??= [sentenceOf(call, obstacle)];
  return invalid(errors);
}

function sentenceOf(call: Call, { kind, other, lacksRoom }: Obstacle): string {
  const { teacher_name, section_name, subject_name, room, day, time_start, time_end } = other;
  const since = other.effective_start ? `, from ${dateLabel(other.effective_start)}` : '';
  const until = other.effective_end ? `, until ${dateLabel(other.effective_end)}` : '';
  const when = `on ${day}, ${formatTimeRange(time_start, time_end)}${since}${until}`;
  if (kind === 'teacher')
    return `${teacher_name} already teaches ${subject_name} in ${section_name} ${when}.${lacksRoom ? wayOutOf(call) : ''}`;
  if (kind === 'class') return `${section_name} already has ${subject_name} ${when}.`;
  return `${section_name} is already in ${room} for ${subject_name} ${when}.`;
}

function wayOutOf({ db, viewer }: Call): string {
  const hasRooms = db.get('SELECT 1 FROM rooms WHERE school_id = ? AND is_active = 1', [viewer.school_id]);
  const whereAdded = hasRooms ? '' : ' The school has no rooms yet: they are added under “Rooms”.';
  return ` If both sections have it together, enter the same room in both.${whereAdded}`;
}
