import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { digestOf } from '../../src/app/http/formerValues.ts';
import { Reply, type Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { fieldWords, upToDateBody } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { invalid } from '../core/errors.ts';
import {
  type Check,
  date,
  dayTime,
  id,
  oneOf,
  optional,
  readFields,
  text,
  wholeNumber,
} from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { removable } from '../core/undoable.ts';
import { isServing } from '../directory/employment.ts';
import { idList } from '../directory/reach.ts';
import type { Term } from '../directory/schoolYear.ts';
import { type Change, datesOn } from './classPlan.ts';
import { teacherOfEntry } from './entries.ts';
import { addClass, changeClass, lastLessonNote, takeOut } from './planClass.ts';
import { planners, planning, requirePlanned } from './planners.ts';
import { classText } from './programNews.ts';
import { weekdayNames } from './schoolDays.ts';
import { isStanding } from './standing.ts';
import { type ClassRow, cardOf, requireSchedule, storedClassOf, termOfClass } from './storedClass.ts';
import { changedFrom } from './storedPlan.ts';
import type { Place } from './timetable.ts';

/** What plans, changes and ends the weekly classes. */
export const scheduleRoutes: Routes = {
  'POST /tavrel/class-program/schedules': removable(planners(addSchedule), areTakenOut),
  'PUT /tavrel/class-program/schedules/:id': planners(changeSchedule),
  'DELETE /tavrel/class-program/schedules/:id': holders(planning)(archiveSchedule),
};

/** What a reply to an addition tells. */
type Added = { class_ids: number[] };

/** Tells also on which days the class is not what was asked for. */
const synchronized = (notes: string[] = [], data: Added | null = null) => {
  const message = ['Class and teacher programs synchronized.', ...new Set(notes)].join(' ');
  return new Reply({ data, message });
};

/** The terms of a subject that is offered in several; one save plans all of them. */
const offeredTerms: Check<number[]> = (value) => {
  const terms = Array.isArray(value) ? [...new Set(value.map(Number))] : [];
  return terms.length > 0 && terms.every((term) => [1, 2, 3].includes(term))
    ? { value: terms }
    : { problem: 'must be terms from 1 to 3' };
};

const placeFields = (stored?: ClassRow) => ({
  semester: wholeNumber(1, 3),
  section_id: id,
  subject_id: id,
  teacher_id: wholeNumber(0),
  time_start: dayTime(stored?.time_start),
  time_end: dayTime(stored?.time_end),
  room: optional(text(120)),
  effective_start: optional(date),
  effective_end: optional(date),
  offered_terms: optional(offeredTerms),
});
export const dayName = oneOf(...weekdayNames);

/**
 * The class that a form describes, once everything in it is the school's own. A stored one keeps its subject, though the
 * school may offer that no more.
 */
export function readPlace(
  call: Call,
  body: Record<string, unknown>,
  stored?: ClassRow,
  requireOwn: (call: Call, section: number) => { school_id: number } = requirePlanned,
): Omit<Place, 'day'> {
  const { semester: term, offered_terms, ...place } = readFields(body, placeFields(stored));
  const section = requireOwn(call, place.section_id);
  const isKept = stored?.section_id === place.section_id && stored.subject_id === place.subject_id;
  if (!isKept && !hasSubject(call.db, place.subject_id, section.school_id)) {
    throw invalid({ subject_id: ['Choose a subject of the school.'] });
  }
  if (!serves(call, place.teacher_id)) throw invalid({ teacher_id: ['Choose a teacher of the school.'] });
  if (place.time_end <= place.time_start)
    throw invalid({ time_end: ['The class must end after it starts.'] });
  if (place.effective_start && place.effective_end && place.effective_end < place.effective_start) {
    throw invalid({ effective_end: ['The last day must not be before the first one.'] });
  }
  requireBeforeEnd(termOfClass(call, Math.max(...(offered_terms ?? [term]))), place.effective_start);
  return { ...place, term };
}

/** Each term has a program of its own: a later day would be in none. */
function requireBeforeEnd({ term, end_date }: Term, start: string | null): void {
  if (!start || start <= end_date) return;
  const next =
    term < 3 ? 'For later days, change the class program of the next term.' : 'Choose an earlier day.';
  throw invalid({ effective_start: [`Term ${term} ends on ${dateLabel(end_date)}. ${next}`] });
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
  const before = call.db.get<{ last: number }>('SELECT COALESCE(MAX(id), 0) AS last FROM schedule_entries');
  call.event.details = classText(call, { ...place, day });
  const terms = offered_terms ?? [place.term];
  for (const term of terms) addClass(call, { ...place, day, term });
  // One that was entered for days that are over ended by itself.
  const added = call.db.all<{ id: number }>(
    `SELECT id FROM schedule_entries WHERE id > ? AND id = class_id AND ${isStanding}`,
    [before?.last ?? 0],
  );
  const notes = place.effective_end ? [] : terms.flatMap((term) => lastLessonNote(call, term, [day]));
  return synchronized(notes, { class_ids: added.map(({ id }) => id) });
}

/** One that was only changed still stands. The last release didn't tell which classes it had added. */
function areTakenOut({ db }: Call, told: Added | null): boolean {
  if (!told?.class_ids.length) return false;
  const standing = `SELECT 1 FROM schedule_entries WHERE class_id IN (SELECT value FROM json_each(?)) AND ${isStanding}`;
  return db.get(standing, [idList(told.class_ids)]) === undefined;
}

function changeSchedule(call: Call): Reply {
  const row = shownSchedule(call);
  requirePlanned(call, row.section_id);
  const offered = offeredWith(call.db, row);
  const shown = shownClass(call, row);
  const sent = isRepeated(call) ? withPossibleStart(call, row, shown.effective_start) : call;
  const body = upToDateBody(sent, { ...shown, offered_terms: [...offered.keys()] });
  const { day_of_week: day, offered_terms } = readFields(body, {
    day_of_week: dayName,
    offered_terms: optional(offeredTerms),
  });
  const place: Place = { ...readPlace(call, body, row), day };
  const terms = offered_terms ?? [place.term];
  const known = offered_terms ? offered : new Map([[row.term, row]]);
  const isElsewhere = place.section_id !== row.section_id;
  // In another section, the subject goes on in the terms that aren't over.
  const remains = (term: number) =>
    isElsewhere && term !== row.term && termOfClass(call, term).end_date < manilaDate(call.now);
  for (const [term, own] of known) {
    if ((isElsewhere || !terms.includes(term)) && !remains(term)) takeOut(call, own);
  }
  const change = changeOf(shown, place);
  call.event.details = [classText(call, row), fieldWords(Object.keys(change.set))]
    .filter(Boolean)
    .join(' · ');
  const notes = terms.flatMap((term) => {
    const own = known.get(term);
    if (remains(term)) return [];
    if (!own || isElsewhere) {
      addClass(call, { ...place, term }, own ?? (terms.includes(row.term) ? undefined : row));
      return [];
    }
    const due = own === row ? change : changeWithin(call, termOfClass(call, term), change);
    return due ? changeClass(call, own, due) : [];
  });
  const isLasting = !isElsewhere && !place.effective_end;
  return synchronized(isLasting ? [...notes, ...termsAsBefore(offered, Math.max(...terms), change)] : notes);
}

/** The form has sent this before and got no answer: what it asks for may be on record by now. */
const isRepeated = ({ body, formerValues }: Call) =>
  Object.keys(body).some((name) => formerValues.getAll(name).length > 1);

/** Days that are over stay as they were: what was asked for from one of them on has begun on the first that was open. */
function withPossibleStart(call: Call, row: ClassRow, begun: string | null): Call {
  const { effective_start: sent } = call.body;
  const isTooEarly = typeof sent === 'string' && sent !== '' && begun !== null && sent < begun;
  if (!isTooEarly || begun > storedClassOf(call, row).open) return call;
  return { ...call, body: { ...call.body, effective_start: begun } };
}

/** Each term has a program of its own: what changes for good in one is as before in the next. */
function termsAsBefore(offered: Map<number, ClassRow>, last: number, { set }: Change): string[] {
  const names = Object.keys(set) as (keyof Change['set'])[];
  const later = [...offered].filter(
    ([term, row]) => term > last && names.some((name) => row[name] !== set[name]),
  );
  return later.map(([term]) => `Term ${term} stays as it was planned.`);
}

/**
 * The class that a form is about: the one whose card was opened. A form that was sent before means what it has planned with
 * that, once its card is no longer as it was. One that was opened before the class changed may name an entry that is over
 * by now: it means the one that has what it sends, else the one that it has shown. What was planned for some days and
 * called off meanwhile is no class that goes on.
 */
function shownSchedule(call: Call): ClassRow {
  const id = pathId(call);
  const standing = call.db.all<{ id: number }>(
    `SELECT id FROM schedule_entries
     WHERE ${isStanding} AND class_id = (SELECT class_id FROM schedule_entries WHERE id = ?)
     ORDER BY COALESCE(effective_start, ''), id`,
    [id],
  );
  const rows = standing.map((one) => requireSchedule(call, one.id));
  const place = ['teacher_id', 'day_of_week', 'time_start', 'time_end', 'room'] as const;
  const card = [...place, 'effective_start', 'effective_end'] as const;
  type Digests = (name: string) => string | null;
  const has = (names: readonly (typeof card)[number][], digest: Digests) => (row: ClassRow) => {
    const shown = shownClass(call, row);
    return names.every((name) => digestOf(shown[name]) === digest(name));
  };
  const sent: Digests = (name) => digestOf(call.body[name]);
  const former: Digests = (name) => call.formerValues.get(name);
  const opened = rows.find((row) => row.id === id);
  const mayBePlanned = isRepeated(call) && !(opened && has(card, former)(opened));
  const planned = mayBePlanned && rows.find(has(card, sent));
  const known = planned || opened;
  if (known) return known;
  const since = former('effective_start');
  const ofSameDays = rows.filter(
    (row) => since === null || since === digestOf(shownClass(call, row).effective_start),
  );
  // What was planned for other days has a card of its own.
  const goingOn = since ? ofSameDays : rows;
  const found = goingOn.find(has(place, sent)) ?? goingOn.find(has(place, former)) ?? ofSameDays[0];
  return found ?? requireSchedule(call, id);
}

/** The class in the words of a form, with the teacher that the form shows: nobody when the former one has left. */
export function shownClass(call: Call, row: ClassRow) {
  const teacher = call.db.get<{ id: number | null }>(
    `SELECT t.id FROM schedule_entries e JOIN sections s ON s.id = e.section_id ${teacherOfEntry} WHERE e.id = :id`,
    { id: row.id, today: manilaDate(call.now) },
  );
  const stored = storedClassOf(call, row);
  const { start, end } = datesOn(stored.plan, cardOf(call, row, stored));
  return {
    ...row,
    teacher_id: teacher?.id ?? null,
    semester: row.term,
    day_of_week: row.day,
    effective_start: start,
    effective_end: end,
  };
}

/** What a form has changed of the class that it showed. An hour is changed as a whole. */
export function changeOf(shown: ReturnType<typeof shownClass>, place: Place): Change {
  const { effective_start: start, effective_end: end } = place;
  return {
    set: changedFrom(shown, place),
    ...(start !== shown.effective_start && { start }),
    ...(end !== shown.effective_end && { end }),
  };
}

/** A change counts for all the terms in the form, its dates for the term in which they are. */
function changeWithin(
  { now }: Call,
  { start_date, end_date }: Term,
  { set, start, end }: Change,
): Change | undefined {
  const isIn = (date: string) => start_date <= date && date <= end_date;
  const isElsewhere = (start && start > end_date) || (end && end < start_date);
  if (isElsewhere || end_date < manilaDate(now)) return undefined;
  return { set, ...(start && isIn(start) && { start }), ...(end && isIn(end) && { end }) };
}

/** The same weekly hour of a subject that is offered in several terms, by term. */
function offeredWith(db: Database, row: ClassRow): Map<number, ClassRow> {
  const others = db.all<ClassRow>(
    `SELECT * FROM schedule_entries WHERE ${isStanding} AND section_id = :section_id AND subject_id = :subject_id
       AND teacher_id IS :teacher_id AND day = :day AND term <> :term
     ORDER BY time_start <> :time_start DESC, effective_start DESC`,
    {
      section_id: row.section_id,
      subject_id: row.subject_id,
      teacher_id: row.teacher_id,
      day: row.day,
      term: row.term,
      time_start: row.time_start,
    },
  );
  const byTerm = [...others, row].sort((one, other) => one.term - other.term);
  return new Map(byTerm.map((entry) => [entry.term, entry]));
}

/** Attendance and grades hang on the entry, so it stays and only stops meeting. */
function archiveSchedule(call: Call): Reply {
  const row = requireSchedule(call, pathId(call));
  requirePlanned(call, row.section_id);
  call.event.details = classText(call, row);
  return new Reply({ data: null, message: takeOut(call, row).join(' ') });
}
