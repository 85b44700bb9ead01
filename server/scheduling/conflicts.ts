/*
 * Finds the classes of a term that clash and marks a class for which no teacher is free. Both
 * kinds of grouping start from a list of overlapping pairs: overlapsAhead takes it from the
 * timetable and drops what is over, and the listing thins it to what is new about each pair.
 * conflictsIn instead joins the pairs into groups that hang together, so a class stands in one
 * group only. The staffing mark is a flag on the schedule row, and whether it changed decides if
 * anybody is notified.
 */
import { formatTimeRange } from '../../src/app/dates/clockText.ts';
import {
  findScheduleOverlaps,
  hasLessonAfter,
  type OverlapKind,
  type ScheduleOverlap,
} from '../../src/scheduling/scheduleOverlaps.ts';
import { notify } from '../app/notify.ts';
import { Reply, type Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { manilaDate, manilaTime } from '../core/clock.ts';
import { id, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { poolOf } from './eligibleTeachers.ts';
import { leadersOf, planning, requirePlanned } from './planners.ts';
import { dayName } from './schedules.ts';
import { requireSchedule } from './storedClass.ts';
import { type PlannedClass, timetableOf } from './timetable.ts';

export const conflictRoutes: Routes = {
  'GET /tavrel/class-program/conflicts': holders(planning)(listConflicts),
  'POST /tavrel/class-program/staffing-alerts': holders(planning)(markStaffingNeed),
};

/** Classes of a term that are in each other's way, until one has had its last lesson: nobody can correct that any more. */
export function overlapsAhead({ db, viewer, now }: Call, term: number): ScheduleOverlap<PlannedClass>[] {
  const { school_id, school_year_id } = viewer;
  const date = manilaDate(now);
  // The key of the remembered list has the date but not the time, so the time may only be used in
  // the filter behind it. Otherwise a class that had its last lesson this morning could still be
  // listed in the afternoon.
  const isAhead = hasLessonAfter({ date, time: manilaTime(now) });
  return db
    .remembered(`schedule overlaps ${school_id} ${school_year_id} ${term} ${date}`, () =>
      findScheduleOverlaps(timetableOf(db, viewer, term)),
    )
    .filter(({ a, b }) => isAhead(a) && isAhead(b));
}

function listConflicts(call: Call) {
  const { semester } = readFields(call.query, { semester: wholeNumber(1, 3) });
  return pairsIn(overlapsAhead(call, semester)).map(({ a, b, kinds }) => ({
    a: sideOf(a),
    b: sideOf(b),
    kinds,
  }));
}

/** Two classes stand together once, however many stretches of days each has. */
function pairsIn(overlaps: ScheduleOverlap<PlannedClass>[]): ScheduleOverlap<PlannedClass>[] {
  const known = new Set<string>();
  return overlaps.filter(({ a, b, kinds }) => {
    // Sorted, so that 30 with 12 and 12 with 30 both become "12,30" and count as the same pair.
    const pair = [a.class_id, b.class_id].sort((one, other) => one - other);
    // A further overlap of a known pair stays only if it brings a kind that the pair didn't have
    // yet. It then keeps its whole list of kinds, the known ones included.
    const news = kinds.map((kind) => `${pair} ${kind}`).filter((conflict) => !known.has(conflict));
    for (const conflict of news) known.add(conflict);
    return news.length > 0;
  });
}

const sideOf = ({ subject_name, updated_at: _, class_id: __, ...side }: PlannedClass) => ({
  ...side,
  subject: { id: side.subject_id, name: subject_name },
});

/** Classes of one term that can't all take place. Each stands there once, with the days of its first conflict. */
export type Conflict = { key: string; records: PlannedClass[]; kinds: OverlapKind[] };

export function conflictsIn(overlaps: ScheduleOverlap<PlannedClass>[]): Conflict[] {
  const groups = new Map<number, { records: Map<number, PlannedClass>; kinds: Set<OverlapKind> }>();
  for (const { a, b, kinds } of overlaps) {
    // Each class may already be in a group, and this overlap joins the two. After 1 with 2 and 3
    // with 4 there are two groups; 2 with 3 makes them one, with the key 1-2-3-4.
    const [one, other] = [groups.get(a.class_id), groups.get(b.class_id)];
    const known = [...(one?.records.values() ?? []), ...(other?.records.values() ?? [])];
    // The last entry for a key wins in a Map, so the known records come after a and b: a class
    // keeps the record of its first conflict.
    const group = {
      records: new Map([a, b, ...known].map((record) => [record.class_id, record])),
      kinds: new Set([...kinds, ...(one?.kinds ?? []), ...(other?.kinds ?? [])]),
    };
    // Every member has to point to the new group. One left with its old group would bring that
    // back in the result, beside the new one.
    for (const id of group.records.keys()) groups.set(id, group);
  }
  return [...new Set(groups.values())].map((group) => {
    const records = [...group.records.values()].sort((one, other) => one.class_id - other.class_id);
    return { key: records.map(({ class_id }) => class_id).join('-'), records, kinds: [...group.kinds] };
  });
}

/** Nobody is free for a class: it is marked, and those who can find a teacher are told. */
function markStaffingNeed(call: Call): Reply {
  const asked = readFields(call.body, {
    semester: wholeNumber(1, 3),
    subject_id: id,
    day_of_week: dayName,
    room: optional(text(120)),
    exclude_schedule_id: id,
  });
  const entry = requireSchedule(call, asked.exclude_schedule_id);
  const section = requirePlanned(call, entry.section_id);
  // The condition on the old value makes a repeated request change no row, so the leaders are told
  // once for as long as the mark stands.
  const { changes } = call.db.run(
    'UPDATE schedule_entries SET staffing_marked = 1 WHERE id = ? AND staffing_marked = 0',
    [entry.id],
  );
  const subject = call.db.get<{ name: string }>('SELECT name FROM subjects WHERE id = ?', [asked.subject_id]);
  if (changes > 0) {
    for (const user of leadersOf(call, section.grade_level)) {
      notify(
        call,
        { user },
        {
          title: `No ${poolOf(section.grade_level).toUpperCase()} teacher is free for ${subject?.name}`,
          body: `${section.section_name} · ${asked.day_of_week} ${formatTimeRange(entry.time_start, entry.time_end)}`,
          path: `/class-program?view=class&section=${section.id}&term=${entry.term}&schedule=${entry.id}`,
          tone: 'warning',
        },
      );
    }
  }
  return new Reply({ data: null, message: 'Staffing need marked. The school leaders were notified.' });
}
