/*
 * Turns the offices a learner holds into badges of a title, a line and a note. A list that is
 * absent counts as empty, and within its group each badge keeps the order received. Callers can
 * replace the wording of titles, but not that of grade representatives and beadles.
 */
import { titleCaseText } from '@/directory/recordRules';
import type { StudentBadges } from './records';

export type LeadershipBadge = { title: string; line: string; note: string };

/**
 * Only a prefix at the very start is cut, so vice_president stays whole and becomes Vice
 * President.
 */
const labelOf = (position: string) => titleCaseText(position.replace(/^tavrel_/, ''));

/** What a learner does for the others, the school-wide offices first. */
export function leadershipBadges(
  { sslg_officers = [], class_officers = [], beadles = [] }: StudentBadges,
  titleOf: (position: string) => string = labelOf,
): LeadershipBadge[] {
  // Typed after the beadles, it takes class officers too, who have the same fields and a position.
  const classOf = ({ grade_level, section_name }: (typeof beadles)[number]) =>
    `Grade ${grade_level} · ${section_name}`;
  return [
    ...sslg_officers.map(({ position, grade_level }) => ({
      title: position === 'grade_representative' ? `Grade ${grade_level} Representative` : titleOf(position),
      line: 'Supreme Secondary Learner Government',
      note: 'School-wide learner government officer',
    })),
    ...class_officers.map((officer) => ({
      title: titleOf(officer.position),
      line: classOf(officer),
      note: officer.scope_type === 'section' ? 'Section-wide student officer' : 'Subsection student officer',
    })),
    ...beadles.map((beadle) => ({
      title: 'Beadle',
      line: classOf(beadle),
      note: beadle.scope_type === 'section' ? 'Whole-section beadle' : 'Subsection beadle',
    })),
  ];
}
