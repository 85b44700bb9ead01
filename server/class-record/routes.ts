import type { Routes } from '../core/api.ts';
import type { SqlValue } from '../core/database.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { date, id, listOf, number, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import { type Call, pathId } from '../core/request.ts';
import { idList, reachesSchool, sectionsInReach } from '../directory/reach.ts';
import { rosterOf } from '../directory/roster.ts';

export const classRecordRoutes: Routes = {
  'GET /tavrel/loads': listLoads,
  'GET /tavrel/class-records/:load': readClassRecord,
  'PUT /tavrel/class-records/:load/scores': saveScores,
  'PUT /tavrel/class-records/:load/weights': saveWeights,
  'POST /tavrel/class-records/:load/items': addItem,
  'PUT /tavrel/class-records/:load/items/:item': changeItem,
};

type Load = {
  id: number;
  section_id: number;
  section_name: string;
  base_name: string;
  grade_level: number;
  subject_id: number;
  subject_name: string;
  subject_code: string;
  offered_terms: string;
  teacher_id: number;
  teacher: string;
  school_year: string;
};

/** The teaching loads that the viewer may open: a teacher's own ones and, for advisers, those of their class. */
function loadsInReach({ db, viewer }: Call): Load[] {
  if (!viewer.flags.has('view_tavrel_record')) return [];
  return db.all<Load>(
    `SELECT l.*, s.section_name, s.base_name, g.level AS grade_level, y.label AS school_year,
       b.name AS subject_name, b.code AS subject_code, b.offered_terms, t.firstname || ' ' || t.lastname AS teacher
     FROM teaching_loads l
     JOIN sections s ON s.id = l.section_id
     JOIN school_years y ON y.id = s.school_year_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN subjects b ON b.id = l.subject_id
     JOIN teachers t ON t.id = l.teacher_id
     WHERE s.id IN (SELECT value FROM json_each(:sections))
       AND (:everyone OR l.teacher_id = :teacher OR (:advises AND s.adviser_id = :teacher))
     ORDER BY g.level, s.section_name, b.name`,
    {
      sections: idList(sectionsInReach(db, viewer).map((section) => section.id)),
      everyone: reachesSchool(viewer),
      advises: viewer.reach.has('advisory'),
      teacher: viewer.account.teacher_id,
    },
  );
}

function listLoads(call: Call) {
  const data = loadsInReach(call).flatMap((load) =>
    (JSON.parse(load.offered_terms) as number[]).map((period) => ({ ...loadRecord(load), period })),
  );
  return { data };
}

function loadRecord(load: Load) {
  const { id: loadId, section_id, subject_id, teacher, teacher_id, school_year } = load;
  const section = {
    level: load.grade_level,
    grade: load.grade_level,
    base: load.base_name,
    name: load.section_name,
  };
  const subject = { id: subject_id, name: load.subject_name, code: load.subject_code };
  return { id: loadId, section_id, section, subject_id, subject, teacher, teacher_id, school_year };
}

function requireLoad(call: Call): Load {
  const loadId = pathId(call, 'load');
  const load = loadsInReach(call).find((entry) => entry.id === loadId);
  if (!load) throw notFound('This class record was not found.');
  return load;
}

function requireOwnLoad(call: Call): Load {
  const load = requireLoad(call);
  if (!mayEdit(call, load)) throw forbidden('Only the subject teacher may change this class record.');
  return load;
}

function mayEdit({ viewer }: Call, load: Load): boolean {
  return viewer.capabilities.has('tavrel.encode') && load.teacher_id === viewer.account.teacher_id;
}

const term = wholeNumber(1, 3);

function readClassRecord(call: Call) {
  const load = requireLoad(call);
  const period = readFields(call.query, { period: optional(term) }).period ?? 1;
  return classRecord(call, load, period);
}

function classRecord(call: Call, load: Load, period: number) {
  const { db } = call;
  const items = db.all<{ id: number }>(
    'SELECT * FROM grade_items WHERE load_id = ? AND period = ? ORDER BY id',
    [load.id, period],
  );
  const scores = db.all<{ item_id: number; learner_id: number; score: number }>(
    `SELECT s.* FROM grade_scores s JOIN grade_items i ON i.id = s.item_id
     WHERE i.load_id = ? AND i.period = ? AND s.score IS NOT NULL`,
    [load.id, period],
  );
  const weights = db.get(
    'SELECT written_work, performance_task, quarterly_exam FROM load_weights WHERE load_id = ? AND period = ?',
    [load.id, period],
  );
  return {
    load: loadRecord(load),
    period: { number: period, label: `Term ${period}`, uses_terms: true },
    weights: weights ?? null,
    items,
    students: rosterOf(db, load.section_id).map((learner) => ({
      ...learner,
      scores: Object.fromEntries(
        scores
          .filter((entry) => entry.learner_id === learner.id)
          .map((entry) => [entry.item_id, entry.score]),
      ),
    })),
    can_edit: mayEdit(call, load),
  };
}

function saveScores(call: Call) {
  const { db, body, recordedAt } = call;
  const load = requireOwnLoad(call);
  const { period, scores } = readFields(body, {
    period: term,
    scores: listOf({ student_id: id, grade_item_id: id, score: optional(number(0, 10_000)) }, 20_000),
  });
  const record = classRecord(call, load, period);
  const items = new Set(record.items.map((item) => item.id));
  const learners = new Set(record.students.map((learner) => learner.id));
  if (scores.some((entry) => !items.has(entry.grade_item_id) || !learners.has(entry.student_id))) {
    throw invalid({ scores: ['A score belongs to another class record.'] });
  }
  for (const { grade_item_id, student_id, score } of scores) {
    const key = { item_id: grade_item_id, learner_id: student_id };
    storeNewest(db, 'grade_scores', key, { score }, recordedAt);
  }
  return classRecord(call, load, period);
}

function saveWeights(call: Call) {
  const load = requireOwnLoad(call);
  const share = number(0, 100);
  const { period, ...weights } = readFields(call.body, {
    period: term,
    written_work: share,
    performance_task: share,
    quarterly_exam: share,
  });
  storeNewest(call.db, 'load_weights', { load_id: load.id, period }, weights, call.recordedAt);
  return null;
}

function itemFields(call: Call): Record<string, SqlValue> {
  return readFields(call.body, {
    period: term,
    component: text(40),
    title: text(),
    highest_possible_score: number(1, 10_000),
    date_given: optional(date),
  });
}

function addItem(call: Call) {
  const load = requireOwnLoad(call);
  const { id: itemId } = call.db.run(
    `INSERT INTO grade_items (load_id, period, component, title, highest_possible_score, date_given, recorded_at)
     VALUES (:load_id, :period, :component, :title, :highest_possible_score, :date_given, :recorded_at)`,
    { ...itemFields(call), load_id: load.id, recorded_at: call.recordedAt },
  );
  return { id: itemId };
}

function changeItem(call: Call) {
  const load = requireOwnLoad(call);
  const item = { id: pathId(call, 'item'), load_id: load.id };
  const known = call.db.get('SELECT 1 FROM grade_items WHERE id = :id AND load_id = :load_id', item);
  if (!known) throw notFound('This assessment was not found.');
  call.db.run(
    `UPDATE grade_items SET period = :period, component = :component, title = :title,
       highest_possible_score = :highest_possible_score, date_given = :date_given, recorded_at = :recorded_at
     WHERE id = :id AND load_id = :load_id AND recorded_at <= :recorded_at`,
    { ...itemFields(call), ...item, recorded_at: call.recordedAt },
  );
  return null;
}
