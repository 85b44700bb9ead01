/*
 * Serves the school calendar and takes its changes. Reading gives each viewer the events that
 * concern them, marked with what they may not change and grouped by term. Adding and changing pass
 * through one set of checks, which turns the body into a row; the write itself runs inside
 * `tellingOfClassDays`, which yields how many accounts were told. After it come the words for the
 * audit log and, where days may have changed, a review of the attendance alerts. An empty
 * `section_ids` means the whole school throughout.
 */
import { isDeepStrictEqual } from 'node:util';
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { counted } from '../../src/app/ui/counted.ts';
import { classSessionLabel, type SchoolCalendar } from '../../src/scheduling/calendarModel.ts';
import { reviewAlerts } from '../attendance/alerts.ts';
import type { Routes } from '../core/api.ts';
import { everyone, holders } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import type { SqlValue } from '../core/database.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { date, flag, ids, oneOf, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNoMore, removable } from '../core/undoable.ts';
import {
  classesWithinScope,
  idList,
  listedName,
  reachesSchool,
  type SectionRow,
  sectionRows,
  sectionsInReach,
  sectionsOfSchool,
} from '../directory/reach.ts';
import { type Term, termsOf } from '../directory/schoolYear.ts';
import {
  type CalendarEvent,
  type ClassSession,
  concerns,
  eventsOf,
  sectionsThatMet,
  weekendsPassed,
} from './calendar.ts';
import { tellingOfClassDays } from './classDayNews.ts';
import { remarkOnClosed } from './closedAttendance.ts';
import { requireInYear, yearSpan } from './yearLimits.ts';

/**
 * The capability opens the writing routes, but `findEvent` and `eventFields` still hold an account
 * to its own sections.
 */
export const calendarRoutes: Routes = {
  'GET /tavrel/calendar': everyone(schoolCalendar),
  'POST /tavrel/calendar': removable(holders('tavrel.settings.write')(addEvent), isNoMore('calendar_events')),
  'PUT /tavrel/calendar/:id': holders('tavrel.settings.write')(changeEvent),
  'DELETE /tavrel/calendar/:id': holders('tavrel.settings.write')(removeEvent),
};

const managing = 'tavrel.settings.write';

function schoolCalendar({ db, viewer }: Call): SchoolCalendar {
  const sections = sectionsInReach(db, viewer);
  const isStaff = viewer.viewerMode === 'staff';
  const teacher = viewer.account.teacher_id;
  const isAdvisory = ({ adviser_id }: SectionRow) => teacher !== null && adviser_id === teacher;
  const reached = new Set(sections.map((section) => section.id));
  const goesBeyond = beyondAccount({ db, viewer });
  // Staff see each event of the year; others see those for the whole school and those that name a
  // section in their reach.
  const events = eventsOf(db, viewer)
    .filter(
      ({ section_ids }) => isStaff || section_ids.length === 0 || section_ids.some((one) => reached.has(one)),
    )
    .map((event) => ({
      ...event,
      read_only: event.read_only || goesBeyond(event),
      is_class_day: event.class_session !== 'none',
      weekends_met: weekendsPassed(event).filter((date) =>
        sectionsThatMet(db, date).some((one) => reached.has(one) && concerns(event, one)),
      ),
      sections: namedSections(db, event.section_ids),
    }));
  // Counts events and not dates, and half a day counts as a class day: only a session of 'none'
  // has no classes.
  const classDays = events.filter((event) => event.is_class_day).length;
  // An event with a term is listed under that term alone; one without is listed under each that
  // its dates touch, so a break across two terms stands in both.
  return {
    events,
    terms: termsOf(db, viewer.school_year_id).map((term) => ({
      ...term,
      events: events.filter((event) => (event.term ? event.term === term.term : touches(event, term))),
    })),
    // The weekly sheet is the adviser's: it opens with the first of these.
    sections: [...sections.filter(isAdvisory), ...sections.filter((section) => !isAdvisory(section))],
    summary: { events: events.length, class_days: classDays, no_class_days: events.length - classDays },
    can_manage: viewer.capabilities.has(managing),
    can_download_weekly_sheet: isStaff && viewer.flags.has('view_tavrel_record'),
  };
}

/** Tells which events also concern classes for which the account enters nothing; closed ones stay its own. */
function beyondAccount({ db, viewer }: Pick<Call, 'db' | 'viewer'>) {
  if (reachesSchool(viewer)) return () => false;
  // Without a list of classes, only the sections in reach count as the account's own.
  const own = new Set<number>(JSON.parse(classesWithinScope(db, viewer) ?? '[]'));
  for (const { id } of sectionsInReach(db, viewer)) own.add(id);
  // An event that names one foreign section among its own is beyond the account, too, and so is
  // one for the whole school.
  return ({ section_ids }: Pick<CalendarEvent, 'section_ids'>) =>
    section_ids.length === 0 || !section_ids.every((section) => own.has(section));
}

function namedSections(db: Call['db'], sectionIds: number[]) {
  if (sectionIds.length === 0) return [];
  return sectionRows(db, sectionIds)
    .map((section) => ({ id: section.id, grade_level: section.grade_level, name: listedName(section) }))
    .sort((one, other) => one.grade_level - other.grade_level || one.name.localeCompare(other.name));
}

/**
 * Both ends count: an event without an end date lasts one day, and one that starts on a term's
 * last day touches it.
 */
function touches(event: Pick<CalendarEvent, 'event_date' | 'end_date'>, term: Term): boolean {
  return event.event_date <= term.end_date && (event.end_date ?? event.event_date) >= term.start_date;
}

type Logged = Pick<CalendarEvent, 'title' | 'event_date' | 'class_session'>;

/** For the audit log: the event as it was and as it is, and how many learnt of it. */
function eventWords(events: Logged[], told: number): string {
  const words = events.map(
    (event) => `${event.title}, ${dateLabel(event.event_date)}: ${classSessionLabel(event).toLowerCase()}`,
  );
  // Equal words are kept once: a change of the notes alone logs the event once, a new title logs
  // the old and the new with an arrow between.
  const changed = [...new Set(words)].join(' → ');
  return told ? `${changed} · ${counted(told, 'account')} told` : changed;
}

function addEvent(call: Call) {
  const { school_id, school_year_id } = call.viewer;
  const fields = eventFields(call);
  const event: Record<string, SqlValue> = { ...fields, school_id, school_year_id };
  // The keys that `eventFields` returns become the column names of the query, so a field added
  // there needs a column of the same name.
  const names = Object.keys(event);
  let eventId = 0;
  const told = tellingOfClassDays(call, [fields], () => {
    const { id } = call.db.run(
      `INSERT INTO calendar_events (${names.join(', ')}) VALUES (${names.map((name) => `:${name}`).join(', ')})`,
      event,
    );
    eventId = id;
  });
  call.event.subject_id = String(eventId);
  call.event.details = eventWords([fields], told);
  reviewAlerts(call, [fields]);
  return { id: eventId, told, remark: remarkOnClosed(call, eventId, fields) };
}

function changeEvent(call: Call) {
  const former = ownEvent(call);
  // `is_class_day` is no field of the stored event but is part of what `schoolCalendar` sends, so
  // the former event gets it here in the same way.
  const body = upToDateBody(call, { ...former, is_class_day: former.class_session !== 'none' });
  const event = { ...eventFields({ ...call, body }, former), id: former.id };
  const changes = Object.keys(event).map((name) => `${name} = :${name}`);
  // Both versions are passed, as a move from Monday to Tuesday concerns the two days.
  const told = tellingOfClassDays(call, [former, event], () => {
    call.db.run(`UPDATE calendar_events SET ${changes.join(', ')} WHERE id = :id`, event);
  });
  // Read again and not taken from `event`, whose `section_ids` is JSON text and whose term is the
  // one sent: two results of `eventsOf` can be compared.
  const changed = ownEvent(call);
  call.event.details = eventWords([former, changed], told);
  const { title, notes } = changed;
  // Puts the new title and notes into the former event: if that equals the changed one, nothing
  // else differs. Renaming “Fair” to “School fair” then reviews no alerts and gives no remark.
  const hasSameDays = isDeepStrictEqual({ ...former, title, notes }, changed);
  if (!hasSameDays) reviewAlerts(call, [former, changed]);
  // What changes nothing at all is sent again, as the first reply was lost.
  const isRenamed = hasSameDays && !isDeepStrictEqual(former, changed);
  return { told, remark: isRenamed ? null : remarkOnClosed(call, changed.id, changed) };
}

/** One that is gone already, by a colleague or by a request whose reply was lost, is as it should be. */
function removeEvent(call: Call) {
  const event = findEvent(call);
  if (!event) return null;
  const told = tellingOfClassDays(call, [event], () => {
    call.db.run('DELETE FROM calendar_events WHERE id = ?', [event.id]);
  });
  call.event.details = eventWords([event], told);
  reviewAlerts(call, [event]);
  return { told };
}

function ownEvent(call: Call): CalendarEvent {
  const event = findEvent(call);
  if (!event) throw notFound('This calendar event was not found.');
  return event;
}

/** Refuses an event that nobody may change, or not this account. */
function findEvent(call: Call): CalendarEvent | undefined {
  // Searches the viewer's school and school year, so an id from another one counts as not found.
  const event = eventsOf(call.db, call.viewer).find((entry) => entry.id === pathId(call));
  if (event?.read_only) {
    throw forbidden('This event follows from the school year and cannot be changed here.');
  }
  if (event && beyondAccount(call)(event)) {
    throw forbidden('This event concerns other classes, too. Ask the school’s office to change it.');
  }
  return event;
}

function eventFields({ db, viewer, body }: Call, former?: CalendarEvent) {
  const { is_class_day, ...sent } = readFields(body, {
    event_date: date,
    end_date: optional(date),
    title: text(),
    event_type: text(40),
    class_session: optional(oneOf<ClassSession>('full_day', 'morning', 'afternoon', 'none')),
    is_class_day: optional(flag),
    notes: optional(text(2_000)),
    term: optional(wholeNumber(1, 3)),
    section_ids: ids,
  });
  const year = yearSpan(db, viewer.school_year_id);
  // Each end is checked by itself so that the error stands at its own field.
  for (const field of ['event_date', 'end_date'] as const) {
    const day = sent[field];
    if (day) requireInYear(year, field, { start: day, end: day });
  }
  if (sent.end_date && sent.end_date < sent.event_date) {
    throw invalid({ end_date: ['The end date must not be before the start date.'] });
  }
  const term = termsOf(db, viewer.school_year_id).find((entry) => entry.term === sent.term);
  // Touching is enough: dates from Term 1 into Term 2 are accepted with either, though `eventsOf`
  // gives such an event no term.
  if (term && !touches(sent, term)) {
    throw invalid({ term: [`These dates are not in Term ${term.term}.`] });
  }
  // A class that was closed since stays with the events that name it.
  const closed = sectionRows(db, former?.section_ids ?? []).filter(({ is_active }) => !is_active);
  const known = new Set([...sectionsInReach(db, viewer), ...closed].map((section) => section.id));
  if (!sent.section_ids.every((section) => known.has(section))) {
    throw invalid({ section_ids: ['A chosen section does not belong to this school.'] });
  }
  // An empty list passes the check above, as it has no section to fail.
  if (sent.section_ids.length === 0 && !reachesSchool(viewer)) {
    throw invalid({ section_ids: ['Select the sections. Your account enters no school-wide events.'] });
  }
  if (sent.event_type === 'class_start') requireNotBegun({ db, viewer }, sent, former);
  // Classes may be suspended for half a day, but a day without classes has no whole day of them.
  const closes = ['no_class', 'suspension'].includes(sent.event_type);
  const hasClasses = is_class_day && !sent.event_type.includes('holiday');
  // A session that was sent goes before the flag. A suspension with the flag and no session gets
  // 'full_day' here and 'none' below; one sent as 'morning' stays so.
  const session = sent.class_session ?? (hasClasses ? 'full_day' : 'none');
  return {
    ...sent,
    class_session: closes && session === 'full_day' ? 'none' : session,
    notes: sent.notes ?? '',
    section_ids: JSON.stringify([...new Set(sent.section_ids)]),
  };
}

/** The first day of classes closes those before it: whoever means the one after a break would undo the year so far. */
function requireNotBegun(
  { db, viewer }: Pick<Call, 'db' | 'viewer'>,
  { event_date, section_ids }: Pick<CalendarEvent, 'event_date' | 'section_ids'>,
  former?: CalendarEvent,
): void {
  // Lets a first day that is already entered be renamed later in the year: with its date and
  // sections kept, it closes nothing new.
  const isKept = former?.event_type === 'class_start' && former.event_date === event_date;
  if (isKept && isDeepStrictEqual(former.section_ids, section_ids)) return;
  const begun = 10;
  const concerned = section_ids.length > 0 ? section_ids : sectionsOfSchool(db, viewer).map(({ id }) => id);
  // Eleven dates are enough to know that there are more than ten: ten pass, the eleventh refuses.
  const days = db.all(
    `SELECT DISTINCT date FROM attendance_marks
     WHERE date < ? AND status IS NOT NULL AND section_id IN (SELECT value FROM json_each(?)) LIMIT ?`,
    [event_date, idList(concerned), begun + 1],
  );
  if (days.length <= begun) return;
  const text = `Attendance was taken on more than ${begun} earlier days, and “class start” would close them all. If classes only go on after a break, choose “school day”.`;
  throw invalid({ event_type: [text] });
}
