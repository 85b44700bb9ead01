/**
 * Holds the fixed wording of the report cards as constants: notes, the core values with their
 * statements, and the legend of the marks for them.
 */
export const parentNote =
  'Dear Parent/Guardian: This report shows the ability and progress your child has made in the different learning areas and their core values.';

/**
 * The sentence stops at "for", so whoever shows it must add what it applies to.
 */
export const transitionNote = 'Grade 12 transition subjects are shown in their assigned term for';

/** The behaviour that teachers mark by hand. */
export const coreValues = [
  {
    name: 'Maka-Diyos',
    statements: [
      "Expresses one's spiritual beliefs while respecting the spiritual beliefs of others.",
      'Shows adherence to ethical principles by upholding truth in all undertakings.',
    ],
  },
  {
    name: 'Makatao',
    statements: [
      'Is sensitive to individual, social, and cultural differences.',
      'Demonstrates contributions towards solidarity.',
    ],
  },
  {
    name: 'Makakalikasan',
    statements: ['Cares for the environment and utilizes resources wisely, judiciously, and economically.'],
  },
  {
    name: 'Makabansa',
    statements: [
      'Demonstrates pride in being a Filipino and exercises the rights and responsibilities of a Filipino citizen.',
      'Demonstrates appropriate behavior in carrying out activities in school, community, and country.',
    ],
  },
] as const;

/**
 * Joined by three no-break spaces, because HTML folds ordinary ones into a single space. A line
 * can still wrap inside an entry, at the spaces around its dash, but not between two entries.
 */
export const observationLegend = [
  'AO — Always Observed',
  'SO — Sometimes Observed',
  'RO — Rarely Observed',
  'NO — Not Observed',
].join('\u00a0\u00a0\u00a0');
