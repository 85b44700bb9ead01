/*
 * Holds the stages of the demonstration as plain data, from the source record to the measured
 * outcome. The order of the array is the order of the chain: a stage's number is its position, and
 * its input is the output of the entry before it. Moving, adding or removing an entry therefore
 * also changes the input shown for the entry that follows.
 */
import {
  Activity,
  CircleCheck,
  Database,
  GitMerge,
  Lock,
  type LucideIcon,
  RefreshCw,
  Shield,
  Target,
} from 'lucide-react';

/**
 * Has no input field, since the input is read from the preceding entry: Authorization, for
 * example, takes in Explainable validation result. The title is also the React key of its list
 * item, so it has to be unique. The icon is the component itself, not an element, which lets the
 * page draw it at different sizes.
 */
type Stage = { title: string; icon: LucideIcon; control: string; output: string };

/** Each stage takes up what the one before it gives out. */
export const evidenceChainSteps: readonly Stage[] = [
  {
    title: 'Evidence source',
    icon: Database,
    control:
      'Classroom records enter from attendance, assessment, profiles, health, family, library, and participation.',
    output: 'Dated source record',
  },
  {
    title: 'Validation',
    icon: CircleCheck,
    control: 'Deterministic checks detect missing, duplicate, conflicting, stale, and invalid evidence.',
    output: 'Explainable validation result',
  },
  {
    title: 'Authorization',
    icon: Lock,
    control:
      'Role, school, year, assignment, section, learner, relationship, and effective dates constrain access.',
    output: 'Auditable access decision',
  },
  {
    title: 'Synchronization',
    icon: RefreshCw,
    control:
      'Idempotent offline changes are compared with server timestamps; newer records are never silently overwritten.',
    output: 'Synchronized or conflict state',
  },
  {
    title: 'Aggregation',
    icon: GitMerge,
    control: 'One calculation service rolls evidence from learner to classroom, section, grade, and school.',
    output: 'Complete scoped summary',
  },
  {
    title: 'Indicator',
    icon: Activity,
    control: 'Rules expose supporting records, freshness, completeness, confidence, and limitations.',
    output: 'Uncertainty-aware indicator',
  },
  {
    title: 'Human decision',
    icon: Shield,
    control: 'Authorized personnel approve, dismiss, defer, reconcile, or request data verification.',
    output: 'Recorded reason and decision',
  },
  {
    title: 'Intervention outcome',
    icon: Target,
    control:
      'Assigned action, deadline, evidence, follow-up result, and status connect information to outcome.',
    output: 'Measured human outcome',
  },
];
