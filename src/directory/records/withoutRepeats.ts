/** A person can be in the server's list more than once; the first time counts. */
export function withoutRepeats<Person extends { id: number }>(people: readonly Person[]): Person[] {
  return [...new Map(people.toReversed().map((person) => [Number(person.id), person])).values()].reverse();
}
