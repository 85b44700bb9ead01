/*
 * Checks how sections fold into families and unfold again. Each row is rendered as one line of
 * text, so a single comparison covers its order, id, name, total and flags.
 */
import { expect, test } from 'vitest';
import { sectionFamilyKey } from '../recordRules';
import type { Section } from '../records';
import { sectionRows } from './sectionFamilies';

/**
 * The total is 10 plus the id, so a sum shows which members went into it: ids 1 and 2 give 11 + 12
 * = 23.
 */
const section = (id: number, section_name: string, grade_level = 11): Section => ({
  id,
  section_name,
  grade_level_id: grade_level - 6,
  grade_level,
  male_count: 10,
  female_count: id,
  total_count: 10 + id,
});
/**
 * The sections in open only supply family keys to expand; they need not be in the list.
 */
const shown = (sections: Section[], ...open: Section[]) =>
  sectionRows(sections, new Set(open.map(sectionFamilyKey))).map(
    ({ id, section_name, total_count, isVirtual, isSubsection, hasSubsections }) =>
      `${id} ${section_name} ${total_count}${isVirtual ? ' virtual' : ''}${hasSubsections ? ' +' : ''}${isSubsection ? ' -' : ''}`,
  );

// The virtual row borrows id 1 because ICT sorts before STEM.
test('subsections without a section of their own stand under their common name', () => {
  const family = [section(2, 'Aurora (STEM)'), section(1, 'Aurora (ICT)')];
  expect(shown(family)).toEqual(['1 Aurora 23 virtual +']);
  expect(shown(family, section(2, 'Aurora'))).toEqual([
    '1 Aurora 23 virtual +',
    '1 Aurora (ICT) 11 -',
    '2 Aurora (STEM) 12 -',
  ]);
});

// The total is 13 + 11 = 24, and section 3 is not repeated among its own subsections.
test('a section with subsections stands for itself and them', () => {
  const family = [section(1, 'Aurora (ICT)'), section(3, 'Aurora'), section(4, 'Rizal')];
  expect(shown(family, section(3, 'Aurora'))).toEqual(['3 Aurora 24 +', '1 Aurora (ICT) 11 -', '4 Rizal 14']);
});

test('below Grade 11 a name in parentheses means nothing', () => {
  expect(shown([section(1, 'Rosal (A)', 8), section(2, 'Rosal (B)', 8)])).toEqual([
    '1 Rosal (A) 11',
    '2 Rosal (B) 12',
  ]);
});
