/*
 * Ties each address of the governance pages to its handler, wrapped in the check of who may call
 * it. A request passes that check first and reaches the handler only if the caller belongs to the
 * group. Two reports also go through lasting, each with a function that derives a day from the
 * time of the call.
 */
import type { Routes } from '../../core/api.ts';
import { auditReaders, holders, managers, staff } from '../../core/callers.ts';
import { manilaDate } from '../../core/clock.ts';
import { addDays } from '../../core/dates.ts';
import { lasting } from '../../core/lasting.ts';
import type { Call } from '../../core/request.ts';
import { planning } from '../../scheduling/planners.ts';
import { dataFreshness } from './freshness/report.ts';
import { interventionReport, recorders } from './interventions/report.ts';
import { addIntervention, changeIntervention } from './interventions/save.ts';
import { decideRecommendation } from './learnerSupport/decide.ts';
import { learnerSupport } from './learnerSupport/report.ts';
import { readinessReport } from './readiness/report.ts';
import { reconcile, reconciliation } from './reconciliation/reconciliation.ts';
import { researchReport } from './research/report.ts';
import { addMeasurement, changeMeasurement } from './research/save.ts';
import { synchronizationLedger } from './synchronization/ledger.ts';
import { retryChange } from './synchronization/retry.ts';

/** Today's marks come in all day, and count from tomorrow on. */
const untilYesterday = ({ now }: Call) => ({ until: addDays(manilaDate(now), -1) });

/**
 * Names the current day in Manila, so its value changes at midnight there. On the 6th it gives the
 * 6th, while untilYesterday gives the 5th.
 */
const today = ({ now }: Call) => ({ today: manilaDate(now) });
/**
 * Built once because two routes need the same readers.
 */
const indicatorReaders = holders('view_statistics', 'view_audit_logs');

/**
 * Reading is often open to more people than writing: staff see the contradicting classes, but
 * settling one takes the planning capability, the same one that sets can_decide in the report. The
 * measurements work alike, with managers behind both the writing routes and can_edit. A change to
 * one of these guards needs the same change in its report, or the page would offer what the server
 * refuses.
 */
export const governanceRoutes: Routes = {
  'GET /tavrel/learner-support-monitoring': staff(lasting('learner support', learnerSupport, untilYesterday)),
  'POST /tavrel/learner-support-monitoring/:id/recommendations/:key': staff(decideRecommendation),
  'GET /tavrel/reconciliation': staff(reconciliation),
  'POST /tavrel/reconciliation/:id': holders(planning)(reconcile),
  'GET /tavrel/interventions': indicatorReaders(lasting('interventions', interventionReport, today)),
  'POST /tavrel/interventions': holders(...recorders)(addIntervention),
  'PUT /tavrel/interventions/:id': indicatorReaders(changeIntervention),
  'GET /tavrel/synchronization': staff(synchronizationLedger),
  'POST /tavrel/synchronization/:id/retry': staff(retryChange),
  'GET /tavrel/data-freshness': staff(dataFreshness),
  'GET /tavrel/research-evaluations': auditReaders(researchReport),
  'POST /tavrel/research-evaluations': managers(addMeasurement),
  'PUT /tavrel/research-evaluations/:id': managers(changeMeasurement),
  'GET /tavrel/ai-readiness': auditReaders(readinessReport),
};
