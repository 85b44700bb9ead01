/*
 * Describes the reply of the provenance endpoint and fetches it. One endpoint serves the five
 * levels: the level in the reply tells which one came back, and the type of items follows from it.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { PersonName } from '@/app/personNames';

type Text = string | null;
/** `rate` is a percentage; none without records. */
type Rated = { rate: number | null; records: number };

export type GradeEvidence = Rated & {
  id: number;
  level: number;
  sections: { id: number; name: string; subsection: Text; learners_count: number; rate: number | null }[];
};
export type SectionEvidence = Rated & { id: number; section_name: string };
export type LearnerEvidence = Rated &
  PersonName & {
    id: number;
    sex: Text;
    lrn: Text;
    profile_photo_ready: boolean;
  };
/**
 * The calendar cuts the month from the first seven characters of attendance_date, so it has to be
 * in the form YYYY-MM-DD.
 */
export type DayEvidence = { attendance_date: string; calendar_status: string };
export type PeriodEvidence = {
  id: number;
  status: string;
  /** None for a mark of the whole day. */
  subject_name: Text;
  time_in: Text;
  time_out: Text;
  source: Text;
  encoder: Text;
  created_at: Text;
  approval_status: Text;
  verifier: Text;
  verification_history: {
    id: number;
    requested_status: string;
    status: string;
    requested_by: Text;
    submission_source: Text;
    reviewed_by: Text;
    reviewed_at: Text;
    requested_at: Text;
  }[];
};

/** One level of the way from the school's rate to the mark in the classroom. */
export type AttendanceProvenance = {
  scope_label: string;
  summary: Rated & { present: number };
  /**
   * Any of these may be missing, so readers need a default or a check.
   */
  selection: { date?: string; studentId?: number; sectionId?: number };
  selected_learner?: PersonName | null;
} & (
  | { level: 'school'; items: GradeEvidence[] }
  | { level: 'grade'; items: SectionEvidence[] }
  | { level: 'section'; items: LearnerEvidence[] }
  | { level: 'learner'; items: DayEvidence[] }
  | { level: 'day'; items: PeriodEvidence[] }
);

/**
 * Derived from the union, so a level added there must also get its place in the page's table of
 * reached steps before the types agree.
 */
export type ProvenanceLevel = AttendanceProvenance['level'];

type Query = { grade_id?: string; section_id?: string; student_id?: string; date?: string };

export async function getAttendanceProvenance(
  query: Query,
  signal?: AbortSignal,
): Promise<AttendanceProvenance> {
  // Drops empty strings as well as undefined: grade_id "3" with an empty section_id sends grade_id
  // alone, so a level not yet chosen is left out of the request instead of being sent blank.
  const params = Object.fromEntries(Object.entries(query).filter(([, value]) => value));
  return unwrapResponseData(await apiClient.get('/tavrel/attendance-provenance', { params, signal }));
}
