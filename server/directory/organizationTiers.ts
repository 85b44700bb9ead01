/**
 * Sorts people into the tiers of a chart and reads from designations which grades someone
 * coordinates. The tiers are an ordered list of tests ending in one that fits everybody, and the
 * first open test that holds decides.
 */
type Member = { position: string; designations: string | null };
type Tier = { label: string; holds: (member: Member) => boolean };

/**
 * The order matters: “Master Teacher II” would also pass the test for Teachers.
 */
const tiersBelowHead: Tier[] = [
  {
    label: 'Assistant Principals',
    holds: ({ position, designations }) => /principal/i.test(`${position} ${designations}`),
  },
  {
    label: 'Head Teachers',
    holds: ({ position, designations }) =>
      /head teacher/i.test(position) || /department head/i.test(designations ?? ''),
  },
  { label: 'Coordinators', holds: ({ designations }) => /coordinator/i.test(designations ?? '') },
  { label: 'Master Teachers', holds: ({ position }) => /master teacher/i.test(position) },
  { label: 'Teachers', holds: ({ position }) => /teacher/i.test(position) },
  { label: 'Other Personnel', holds: () => true },
];

/** From the school head down; each person stands once, on the highest tier that fits. */
export function staffTiers<M extends Member>(
  members: readonly M[],
  isHead: (member: M) => boolean,
  leaveOut: string[] = [],
): { label: string; people: M[] }[] {
  const tiers = [{ label: 'School Principal', holds: isHead }, ...tiersBelowHead];
  const open = tiers.filter(({ label }) => !leaveOut.includes(label));
  // Searching only the open tiers lets someone from a tier left out fall to the next that fits,
  // instead of vanishing.
  return open
    .map(({ label }) => ({
      label,
      people: members.filter((member) => open.find(({ holds }) => holds(member))?.label === label),
    }))
    .filter(({ people }) => people.length > 0);
}

const coordinates = /^grade (\d+) coordinator$/i;

/** The grades for which the designations make someone the Grade Level Coordinator. */
export function gradesCoordinated(designations: string | null): number[] {
  // “Grade 7 Coordinator|Grade 8 Coordinator” gives [7, 8]; other designations add nothing.
  return (designations ?? '').split('|').flatMap((name) => {
    const grade = coordinates.exec(name.trim())?.[1];
    return grade ? [Number(grade)] : [];
  });
}
