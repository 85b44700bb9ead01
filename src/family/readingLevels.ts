/** The levels of the reading tests, the lowest first. */
export const readingLevels: [value: string, label: string][] = [
  ['below_word', 'Below Word'],
  ['word', 'Word'],
  ['sentence', 'Sentence'],
  ['paragraph', 'Paragraph'],
  ['story', 'Story'],
  ['story_comprehension', 'Story with Comprehension'],
  ['local_material', 'Local Material'],
  ['comp_local_material', 'Local Material with Comprehension'],
  ['academic_text', 'Academic Text'],
  ['comp_academic_text', 'Academic Text with Comprehension'],
];
