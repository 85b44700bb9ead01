import type { Routes } from '../core/api.ts';
import { everyone, holders, lenders } from '../core/callers.ts';
import { RequestError } from '../core/errors.ts';
import { ids, oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { libraryRoutes } from './library.ts';
import { inventoryLocations } from './locations.ts';
import { learnerInventory } from './people.ts';

/** From which stages a decision leads where. */
const decisions = {
  release: { from: ['approved'], to: 'released', condition: 'release_condition' },
  discard: { from: ['approved'], to: 'discarded', condition: null },
  approve: { from: ['released', 'return_requested'], to: 'returned', condition: 'return_condition' },
  reject: { from: ['return_requested'], to: 'released', condition: null },
} as const;

type Decision = keyof typeof decisions;

export const resourcesRoutes: Routes = {
  ...libraryRoutes,
  'GET /inventory/locations': holders('inventory.read', 'tavrel.master_data.write')(inventoryLocations),
  'GET /inventory/people/student/:id': everyone(learnerInventory),
  'POST /borrowing/releases/bulk': lenders((call) =>
    decideMany(call, { release: 'release', discard: 'discard' }),
  ),
  'POST /borrowing/releases/:id': lenders((call) => decideOne(call, 'release')),
  'POST /borrowing/releases/:id/discard': lenders((call) => decideOne(call, 'discard')),
  'POST /borrowing/returns/bulk': lenders((call) =>
    decideMany(call, { approve: 'approve', discard: 'reject' }),
  ),
  'POST /borrowing/returns/:id': lenders((call) => decideOne(call, 'approve')),
  'POST /borrowing/returns/:id/reject': lenders((call) => decideOne(call, 'reject')),
};

function decideOne(call: Call, decision: Decision) {
  const requestId = pathId(call);
  if (!apply(call, requestId, decision)) {
    throw new RequestError(422, 'This request is no longer at the stage that this step needs.');
  }
  return { id: requestId, stage: decisions[decision].to };
}

function decideMany(call: Call, actions: Record<string, Decision>) {
  const chosen = readFields(call.body, { action: oneOf(...Object.keys(actions)), ids });
  const decision = actions[chosen.action];
  const processed = decision ? chosen.ids.filter((requestId) => apply(call, requestId, decision)).length : 0;
  return { processed_count: processed, failed_count: chosen.ids.length - processed };
}

function apply({ db, viewer, body, recordedAt }: Call, requestId: number, decision: Decision): boolean {
  const { from, to, condition } = decisions[decision];
  const { remarks } = readFields(body, { remarks: optional(text(1_000)) });
  const noted = condition && readFields(body, { [condition]: optional(text(1_000)) })[condition];
  const { changes } = db.run(
    `UPDATE borrowing_requests SET stage = :to, remarks = COALESCE(:remarks, remarks), recorded_at = :recordedAt
       ${condition ? `, ${condition} = :noted` : ''}
     WHERE id = :id AND school_id = :school AND stage IN (SELECT value FROM json_each(:from))`,
    {
      id: requestId,
      school: viewer.school_id,
      from: JSON.stringify(from),
      to,
      remarks,
      recordedAt,
      ...(condition ? { noted: noted ?? null } : {}),
    },
  );
  return changes > 0;
}
