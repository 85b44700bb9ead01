/** What the school's records hold about learners, and what follows from it, as the server sends it. */

export type EvidenceDomain =
  'attendance' | 'assessment' | 'anecdotal' | 'health' | 'family' | 'library' | 'participation';

export type Confidence = 'high_confidence' | 'moderate_confidence' | 'low_confidence' | 'insufficient_data';

export type DecisionStatus = 'approved' | 'deferred' | 'dismissed';

export type SupportRecommendation = {
  key: string;
  rule: string;
  confidence: Confidence;
  /** The supporting records in words. */
  records: string[];
  limitations: string;
  action: string;
  /** The last one, with the confidence that the recommendation had then. */
  decision?: { status: DecisionStatus; defer_until: string | null; confidence?: Confidence };
};

export type DomainEvidence = {
  summary: string;
  /** Null where the reader may not know. */
  records: number | null;
};

export type MonitoredLearner = {
  id: number;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  lrn: string | null;
  section_name: string;
  profile_photo_ready: boolean;
  evidence: Partial<Record<EvidenceDomain, DomainEvidence>>;
  recommendations: SupportRecommendation[];
};

export type LearnerSupportReport = {
  notice?: string;
  confidence_legend?: Partial<Record<string, string>>;
  learners?: MonitoredLearner[];
  can_decide?: boolean;
};
