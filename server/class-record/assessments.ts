/*
 * Adds, changes and deletes the assessments of a class record, where one assessment may have a row
 * in several classes under the same id. Each call first opens the class for the term, then checks
 * that the term may still be changed in every class concerned, and only then writes. Changing and
 * deleting share the lookup in `requireItem`; a change adjusts the scores already given before it
 * writes the item's rows, one class at a time. The text left in `call.event.details` describes
 * what was done.
 */
import type { RubricCriterion } from '../../src/class-record/types.ts';
import { upToDateBody } from '../core/changes.ts';
import { isNewer } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound } from '../core/errors.ts';
import { oneOf, optional, readFields, wholeNumber } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { unmarkedDays } from './attendanceScores.ts';
import { components } from './gradingPolicy.ts';
import { countedFields, itemElsewhere, itemFields, type Kind } from './itemFields.ts';
import { type GradeItem, type ItemColumns, insertItem, itemsOf, presentNumbers } from './items.ts';
import { type OpenLoad, requireOwnLoad, requireTaking, requireUnfinalized } from './reach.ts';
import { scoreAnew } from './rubricScores.ts';
import { placesOf, removeItem, scoredIn } from './sharedItems.ts';
import { requireTypedLoad } from './typedLoad.ts';

const term = wholeNumber(1, 3);

export function addItem(call: Call) {
  // The term is read first because the class is opened for one term; the remaining fields are read
  // in `createItem`.
  const { period } = readFields(call.body, { period: term });
  const load = requireTypedLoad(call, period);
  const id = createItem(call, load);
  return { id, unmarked_days: unmarkedDays(call.db, load, id) };
}

/** Answers the id of the new assessment. */
export function createItem(call: Call, load: OpenLoad): number {
  const { source_type, item_scope, component } = readFields(call.body, {
    component: oneOf(...components),
    source_type: optional(oneOf('manual', 'attendance')),
    item_scope: optional(oneOf('shared', 'subsection')),
  });
  const kind: Kind = {
    load_id: load.id,
    period: load.period,
    component,
    source_type: source_type ?? 'manual',
    item_scope: item_scope ?? 'subsection',
  };
  // Only `shared` brings in the other classes. A missing scope counts as `subsection`, so the list
  // stays empty and a single class is checked and written.
  const others = item_scope === 'shared' ? load.classes.filter(({ load_id }) => load_id !== load.id) : [];
  requireTaking(load, call.recordedAt);
  // One finalized class is enough to stop a shared item, so the check covers the own class and the
  // others before anything is inserted.
  requireUnfinalized(call.db, [load.id, ...others.map(({ load_id }) => load_id)], load.period);
  const item = itemFields(call, load, kind);
  call.event.details = `${load.subject_name}, ${load.section_name}: ${item.title}`;
  const shared = others.flatMap((place) => itemElsewhere(call, load, item, place));
  return insertItem(call.db, [item, ...shared], call.recordedAt);
}

export function changeItem(call: Call) {
  const { db, body, formerValues } = call;
  const { load, item, stored, places } = requireItem(call, requireTypedLoad);
  // Late means that the stored row was recorded after the change that is now arriving, as when a
  // device sends it long after it was typed.
  const isLate = isNewer(stored.recorded_at, call.recordedAt, call.now);
  // Earlier clients don't say what their form showed: they would write all of it. Nor does a former teacher replace what the next one has changed.
  if (isLate && (formerValues.size === 0 || !load.present)) return null;
  // A late change that still goes through keeps the stored moment: typed at 8:00 against a row of
  // 9:00, the row stays at 9:00, so a change typed at 8:30 still counts as late.
  const recordedAt = isLate ? stored.recorded_at : call.recordedAt;
  const isCounted = item.source_type === 'attendance';
  const { highest_possible_score } = isCounted ? body : item;
  const upToDate = upToDateBody(call, { ...item, highest_possible_score });
  const fields = itemFields({ ...call, body: upToDate, recordedAt }, load, item);
  // Compares with the stored row, so that only real differences are written. If nothing differs on
  // a manual item, just the moment of recording is renewed.
  const changed = (Object.keys(fields) as (keyof ItemColumns)[]).filter(
    (name) => fields[name] !== stored[name],
  );
  const highest = changed.includes('highest_possible_score')
    ? `, highest score ${stored.highest_possible_score} → ${fields.highest_possible_score}`
    : '';
  call.event.details = `${load.subject_name}, ${load.section_name}: ${fields.title}${highest}`;
  // This has to run before the rows are written below: `changeScores` finds the scores to adjust
  // by the highest score that `grade_items` still holds.
  if (!isCounted && (changed.includes('highest_possible_score') || changed.includes('rubric_criteria')))
    changeScores(call, load, item, places, fields);
  const isMoved = changed.includes('attendance_schedule_id');
  for (const place of places.own) {
    const isHere = place.load_id === load.id;
    // As long as the period itself isn't changed, another class is handed the schedule that its
    // own row already has. Otherwise `undefined` leaves the choice to `itemElsewhere`.
    const counted = isMoved ? undefined : scheduleIn(db, item, place);
    const [own] = isHere ? [fields] : itemElsewhere(call, load, fields, place, counted);
    // In a class that was a colleague's, the rest may be another.
    if (own) writeFields(db, item.id, own, isCounted ? [...changed, ...countedFields] : changed, recordedAt);
  }
  return { unmarked_days: unmarkedDays(db, load, item.id) };
}

/** A score that a learner has brought from a colleague's class keeps the highest score under which it was given there. */
function changeScores(
  call: Call,
  load: OpenLoad,
  item: GradeItem,
  places: ReturnType<typeof placesOf>,
  { highest_possible_score: highest, rubric_criteria }: ItemColumns,
): void {
  const { db, viewer } = call;
  // Picks the scores that follow the item: those without a highest score of their own, where the
  // comparison gives NULL and COALESCE makes it 1, and those whose highest score equals that of
  // one of the own classes. When an item goes from 20 to 30, scores out of 20 are taken, while one
  // brought along as out of 25 is left alone.
  const rows = db.all<{ id: number }>(
    `SELECT learner_id AS id FROM grade_scores
     WHERE item_id = :item AND learner_id IN (SELECT value FROM json_each(:learners))
       AND COALESCE(highest_possible_score IN (SELECT highest_possible_score FROM grade_items
         WHERE id = :item AND load_id IN (SELECT value FROM json_each(:own))), 1)`,
    {
      item: item.id,
      learners: idList(scoredIn(db, viewer, item, places)),
      own: idList(places.own.map(({ load_id }) => load_id)),
    },
  );
  const learners = rows.map(({ id }) => id);
  const criteria: RubricCriterion[] = JSON.parse(String(rubric_criteria));
  // An item with criteria is scored anew first, so that the search for a score above the new
  // maximum looks at the results of that.
  if (criteria.length > 0) {
    const within = `${load.subject_name}, ${load.section_name}, Term ${item.period}`;
    scoreAnew(call, item.id, learners, { title: item.title, within, criteria });
  }
  const scored = { item: item.id, learners: idList(learners), highest };
  // Rows without a highest score of their own keep the NULL.
  db.run(
    `UPDATE grade_scores SET highest_possible_score = :highest
     WHERE item_id = :item AND highest_possible_score IS NOT NULL AND learner_id IN (SELECT value FROM json_each(:learners))`,
    scored,
  );
  // Looks for the best score that exceeds the new maximum; one is enough to refuse the change. The
  // left joins keep a learner who has no place in a class this year, only without a section name.
  const best = db.get<{ score: number; section_name: string | null }>(
    `SELECT g.score, s.section_name FROM grade_scores g
     LEFT JOIN class_places p ON p.learner_id = g.learner_id AND p.school_year_id = :year
     LEFT JOIN sections s ON s.id = p.section_id
     WHERE g.item_id = :item AND g.learner_id IN (SELECT value FROM json_each(:learners)) AND g.score > :highest
     ORDER BY g.score DESC LIMIT 1`,
    { ...scored, year: viewer.school_year_id },
  );
  if (!best) return;
  // Of a shared item, the score may stand in a class record that isn't open.
  const learner = best.section_name ? `A learner of ${best.section_name}` : 'A learner';
  throw invalid({ highest_possible_score: [`${learner} already has a score of ${best.score}.`] });
}

/**
 * Gives `undefined` if the item has no row in that class, and `null` if the row has no schedule.
 */
const scheduleIn = (db: Database, { id }: GradeItem, { load_id }: { load_id: number }) =>
  db.get<{ id: number | null }>(
    'SELECT attendance_schedule_id AS id FROM grade_items WHERE id = ? AND load_id = ?',
    [id, load_id],
  )?.id;

function writeFields(
  db: Database,
  id: number,
  fields: ItemColumns,
  names: readonly (keyof ItemColumns)[],
  recorded_at: string,
): void {
  // The column names go into the statement as text and must therefore come from `ItemColumns`; the
  // values are bound. Each piece ends in its own comma, so an empty list still leaves a valid
  // statement that sets `recorded_at` alone.
  const values = Object.fromEntries(names.map((name) => [name, fields[name]]));
  const written = Object.keys(values).map((name) => `${name} = :${name}, `);
  db.run(
    `UPDATE grade_items SET ${written.join('')}recorded_at = :recorded_at
     WHERE id = :id AND load_id = :load`,
    { ...values, id, load: fields.load_id, recorded_at },
  );
}

/** The scores go with it. */
export function deleteItem(call: Call) {
  // Deleting opens the class through `requireOwnLoad`, while a change goes through
  // `requireTypedLoad`.
  const { load, item, places } = requireItem(call, requireOwnLoad);
  removeItem(call.db, call.viewer, item, places);
  call.event.details = `${load.subject_name}, ${load.section_name}: ${item.title}`;
  return null;
}

/** The assessment that the path names, in a term that may still change, and where else it stands. */
function requireItem<Load extends OpenLoad>(call: Call, open: (call: Call, period: number) => Load) {
  const { db } = call;
  const sent = pathId(call, 'item');
  // The id in the path is first passed through `presentNumbers`; all that follows uses the
  // resulting number, not the one sent.
  const id = presentNumbers(db, [sent])(sent);
  const known = db.get<{ period: number }>('SELECT period FROM grade_items WHERE id = ?', [id]);
  // Which class may be opened depends on the term, so the item's period is looked up beforehand.
  // An unknown id skips both steps and ends in the same error as an item that isn't in the opened
  // class.
  const load = known && open(call, known.period);
  const item = load && itemsOf(db, load).find((entry) => entry.id === id);
  if (!item) throw notFound('This assessment was not found.');
  requireTaking(load, call.recordedAt);
  const places = placesOf(db, item, load, call);
  // Checks every class in `places.own`, since a change or a deletion can reach all of them.
  requireUnfinalized(
    db,
    places.own.map(({ load_id }) => load_id),
    item.period,
  );
  const stored = db.get<ItemColumns & { recorded_at: string }>(
    'SELECT * FROM grade_items WHERE id = ? AND load_id = ?',
    [id, load.id],
  );
  if (!stored) throw notFound('This assessment was not found.');
  return { load, item, stored, places };
}
