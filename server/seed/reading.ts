/*
 * Turns enrollments into rows for reading periods, levels, screenings and support. One random
 * starting level per current learner, kept in `first`, feeds the pretest, the midyear test, last
 * year's posttest and the choice of who gets support, so these agree with each other. The random
 * draws happen in a fixed order, and adding or moving one changes the values drawn after it.
 */
import { addDays } from '../core/dates.ts';
import type { Enrollment } from './people.ts';
import type { Random } from './random.ts';
import type { SchoolYear } from './years.ts';

const levels = ['sentence', 'paragraph', 'story', 'story_comprehension', 'local_material', 'academic_text'];
const components = ['Phonics', 'Fluency', 'Vocabulary', 'Comprehension'];
/**
 * Highest threshold first, because the lookup takes the first band whose least score is reached. A
 * total of 24 misses 32 and lands on Instructional; with 0 at the top, every total would stop
 * there.
 */
const bands: [least: number, name: string][] = [
  [32, 'Independent'],
  [24, 'Instructional'],
  [0, 'Frustration'],
];

/** The last reading test of the former year, those at the start of this one and before its middle, and some support for who needs it. */
export function buildReading(enrollments: Enrollment[], years: SchoolYear[], random: Random) {
  const [lastYear, year] = years;
  if (!lastYear || !year) throw new Error('The demo school needs two school years.');
  const start = year.start_date;
  // The ids are used in sums below: id 1 gives the starting level itself on day 14, id 2 one level
  // more on day 104.
  const periods = [
    { id: 1, school_year_id: year.id, type: 'pre', label: 'Pretest' },
    { id: 2, school_year_id: year.id, type: 'mid', label: 'Midyear' },
  ];
  const learnersIn = ({ id }: SchoolYear) =>
    enrollments
      .filter(({ school_year_id, exit_type }) => school_year_id === id && !exit_type)
      .map(({ learner_id }) => learner_id);
  const learners = learnersIn(year);
  // Drawn from 0 to 4, one short of the top, because midyear adds one: a learner who starts at 4
  // reaches 5, `academic_text`, and not past the end.
  const first = new Map(learners.map((learner) => [learner, random.below(levels.length - 1)]));
  return {
    reading_periods: [...periods, { id: 3, school_year_id: lastYear.id, type: 'post', label: 'Posttest' }],
    reading_levels: [
      ...periods.flatMap(({ id }) =>
        learners.map((learner_id) => ({
          learner_id,
          period_id: id,
          level: levels[(first.get(learner_id) ?? 0) + id - 1] ?? 'story',
          assessed_at: addDays(start, 14 + (id - 1) * 90),
        })),
      ),
      ...learnersIn(lastYear).map((learner_id) => ({
        learner_id,
        period_id: 3,
        level: levels[first.get(learner_id) ?? learner_id % levels.length] ?? 'story',
        assessed_at: addDays(lastYear.end_date, -21),
      })),
    ],
    reading_screenings: learners.map((learner_id) => {
      // The parts run from 5 to 13, 5 to 13 and 3 to 11, so totals lie between 13 and 37 and can
      // reach all three bands.
      const parts = [5 + random.below(9), 5 + random.below(9), 3 + random.below(9)];
      const total_score = parts.reduce((sum, part) => sum + part, 0);
      return {
        learner_id,
        period_id: 1,
        language: learner_id % 2 ? 'Filipino' : 'English',
        total_score,
        score_band: bands.find(([least]) => total_score >= least)?.[1] ?? '',
        literal_score: parts[0] ?? 0,
        inferential_score: parts[1] ?? 0,
        critical_score: parts[2] ?? 0,
        assessed_at: addDays(start, 21),
      };
    }),
    reading_support: learners
      .filter((learner) => (first.get(learner) ?? 0) < 2)
      .map((learner_id) => ({
        learner_id,
        school_year_id: year.id,
        intervention_date: addDays(start, 35 + (learner_id % 20)),
        component: components[learner_id % components.length] ?? 'Phonics',
        strategy: 'Guided reading in a small group',
        duration_minutes: 30,
        teacher_id: 3,
      })),
  };
}
