/*
 * Puts one subject of a section on several weekdays with a single request. The days are handled
 * one after another: each loads its timetable, looks for the class that the section already has,
 * settles on a start and then changes that class or adds a new one. The reply names the days on
 * which another time was taken.
 */
import { formatClockTime } from '../../src/app/dates/clockText.ts';
import { mayBeOneClass } from '../../src/scheduling/scheduleOverlaps.ts';
import { Reply, type Routes } from '../core/api.ts';
import { minutesOf } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import { type Check, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { nearestFreeStart } from './freeTime.ts';
import { addClass, changeClass, lastLessonNote } from './planClass.ts';
import { planners } from './planners.ts';
import { classText } from './programNews.ts';
import { changeOf, dayName, readPlace, shownClass } from './schedules.ts';
import { type ClassRow, isUsual, requireSchedule } from './storedClass.ts';
import { clockOf, stretchOf } from './suggestions.ts';
import { newClass, overlapsOf, type Place, type PlannedClass, timetableOf } from './timetable.ts';

export const subjectPlanRoutes: Routes = {
  'PUT /tavrel/class-program/subject-plan': planners(planSubject),
};

/**
 * One bad day refuses the whole list, as does an empty one. A day that is named twice is planned
 * once.
 */
const days: Check<string[]> = (value) => {
  const found = Array.isArray(value) ? value.map((day) => dayName(day)) : [];
  const names = found.flatMap((day) => ('value' in day ? [day.value] : []));
  return names.length > 0 && names.length === found.length
    ? { value: [...new Set(names)] }
    : { problem: 'must be at least one weekday' };
};

/**
 * One class a day with the same teacher and room. Only a day on which the time is taken gets the nearest free one; a day
 * that has the subject already is changed.
 */
function planSubject(call: Call): Reply {
  const { days: planned } = readFields(call.body, { days });
  const place = readPlace(call, call.body);
  call.event.details = classText(call, { ...place, day: planned.join(', ') });
  const duration = minutesOf(place.time_end) - minutesOf(place.time_start);
  const moved: string[] = [];
  for (const day of planned) {
    const timetable = timetableOf(call.db, call.viewer, place.term, day);
    const own = presentClass(call, place, timetable);
    // The class itself must not count as taking its own time, nor may entries that could be one
    // class with it. Without an own class, the whole timetable stays.
    const others = timetable.filter(
      (one) => one.class_id !== own?.class_id && !(own && mayBeOneClass(own, one)),
    );
    const wish = newClass(call.db, { ...place, day });
    // The search for a free time avoids only what shares the section, the teacher or the room. An
    // empty room is shared with nobody.
    const inTheWay = others.filter(
      (entry) =>
        entry.section_id === place.section_id ||
        entry.teacher_id === place.teacher_id ||
        (place.room && entry.room === place.room),
    );
    // The wished time is kept if nothing overlaps it. Otherwise only the start moves and the
    // length stays: if 09:00 is found for a wish of 08:00 to 09:00, the class lasts until 10:00.
    const start =
      overlapsOf(wish, others).length === 0
        ? minutesOf(place.time_start)
        : nearestFreeStart(inTheWay.map(stretchOf), duration, minutesOf(place.time_start));
    if (start === null)
      throw invalid({ days: [`No free time is left on ${day}. Choose another day, room or teacher.`] });
    const time_start = clockOf(start);
    if (time_start !== place.time_start) moved.push(`${day} at ${formatClockTime(time_start)}`);
    const time_end = clockOf(start + duration);
    // The day and times come after `place`, as they have to replace the time that was asked for.
    const hour = { ...place, day, time_start, time_end };
    if (own) changeClass(call, own, changeOf(shownClass(call, own), hour));
    else addClass(call, hour);
  }
  const adjusted = moved.length > 0 ? ` The nearest free time was taken for ${moved.join(', ')}.` : '';
  // The note on the last lesson is looked up only if the request sets no end itself.
  const [note] = place.effective_end ? [] : lastLessonNote(call, place.term, planned);
  const said = `Class and teacher programs synchronized.${adjusted}`;
  return new Reply({ data: null, message: note ? `${said} ${note}` : said });
}

/** The subject as the section has it, not as somebody stands in for its teacher on some days. */
function presentClass(
  call: Call,
  { section_id, subject_id }: Omit<Place, 'day'>,
  timetable: PlannedClass[],
): ClassRow | undefined {
  // The earliest row comes first, one without a start before all others. `requireSchedule` throws
  // for a row that no longer stands or is of another school.
  const rows = timetable
    .filter((one) => one.section_id === section_id && one.subject_id === subject_id)
    .sort((one, other) => (one.effective_start ?? '').localeCompare(other.effective_start ?? ''))
    .map(({ id }) => requireSchedule(call, id));
  // If each row is only for some days, the earliest is taken; without any row the result is
  // undefined and the class is added.
  return rows.find((row) => isUsual(call, row)) ?? rows[0];
}
