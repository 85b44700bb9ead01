import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { digestOf } from '../../src/app/http/formerValues.ts';
import { Reply, type Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { latest } from '../core/dates.ts';
import { invalid, notFound } from '../core/errors.ts';
import {
  type Check,
  clockTime,
  date,
  id,
  oneOf,
  optional,
  readFields,
  text,
  wholeNumber,
} from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isServing } from '../directory/employment.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { teacherOfEntry } from './entries.ts';
import { moveReturn, planParts, returnFrom } from './interruptedClass.ts';
import {
  dayBack,
  endClass,
  isOnlyDated,
  planFor,
  requireWithin,
  resumeFormer,
  type StoredClass,
} from './placeClass.ts';
import { cancelClass, planClass } from './planClass.ts';
import { tellOfPlan } from './planNews.ts';
import { planners, planning, requirePlanned } from './planners.ts';
import { weekdayNames } from './schoolDays.ts';
import { always, entryOn, goesOn, partsOf } from './successors.ts';
import type { Place } from './timetable.ts';

/** What plans, changes and ends the weekly classes. */
export const scheduleRoutes: Routes = {
  'POST /tavrel/class-program/schedules': planners(addSchedule),
  'PUT /tavrel/class-program/schedules/:id': planners(changeSchedule),
  'DELETE /tavrel/class-program/schedules/:id': holders(planning)(archiveSchedule),
};

const done = 'Class and teacher programs synchronized.';
const synchronized = (back: string | null = null) =>
  new Reply({
    data: null,
    message: back ? `${done} From ${dateLabel(back)} on, the class is as it was before.` : done,
  });

/** The terms of a subject that is offered in several; one save plans all of them. */
const offeredTerms: Check<number[]> = (value) => {
  const terms = Array.isArray(value) ? [...new Set(value.map(Number))] : [];
  return terms.length > 0 && terms.every((term) => [1, 2, 3].includes(term))
    ? { value: terms }
    : { problem: 'must be terms from 1 to 3' };
};

const placeFields = {
  semester: wholeNumber(1, 3),
  section_id: id,
  subject_id: id,
  teacher_id: wholeNumber(0),
  time_start: clockTime,
  time_end: clockTime,
  room: optional(text(120)),
  effective_start: optional(date),
  effective_end: optional(date),
};
export const dayName = oneOf(...weekdayNames);

/** The class that a form describes, once everything in it is the school's own. */
export function readPlace(
  call: Call,
  body: Record<string, unknown>,
  requireOwn: (call: Call, section: number) => { school_id: number } = requirePlanned,
): Omit<Place, 'day'> {
  const { semester: term, ...place } = readFields(body, placeFields);
  const section = requireOwn(call, place.section_id);
  if (!hasSubject(call.db, place.subject_id, section.school_id)) {
    throw invalid({ subject_id: ['Choose a subject of the school.'] });
  }
  if (!serves(call, place.teacher_id)) throw invalid({ teacher_id: ['Choose a teacher of the school.'] });
  if (place.time_end <= place.time_start)
    throw invalid({ time_end: ['The class must end after it starts.'] });
  if (place.effective_start && place.effective_end && place.effective_end < place.effective_start) {
    throw invalid({ effective_end: ['The last day must not be before the first one.'] });
  }
  return { ...place, term };
}

function hasSubject(db: Database, subject: number, school: number): boolean {
  const known = 'SELECT 1 FROM subjects WHERE id = ? AND school_id = ? AND is_active = 1';
  return db.get(known, [subject, school]) !== undefined;
}

function serves({ db, viewer }: Call, teacher: number): boolean {
  const serving = `SELECT 1 FROM teachers t WHERE t.id = ? AND t.school_id = ? AND ${isServing}`;
  return db.get(serving, [teacher, viewer.school_id]) !== undefined;
}

function addSchedule(call: Call): Reply {
  const place = readPlace(call, call.body);
  const { day_of_week: day, offered_terms } = readFields(call.body, {
    day_of_week: dayName,
    offered_terms: optional(offeredTerms),
  });
  for (const term of offered_terms ?? [place.term]) planClass(call, { ...place, day, term });
  return synchronized();
}

export function requireSchedule({ db, viewer }: Call, scheduleId: number): StoredClass {
  const entry = db.get<StoredClass>(
    `SELECT e.id, e.section_id, e.subject_id, e.teacher_id, e.term, e.day, e.time_start, e.time_end, e.room,
       e.effective_start, COALESCE(date(e.archived_on, '-1 day'), e.effective_end) AS effective_end
     FROM schedule_entries e JOIN sections s ON s.id = e.section_id
     WHERE e.id = ? AND ${goesOn} AND s.school_id = ?`,
    [scheduleId, viewer.school_id],
  );
  if (!entry)
    throw notFound('This class has changed or ended meanwhile. Refresh the page and look at it again.');
  return entry;
}

/**
 * The class that a form is about, in its parts. Until a planned change there are two: only a form that was opened since has
 * shown the last day of the former one.
 */
function shownSchedule(call: Call): [StoredClass, ...StoredClass[]] {
  const id = pathId(call);
  const parts = partsOf(call.db, id).map((part) => requireSchedule(call, part));
  const wasShown = (name: 'effective_start' | 'effective_end', part?: StoredClass) =>
    digestOf(part?.[name]) === call.formerValues.get(name);
  const isShown = wasShown('effective_start', parts[0]) && wasShown('effective_end', parts.at(-1));
  if (parts[0] && isShown) return [parts[0], ...parts.slice(1)];
  const former = call.db.get<{ end: string | null }>(
    `SELECT date(archived_on, '-1 day') AS end FROM schedule_entries WHERE id = ? AND ${goesOn}`,
    [id],
  );
  const [shown = digestOf(call.body.effective_end)] = call.formerValues.getAll('effective_end');
  const isFormer = Boolean(former?.end) && digestOf(former?.end) === shown;
  // Sent once more, a change for some days finds the class as it is on these.
  const { effective_end } = readFields(call.body, { effective_end: optional(date) });
  return [requireSchedule(call, isFormer ? id : entryOn(call.db, id, effective_end ?? undefined))];
}

function changeSchedule(call: Call): Reply {
  const parts = shownSchedule(call);
  const last = parts.at(-1) ?? parts[0];
  const stored = { ...parts[0], effective_end: last.effective_end };
  requirePlanned(call, stored.section_id);
  const offered = offeredWith(call.db, stored);
  const body = upToDateBody(call, {
    ...shownClass(call, stored),
    offered_terms: [...offered.keys()],
  });
  const { day_of_week: day, offered_terms } = readFields(body, {
    day_of_week: dayName,
    offered_terms: optional(offeredTerms),
  });
  const place: Place = { ...readPlace(call, body), day };
  requireWithin(call, place, stored);
  const back = dayBack(call, place, stored);
  if (place.effective_end !== stored.effective_end && !back) {
    if (moveReturn(call, place, last)) {
      const isOver = place.effective_end && place.effective_end < manilaDate(call.now);
      return isOver && isOnlyDated(place, last) ? synchronized() : changeSchedule(call);
    }
    requireLastPlan(call, last);
  }
  if (!offered_terms) {
    planParts(call, place, parts);
    return synchronized(back);
  }
  for (const [term, entry] of offered) {
    if (offered_terms.includes(term)) continue;
    for (const part of entry === stored ? parts : [entry]) cancelClass(call, part);
  }
  for (const term of offered_terms) {
    const own = offered.get(term);
    if (own === stored) planParts(call, place, parts);
    else if (!own || !back || meetsWithin(call, own, place))
      planClass(call, { ...place, ...(own && ownOf(own, stored, place)), term }, own);
  }
  return synchronized(back);
}

/** What is changed for some days leaves the classes of other terms alone. */
function meetsWithin({ db, viewer, now }: Call, { term }: StoredClass, days: Place): boolean {
  const { effective_start, effective_end } = days;
  const [first, last] = [latest(effective_start ?? '', manilaDate(now)), effective_end ?? always];
  return termsOf(db, viewer.school_year_id).some(
    (one) => one.term === term && one.start_date <= last && one.end_date >= first,
  );
}

/** The last day of a class that goes on in another one follows from the first day of that one. */
function requireLastPlan({ db }: Call, { id }: StoredClass): void {
  const next = planFor(db, id);
  if (!next) return;
  const text = `This class changes on ${dateLabel(next.effective_start)}. Move the first day of that change instead.`;
  throw invalid({ effective_end: [text] });
}

const details = ['time_start', 'time_end', 'room', 'effective_start', 'effective_end'] as const;

/** Another term's class may have an hour, a room and dates of its own: what the form has left alone stays. */
const ownOf = (own: StoredClass, stored: StoredClass, place: Place): Partial<Place> =>
  Object.fromEntries(details.filter((name) => place[name] === stored[name]).map((name) => [name, own[name]]));

/** The class in the words of a form, with the teacher that the form shows: nobody when the former one has left. */
export function shownClass({ db, now }: Call, stored: StoredClass) {
  const teacher = db.get<{ id: number | null }>(
    `SELECT t.id FROM schedule_entries e JOIN sections s ON s.id = e.section_id ${teacherOfEntry} WHERE e.id = :id`,
    { id: stored.id, today: manilaDate(now) },
  );
  return {
    ...stored,
    teacher_id: teacher?.id ?? null,
    semester: stored.term,
    day_of_week: stored.day,
  };
}

/** The same weekly hour of a subject that is offered in several terms, by term. */
function offeredWith(db: Database, stored: StoredClass): Map<number, StoredClass> {
  const entries = db.all<StoredClass>(
    `SELECT id, section_id, subject_id, teacher_id, term, day, time_start, time_end, room, effective_start,
       effective_end
     FROM schedule_entries WHERE archived_on IS NULL AND section_id = :section_id AND subject_id = :subject_id
       AND teacher_id IS :teacher_id AND day = :day AND term <> :term ORDER BY time_start <> :time_start DESC`,
    {
      section_id: stored.section_id,
      subject_id: stored.subject_id,
      teacher_id: stored.teacher_id,
      day: stored.day,
      term: stored.term,
      time_start: stored.time_start,
    },
  );
  const byTerm = [...entries, stored].sort((one, other) => one.term - other.term);
  return new Map(byTerm.map((entry) => [entry.term, entry]));
}

/** Attendance and grades hang on the entry, so it stays and only stops meeting. */
function archiveSchedule(call: Call): null {
  const [first = pathId(call), ...later] = partsOf(call.db, pathId(call));
  const stored = requireSchedule(call, first);
  requirePlanned(call, stored.section_id);
  for (const part of later) endClass(call, part);
  const since = endClass(call, stored.id);
  tellOfPlan(call, {
    before: stored,
    after: resumeFormer(call, stored) ?? returnFrom(call, stored, since),
    since,
  });
  return null;
}
