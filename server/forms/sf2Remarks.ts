import type { DayStatus } from '../attendance/dayResult.ts';
import { absenceReasons } from './absenceReasons.ts';
import type { Move } from './sf2Moves.ts';

type LearnerMonth = {
  month: string;
  /** The report's first day; cumulative remarks also know the results before it. */
  start: string;
  results: Map<string, DayStatus>;
  /** Official reasons that teachers gave with single marks. */
  reasons: string[];
  moves: Move[];
};
export type Override = { reason_code: string; reason_note: string | null };

/** The remark of a learner's month, its parts divided by ";". An official reason replaces the attendance alone. */
export function sf2Remark(learner: LearnerMonth, override: Override | null): string {
  const { month, start, results, reasons, moves } = learner;
  const absent = [...results].flatMap(([date, result]) =>
    result === 'absent' && date >= start ? [date] : [],
  );
  const attendance = override
    ? [override.reason_note ? `f. ${override.reason_note}` : absenceReasons[override.reason_code]]
    : [
        ...new Set(reasons),
        absent.length > 0 && `Absent ${absent.map(shortDate).join(', ')}`,
        ...halfDays(learner),
      ];
  return [...moves.filter(({ date }) => date.startsWith(month)).map(({ text }) => text), ...attendance]
    .filter(Boolean)
    .join('; ');
}

/** Two half-days make a day: they are named in pairs, which may reach back when earlier days are known. */
function halfDays({ start, results }: LearnerMonth): string[] {
  const incidents = [...results].flatMap(([date, result]) => {
    if (result === 'half_day_absent_morning') return [{ date, text: `${shortDate(date)} AM` }];
    return result === 'half_day_absent_afternoon' ? [{ date, text: `${shortDate(date)} PM` }] : [];
  });
  const pairs = incidents.flatMap((_, index) => (index % 2 ? [] : [incidents.slice(index, index + 2)]));
  return pairs
    .filter((pair) => pair.some(({ date }) => date >= start))
    .map((pair) => `Half-day absent ${pair.map(({ text }) => text).join(' and ')}`);
}

const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

export function shortDate(date: string): string {
  return `${months[Number(date.slice(5, 7)) - 1]} ${Number(date.slice(8, 10))}`;
}
