import { passingGrade } from '../../../../src/class-record/gradeRules.ts';
import type {
  Confidence,
  EvidenceDomain,
  SupportRecommendation,
} from '../../../../src/support/governance/learner-support/records.ts';

/** By rule, the records that speak for it, in words. */
export type Signs = Partial<Record<RuleKey, string[]>>;

type Rule = Pick<SupportRecommendation, 'rule' | 'limitations' | 'action'> & {
  domain: EvidenceDomain;
  /** From how many supporting records on the rule applies, and with which confidence. */
  from: Partial<Record<Confidence, number>>;
};

/** Days back from yesterday in which attendance counts. */
export const recentDays = 28;

/** When the school looks at a learner. None of these changes a record: a person decides. */
const rules = {
  'missed-days': {
    domain: 'attendance',
    rule: 'Missed classes on three or more days of the last four weeks',
    from: { low_confidence: 3, moderate_confidence: 5, high_confidence: 8 },
    limitations: 'A mark doesn’t say why. Excused absences and single missed periods count too.',
    action: 'Ask the learner and the family what keeps the learner away, and agree on a way back.',
  },
  'no-marks': {
    domain: 'attendance',
    rule: 'No attendance mark in four weeks in which the class was marked',
    from: { insufficient_data: 1 },
    limitations: 'The learner may have moved, or the class list may be wrong.',
    action: 'Find out whether the learner still comes to school, then correct the class list.',
  },
  'failing-grades': {
    domain: 'assessment',
    rule: `The last released grade in a subject is below ${passingGrade}`,
    from: { low_confidence: 1, moderate_confidence: 2, high_confidence: 3 },
    limitations: 'Only released grades count. What the learner has caught up on since isn’t in them.',
    action: 'Talk with the subject teachers, and plan remediation with the learner.',
  },
  'open-incidents': {
    domain: 'anecdotal',
    rule: 'An anecdotal record waits to be settled for more than a week',
    from: { low_confidence: 1, moderate_confidence: 2, high_confidence: 3 },
    limitations: 'A record tells what one person saw. It isn’t a finding of fault.',
    action: 'Hear the learner, and settle or endorse the record.',
  },
  'growth-check': {
    domain: 'health',
    rule: 'The last approved measurement lies far outside the range expected at that age',
    from: { low_confidence: 1, moderate_confidence: 2, high_confidence: 3 },
    limitations: 'Height and weight alone are no diagnosis. A measurement may be wrong.',
    action: 'Ask the school nurse to measure again and to talk with the family.',
  },
  'no-contact': {
    domain: 'family',
    rule: 'No parent or guardian with a contact number is on record',
    from: { high_confidence: 1 },
    limitations: 'The number may be known to the adviser without being on record.',
    action: 'Ask the learner for a number to call, and record it.',
  },
  'overdue-books': {
    domain: 'library',
    rule: 'A book is more than two weeks overdue',
    from: { low_confidence: 1, moderate_confidence: 2, high_confidence: 4 },
    limitations: 'The book may be back on its shelf without its return on record.',
    action: 'Ask whether the learner still needs the book or has lost it.',
  },
  'reading-support': {
    domain: 'participation',
    rule: 'Reads single words or sentences, and has had no reading support this year',
    from: { low_confidence: 1 },
    limitations: 'One short test. Support that wasn’t recorded doesn’t count.',
    action: 'Invite the learner to a reading group.',
  },
} satisfies Record<string, Rule>;

type RuleKey = keyof typeof rules;
const everyRule = Object.entries(rules) as [RuleKey, Rule][];

export const confidenceLegend: Record<Confidence, string> = {
  high_confidence: 'Many records say the same.',
  moderate_confidence: 'More than one record speaks for it. Check them before you act.',
  low_confidence: 'Few records speak for it. Look for more before you act.',
  insufficient_data: 'Records are missing. Complete them first.',
};

const levels = Object.keys(confidenceLegend) as Confidence[];

/** What the signs of a learner lead to. Their last decisions are added where they are known. */
export function recommendationsFor(signs: Signs): SupportRecommendation[] {
  return everyRule.flatMap(([key, { domain: _, from, ...words }]) => {
    const records = signs[key] ?? [];
    const confidence = levels.find((level) => records.length >= (from[level] ?? Infinity));
    return confidence ? [{ key, ...words, confidence, records }] : [];
  });
}

/** What they say is missing is no record of its own, and its words change by themselves. */
const ofMissing: string[] = ['no-marks', 'no-contact'] satisfies RuleKey[];

type Decided = { records: string[]; decision: NonNullable<SupportRecommendation['decision']> };

/**
 * A decision holds as long as one of the records that it was made on still counts. Absences stop counting by themselves:
 * there, a deferral holds until its day. A new incident is another matter.
 */
export const holds = (
  { key, records }: SupportRecommendation,
  { records: decidedOn, decision }: Decided,
  today: string,
): boolean =>
  ofMissing.includes(key) ||
  (key === 'missed-days' && (decision.defer_until ?? '') > today) ||
  records.some((record) => decidedOn.includes(record));

/** Whether someone is to decide: nobody has, its day has come, or more records speak for it than were decided on. */
export function isOpen({ confidence, decision }: SupportRecommendation, today: string): boolean {
  if (!decision || (decision.defer_until ?? '9999') <= today) return true;
  return levels.indexOf(confidence) < levels.indexOf(decision.confidence ?? confidence);
}

/**
 * In which group of the list a learner stands: those first about whom someone is to decide, then those who only lack a number.
 * Who misses classes stays in sight when that is decided on: the family still can't be called.
 */
export function groupOf(recommendations: SupportRecommendation[], today: string): 0 | 1 | 2 {
  if (!recommendations.some((one) => isOpen(one, today))) return 2;
  return recommendations.every(({ key }) => key === 'no-contact') ? 1 : 0;
}
