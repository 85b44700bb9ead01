/** Timed runs of the school's workflows, before and after the system was put to use, as the server sends them. */

export type Phase = 'before' | 'after';

export type ResearchMeasurement = {
  id: number;
  phase: Phase;
  workflow_name: string;
  /** In place of a name. */
  participant_code: string | null;
  task_completion_seconds: number;
  manual_steps: number;
  duplicate_entries: number;
  /** In percent. */
  inconsistency_rate: number;
  synchronization_failures: number;
  traceability_success: boolean;
  usability_rating: number;
  decision_usefulness_rating: number;
  notes: string | null;
  recorder: string | null;
};

/** Averages over the measurements of a phase; two of them are in percent, the ratings out of 5. */
export type PhaseSummary = {
  samples: number;
  completion_seconds: number;
  manual_steps: number;
  duplicates: number;
  inconsistency_rate: number;
  sync_failures: number;
  traceability_success: number;
  usability: number;
  decision_usefulness: number;
};

export type ResearchReport = {
  /** A phase without measurements is missing. */
  summary?: Partial<Record<Phase, Partial<PhaseSummary>>>;
  records?: ResearchMeasurement[];
  can_edit?: boolean;
  separation_notice?: string;
};
