/*
 * Reads and saves the school's own advice about one finding. Saving goes through recommendationOf
 * first, so it needs a finding that the viewer can see at that moment.
 */
import type { FindingRecommendation } from '../../../src/support/dataQuality.ts';
import { upToDateBody } from '../../core/changes.ts';
import { notFound } from '../../core/errors.ts';
import { oneOf, optional, readFields, text } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { checkRecords, scopeOf } from './checks.ts';
import { savedRecommendations } from './findings.ts';
import { moduleKeys, modulesFor } from './modules.ts';

/** Whose word on what is to be done counts for the others. */
export const recommenders = [
  'tavrel.master_data.write',
  'tavrel.schedules.write',
  'tavrel.section_enrollment.write',
] as const;

/** The finding of the path, as long as it is in the viewer's own report. */
export function recommendationOf(call: Call): FindingRecommendation {
  // The checks run again for this viewer. A finding that has been mended, or that belongs to a
  // section outside the scope, is therefore not found, even if advice for it is stored.
  const results = checkRecords(scopeOf(call));
  const { id = '' } = call.params;
  const result = results.find(({ found }) => found.some((finding) => finding.id === id));
  const finding = result?.found.find((one) => one.id === id);
  if (!finding || !result) {
    throw notFound('This finding is no longer in your report. Refresh the checks to see what is left.');
  }
  const saved = savedRecommendations(call).get(id);
  // Without saved advice, the text is empty and the module is the one of the rule that made the
  // finding.
  return {
    recommendation: saved?.recommendation ?? '',
    module_key: saved?.module_key ?? result.rule.module,
    modules: modulesFor(finding),
    can_edit: recommenders.some((right) => call.viewer.capabilities.has(right)),
  };
}

export function saveRecommendation(call: Call): null {
  const { db, viewer, params } = call;
  const stored = recommendationOf(call);
  const values = readFields(upToDateBody(call, stored), {
    recommendation: optional(text(3_000), ''),
    module_key: optional(oneOf(...moduleKeys), 'interventions'),
  });
  // The primary key lets a second save replace the first. Saving an empty text keeps the row and
  // its module, while the report goes back to the rule's action.
  db.run(
    `INSERT OR REPLACE INTO finding_recommendations VALUES
       (:school, :year, :finding, :recommendation, :module_key)`,
    { ...values, finding: params.id ?? '', school: viewer.school_id, year: viewer.school_year_id },
  );
  return null;
}
