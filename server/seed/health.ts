/*
 * Builds the rows of the school clinic: weighings, services, medicines and their stock movements.
 * buildHealth first narrows the learners to those still enrolled this year, and buildMeasurements
 * works out height and weight for them. Categories, absences and visits follow from remainders of
 * the learner's id, so they stay the same from run to run; only the height has a random part. Ids
 * of medicines and services are assumed to follow the order of the lists here.
 */
import { addDays, latest } from '../core/dates.ts';
import { screen } from '../health/bmiForAge.ts';
import type { Learner, People } from './people.ts';
import type { Random } from './random.ts';
import type { Term } from './years.ts';

/** Of each forty learners, how many are in which category, by the place of its limits. */
const shares = [
  { category: 0, learners: 1 },
  { category: 1, learners: 3 },
  { category: 3, learners: 4 },
  { category: 4, learners: 2 },
  { category: 2, learners: 30 },
].flatMap(({ category, learners }) => Array.from({ length: learners }, () => category));

/** A BMI well inside the learner's category at that age. */
function bmiOf({ id, sex, birthdate }: Learner, measurement_date: string): number {
  // The height and weight are only there to make the call possible; what is wanted are the limits
  // for this sex and age.
  const { limits } = screen({ sex, birthdate, measurement_date, height_cm: 100, weight_kg: 1 });
  // 11 and 40 have no common factor, so any forty ids in a row hit each place once. Learner 1 gets
  // place 11, category 2; learner 4 gets 44 % 40 = 4, category 3.
  const category = shares[(id * 11) % shares.length] ?? 2;
  const [from = 19, to = 21] = limits?.slice(category, category + 2) ?? [];
  // Lands between 40 and 60 percent of the way from one limit to the next: from 19 to 21, learner
  // 5 gets 19.8 and learner 4 gets 20.2.
  return from + (to - from) * (0.4 + (id % 5) / 20);
}

/** Each term's weighing that has taken place, without those who were away that day, and what learners sent themselves. */
function buildMeasurements(present: Learner[], terms: Term[], today: string, random: Random) {
  // A weighing takes place 16 days after the term starts; those still to come are dropped, so
  // early in the year there may be none.
  const weighings = terms
    .filter(({ school_year_id }) => school_year_id === 2)
    .map(({ term, start_date }) => ({ term, date: addDays(start_date, 16) }))
    .filter(({ date }) => date <= today);
  const last = weighings.at(-1);
  return present.flatMap((learner) => {
    const months = screen({ ...learner, measurement_date: today, height_cm: 100, weight_kg: 1 }).months;
    // Adds 3.5 cm for each year of age above twelve, for five years at most: a boy of 14 gets 147
    // + 7 cm plus the random part. It is drawn once per learner, so that height can't shrink
    // between terms.
    const height =
      (learner.sex === 'Male' ? 147 : 146) + Math.min(months / 12 - 12, 5) * 3.5 + random.below(8);
    const measured = (term: number, date: string, review_status: string) => {
      const height_cm = Math.round((height + (term - 1) * 0.5) * 10) / 10;
      // Weight is worked back from the BMI, as BMI times height in meters squared: 20 at 150 cm
      // gives 20 × 2.25 = 45 kg. Both numbers are rounded to one decimal.
      const weight_kg = Math.round(bmiOf(learner, date) * (height_cm / 100) ** 2 * 10) / 10;
      return {
        learner_id: learner.id,
        school_year_id: 2,
        term,
        measurement_date: date,
        height_cm,
        weight_kg,
        remarks: review_status === 'approved' && learner.id % 17 === 3 ? 'Wears glasses' : null,
        review_status,
      };
    };
    // The first test skips other learners each term, such as 12 in term 1 and 10 in term 3; the
    // second skips some, such as 34, in all terms.
    const approved = weighings
      .filter(({ term }) => (learner.id + term) % 13 !== 0 && learner.id % 23 !== 11)
      .map(({ term, date }) => measured(term, date, 'approved'));
    // Learners 7, 36, 65 and so on sent a value themselves, which is still pending. It needs a
    // weighing to belong to and isn't dated before it.
    if (!last || learner.id % 29 !== 7) return approved;
    return [...approved, measured(last.term, latest(last.date, addDays(today, -2)), 'pending')];
  });
}

/**
 * Visitors get the first or second service, by 1 + id % 2, so these two must stay in front.
 */
const services = [
  { name: 'Vision screening', code: 'VISION', finding: 'Reads the board with difficulty' },
  { name: 'Dental check-up', code: 'DENTAL', finding: 'One tooth to be filled' },
  { name: 'Deworming', code: 'DEWORM', result_mode: 'completion' },
  { name: 'Tetanus and diphtheria vaccine', code: 'TD', grade_level: 7, result_mode: 'completion' },
];

/**
 * Paracetamol must stay first, because what is dispensed is booked on medicine 1. The reorder
 * level is a fifth of the stock but at least 5, so the 4 bottles of povidone-iodine are already
 * below it.
 */
const medicines = [
  {
    medicine_name: 'Paracetamol 500 mg',
    medicine_type: 'Tablet',
    unit: 'tablet',
    uses: 'Fever and pain',
    stock: 500,
  },
  {
    medicine_name: 'Cetirizine 10 mg',
    medicine_type: 'Tablet',
    unit: 'tablet',
    uses: 'Allergies',
    stock: 100,
  },
  {
    medicine_name: 'Oral rehydration salts',
    medicine_type: 'Powder',
    unit: 'sachet',
    uses: 'Loose stools',
    stock: 60,
  },
  {
    medicine_name: 'Povidone-iodine 10 %',
    medicine_type: 'Solution',
    unit: 'bottle',
    uses: 'Wounds',
    stock: 4,
  },
];

export function buildHealth({ learners, enrollments }: People, terms: Term[], today: string, random: Random) {
  const here = new Set(
    enrollments
      .filter(({ school_year_id, exit_type }) => school_year_id === 2 && !exit_type)
      .map(({ learner_id }) => learner_id),
  );
  const present = learners.filter(({ id }) => here.has(id));
  const start = terms.find(({ school_year_id }) => school_year_id === 2)?.start_date ?? today;
  // Ids 1, 10, 19 and so on at the first school; of these, every fourth, such as 1 and 37, is also
  // given tablets.
  const visitors = present.filter(({ id, school_id }) => school_id === 1 && id % 9 === 1);
  const dispensed = visitors.filter(({ id }) => id % 4 === 1);
  return {
    health_measurements: buildMeasurements(present, terms, today, random),
    health_service_categories: services.map(({ name, code, grade_level = null, result_mode }) => ({
      school_id: 1,
      name,
      code,
      audience_type: grade_level ? 'grade' : 'all',
      grade_level,
      result_mode: result_mode ?? 'finding',
    })),
    health_services: visitors.map(({ id }) => ({
      learner_id: id,
      school_year_id: 2,
      category_id: 1 + (id % 2),
      service_date: addDays(start, 16 + (id % 5)),
      result: id % 3 ? 'no_findings' : 'with_findings',
      findings: id % 3 ? null : (services[id % 2]?.finding ?? null),
    })),
    medicines: medicines.map(({ medicine_name, medicine_type, unit, uses, stock }) => ({
      school_id: 1,
      medicine_name,
      medicine_type,
      unit,
      reorder_level: Math.max(5, stock / 5),
      expiry_date: addDays(today, 200 + stock),
      common_uses: uses,
    })),
    medicine_transactions: [
      ...medicines.map(({ stock }, index) => ({
        medicine_id: index + 1,
        school_year_id: 2,
        transaction_type: 'stock_in',
        quantity: stock,
        learner_id: null,
        transaction_at: start,
        complaint_reason: null,
        dosage_instructions: null,
      })),
      ...dispensed.map(({ id }) => ({
        medicine_id: 1,
        school_year_id: 2,
        transaction_type: 'dispensed',
        quantity: 2,
        learner_id: id,
        transaction_at: addDays(start, 16 + (id % 5)),
        complaint_reason: 'Headache',
        dosage_instructions: 'One tablet now, one after six hours if needed',
      })),
    ],
  };
}
