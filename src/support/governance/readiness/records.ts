/** How far the school is from research on its records, as the server sends it. */

export type ImplementationStatus =
  'implemented' | 'evidence_recorded' | 'incomplete' | 'not_verified' | 'not_implemented';

export type ReadinessCheck = { key: string; status: ImplementationStatus; label: string; evidence: string };

export type ReadinessReport = {
  proposal_alignment: string;
  assessed_at: string;
  research_data_collection_ready: boolean;
  predictive_ml_ready: boolean;
  checks: ReadinessCheck[];
};
