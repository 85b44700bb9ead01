import { ShownError } from '@/app/http/reply';
import { collectRecordIds } from '../../listPage';
import { printSlips } from '../../printSlips';
import { loadBorrowingSlips } from '../../slips/borrowingSlips';
import type { SlipDocument } from '../../slips/slipDocument';

/** A list of requests under the filters of its page. */
export type SlipSource = Parameters<typeof collectRecordIds>[0];

/** The slips of all requests in these lists, one for each. */
export async function loadSlipsForSources(
  sources: readonly SlipSource[],
  school: SlipDocument['school'],
): Promise<SlipDocument[]> {
  const lists = await Promise.all(sources.map(collectRecordIds));
  const ids = [...new Set(lists.flat())];
  if (ids.length === 0) throw new ShownError('No borrowing transactions were found for this scope.');
  return loadBorrowingSlips(ids, school);
}

export const printAllSlipsPdf = (
  sources: readonly SlipSource[],
  school: SlipDocument['school'],
  filename: string,
) => printSlips(loadSlipsForSources(sources, school), { pdf: true, filename });
