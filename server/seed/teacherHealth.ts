/*
 * Computes measurements from the teacher id alone, without random numbers, for each term whose
 * measuring day has come.
 */
import { addDays } from '../core/dates.ts';
import type { Term } from './years.ts';

/** Most teachers have been measured at the start of each term of the present year. */
export function buildTeacherHealth(teachers: { id: number }[], terms: Term[], today: string) {
  const days = terms
    .filter(({ school_year_id }) => school_year_id === 2)
    .map(({ start_date }) => addDays(start_date, 9))
    .filter((day) => day <= today);
  return teachers
    .filter(({ id }) => id % 5 !== 0)
    .flatMap(({ id }) => {
      const height_cm = 150 + ((id * 7) % 26);
      return days.map((measurement_date, at) => {
        // Teacher 3 is 171 cm tall with 23.5 at first, hence 68.7 kg; each later term adds 0.3.
        const bmi = 19.5 + ((id * 5) % 11) + at * 0.3;
        const weight_kg = Math.round(bmi * (height_cm / 100) ** 2 * 10) / 10;
        return { teacher_id: id, measurement_date, height_cm, weight_kg };
      });
    });
}
