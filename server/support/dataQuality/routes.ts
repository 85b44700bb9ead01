/*
 * Binds the data quality routes to their handlers and names for each the holders it is meant for.
 * Reading asks for the same permission throughout, while the two ways of writing name their own.
 */
import type { Routes } from '../../core/api.ts';
import { holders } from '../../core/callers.ts';
import { id, optional, readFields } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { ownSections } from '../../directory/ownSections.ts';
import { attendanceFindings } from '../attendanceFindings.ts';
import { correctLoad, loadCorrection } from './loadCorrection.ts';
import { recommendationOf, recommenders, saveRecommendation } from './recommendations.ts';
import { dataQuality } from './report.ts';

const readers = holders('view_statistics');

export const dataQualityRoutes: Routes = {
  'GET /tavrel/data-quality': readers(report),
  'GET /tavrel/data-quality/issues/:id/correction': readers(loadCorrection),
  'PUT /tavrel/data-quality/issues/:id/correction': holders('tavrel.schedules.write')(correctLoad),
  'GET /tavrel/data-quality/issues/:id/recommendation': readers(recommendationOf),
  'PUT /tavrel/data-quality/issues/:id/recommendation': holders(...recommenders)(saveRecommendation),
};

/**
 * With a student_id the answer carries just the attendance findings for that learner under issues;
 * without one it is the whole report. Both shapes leave through the same route, so the caller has
 * to know which one it asked for.
 */
function report(call: Call) {
  const { student_id } = readFields(call.query, { student_id: optional(id) });
  return student_id ? { issues: attendanceFindings(call, ownSections(call), student_id) } : dataQuality(call);
}
