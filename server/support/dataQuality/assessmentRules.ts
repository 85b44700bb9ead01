/*
 * Finds released grades that are null or lie outside 0 to 100. A first query counts them for each
 * section, and a second one fetches names and subjects only if something is wrong. Both are built
 * from the same two SQL fragments, so they judge the same grades.
 */
import { idList } from '../../directory/reach.ts';
import { type Checked, type Found, type Rule, type Scope, tally } from './rule.ts';

/**
 * The bounds 0 and 100 themselves are fine. A null grade gives 1 through the first test, whatever
 * the comparisons yield, so SUM can count the wrong ones.
 */
const isWrong = '(j.value IS NULL OR j.value < 0 OR j.value > 100)';
/**
 * Unfolds the JSON of each released term into one row for each learner. The fragment ends in its
 * WHERE, so more conditions can follow with AND, and it holds the one placeholder that both
 * queries bind.
 */
const released = `FROM finalized_terms f JOIN class_records t ON t.id = f.load_id, json_each(f.grades) j
  WHERE t.section_id IN (SELECT value FROM json_each(?))`;

type WrongGrade = {
  learner_id: number;
  name: string;
  load_id: number;
  term: number;
  subject: string;
  grade: number | null;
  section_id: number;
  section_name: string;
};

function wrongGrades({ db, sections }: Scope): Checked {
  const sum = tally();
  const ids = idList(sections.map(({ id }) => id));
  const counts = db.all<{ section_id: number; expected: number; wrong: number }>(
    `SELECT t.section_id, COUNT(*) AS expected, SUM(${isWrong}) AS wrong ${released} GROUP BY t.section_id`,
    [ids],
  );
  // Of 200 grades with 3 wrong, 197 are counted as present.
  for (const { section_id, expected, wrong } of counts) sum.add({ section_id }, expected, expected - wrong);
  // Sections without released grades end here as well, since `every` holds for an empty list.
  if (counts.every(({ wrong }) => wrong === 0)) return { counts: sum.counts(), found: [] };
  // The keys of a JSON object are text, so the learner's id is cast to a number before it is
  // joined and returned.
  const rows = db.all<WrongGrade>(
    `SELECT l.id AS learner_id, l.list_name AS name, w.load_id, w.period AS term, b.name AS subject, w.grade,
       w.section_id, s.section_name
     FROM (SELECT CAST(j.key AS INTEGER) AS learner_id, j.value AS grade, f.load_id, f.period, t.subject_id, t.section_id
       ${released} AND ${isWrong}) w
     JOIN learners l ON l.id = w.learner_id JOIN subjects b ON b.id = w.subject_id
     JOIN sections s ON s.id = w.section_id ORDER BY s.section_name, l.list_name`,
    [ids],
  );
  // Load, term and learner together name one grade, so ids such as `grade-12-2-345` don't collide.
  const found = rows.map(
    ({ learner_id, name, load_id, term, subject, grade, section_id, section_name }): Found => ({
      id: `grade-${load_id}-${term}-${learner_id}`,
      entity: `${name} · ${subject}`,
      explanation:
        grade === null
          ? `Term ${term} was released without a grade.`
          : `The released grade of Term ${term} is ${grade}.`,
      path: `/students/${learner_id}?term=${term}`,
      section_id,
      section_name,
    }),
  );
  return { counts: sum.counts(), found };
}

export const assessmentRules: Rule[] = [
  {
    key: 'grade_ranges',
    label: 'Released grades',
    domain: 'assessment',
    title: 'Released grade missing or out of range',
    status: 'conflicting',
    severity: 'high',
    reason: 'A grade lies from 0 to 100, and report cards show what was released.',
    source: 'released grade',
    roles: ['Subject teacher'],
    action: 'Open the term in the class record, correct the scores and release the grades again.',
    module: 'class_record',
    check: wrongGrades,
  },
];
