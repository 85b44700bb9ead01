/*
 * Answers a planner who looks for a teacher and an hour for a class on one weekday of a term, be
 * it a new class or one already in the program. The term's timetable is narrowed step by step: to
 * the other classes, to that day, to what occupies the section or the room. Each eligible
 * teacher's own classes are then added, the nearest free start is sought, and the change is priced
 * in minutes, so that the cheapest come first. Clock times become minutes for the arithmetic and
 * text again in the answer.
 */
import type { ScheduleSuggestion } from '../../src/scheduling/editor/api.ts';
import { isOneClass } from '../../src/scheduling/scheduleOverlaps.ts';
import { wholeClasses } from '../../src/scheduling/wholeClasses.ts';
import type { Routes } from '../core/api.ts';
import { minutesOf } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import { id, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { eligibleTeachers, poolOf } from './eligibleTeachers.ts';
import { nearestFreeStart, type Stretch } from './freeTime.ts';
import { planners, requirePlanned } from './planners.ts';
import { dayName } from './schedules.ts';
import { type PlannedClass, timetableOf } from './timetable.ts';

export const suggestionRoutes: Routes = {
  'GET /tavrel/class-program/suggestions': planners(suggest),
};

/**
 * The cut comes after the sort, so it drops the dearest changes.
 */
const most = 12;
/** What a change is worth in minutes that the class would move: learners get used to another hour sooner. */
const otherTeacher = 45;
/**
 * Added on top of `otherTeacher` when both apply: someone who has neither the class nor the
 * subject starts at 60.
 */
const newToSubject = 15;
/** And each hour a week that the teacher has already. */
const perHour = 2;

/** Teachers who may have the class, each with the free time that changes the least; the best first. */
function suggest(call: Call): ScheduleSuggestion[] {
  const asked = readFields(call.query, {
    semester: wholeNumber(1, 3),
    section_id: id,
    subject_id: id,
    day_of_week: dayName,
    duration_minutes: wholeNumber(5, 600),
    room: optional(text(120)),
    exclude_schedule_id: optional(id),
  });
  // Comes before the subject is looked up, as the section decides which school the subject must
  // belong to.
  const section = requirePlanned(call, asked.section_id);
  const subject = call.db.get<{ id: number; name: string }>(
    'SELECT id, name FROM subjects WHERE id = ? AND school_id = ?',
    [asked.subject_id, section.school_id],
  );
  if (!subject) throw invalid({ subject_id: ['Choose a subject of the school.'] });

  const all = timetableOf(call.db, call.viewer, asked.semester);
  const present = all.find((entry) => entry.id === asked.exclude_schedule_id);
  // Compared by class and not by row: a class can be stored as several stretches of days, and the
  // rest of them would otherwise stand in its own way. Without a class to exclude, nothing is left
  // out.
  const others = all.filter(({ class_id }) => class_id !== present?.class_id);
  const today = others.filter(({ day }) => day === asked.day_of_week);
  const taken = today.filter(
    ({ section_id, room }) => section_id === section.id || (asked.room && room === asked.room),
  );
  // Null for a new class. Then no hour is preferred, nothing counts as moved and the reason says
  // nothing about the time.
  const wished = present ? minutesOf(present.time_start) : null;
  const pool = poolOf(section.grade_level);
  /** Another section has the class together with this one, or would in the room that is asked for. */
  const isTogether = (teacher_id: number, other: PlannedClass) =>
    present !== undefined &&
    (isOneClass(present, other) ||
      (asked.room !== null &&
        asked.room === other.room &&
        isOneClass({ ...present, teacher_id, room: asked.room }, other)));

  return eligibleTeachers(call, subject, pool, all)
    .flatMap((teacher) => {
      // Only that day's classes can block the hour; the weekly load below is taken from all days.
      const own = today.filter(({ teacher_id }) => teacher_id === teacher.id);
      const start = nearestFreeStart(
        [...taken, ...own].filter((other) => !isTogether(teacher.id, other)).map(stretchOf),
        asked.duration_minutes,
        wished ?? undefined,
      );
      // A teacher without a free stretch of that length on this day isn't suggested at all.
      if (start === null) return [];
      const moved = wished === null ? 0 : Math.abs(start - wished);
      // The class in question is already left out, so its present teacher isn't charged for the
      // hours of it.
      const week = wholeClasses(others.filter(({ teacher_id }) => teacher_id === teacher.id));
      const weekly_minutes = week.reduce(
        (sum, { time_start, time_end }) => sum + minutesOf(time_end) - minutesOf(time_start),
        0,
      );
      const hasClass =
        present?.teacher_id === teacher.id ||
        week.some(({ section_id, subject_id }) => section_id === section.id && subject_id === subject.id);
      // For example, a colleague who teaches the subject, has 600 minutes a week and would move
      // the class by 30 costs 30 + 45 + 0 + 20 = 95. The present teacher with the same load,
      // moving it by 60, costs 80 and comes first.
      const cost =
        moved +
        (hasClass ? 0 : otherTeacher) +
        (teacher.teachesIt ? 0 : newToSubject) +
        (weekly_minutes / 60) * perHour;
      return [{ teacher, own, start, moved, cost, weekly_minutes }];
    })
    .sort((one, other) => one.cost - other.cost)
    .slice(0, most)
    .map(({ teacher, own, start, moved, weekly_minutes }) => {
      const time_start = clockOf(start);
      const time_end = clockOf(start + asked.duration_minutes);
      const proposed = {
        id: 'proposed',
        start: time_start,
        end: time_end,
        subject: subject.name,
        section: section.section_name,
        proposed: true,
      };
      // The class itself was taken out of `today`, so it is put back here, but only where it
      // belongs: in its own section or with its own teacher, and on the day that is asked for.
      const before = (entries: PlannedClass[], isOwn: boolean) =>
        [
          ...wholeClasses(entries),
          ...(present && isOwn && present.day === asked.day_of_week ? [present] : []),
        ]
          .map(previewOf)
          .sort(byStart);
      const after = (entries: PlannedClass[]) =>
        [...wholeClasses(entries).map(previewOf), proposed].sort(byStart);
      const ofSection = today.filter(({ section_id }) => section_id === section.id);
      return {
        teacher_id: teacher.id,
        teacher_name: teacher.name,
        day_of_week: asked.day_of_week,
        time_start,
        time_end,
        reason:
          wished === null ? teacher.reason : `${teacher.reason}, ${moved === 0 ? 'same time' : 'other time'}`,
        weekly_minutes,
        program_pool: pool,
        preview: {
          class_before: before(ofSection, present?.section_id === section.id),
          class_after: after(ofSection),
          teacher_before: before(own, present?.teacher_id === teacher.id),
          teacher_after: after(own),
        },
      };
    });
}

export const stretchOf = ({
  time_start,
  time_end,
}: Pick<PlannedClass, 'time_start' | 'time_end'>): Stretch => ({
  start: minutesOf(time_start),
  end: minutesOf(time_end),
});

/**
 * Both parts are padded to two digits, as `byStart` compares times as text: 545 becomes 09:05,
 * which sorts before 10:00.
 */
export const clockOf = (minutes: number): string =>
  `${String(Math.floor(minutes / 60)).padStart(2, '0')}:${String(minutes % 60).padStart(2, '0')}`;

const previewOf = ({ id, time_start, time_end, subject_name, section_name }: PlannedClass) => ({
  id,
  start: time_start,
  end: time_end,
  subject: subject_name,
  section: section_name,
  proposed: false,
});

const byStart = (one: { start: string }, other: { start: string }) => (one.start < other.start ? -1 : 1);
