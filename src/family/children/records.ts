/*
 * Types only, so nothing here runs or checks a value: one result shape for each of two reading
 * assessments, built up into a learner's summary and into a whole year's progress. The summary
 * holds just the latest result of each kind, while the progress type holds lists whose entries add
 * an id to that same shape.
 */
import type { FamilyGrade, FamilySchoolYear, Named } from '../familyScope';

/** A family's learners and how they read, as the pages show them. */

export type AssessmentPeriod = { id: number; type: 'pre' | 'mid' | 'post'; label: string; order: number };
/** From 1, a single word not yet read, to 10. */
export type ReadingLevel = { value: string; label: string; rank: number };

export type TambelResult = { level: ReadingLevel; period: AssessmentPeriod; assessedAt: string | null };
export type PhilIriResult = {
  totalScore: number;
  maximumScore: number;
  scoreBand: string;
  language: string | null;
  period: AssessmentPeriod;
  assessedAt: string | null;
};

export type ChildSummary = {
  id: number;
  displayName: string;
  sex: 'Male' | 'Female' | null;
  relationship: { value: string; label: string };
  school: Named;
  grade: FamilyGrade | null;
  section: Named;
  isActive: boolean;
  /** How a learner left who is no longer here. */
  enrollmentStatus: string | null;
  canRead: boolean;
  /**
   * Each half is null on its own, so a learner can have a result of one kind and none of the
   * other.
   */
  latest: { tambel: TambelResult | null; philiri: PhilIriResult | null };
};

export type ChildrenDirectory = {
  schoolYear: FamilySchoolYear;
  schoolYears: FamilySchoolYear[];
  children: ChildSummary[];
};

export type ReadingAssessment = TambelResult & { id: number };
/**
 * The three partial scores can each be null while the total is always a number, so the total can't
 * be worked out from them.
 */
export type PhilIriScreening = PhilIriResult & {
  id: number;
  literalScore: number | null;
  inferentialScore: number | null;
  criticalScore: number | null;
};
export type OrlenzIntervention = {
  id: number;
  interventionDate: string;
  component: string;
  strategy: string | null;
  durationMinutes: number | null;
  teacherName: string | null;
};

export type ReadingProgress = {
  schoolYear: FamilySchoolYear;
  child: ChildSummary;
  tambelResults: ReadingAssessment[];
  philiriScreenings: PhilIriScreening[];
  interventions: OrlenzIntervention[];
};
