/** By the key of the position, the id of its holder as text; empty or missing when it is vacant. */
export type Assignments = Readonly<Record<string, string>>;

/** By the key of the position: who is chosen for it, and in whose place. */
export type Choices = Readonly<Record<string, { personId: string; inPlaceOf: string }>>;

export function choose(choices: Choices, stored: Assignments, key: string, personId: string): Choices {
  return { ...choices, [key]: { personId, inPlaceOf: stored[key] ?? '' } };
}

/** A choice gives way where someone else has given the position to another person meanwhile. */
export function assignmentsWith(choices: Choices, stored: Assignments): Assignments {
  const standing = Object.entries(choices).filter(
    ([key, { inPlaceOf }]) => inPlaceOf === (stored[key] ?? ''),
  );
  return { ...stored, ...Object.fromEntries(standing.map(([key, { personId }]) => [key, personId])) };
}
