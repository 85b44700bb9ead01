type Pronouns = { who: string; whom: string; whose: string };

const hers: Pronouns = { who: 'she', whom: 'her', whose: 'her' };
const his: Pronouns = { who: 'he', whom: 'him', whose: 'his' };

/** How a text speaks of a learner's mother, father or guardian. */
export function pronounsOf(relationship: string): Pronouns {
  if (relationship === 'mother') return hers;
  return relationship === 'father' ? his : { who: 'they', whom: 'them', whose: 'their' };
}
