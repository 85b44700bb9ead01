import type { PersonName } from '@/app/personNames';

/** What people do about findings in the school's records, as the server sends it. */

export type InterventionStatus = 'open' | 'in_progress' | 'completed' | 'cancelled';

export type InterventionRecord = {
  id: number;
  finding_id: string;
  finding_title: string;
  action_taken: string;
  assigned_to: number | null;
  assigned_name: string | null;
  target_date: string;
  supporting_notes: string | null;
  follow_up_result: string | null;
  status: InterventionStatus;
  /** A list of texts, or the JSON of one. */
  evidence_used: string[] | string | null;
};

export type InterventionFinding = {
  id: string;
  title: string;
  explanation?: string | null;
  detected?: string | null;
};

export type AssignablePerson = PersonName & { id: number; position: string | null };

export type InterventionReport = {
  interventions?: InterventionRecord[];
  findings?: InterventionFinding[];
  people?: AssignablePerson[];
  can_record?: boolean;
};
