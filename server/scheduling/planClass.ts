import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { formatTimeRange } from '../../src/app/dates/clockText.ts';
import { lessonFrom } from '../../src/scheduling/scheduleOverlaps.ts';
import { joinSharedItems, leaveSharedItems } from '../class-record/newSubsection.ts';
import { manilaDate } from '../core/clock.ts';
import { addDays, latest } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import {
  always,
  type Change,
  type ClassPlan,
  changeCard,
  datesOn,
  exceptionOn,
  type Hour,
  hourOn,
  isSameHour,
  phaseOn,
  type Stretch,
  stretchesOf,
  takeOutCard,
} from './classPlan.ts';
import { tellOfPlan } from './planNews.ts';
import {
  type ClassRow,
  cardOf,
  isLateFor,
  type StoredClass,
  storedClassOf,
  termOfClass,
} from './storedClass.ts';
import { hourOf } from './storedPlan.ts';
import type { Place } from './timetable.ts';
import { writeClass } from './writeClass.ts';

/**
 * A class that isn't in the program yet, as a form describes it. One that goes to another section or term leaves the former
 * place first: there, its days that are over remain.
 */
export function newClassOf(call: Call, place: Place, former?: ClassRow) {
  const { section_id, term, effective_end, ...hour } = place;
  const left = former?.term === term ? storedClassOf(call, former).open : '';
  const stored: StoredClass = {
    section_id,
    term: termOfClass(call, term),
    rows: [],
    plan: { phases: [], exceptions: [] },
    open: '',
    former,
  };
  const phases: ClassPlan['phases'] = [
    { from: latest(place.effective_start ?? '', left), set: hourOf(hour) },
  ];
  if (effective_end) phases.push({ from: addDays(effective_end, 1), set: {}, isOut: true });
  const plan: ClassPlan = { phases, exceptions: [] };
  requireReached(stored, effective_end);
  requireLesson(stored, plan, place.day, { start: phases[0]?.from, end: effective_end });
  return { stored, plan };
}

/** The class of a row, with what becomes of its plan when the row is changed. */
export function changedClassOf(call: Call, row: ClassRow, change: Change) {
  const known = storedClassOf(call, row);
  // At an hour that has begun, the class can't meet today any more.
  const tomorrow = addDays(manilaDate(call.now), 1);
  const isLate = known.open && isLateFor(call.now, { ...row, ...change.set });
  const stored = isLate ? { ...known, open: latest(known.open, tomorrow) } : known;
  const card = cardOf(call, row, stored);
  const plan = changeCard(stored.plan, card, change);
  const { set, start, end } = change;
  const shown = datesOn(stored.plan, card);
  requireReached(stored, end === undefined ? shown.end : end);
  const hasBegun = latest(shown.start ?? '', stored.term.start_date) <= card.today;
  // What has begun may end on any day.
  const isOnlyEnded = hasBegun && start === undefined && Object.keys(set).length === 0;
  const isAtOtherTime = set.day !== undefined || start !== undefined || end !== undefined;
  if (isAtOtherTime && !isOnlyEnded) {
    requireLesson(stored, plan, set.day ?? row.day, { ...shown, ...change });
  }
  return { stored, plan };
}

/** Each term has a program of its own: a class whose last day lies before the term would never meet. */
function requireReached({ term: { term, start_date } }: StoredClass, end: string | null): void {
  if (!end || end >= start_date) return;
  const former =
    term > 1 ? 'For earlier days, change the class program of the term before.' : 'Choose a later day.';
  throw invalid({ effective_end: [`Term ${term} begins on ${dateLabel(start_date)}. ${former}`] });
}

/** Refuses days between which the class would never meet, such as a Wednesday for one that moves to Friday. */
function requireLesson(
  { term, open }: StoredClass,
  plan: ClassPlan,
  day: string,
  { start, end }: Pick<Change, 'start' | 'end'>,
): void {
  const first = latest(latest(start ?? '', term.start_date), open);
  if (!end || end < first) return;
  const meets = stretchesOf(plan, first, end).some(
    (one) => lessonFrom(one.hour, one.start) <= (one.end ?? end),
  );
  if (meets) return;
  throw invalid({ effective_end: [`There is no ${day} within these days on which the class could meet.`] });
}

/** Whoever adds a class in the last days of a term may mean the next one. */
export function lastLessonNote(call: Call, term: number, days: readonly string[]): string[] {
  const { start_date, end_date } = termOfClass(call, term);
  const today = manilaDate(call.now);
  const meets = days.some((day) => lessonFrom({ day }, latest(start_date, today)) <= end_date);
  return meets || end_date < today
    ? []
    : [`Term ${term} ends on ${dateLabel(end_date)}: this class won’t meet in it any more.`];
}

export function addClass(call: Call, place: Place, former?: ClassRow): void {
  const { stored, plan } = newClassOf(call, place, former);
  carryOut(call, stored, plan);
  joinSharedItems(call, place);
}

/** Changes a class as the office plans it. Answers which of the days to come are not what was asked for. */
export function changeClass(call: Call, row: ClassRow, change: Change): string[] {
  const { stored, plan } = changedClassOf(call, row, change);
  const { date, open } = cardOf(call, row, stored);
  const after = carryOut(call, stored, plan);
  const { set, start, end } = change;
  if (set.subject_id) joinSharedItems(call, { ...row, ...set });
  const isChanged = Object.keys(set).length > 0;
  if (exceptionOn(stored.plan, date)) return [];
  const first = latest(start ?? phaseOn(stored.plan, date)?.from ?? '', open);
  if (!end) return isChanged ? leftAsPlanned(call, after, first, set) : [];
  const next = addDays(end, 1);
  if (!isChanged) return leftAsPlanned(call, after, next, {});
  if (next > stored.term.end_date) return [];
  const isAsBefore = isSameHour(hourOn(plan, next), hourOn(stored.plan, date));
  return isAsBefore
    ? [`From ${dateLabel(next)} on, the class is as it was before.`]
    : leftAsPlanned(call, after, next, {}).slice(0, 1);
}

/** Takes the class, or what is planned for it, out of the program. */
export function takeOut(call: Call, row: ClassRow, { isSilent = false } = {}): string[] {
  const stored = { ...storedClassOf(call, row), takenOut: row.id };
  const card = cardOf(call, row, stored);
  const plan = takeOutCard(stored.plan, card);
  const after = carryOut(call, stored, plan, isSilent);
  return hourOn(plan, latest(card.date, card.open)) ? [] : leftAsPlanned(call, after, card.date, {});
}

/** Everybody whose week changes is told. */
function carryOut(call: Call, stored: StoredClass, plan: ClassPlan, isSilent = false): Stretch[] {
  const { before, after } = writeClass(call, stored, plan);
  // Before a term, another teacher may go on with what was prepared for it.
  if (stored.term.start_date <= manilaDate(call.now)) {
    leaveSharedItems(call, stored.section_id, stored.term.term);
  }
  if (!isSilent) tellOfPlan(call, stored, before, after);
  return after;
}

/** The days from one on for which something else is planned than what was asked for. */
function leftAsPlanned(call: Call, after: Stretch[], from: string, set: Partial<Hour>): string[] {
  const names = Object.keys(set) as (keyof Hour)[];
  const others = after.filter(
    ({ end, hour }) =>
      (end ?? always) >= from && (names.length === 0 || names.some((name) => set[name] !== hour[name])),
  );
  const tomorrow = addDays(manilaDate(call.now), 1);
  return others.map(({ start, end, hour }) => {
    const first = latest(start, from);
    const since = first > tomorrow && `From ${dateLabel(first)}`;
    const until = end ? dateLabel(end) : 'the end of the term';
    const days = since ? `${since} ${end ? `to ${until}` : 'on'}` : `Until ${until}`;
    return `${days}, ${whatIsPlanned(call, hour, set)}.`;
  });
}

function whatIsPlanned({ db }: Call, hour: Hour, set: Partial<Hour>): string {
  const { teacher_id, day, time_start, time_end, room } = hour;
  const teacher = db.get<{ name: string }>('SELECT spoken_name AS name FROM teachers WHERE id = ?', [
    teacher_id,
  ]);
  const isAnother = (name: keyof Hour) => name in set && set[name] !== hour[name];
  if (teacher && (isAnother('teacher_id') || Object.keys(set).length === 0)) {
    return `${teacher.name} has the class`;
  }
  if (isAnother('room') && room) return `it is in ${room}`;
  return `it meets on ${day}, ${formatTimeRange(time_start, time_end)}`;
}
