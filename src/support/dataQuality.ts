/** How complete the school's records are, as the server reports it. What is absent counts as none. */

export type QualityStatus =
  'verified' | 'needs_review' | 'incomplete' | 'conflicting' | 'stale' | 'awaiting_sync' | 'pending_sync';

/** Scores are percentages. */
type Completeness = { score: number; expected: number; present: number };

/** One rule, or all that concern one domain. */
export type DataQualityCheck = Completeness & {
  key: string;
  label: string;
  missing: number;
  status: string;
};

export type SubsectionQuality = {
  section_id: number;
  name: string;
  grade_level?: number | null;
  status?: string | null;
  score: number;
  present?: number;
  expected?: number;
  components?: DataQualityCheck[];
  gender?: { key: 'male' | 'female'; label?: string; learners?: number; share?: number; score: number }[];
};

/** One for each base section; one without subsections lists itself. */
export type SectionQuality = Completeness & {
  name: string;
  grade_level?: number | null;
  status?: string | null;
  learners?: number;
  subsections?: SubsectionQuality[];
};

/** Something in the records that someone should look at. */
export type DataQualityFinding = {
  id: string;
  /** The key of the rule that found it. */
  category: string;
  status: string;
  severity?: 'high' | 'medium' | 'low';
  title: string;
  /** The affected record in words. */
  entity?: string;
  explanation: string;
  /** Where the record is; it names the learner, the day and the term that are concerned. */
  path: string;
  /** How many records contributed. */
  records?: number;
  section_id?: number | null;
  section_name?: string | null;
  details?: {
    absence_dates?: string[];
    recorded_days?: number;
    expected_days?: number;
    latest_at?: string | null;
  } | null;
  explainability?: {
    detected?: string | null;
    reason?: string | null;
    /** The noun for one contributing record. */
    source?: string | null;
    as_of?: string | null;
    confidence_percent?: number | null;
    completeness_percent?: number | null;
    authorized_roles?: string[];
    recommended_action?: string | null;
  } | null;
};

export type EvidenceConfidence = {
  label: string;
  strength: 'strong' | 'qualified' | 'limited';
  score: number;
  message: string;
};

export type DataQualityReport = {
  generated_at?: string;
  summary: {
    score: number;
    status?: string | null;
    confidence?: EvidenceConfidence;
    domain_scores?: DataQualityCheck[];
    status_counts?: Partial<Record<string, number>>;
    /** How many required values are there, and how many findings there are, by their status. */
    verified?: number;
    issues: number;
    conflicts?: number;
    needs_review?: number;
    incomplete?: number;
    awaiting_sync?: number;
  };
  scope?: { label?: string | null; learner_count?: number; section_count?: number } | null;
  checks?: DataQualityCheck[];
  section_quality?: SectionQuality[];
  issues?: DataQualityFinding[];
};

/** A class of the program that lacks its teacher. */
export type TeacherLoad = {
  teacher_id: number | null;
  subject_id: number | null;
  section_id: number | null;
  semester: number | null;
};

export type TeacherLoadCorrection = {
  record: TeacherLoad;
  can_edit: boolean;
  sections: { id: number; section_name: string }[];
  subjects: { id: number; name: string; code: string | null }[];
  teachers: { id: number; lastname: string; firstname: string }[];
};

/** What should be done about a finding, and in which module. */
export type FindingRecommendation = {
  recommendation: string;
  module_key: string;
  modules: { key: string; label: string; path: string }[];
  can_edit: boolean;
};
