import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { addDays, earliest, latest } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';

/** In place of a last day, where there is none. */
export const always = '9999-12-31';

/** What a class is on a day: its subject and teacher, when it meets and where. */
export type Hour = {
  subject_id: number;
  teacher_id: number | null;
  day: string;
  time_start: string;
  time_end: string;
  room: string | null;
};

/** What changes from a day on; the rest goes on. Or the class doesn't meet from then on. The first one has no day before. */
export type Phase = { from: string; set: Partial<Hour>; isOut?: boolean };
/** What is different for some days only. */
export type Exception = { from: string; to: string; set: Partial<Hour> };
/** One weekly hour of a section in a term, as it was planned: phases by their days, exceptions with the newest last. */
export type ClassPlan = { phases: Phase[]; exceptions: Exception[] };

/** Days without a change. No first day stands for that of the term, no last one for its end. */
export type Stretch = { start: string; end: string | null; hour: Hour };

/** A card of the program: a day on which it shows the class, and the first day on which it may still become another one. */
export type Card = { date: string; today: string; open: string };
/** What a form says. Dates that it leaves alone are missing; an empty one lets the class go on without that limit. */
export type Change = { set: Partial<Hour>; start?: string | null; end?: string | null };

const fields: (keyof Hour)[] = ['subject_id', 'teacher_id', 'day', 'time_start', 'time_end', 'room'];
export const isSameHour = (one: Hour | null, other: Hour | null): boolean =>
  one === other || (one !== null && other !== null && fields.every((name) => one[name] === other[name]));

export const phaseOn = ({ phases }: ClassPlan, date: string) => phases.findLast(({ from }) => from <= date);

export function hourOn(plan: ClassPlan, date: string, without?: Exception): Hour | null {
  const present = phaseOn(plan, date);
  if (!present || present.isOut) return null;
  const phases = plan.phases.filter(({ from }) => from <= date);
  const exceptions = plan.exceptions.filter((one) => one !== without && one.from <= date && date <= one.to);
  return Object.assign({}, ...[...phases, ...exceptions].map(({ set }) => set)) as Hour;
}

/** The exception that a card stands for: the newest one that makes a difference on the day. */
export const exceptionOn = (plan: ClassPlan, date: string): Exception | undefined =>
  plan.exceptions.findLast((one) => !isSameHour(hourOn(plan, date), hourOn(plan, date, one)));

/** The dates that a form shows: those of the exception or, from its first to its last day, of the class. */
export function datesOn(plan: ClassPlan, { date, today }: Pick<Card, 'date' | 'today'>) {
  const exception = exceptionOn(plan, date);
  if (exception) return { start: exception.from || null, end: exception.to === always ? null : exception.to };
  const phase = phaseOn(plan, date);
  const first = phase && phase.from > today ? phase : plan.phases[0];
  const out = endAfter(plan, date);
  return { start: first?.from || null, end: out ? addDays(out.from, -1) : null };
}

const endAfter = ({ phases }: ClassPlan, date: string) =>
  phases.find(({ from, isOut }) => isOut && from > date);

/** What follows from the plan for the days from `from` to `until`. */
export function stretchesOf(plan: ClassPlan, from: string, until: string): Stretch[] {
  const changes = [
    ...plan.phases.map((phase) => phase.from),
    ...plan.exceptions.flatMap((one) => [one.from, one.to === always ? one.from : addDays(one.to, 1)]),
  ];
  const starts = [...new Set([from, ...changes.filter((date) => date > from && date <= until)])].sort();
  const stretches: Stretch[] = [];
  for (const [at, start] of starts.entries()) {
    const next = starts[at + 1];
    const end = next ? addDays(next, -1) : null;
    const hour = hourOn(plan, start);
    const before = stretches.at(-1);
    const goesOn = before?.end && addDays(before.end, 1) === start;
    if (before && goesOn && isSameHour(before.hour, hour)) before.end = end;
    else if (hour) stretches.push({ start, end, hour });
  }
  return stretches;
}

/** Days on which one plan has another hour than the other. */
export type Difference = { start: string; end: string | null; was: Hour | null; is: Hour | null };

export function differencesOf(before: readonly Stretch[], after: readonly Stretch[]): Difference[] {
  const starts = [...before, ...after].flatMap(({ start, end }) =>
    end ? [start, addDays(end, 1)] : [start],
  );
  const on = (stretches: readonly Stretch[], date: string) =>
    stretches.find(({ start, end }) => start <= date && date <= (end ?? always))?.hour ?? null;
  const found: Difference[] = [];
  const days = [...new Set(starts)].sort();
  for (const [at, start] of days.entries()) {
    const next = days[at + 1];
    const [was, is] = [on(before, start), on(after, start)];
    if (isSameHour(was, is)) continue;
    const end = next ? addDays(next, -1) : null;
    const last = found.at(-1);
    const goesOn = last?.end && addDays(last.end, 1) === start && isSameHour(last.was, was);
    if (last && goesOn && isSameHour(last.is, is)) last.end = end;
    else found.push({ start, end, was, is });
  }
  return found;
}

/** What begins on one day is one phase. */
function begin(plan: ClassPlan, phase: Phase): ClassPlan {
  const known = plan.phases.find(({ from }) => from === phase.from);
  const phases = plan.phases.filter((one) => one !== known);
  const next = { ...phase, set: { ...known?.set, ...phase.set } };
  return { ...plan, phases: [...phases, next].sort((one, other) => (one.from < other.from ? -1 : 1)) };
}

/** The class as a form wants it. */
export function changeCard(plan: ClassPlan, card: Card, change: Change): ClassPlan {
  const exception = exceptionOn(plan, card.date);
  const next = exception ? changeException(plan, card, exception, change) : changePhase(plan, card, change);
  return { ...next, exceptions: next.exceptions.filter(({ from, to }) => from <= to && to >= card.today) };
}

/** The card is taken out of the program. What is still to come is then as if it had never been planned. */
export function takeOutCard(plan: ClassPlan, { date, today, open }: Card): ClassPlan {
  const exception = exceptionOn(plan, date);
  if (exception) {
    const exceptions = plan.exceptions.flatMap((one) => (one === exception ? stopped(one, open) : [one]));
    return { ...plan, exceptions };
  }
  const phase = phaseOn(plan, date);
  if (!phase) return plan;
  if (phase.from > today && phase !== plan.phases[0]) {
    return { ...plan, phases: plan.phases.filter((one) => one !== phase) };
  }
  // After a substitute's days, the card begins later than the class.
  const first = stretchesOf(plan, latest(phase.from, open), always).find(
    ({ end }) => (end ?? always) >= date,
  );
  // Once it is out, what is planned after it has a card of its own.
  const isStillIn = first && phaseOn(plan, first.start) === phase;
  return isStillIn ? begin(plan, { from: first.start, set: {}, isOut: true }) : plan;
}

/** What remains of an exception that is over from a day on. */
const stopped = (exception: Exception, from: string): Exception[] =>
  exception.from < from ? [{ ...exception, to: earliest(exception.to, addDays(from, -1)) }] : [];

const isEmpty = (set: Partial<Hour>) => Object.keys(set).length === 0;

function changeException(
  plan: ClassPlan,
  card: Card,
  exception: Exception,
  { set, start, end }: Change,
): ClassPlan {
  const { open } = card;
  const first = latest(exception.from, open);
  const replaceWith = (...next: Exception[]): ClassPlan => ({
    ...plan,
    exceptions: plan.exceptions.flatMap((one) => (one === exception ? next : [one])),
  });
  if (end === null) {
    const from = start ? latest(start, open) : first;
    // Other dates alone move the exception. What changes from a later day on leaves the days before to it.
    const left = stopped(exception, isEmpty(set) ? first : latest(first, from));
    return begin(replaceWith(...left), { from, set: { ...exception.set, ...set } });
  }
  const out = endAfter(plan, first);
  const lastDay = out && addDays(out.from, -1);
  if (end && lastDay && end > lastDay) {
    // Whoever has the class until its last day has it longer when that is later.
    if (exception.to !== lastDay) requireWithin(end, '', lastDay);
    return changeException(moveEnd(plan, first, end, open), card, exception, { set, start, end });
  }
  if (isEmpty(set)) {
    const from = start === undefined ? exception.from : latest(start ?? '', open);
    return replaceWith({ ...exception, from, to: end ?? exception.to });
  }
  if (start === undefined && end === undefined) {
    return replaceWith(...stopped(exception, first), {
      from: first,
      to: exception.to,
      set: { ...exception.set, ...set },
    });
  }
  requireWithin(latest(start ?? exception.from, open), exception.from, exception.to);
  const days = { from: latest(start ?? exception.from, open), to: end ?? exception.to };
  return except(plan, card, { ...days, set: days.to > exception.to ? { ...exception.set, ...set } : set });
}

function requireWithin(first: string, start: string, end: string | null): void {
  const limit =
    first < start
      ? `begins on ${dateLabel(start)}. Choose days from then on`
      : end && first > end && `ends on ${dateLabel(end)}. Choose days until then`;
  if (limit) {
    throw invalid({ effective_start: [`This class ${limit}, or change its dates alone first.`] });
  }
}

/** Sent a second time, an exception is still one. */
function except(plan: ClassPlan, { today }: Card, exception: Exception): ClassPlan {
  if (exception.to < latest(exception.from, today)) {
    throw invalid({ effective_end: ['Choose days on which the class is still to meet.'] });
  }
  const isKnown = (one: Exception) => JSON.stringify(one) === JSON.stringify(exception);
  return { ...plan, exceptions: [...plan.exceptions.filter((one) => !isKnown(one)), exception] };
}

function changePhase(plan: ClassPlan, card: Card, { set, start, end }: Change): ClassPlan {
  const { date, open, today } = card;
  const phase = phaseOn(plan, date);
  if (!phase) return plan;
  if (isEmpty(set)) {
    const moved = start === undefined ? plan : moveStart(plan, card, phase, start);
    return end === undefined ? moved : moveEnd(moved, latest(date, start ?? ''), end, open);
  }
  const out = endAfter(plan, date);
  const from = start === undefined ? latest(phase.from, open) : latest(start ?? '', open);
  const isPlanned = phase.from > today;
  requireWithin(from, end && isPlanned ? phase.from : '', out ? addDays(out.from, -1) : null);
  // Beside a first day, the last one in the form counts too, be it that of the class.
  const last = end ?? (end === undefined && start && out ? addDays(out.from, -1) : null);
  if (last) {
    const lasting = out && last >= out.from ? moveEnd(plan, date, last, open) : plan;
    return except(lasting, card, { from, to: last, set });
  }
  // One that hasn't met yet begins anew, also if its first day is over.
  const isEarlier = (isPlanned || !open) && from < phase.from;
  const next = isEarlier ? moveStart(plan, card, phase, from) : plan;
  const changed = begin(next, { from, set });
  return end === null ? moveEnd(changed, from, null, open) : changed;
}

/** A change that is still to come moves to another day; a class that has begun pauses until then. */
function moveStart(plan: ClassPlan, { today, open }: Card, phase: Phase, start: string | null): ClassPlan {
  const at = plan.phases.indexOf(phase);
  const [before, after] = [plan.phases[at - 1], plan.phases[at + 1]];
  if (phase.from > today || !open) {
    const from = before ? latest(start ?? '', open) : (start ?? '');
    const refuse = (text: string) => invalid({ effective_start: [text] });
    if (before && before.from > open && from <= before.from) {
      throw refuse(`Before this, the class changes on ${dateLabel(before.from)}. Choose a later day.`);
    }
    if (after && from >= after.from) {
      throw refuse(`After this, the class changes on ${dateLabel(after.from)}. Choose an earlier day.`);
    }
    return begin({ ...plan, phases: plan.phases.filter((one) => one !== phase) }, { ...phase, from });
  }
  if (!start || start <= open) return plan;
  const phases = plan.phases.map((one) =>
    open < one.from && one.from < start ? { ...one, isOut: true } : one,
  );
  return begin(begin({ ...plan, phases }, { from: open, set: {}, isOut: true }), { from: start, set: {} });
}

/** After its last day a class doesn't meet until its next phase. */
function moveEnd(plan: ClassPlan, date: string, end: string | null, open: string): ClassPlan {
  const out = endAfter(plan, date);
  const from = end ? latest(addDays(end, 1), open) : always;
  const beginsAgain = plan.phases.some((one) => !one.isOut && out && from <= one.from && one.from < out.from);
  const phases = plan.phases.flatMap((one): Phase[] => {
    if (one !== out || beginsAgain) return [one];
    return isEmpty(one.set) ? [] : [{ from: one.from, set: one.set }];
  });
  const next = { ...plan, phases };
  if (!end || phases.some((one) => one.from === from)) return next;
  return begin(next, { from, set: {}, isOut: true });
}

/** Another room for all that a teacher has of the class from a day on. */
export function moveTeacher(
  plan: ClassPlan,
  open: string,
  teacher: number | null,
  room: string | null,
): ClassPlan {
  const isTheirs = (date: string, among: ClassPlan) => hourOn(among, date)?.teacher_id === teacher;
  const usual = { ...plan, exceptions: [] };
  // One that names neither teacher nor room goes by the class.
  const isOwn = ({ set }: Exception) => 'teacher_id' in set || 'room' in set;
  const exceptions = plan.exceptions.map((one) =>
    isOwn(one) && isTheirs(latest(one.from, open), { ...usual, exceptions: [one] })
      ? { ...one, set: { ...one.set, room } }
      : one,
  );
  const starts = [open, ...plan.phases.map(({ from }) => from).filter((from) => from > open)];
  return starts
    .filter((from) => isTheirs(from, usual))
    .reduce((moved, from) => begin(moved, { from, set: { room } }), { ...plan, exceptions });
}
