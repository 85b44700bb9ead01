import { ShownError } from '@/app/http/reply';
import { buildInventorySlip } from '../../slips/inventorySlip';
import type { SlipDocument } from '../../slips/slipDocument';
import { getOwnBorrowing } from '../api';

/** The slip as the request stands now, with what was found at its release and return. */
export async function ownSlip(id: number, school: SlipDocument['school']): Promise<SlipDocument[]> {
  const { request } = await getOwnBorrowing(id);
  if (!request) throw new ShownError('This borrowing request could not be loaded.');
  return [await buildInventorySlip(request, school)];
}
