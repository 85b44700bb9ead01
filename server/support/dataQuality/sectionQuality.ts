/*
 * Breaks the rule results down by section and gathers sections with the same grade level and base
 * name into families. Counts and learners are first grouped by section id; each section then reads
 * its own from both, and a family adds up what its subsections have summed. Tallies are passed
 * upward, not percentages, so a subsection with more expected values weighs more.
 */
import type { SectionQuality, SubsectionQuality } from '../../../src/support/dataQuality.ts';
import { percentage } from '../../attendance/dayResult.ts';
import { groupedBy } from '../../core/lists.ts';
import type { SectionRow } from '../../directory/reach.ts';
import type { RuleResult } from './checks.ts';
import { classLearners } from './classLearners.ts';
import type { Scope } from './rule.ts';
import { checkOf, scoreOf, statusOf, sumOf } from './scores.ts';

/** What the completeness of a section follows from, and the rules that look at it. */
const components = [
  { key: 'learner_profiles', label: 'Learner profiles', rules: ['learner_records'] },
  {
    key: 'attendance',
    label: 'Attendance coverage',
    rules: ['attendance', 'attendance_consistency'],
  },
  { key: 'section_setup', label: 'Section setup', rules: ['sections'] },
  { key: 'teaching_loads', label: 'Teaching loads', rules: ['teacher_loads'] },
  { key: 'class_programs', label: 'Class programs', rules: ['class_program'] },
];
/**
 * The sex must equal the text in the counts and learner rows exactly, as it is compared with ===;
 * key and label just go into the answer.
 */
const sexes = [
  { key: 'male', label: 'Male', sex: 'Male' },
  { key: 'female', label: 'Female', sex: 'Female' },
] as const;

/** One entry for each base section, with its subsections. */
export function sectionQuality(scope: Scope, results: RuleResult[]): SectionQuality[] {
  // Each count takes its rule along, since grouping by section would otherwise lose which rule it
  // came from.
  const counts = groupedBy(
    results.flatMap(({ rule, counts }) => counts.map((count) => ({ ...count, rule }))),
    ({ section_id }) => section_id,
  );
  const learners = groupedBy(classLearners(scope), ({ section_id }) => section_id);

  function subsection(section: SectionRow): SubsectionQuality & { present: number; expected: number } {
    const own = counts.get(section.id) ?? [];
    // Each count is handed over as a result of its own. With 18 of 20 for boys and 20 of 20 for
    // girls, the component has 38 of 40, and the boys' count gives it its status.
    const parts = components.map(({ rules, ...component }) =>
      checkOf(
        component,
        own
          .filter(({ rule }) => rules.includes(rule.key))
          .map((count) => ({ rule: count.rule, counts: [count] })),
      ),
    );
    // The parts hold expected and present, so they can be summed like tallies. Rules that no
    // component names stay out of this sum.
    const sum = sumOf(parts);
    const members = learners.get(section.id) ?? [];
    return {
      section_id: section.id,
      name: section.section_name,
      grade_level: section.grade_level,
      status: statusOf(sum),
      score: scoreOf(sum),
      ...sum,
      components: parts,
      gender: sexes.map(({ key, label, sex }) => {
        const count = members.filter((learner) => learner.sex === sex).length;
        // Counts kept without a sex match neither entry. A sex without counts here scores 100, as
        // nothing is expected of it.
        const ofSex = own.filter(
          (part) => part.sex === sex && components.some(({ rules }) => rules.includes(part.rule.key)),
        );
        return {
          key,
          label,
          learners: count,
          share: members.length > 0 ? percentage(count, members.length) : 0,
          score: scoreOf(sumOf(ofSex)),
        };
      }),
    };
  }

  // The grade level is part of the key, so that sections of the same base name in two grade levels
  // stay apart.
  const families = groupedBy(scope.sections, ({ grade_level, base_name }) => `${grade_level}:${base_name}`);
  return [...families.values()].map((family) => {
    const [{ base_name: name, grade_level }] = family;
    const subsections = family.map(subsection);
    const sum = sumOf(subsections);
    return {
      name,
      grade_level,
      status: statusOf(sum),
      score: scoreOf(sum),
      learners: family.reduce((count, { id }) => count + (learners.get(id)?.length ?? 0), 0),
      ...sum,
      subsections,
    };
  });
}
