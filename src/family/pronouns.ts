type Pronouns = { who: string; whom: string; whose: string; ofWhom: string };

const hers: Pronouns = { who: 'she', whom: 'her', whose: 'her', ofWhom: 'hers' };
const his: Pronouns = { who: 'he', whom: 'him', whose: 'his', ofWhom: 'his' };

/** How a text speaks of a learner's mother, father or guardian. */
export function pronounsOf(relationship: string): Pronouns {
  if (relationship === 'mother') return hers;
  if (relationship === 'father') return his;
  return { who: 'they', whom: 'them', whose: 'their', ofWhom: 'theirs' };
}
