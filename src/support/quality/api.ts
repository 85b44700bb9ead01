/*
 * Reads and writes the two corrections that hang off one data-quality finding, its teacher load
 * and its recommendation. Both kinds take their address from one builder, so a read and the write
 * that follows it meet at the same place. The reads unwrap the reply to its data, while the writes
 * hand back what the client gives.
 */
import { apiClient } from '@/app/http/apiClient';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { FindingRecommendation, TeacherLoad, TeacherLoadCorrection } from '../dataQuality';

/**
 * The id is encoded so that it stays one segment of the path: `a/b` becomes `a%2Fb` and cannot add
 * a level to the address.
 */
const pathOf = (finding: string, what: 'correction' | 'recommendation') =>
  `/tavrel/data-quality/issues/${encodeURIComponent(finding)}/${what}`;

export async function getTeacherLoadCorrection(finding: string): Promise<TeacherLoadCorrection> {
  return unwrapResponseData(await apiClient.get(pathOf(finding, 'correction')));
}

export const putTeacherLoadCorrection = (finding: string, load: Draft<TeacherLoad>, options?: SaveOptions) =>
  apiClient.put(pathOf(finding, 'correction'), load, options);

export async function getFindingRecommendation(finding: string): Promise<FindingRecommendation> {
  return unwrapResponseData(await apiClient.get(pathOf(finding, 'recommendation')));
}

/**
 * The part of the guidance that is sent back; its list of modules and its `can_edit` flag are only
 * read.
 */
export type RecommendationForm = Pick<FindingRecommendation, 'recommendation' | 'module_key'>;

export const putFindingRecommendation = (finding: string, form: RecommendationForm, options?: SaveOptions) =>
  apiClient.put(pathOf(finding, 'recommendation'), form, options);
