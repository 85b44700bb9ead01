import type { LearnerFlags } from '@/app/prompts/learnerInformation';
import type { Learner } from './records';

/** The part of the school year that counts for a learner in a section. */
export type LearnerMovement = {
  attendance_start_date: string;
  entry_type: 'regular' | 'moved_in' | 'transferred_in';
  /** The last day that counts. */
  attendance_end_date: string | null;
  exit_type: 'transferred_out' | 'moved_out' | 'dropped_out' | null;
  /** Of the reasons of School Form 2; for a dropout only. */
  exit_reason_code: string | null;
  exit_reason_note: string | null;
};

export type RosterEntry = Omit<Learner, keyof LearnerFlags> &
  LearnerFlags &
  Omit<LearnerMovement, 'entry_type'> & {
    /** None before someone has chosen it. */
    entry_type: LearnerMovement['entry_type'] | null;
  };

/** Many more have left the school than come back: a search finds those beyond the first ones. */
export const mostCandidates = 200;

export type SectionLearnerRegistry = {
  section: { name: string; grade_name: string; grade_level: number; school_year_id: number };
  /** Learners of the school without a section this year. */
  candidates: Learner[];
  roster: RosterEntry[];
};

export type ManualEnrollment = {
  lrn: string;
  lastname: string;
  firstname: string;
  middlename: string | null;
  suffix: string | null;
  sex: string;
  birthdate: string;
  contact_number: string | null;
  email: string | null;
  enrollment_status: 'enrolled' | 'transferred_in';
};

export type SubsectionCreate = {
  subsection_name: string;
  room_id: number | null;
  track_id: number | null;
  strand_id: number | null;
  specialization_id: number | null;
  specialization_subject_id: number | null;
};
