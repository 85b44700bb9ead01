/** A move that the rules forbid, with the one line that the player reads. */
export class RuleViolation extends Error {}
