/*
 * Lists the pages where findings can be mended, and offers them as choices for a recommendation.
 * The keys are what finding_recommendations stores as module_key, so renaming one would orphan
 * saved rows.
 */
import type { DataQualityFinding, FindingRecommendation } from '../../../src/support/dataQuality.ts';

/** Where findings are mended, with the page's address. */
const modules = {
  interventions: ['Decision and intervention log', '/interventions'],
  attendance: ['Daily attendance', '/attendance'],
  sf2: ['School Form 2', '/attendance/sf2'],
  class_record: ['Class record', '/class-record'],
  class_program: ['Class program', '/class-program'],
  reconciliation: ['Reconciliation workspace', '/reconciliation'],
  synchronization: ['Synchronization center', '/synchronization'],
  sections: ['Sections', '/sections'],
  learners: ['Learners', '/students'],
  health: ['Health records', '/health'],
  borrowing: ['Library borrowing', '/library/borrowing'],
  textbooks: ['Textbook assignments', '/library/assignments'],
} as const;

export type ModuleKey = keyof typeof modules;
export const moduleKeys = Object.keys(modules) as ModuleKey[];

/** A finding about one learner leads to that learner's own record. */
export function modulesFor({ path }: Pick<DataQualityFinding, 'path'>): FindingRecommendation['modules'] {
  // The match keeps just the start of the path: /students/40 leads to that record, while
  // /health?student=40 doesn't match and leaves the general learner list.
  const [profile] = /^\/students\/\d+/.exec(path) ?? [];
  return moduleKeys.map((key) => {
    const [label, address] = modules[key];
    return key === 'learners' && profile
      ? { key, label: 'Learner record', path: profile }
      : { key, label, path: address };
  });
}
