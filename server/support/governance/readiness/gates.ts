/*
 * Judges from a few facts about a school how far it is ready for research and for the training of
 * a model. Each gate turns the facts into a status and a sentence of evidence; assess runs them in
 * their listed order and draws the totals from the results. Some gates read the facts, while
 * others have a fixed answer that doesn't pass, since the approval lies outside the system or the
 * thing doesn't exist. As both kinds of outcome include such gates, neither can become true
 * through records alone.
 */
import { counted } from '../../../../src/app/ui/counted.ts';
import type {
  ImplementationStatus,
  ReadinessCheck,
} from '../../../../src/support/governance/readiness/records.ts';

/** What the school's own records tell. */
export type Facts = {
  /**
   * True from the first recorded access decision on, not a measure of how complete the log is.
   */
  keepsAccess: boolean;
  keepsChanges: boolean;
  /** Of people, on recommendations about learners. */
  decisions: number;
  /**
   * Cancelled ones are left out by the caller, so that they don't wait for a result.
   */
  interventions: number;
  /** Of these, the ones whose result was noted. */
  results: number;
  /**
   * Numbers of measurements in the two phases; zero when a phase has none.
   */
  before: number;
  after: number;
};

type Gate = {
  key: string;
  label: string;
  /** What it must be passed for: research with people, or the training of a model on what that has found. */
  opens: 'research' | 'prediction';
  /**
   * Gives the status and the sentence that is shown with it, so the two are chosen together and
   * can't contradict each other.
   */
  assess: (facts: Facts) => [ImplementationStatus, string];
};

/**
 * Returns a function that takes no facts: the status is the same for each school and isn't among
 * the passing ones. Such a gate asks for proof that people must look up elsewhere.
 */
const outside = (evidence: string) => (): [ImplementationStatus, string] => [
  'not_verified',
  `${evidence} This isn’t kept in Nimbra.`,
];
/**
 * Also independent of the facts. It says that the thing itself is missing, where the status above
 * says that it can't be seen from here.
 */
const absent = (evidence: string) => (): [ImplementationStatus, string] => ['not_implemented', evidence];
/**
 * Unlike the two helpers above, this gives the pair itself, so a gate calls it with its own
 * number. One measurement is enough to pass.
 */
const measured = (samples: number, missing: string): [ImplementationStatus, string] =>
  samples > 0
    ? ['evidence_recorded', `${counted(samples, 'measurement')} in the research evaluation.`]
    : ['incomplete', missing];

/**
 * The order here is the order of the checks in the report. A new gate also raises the total that
 * the report counts against, and an unpassed one closes the outcome it belongs to.
 */
const gates: Gate[] = [
  {
    key: 'research_protocol',
    label: 'Approved research protocol',
    opens: 'research',
    assess: outside('The school division and an ethics committee approve the protocol in writing.'),
  },
  {
    key: 'participant_consent',
    label: 'Consent and assent',
    opens: 'research',
    assess: outside('Participants, parents and learners agree in writing.'),
  },
  {
    key: 'data_sharing',
    label: 'Privacy review',
    opens: 'research',
    assess: outside('It says which data the study may use, for how long and by whom.'),
  },
  {
    key: 'authorization',
    label: 'Recorded access decisions',
    opens: 'research',
    // Passes on the existence of a record, so a new school is incomplete until its first access
    // decision is logged.
    assess: ({ keepsAccess }) =>
      keepsAccess
        ? ['implemented', 'Who was let to protected records, and who was refused, is in the audit log.']
        : ['incomplete', 'No access decision is on record yet.'],
  },
  {
    key: 'provenance',
    label: 'Changes with their author',
    opens: 'research',
    assess: ({ keepsChanges }) =>
      keepsChanges
        ? ['implemented', 'The audit log names who changed which record, when and from which device.']
        : ['incomplete', 'No change is on record yet.'],
  },
  {
    key: 'data_quality',
    label: 'Findings followed up',
    opens: 'research',
    // Passes when each intervention has its result. The test for more than zero is needed because
    // 0 equals 0: a school that has done nothing would pass otherwise. With 2 results for 3
    // interventions it stays incomplete, and the sentence gives both numbers.
    assess: ({ interventions, results }) =>
      interventions > 0 && results === interventions
        ? ['evidence_recorded', `${counted(interventions, 'intervention')}, each with its result.`]
        : [
            'incomplete',
            interventions > 0
              ? `${results} of ${counted(interventions, 'intervention')} with a result.`
              : 'Nobody has acted on a data-quality finding yet.',
          ],
  },
  {
    key: 'human_review',
    label: 'Decisions by people',
    opens: 'research',
    // Counts decisions of whatever outcome: a dismissal shows a person at work as much as an
    // approval does.
    assess: ({ decisions }) =>
      decisions > 0
        ? [
            'implemented',
            `${counted(decisions, 'decision')} on recommendations about learners, each with a reason.`,
          ]
        : ['incomplete', 'No recommendation about a learner has been decided yet.'],
  },
  {
    key: 'baseline',
    label: 'Measurements before the change',
    opens: 'prediction',
    // This and the next gate are judged apart, so measurements from one phase can't stand in for
    // the other.
    assess: ({ before }) => measured(before, 'No workflow was measured as it was before.'),
  },
  {
    key: 'follow_up',
    label: 'Measurements after the change',
    opens: 'prediction',
    assess: ({ after }) => measured(after, 'No workflow was measured with the system in use.'),
  },
  {
    key: 'model_approval',
    label: 'Separate approval of a model study',
    opens: 'prediction',
    assess: outside('An approval of the research doesn’t cover the training of a model.'),
  },
  {
    key: 'deidentified_dataset',
    label: 'De-identified dataset',
    opens: 'prediction',
    assess: absent('The system has no export that is safe to train a model on.'),
  },
  {
    key: 'model_validation',
    label: 'Validated model',
    opens: 'prediction',
    assess: absent('There is no trained model whose errors and fairness could be tested.'),
  },
  {
    key: 'model_oversight',
    label: 'Oversight of a model',
    opens: 'prediction',
    assess: absent('Nobody is named yet who would watch a model and switch it off.'),
  },
];

/**
 * The statuses that count as passed. Any other, including one added later, keeps a gate closed
 * until it is listed here.
 */
const passing: ImplementationStatus[] = ['implemented', 'evidence_recorded'];

/** A model needs the gates of the research as well. */
export function assess(facts: Facts) {
  // What a gate opens is kept beside its check and not in it, so it can be filtered on below
  // without becoming part of the report.
  const checked = gates.map(({ key, label, opens, assess: read }) => {
    const [status, evidence] = read(facts);
    return { opens, check: { key, status, label, evidence } satisfies ReadinessCheck };
  });
  // Also used on a list of one, to count the passed gates by the same test. An empty list would
  // count as open, so each outcome needs at least one gate.
  const isOpen = (list: typeof checked) => list.every(({ check }) => passing.includes(check.status));
  return {
    checks: checked.map(({ check }) => check),
    passed: checked.filter((one) => isOpen([one])).length,
    research: isOpen(checked.filter(({ opens }) => opens === 'research')),
    prediction: isOpen(checked),
  };
}
