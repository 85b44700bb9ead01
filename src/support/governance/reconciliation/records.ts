/** Class schedules that contradict each other, and what was decided about them, as the server sends it. */

export type ReconciliationAction = 'select_authoritative' | 'merge' | 'reject';

export type SourceScheduleRecord = {
  id: number;
  subject_name: string | null;
  teacher_name: string | null;
  section_name?: string | null;
  day_of_week: string;
  time_start: string;
  time_end: string;
  room: string | null;
  source_program: string | null;
  updated_at: string | null;
};

export type ReconciliationCase = {
  /** It stands for the case as it is now: once a record or the decision changes, it is another one. */
  id: string;
  status: string;
  title: string;
  explanation: string;
  records: number;
  records_detail?: SourceScheduleRecord[];
  explainability?: { source?: string | null } | null;
  /** The last decision. */
  case?: { status: string; decision: string; reason: string } | null;
};

export type ReconciliationDecision = {
  id: number;
  title: string;
  action: string;
  reason: string;
  actor_name: string | null;
  created_at: string;
};

export type ReconciliationReport = {
  cases?: ReconciliationCase[];
  history?: ReconciliationDecision[];
  can_decide?: boolean;
};
