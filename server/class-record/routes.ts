import type { LoadList } from '../../src/class-record/types.ts';
import type { Routes } from '../core/api.ts';
import { encoders, everyone } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { optional, readFields, wholeNumber } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { listedName } from '../directory/reach.ts';
import { addItem, changeItem, deleteItem } from './assessments.ts';
import { classRecord, loadRecord } from './classRecord.ts';
import { importScores } from './exams.ts';
import { loadToOpen } from './loadToOpen.ts';
import { loadsInReach, requireLoad } from './reach.ts';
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

const term = optional(wholeNumber(1, 3));

/** All terms, unless one is asked for. */
function listLoads(call: Call): LoadList {
  const { requested_period } = readFields(call.query, { requested_period: term });
  const loads = loadsInReach(call, { ofFormerToo: true }).filter(
    ({ period }) => !requested_period || period === requested_period,
  );
  const first = loadToOpen(call, loads);
  const others = loads.filter(({ id }) => id !== first?.load);
  const formerIds = formerIdsOf(call.db);
  return {
    data: [...loads.filter(({ id }) => id === first?.load), ...others].map((load) => {
      const former_ids = formerIds.get(load.id);
      return {
        ...loadRecord({ ...load, section_name: listedName(load) }),
        ...(former_ids && { former_ids }),
      };
    }),
    opens_first: first,
  };
}

/** Of the records that several teachers have had, what each of these had as an id of its own in earlier releases. */
function formerIdsOf(db: Database): Map<number, number[]> {
  const rows = db.all<{ id: number; former: string }>(
    `SELECT r.id, json_group_array(l.id) AS former FROM class_records r
     JOIN teaching_loads l ON l.section_id = r.section_id AND l.subject_id = r.subject_id AND l.id <> r.id GROUP BY r.id`,
  );
  return new Map(rows.map(({ id, former }) => [id, JSON.parse(former)]));
}

function readClassRecord(call: Call) {
  const { period } = readFields(call.query, { period: term });
  return classRecord(call, requireLoad(call, period ?? undefined));
}
