import type { Routes } from '../core/api.ts';
import { calendarRoutes } from './calendarRoutes.ts';
import { programRoutes } from './classPrograms.ts';

export const schedulingRoutes: Routes = { ...programRoutes, ...calendarRoutes };
