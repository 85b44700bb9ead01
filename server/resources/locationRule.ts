import { boundaryOf } from '../attendance/boundary.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';

/** For a device that has no position: whether the school lends from anywhere. */
export const locationRuleRoutes: Routes = {
  'GET /borrowing/location-rule': everyone(({ db, viewer }) => ({
    needs_location: boundaryOf(db, viewer.school_id)?.enabled ?? false,
  })),
};
