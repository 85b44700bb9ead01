import { manilaDate } from '@/app/dates/clock';
import { type ClassDates, plannedDates, type ScheduleEntry } from '../programEntries';
import { shareDays } from '../scheduleOverlaps';

/** Each was planned by itself, as two weeks of one substitute are: they are changed and taken out one by one. */
export const arePlannedApart = (one: ScheduleEntry, other: ScheduleEntry): boolean =>
  !shareDays(plannedDates(one), plannedDates(other));

/** The days of a class on a card. One that a substitute interrupts goes on from its first to its last day. */
export function cardDates(occurrences: readonly ScheduleEntry[]): ClassDates[] {
  const plans: ScheduleEntry[][] = [];
  for (const entry of [...occurrences].sort(byPlannedStart)) {
    const plan = plans.find((known) => known.some((other) => !arePlannedApart(entry, other)));
    if (plan) plan.push(entry);
    else plans.push([entry]);
  }
  return plans.map((plan) => ({ effective_start: firstDay(plan), effective_end: lastDay(plan) }));
}

const startOf = ({ effective_start }: ClassDates) => effective_start || '';
const byPlannedStart = (one: ScheduleEntry, other: ScheduleEntry) =>
  startOf(plannedDates(one)).localeCompare(startOf(plannedDates(other)));

/** The day on which a class is its teacher's again is no news once it has come. */
function firstDay(plan: ScheduleEntry[]): string | null {
  const [first = ''] = plan.map(startOf).sort();
  if (first > manilaDate()) return first;
  const planned = plan.map((entry) => startOf(plannedDates(entry)));
  return [first, ...planned].sort()[0] || null;
}

function lastDay(plan: ScheduleEntry[]): string | null {
  const ends = plan.map(({ effective_end }) => effective_end || '').sort();
  return (ends[0] && ends.at(-1)) || null;
}
