/*
 * Sorts a source into one state by trying an ordered list of rules. The first match wins, so a
 * later rule can rely on the earlier ones having failed, and moving a rule changes results. The
 * same list supplies the texts that explain the states.
 */
import type { FreshnessState } from '../../../../src/support/governance/freshness/records.ts';

export type Age = {
  isPresentYear: boolean;
  records: number;
  unverified: number;
  /** Since the latest record; none without one. */
  days: number | null;
  /** For how many days a record tells what is so. */
  window: number;
  /** The latest record is from before this term, though each term has its own. */
  isOfFormerTerm: boolean;
};

type Rule = { state: FreshnessState; text: string; verdict: string; applies: (age: Age) => boolean };

/**
 * For a window of 21 days the limit is 16.8, so whole days warn from the 17th.
 */
const nearEnd = 0.8;

/** The first that applies counts. */
const rules: Rule[] = [
  {
    state: 'previous_school_year',
    text: 'The chosen school year is over.',
    verdict: 'Of a former school year',
    applies: ({ isPresentYear }) => !isPresentYear,
  },
  {
    state: 'awaiting_verification',
    text: 'There are no records yet, or more than half of them wait for someone to complete or check them.',
    verdict: 'Not verified yet',
    // Exactly half unverified still passes. Zero records need their own test, since 0 > 0 is
    // false.
    applies: ({ records, unverified }) => unverified * 2 > records || records === 0,
  },
  {
    state: 'previous_term',
    text: 'Each term has records of its own, and this one has none yet.',
    verdict: 'Of a former term',
    applies: ({ isOfFormerTerm }) => isOfFormerTerm,
  },
  {
    state: 'stale',
    text: 'The latest record is older than the source’s window.',
    verdict: 'Too old to decide on',
    // Records without a latest date have no age and count as stale.
    applies: ({ days, window }) => days === null || days > window,
  },
  {
    state: 'approaching_expiration',
    text: 'The latest record has used up four fifths of the window.',
    verdict: 'To be renewed soon',
    // Needs no upper limit, because the stale rule has already taken whatever exceeds the window.
    applies: ({ days, window }) => days !== null && days >= window * nearEnd,
  },
  {
    state: 'current',
    text: 'The latest record lies within the window, and most records are verified.',
    verdict: 'Ready to use',
    applies: () => true,
  },
];

export const ruleTexts = Object.fromEntries(rules.map(({ state, text }) => [state, text]));

/**
 * The error can arise only if the closing rule, which applies to everything, is lost from the
 * list.
 */
export function classify(age: Age): Pick<Rule, 'state' | 'verdict'> {
  const found = rules.find(({ applies }) => applies(age));
  if (!found) throw new Error('No rule classifies this source.');
  return found;
}
