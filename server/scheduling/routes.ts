/*
 * Joins the route tables of the scheduling modules into the single one that this module exports.
 */
import type { Routes } from '../core/api.ts';
import { calendarRoutes } from './calendarRoutes.ts';
import { programRoutes } from './classPrograms.ts';
import { conflictRoutes } from './conflicts.ts';
import { programReviewRoutes } from './programReview.ts';
import { scheduleRoutes } from './schedules.ts';
import { subjectPlanRoutes } from './subjectPlan.ts';
import { suggestionRoutes } from './suggestions.ts';

/**
 * Where two tables share a key, the one spread later wins.
 */
export const schedulingRoutes: Routes = {
  ...programRoutes,
  ...scheduleRoutes,
  ...subjectPlanRoutes,
  ...suggestionRoutes,
  ...conflictRoutes,
  ...programReviewRoutes,
  ...calendarRoutes,
};
