/*
 * Loads borrowing requests in batches and builds an inventory slip from each. One failure rejects
 * the whole call, so the caller gets all the slips or none.
 */
import { ShownError } from '@/app/http/reply';
import { getBorrowing } from '../borrowing/api';
import { buildInventorySlip } from './inventorySlip';
import type { SlipDocument } from './slipDocument';

/**
 * The most requests under way at once: 30 ids go as 12, 12 and 6.
 */
const together = 12;

/** The slips of requests, in the order of their ids. */
export async function loadBorrowingSlips(
  ids: readonly number[],
  school: SlipDocument['school'],
): Promise<SlipDocument[]> {
  async function load(id: number): Promise<SlipDocument> {
    const request = await getBorrowing('requests', id);
    if (!request) throw new ShownError(`Request #${id} could not be loaded, so no slip was prepared.`);
    return buildInventorySlip(request, school);
  }
  const slips: SlipDocument[] = [];
  for (let at = 0; at < ids.length; at += together) {
    // Promise.all returns results in the order of its input, whichever request finishes first.
    slips.push(...(await Promise.all(ids.slice(at, at + together).map(load))));
  }
  return slips;
}
