/*
 * Binds the paths of class records to their handlers and answers the two reads here. Both reads
 * rest on the access rules of reach.ts: the list leaves out what is closed to the viewer, whereas
 * a single record throws. The writes go straight to handlers of other modules.
 */
import type { LoadList } from '../../src/class-record/types.ts';
import type { Routes } from '../core/api.ts';
import { encoders, everyone } from '../core/callers.ts';
import { optional, readFields, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { listedName } from '../directory/reach.ts';
import { addItem, changeItem, deleteItem } from './assessments.ts';
import { classRecord, loadRecord } from './classRecord.ts';
import { importScores } from './exams.ts';
import { loadToOpen } from './loadToOpen.ts';
import { formerIds, loadsInReach, requireLoad } from './reach.ts';
import { saveScores } from './scores.ts';
import { saveWeights, setFinalization, setPublication } from './termSettings.ts';

export const classRecordRoutes: Routes = {
  'GET /tavrel/loads': everyone(listLoads),
  'GET /tavrel/class-records/:load': everyone(readClassRecord),
  'PUT /tavrel/class-records/:load/scores': encoders(saveScores),
  'PUT /tavrel/class-records/:load/weights': encoders(saveWeights),
  'PUT /tavrel/class-records/:load/finalization': encoders(setFinalization),
  'PUT /tavrel/class-records/:load/publication': encoders(setPublication),
  'POST /tavrel/class-records/:load/items': encoders(addItem),
  'PUT /tavrel/class-records/:load/items/:item': encoders(changeItem),
  'DELETE /tavrel/class-records/:load/items/:item': encoders(deleteItem),
  'POST /tavrel/exams/import-scores': encoders(importScores),
};

/**
 * Shared by both reads: 1 to 3, or nothing.
 */
const term = optional(wholeNumber(1, 3));

/** All terms, unless one is asked for. */
function listLoads(call: Call): LoadList {
  const { requested_period } = readFields(call.query, { requested_period: term });
  const loads = loadsInReach(call, { ofFormerToo: true }).filter(
    ({ period }) => !requested_period || period === requested_period,
  );
  // Chosen after the filter, so that it comes from the asked term.
  const first = loadToOpen(call, loads);
  // A record has one load for each term, so all of its terms move to the front together: of ids 4,
  // 7, 4 with 7 first, the order is 7, 4, 4. Without a first one, all stay here in their order.
  const others = loads.filter(({ id }) => id !== first?.load);
  const former = formerIds(call.db);
  return {
    data: [...loads.filter(({ id }) => id === first?.load), ...others].map((load) => ({
      ...loadRecord({ ...load, section_name: listedName(load) }),
      ...(former.has(load.id) && { former_ids: former.get(load.id) }),
    })),
    opens_first: first,
  };
}

function readClassRecord(call: Call) {
  const { period } = readFields(call.query, { period: term });
  // A term without the subject falls back to an open one; a term that has it but is closed to the
  // viewer throws.
  return classRecord(call, requireLoad(call, period ?? undefined));
}
