import { addDays, yearOf } from '../core/dates.ts';
import type { People } from './people.ts';
import type { Random } from './random.ts';
import type { Term } from './years.ts';

/** A BMI well inside each screening category, by the age in years. */
const categories = [
  { name: 'Normal', bmi: () => 18.6, share: 0.8 },
  { name: 'Wasted', bmi: (age: number) => 14 + 0.33 * (age - 12), share: 0.1 },
  { name: 'Overweight', bmi: (age: number) => 21.5 + 0.85 * (age - 12), share: 0.1 },
] as const;

/** Each term's weighing that has taken place, without those who were away that day, and some visits to the clinic. */
export function buildHealth({ learners, enrollments }: People, terms: Term[], today: string, random: Random) {
  const byId = new Map(learners.map((learner) => [learner.id, learner]));
  const present = enrollments.filter(({ school_year_id, exit_type }) => school_year_id === 2 && !exit_type);
  const weighings = terms
    .filter(({ school_year_id }) => school_year_id === 2)
    .map(({ term, start_date }) => ({ term, date: addDays(start_date, 16) }))
    .filter(({ date }) => date <= today);

  const measurements = present.flatMap(({ learner_id }) => {
    const learner = byId.get(learner_id);
    const age = yearOf(today) - yearOf(learner?.birthdate ?? today);
    const draw = random.below(10);
    const category = categories[draw === 8 ? 1 : draw === 9 ? 2 : 0];
    const height = (learner?.sex === 'Male' ? 147 : 146) + Math.min(age - 12, 5) * 3.5 + random.below(8);
    return weighings
      .filter(({ term }) => (learner_id + term) % 13 !== 0)
      .map(({ term, date }) => {
        const height_cm = height + (term - 1) * 0.5;
        const weight_kg = Math.round(category.bmi(age) * (height_cm / 100) ** 2 * 10) / 10;
        return {
          learner_id,
          school_year_id: 2,
          term,
          measurement_date: date,
          height_cm,
          weight_kg,
          bmi: Math.round((weight_kg / (height_cm / 100) ** 2) * 10) / 10,
          bmi_category: category.name,
          review_status: 'approved',
        };
      });
  });
  const first = weighings[0]?.date ?? today;
  const visitors = present.filter(({ learner_id }) => learner_id % 9 === 1);
  return {
    health_measurements: measurements,
    health_services: visitors.map(({ learner_id }) => ({
      learner_id,
      school_year_id: 2,
      service_date: addDays(first, learner_id % 5),
      category_name: learner_id % 2 ? 'Dental check-up' : 'First aid',
      findings: learner_id % 2 ? 'One tooth to be filled' : 'Scraped knee',
      result: learner_id % 2 ? 'Referred to the health center' : 'Cleaned and dressed',
    })),
    medicine_releases: visitors
      .filter(({ learner_id }) => learner_id % 4 === 1)
      .map(({ learner_id }) => ({
        learner_id,
        school_year_id: 2,
        medicine_name: 'Paracetamol 500 mg',
        quantity: 2,
        unit: 'tablets',
        transaction_at: `${addDays(first, learner_id % 5)}T10:20:00+08:00`,
      })),
  };
}
