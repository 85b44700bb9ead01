/*
 * Maps the health requests to their handlers and puts a check of permissions in front of each one
 * listed here. Services, medicines and settings bring route tables of their own, which are merged
 * in at the end. Reading, measuring, keeping and managing are separate groups, so a handler's
 * wrapper decides who gets as far as its code.
 */
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { manilaDate } from '../core/clock.ts';
import { lasting } from '../core/lasting.ts';
import { isNoMore, undoable } from '../core/undoable.ts';
import { learnerHealth } from './learnerHealth.ts';
import { medicineRoutes } from './medicines.ts';
import { approveAll, deleteMeasurement, resetEdits, reviewMeasurement } from './reviewMeasurement.ts';
import { addMeasurement, bmiPreview, changeMeasurement } from './saveMeasurement.ts';
import { serviceRoutes } from './services.ts';
import { healthSettingsRoutes } from './settings.ts';
import { healthWorkspace } from './workspace.ts';

const readers = holders('view_health');
/**
 * Staff and learners share these routes. The handlers that save tell them apart and send a
 * learner's values to review.
 */
const measurers = holders('edit_health_scope', 'self_measure_health');
const keepers = holders('edit_health_scope');
const managers = holders('manage_health');

/**
 * Of the routes spelled out here, only adding a measurement can be undone. A key repeated in a
 * table spread further down would replace the one above.
 */
export const healthRoutes: Routes = {
  'GET /health/workspace': readers(
    lasting('health', healthWorkspace, ({ now }) => ({ today: manilaDate(now) })),
  ),
  'GET /health/students/:id': readers(learnerHealth),
  'GET /health/bmi-preview': measurers(bmiPreview),
  'POST /health/records': undoable(
    measurers(addMeasurement),
    isNoMore('health_measurements', "review_status <> 'rejected'"),
  ),
  'POST /health/records/approve-all': managers(approveAll),
  'PUT /health/records/:id': measurers(changeMeasurement),
  'DELETE /health/records/:id': keepers(deleteMeasurement),
  'POST /health/records/:id/review': managers(reviewMeasurement),
  'POST /health/records/:id/reset-edits': managers(resetEdits),
  ...serviceRoutes,
  ...medicineRoutes,
  ...healthSettingsRoutes,
};
