import { absenceOf, type DayStatus, percentage } from '../attendance/dayResult.ts';
import { attendsOn } from '../attendance/sectionAttendance.ts';
import type { RosterLearner } from '../directory/roster.ts';

type Sexed = { sex: string };
type Triple = { male: number; female: number; total: number };

/** A figure for the boys, the girls and all learners. */
function triple<L extends Sexed>(learners: L[], figure: (group: L[]) => number): Triple {
  const group = (sex: string) => learners.filter((learner) => learner.sex === sex);
  return { male: figure(group('Male')), female: figure(group('Female')), total: figure(learners) };
}

const count = (group: unknown[]) => group.length;

export const inHundredths = (value: number) => Math.round(value * 100) / 100;

export type Attendee = RosterLearner & { days: Record<string, DayStatus> };

/** The dates on which at least half of the class has a mark. On others, nobody has taken attendance. */
export function takenDates(learners: Attendee[]): Set<string> {
  const marked = new Set(learners.flatMap(({ days }) => Object.keys(days)));
  const isTaken = (date: string) => {
    const listed = learners.filter((learner) => attendsOn(learner, date));
    return listed.filter(({ days }) => days[date]).length * 2 >= listed.length;
  };
  return new Set([...marked].filter(isTaken));
}

/**
 * The daily average over the days on which attendance was taken, and how many were absent on five days in a row, which
 * only School Form 2 says.
 */
export function attendanceFigures(learners: Attendee[], until: string, absentFiveDays = new Set<number>()) {
  const taken = takenDates(learners);
  const registered = triple(
    learners.filter((learner) => isRegistered(learner, until)),
    count,
  );
  const { male, female } = triple(learners, (group) => {
    const results = group.flatMap(({ days }) => Object.entries(days).filter(([date]) => taken.has(date)));
    const attended = results.reduce((sum, [, result]) => sum + 1 - absenceOf(result), 0);
    return inHundredths(attended / Math.max(1, taken.size));
  });
  // Rounded by itself, the total could differ from the sum of the two beside it.
  const average = { male, female, total: inHundredths(male + female) };
  const fiveDays = triple(
    learners.filter(({ id }) => absentFiveDays.has(id)),
    count,
  );
  const share = (sex: keyof Triple) => percentage(average[sex], registered[sex]);
  const ofSex = (sex: keyof Triple) => ({
    average_daily_attendance: average[sex],
    five_day_absences: fiveDays[sex],
  });
  return {
    summary: { learners: registered.total, ...ofSex('total') },
    sex_summary: {
      Male: { enrollment: registered.male, ...ofSex('male') },
      Female: { enrollment: registered.female, ...ofSex('female') },
    },
    contribution: {
      registered,
      attendance: {
        daily_average: average,
        percentage: { male: share('male'), female: share('female'), total: share('total') },
      },
    },
  };
}

/** Who was enrolled on the first Friday of classes, who came late, and how many remain at the end of the month. */
export function enrollmentFigures(
  learners: RosterLearner[],
  late: Sexed[],
  firstFriday: string,
  registered: Triple,
) {
  const initial = learners.filter((learner) => attendsOn(learner, firstFriday));
  const of = { initial: triple(initial, count), registered };
  const share = (sex: keyof Triple) => percentage(of.registered[sex], of.initial[sex]);
  return {
    enrollment_summary: {
      first_friday: firstFriday,
      initial: of.initial,
      registered_month_end: of.registered,
      percentage: { male: share('male'), female: share('female'), total: share('total') },
    },
    late_enrollment: triple(late, count),
  };
}

/**
 * Who leaves the school is off the register on the last day. Who is taken off a class list is so from the day after, and who
 * moves to another section from the first day there, which may come after a weekend or holidays.
 */
function isRegistered(learner: RosterLearner, on: string): boolean {
  const { exit_type, enrollment_date, attendance_end_date, next_class_on } = learner;
  if (exit_type === 'removed') return attendsOn(learner, on);
  if (exit_type !== 'moved_section') return attendsOn(learner, on) && attendance_end_date !== on;
  return next_class_on ? enrollment_date <= on && on < next_class_on : attendsOn(learner, on);
}

/** Learners who came or left: before the month, in it and up to its end. */
export function movement(moves: (Sexed & { date: string })[], start: string, end: string) {
  const between = (from: string, to: string) =>
    triple(
      moves.filter(({ date }) => date >= from && date <= to),
      count,
    );
  return {
    previous: triple(
      moves.filter(({ date }) => date < start),
      count,
    ),
    month: between(start, end),
    end: between('', end),
  };
}
