/*
 * Reads the learner support report and posts decisions on its recommendations, both beneath one
 * path.
 */
import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { Scope } from '../ReportPage';
import type { DecisionStatus, LearnerSupportReport, SupportRecommendation } from './records';

/**
 * A decision for learner 7 on the key missed/days goes to this path plus
 * /7/recommendations/missed%2Fdays; the escaping keeps the key in one segment.
 */
const path = '/tavrel/learner-support-monitoring';

export async function getLearnerSupport(params: Scope, signal: AbortSignal): Promise<LearnerSupportReport> {
  return unwrapResponseData(await apiClient.get(path, { params, signal }));
}

/**
 * What the user fills in; the snapshot joins it only when the request is made.
 */
export type SupportDecision = { decision: DecisionStatus; reason: string; defer_until: string };

/** The server refuses a decision about evidence that is no longer what its user has seen. */
export const recordRecommendationDecision = (
  learner: number,
  snapshot: SupportRecommendation,
  decision: SupportDecision,
  options?: SaveOptions,
) =>
  apiClient.post(
    `${path}/${learner}/recommendations/${encodeURIComponent(snapshot.key)}`,
    { ...decision, snapshot },
    options,
  );
