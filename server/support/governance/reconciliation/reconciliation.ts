/*
 * Reports the schedule conflicts of the viewer's classes with what was decided about them, and
 * carries out a new decision. Conflicts come fresh from the class program and decisions from
 * schedule_decisions; the two meet by the key of the conflict. reconcile finds the case by its id,
 * checks the chosen records, changes the schedules if the action asks for it, and only then writes
 * the decision down. Decisions are added, not overwritten, and the latest one for a key counts.
 */
import { findScheduleOverlaps } from '../../../../src/scheduling/scheduleOverlaps.ts';
import type {
  ReconciliationDecision,
  ReconciliationReport,
} from '../../../../src/support/governance/reconciliation/records.ts';
import { invalid, RequestError } from '../../../core/errors.ts';
import { id, oneOf, optional, readFields } from '../../../core/fields.ts';
import type { Call } from '../../../core/request.ts';
import type { Conflict } from '../../../scheduling/conflicts.ts';
import { changeClass, takeOut } from '../../../scheduling/planClass.ts';
import { planning, requirePlanned } from '../../../scheduling/planners.ts';
import { moveClasses } from '../../../scheduling/rooms.ts';
import { requireSchedule, storedRowsOf } from '../../../scheduling/storedClass.ts';
import type { PlannedClass } from '../../../scheduling/timetable.ts';
import { atLeast } from '../reason.ts';
import { caseOf, classTitle, type LastDecision, openConflicts } from './cases.ts';

/**
 * Limits the history alone; the open cases are listed in full.
 */
const mostShown = 100;

/** Class schedules that contradict each other, and what was decided before. */
export function reconciliation(call: Call): ReconciliationReport {
  const { db, viewer } = call;
  // A decided conflict stays in the list as resolved for as long as its classes still overlap, as
  // after select_authoritative, which leaves the schedules as they are.
  const decided = lastDecisions(call);
  return {
    cases: openConflicts(call).map((conflict) => caseOf(conflict, decided.get(conflict.key))),
    history: db.all<ReconciliationDecision>(
      `SELECT d.id, d.title, d.action, d.reason, u.spoken_name AS actor_name, d.decided_at AS created_at
       FROM schedule_decisions d LEFT JOIN users u ON u.id = d.decided_by
       WHERE d.school_id = ? AND d.school_year_id = ? ORDER BY d.id DESC LIMIT ?`,
      [viewer.school_id, viewer.school_year_id, mostShown],
    ),
    can_decide: viewer.capabilities.has(planning),
  };
}

/** Those that still wait for someone. */
export function undecidedConflicts(call: Call): Conflict[] {
  const decided = lastDecisions(call);
  // Only the key counts here, not the id of the case, so a decided conflict doesn't come back as
  // waiting when a detail of its records changes.
  return openConflicts(call).filter(({ key }) => !decided.has(key));
}

/**
 * In SQLite, plain columns beside a single MAX come from the row that holds the maximum, so action
 * and reason belong to the newest decision. If 12-40 was decided in rows 3 and 7, the map holds
 * row 7 with its own reason.
 */
function lastDecisions({ db, viewer }: Call): Map<string, LastDecision> {
  const rows = db.all<LastDecision>(
    `SELECT MAX(id) AS id, records_key, action, reason FROM schedule_decisions
     WHERE school_id = ? AND school_year_id = ? GROUP BY records_key`,
    [viewer.school_id, viewer.school_year_id],
  );
  return new Map(rows.map((row) => [row.records_key, row]));
}

/** Settles a case as its page showed it; once a colleague has changed something about it, it is another one. */
export function reconcile(call: Call): null {
  const { db, viewer, now, params, body } = call;
  const decided = lastDecisions(call);
  // The id can't be looked up anywhere: it is worked out again for each open conflict and
  // compared. A conflict that has ended, has changed, was decided on meanwhile or doesn't concern
  // the viewer gives no match, and so a 409.
  const conflict = openConflicts(call).find((one) => caseOf(one, decided.get(one.key)).id === params.id);
  if (!conflict) {
    throw new RequestError(
      409,
      'These records were changed or decided on since you opened this page. Close this, then look at them again.',
    );
  }
  // Whether a second record is required depends on the action, so that is read from the raw body
  // before the fields are checked. Any action but select_authoritative needs one.
  const { action, ...chosen } = readFields(body, {
    action: oneOf('select_authoritative', 'merge', 'reject'),
    authoritative_record_id: id,
    secondary_record_id: body.action === 'select_authoritative' ? optional(id) : id,
    reason: atLeast(10),
  });
  // Looks only among the records of this conflict, so an id from another case is an error on its
  // own field. The section of each chosen record also goes through requirePlanned.
  const recordOf = (field: 'authoritative_record_id' | 'secondary_record_id') => {
    const record = conflict.records.find((one) => one.id === chosen[field]);
    if (!record) throw invalid({ [field]: ['Choose a record of this case.'] });
    requirePlanned(call, record.section_id);
    return record;
  };
  const authoritative = recordOf('authoritative_record_id');
  const secondary = action === 'select_authoritative' ? null : recordOf('secondary_record_id');
  // Both come from the same list, so comparing the objects is enough. Without a second record it
  // is null, which equals no record.
  if (secondary === authoritative) {
    throw invalid({ secondary_record_id: ['Choose another record than the authoritative one.'] });
  }
  // A rejection is named after the record that is taken out, the other actions after the one that
  // stands.
  const title = classTitle(action === 'reject' && secondary ? secondary : authoritative);
  if (secondary && action === 'merge') merge(call, authoritative, secondary);
  if (secondary && action === 'reject') takeOut(call, requireSchedule(call, secondary.id));
  // This comes after the schedules were changed: before holds the records as read at the start,
  // while after reads the stored rows again and so shows what the decision has left.
  db.run(
    `INSERT INTO schedule_decisions (school_id, school_year_id, records_key, title, action, authoritative_id,
       secondary_id, reason, before, after, decided_by, decided_at)
     VALUES (:school, :year, :key, :title, :action, :authoritative, :secondary, :reason, :before, :after, :user, :now)`,
    {
      school: viewer.school_id,
      year: viewer.school_year_id,
      key: conflict.key,
      title,
      action,
      authoritative: authoritative.id,
      secondary: secondary?.id ?? null,
      reason: chosen.reason,
      before: JSON.stringify(conflict.records),
      after: JSON.stringify(storedNow(call, conflict.records)),
      user: viewer.account.id,
      now: now.toISOString(),
    },
  );
  call.event.subject_id = conflict.key;
  call.event.details = `${title}: ${action.replace('_', ' ')}`;
  return null;
}

/** Takes over what the authoritative record lacks. Of two records of one hour only that one goes on. */
function merge(call: Call, authoritative: PlannedClass, secondary: PlannedClass): void {
  const isOneClass =
    authoritative.section_id === secondary.section_id && authoritative.subject_id === secondary.subject_id;
  if (!isOneClass) {
    throw invalid({ secondary_record_id: ['Only two records of the same class and subject can be merged.'] });
  }
  // A missing teacher is null, but a missing room may also be an empty text, hence the two
  // operators. With no teacher and the room Garden here, and teacher 7 and the room Lab there, the
  // result is teacher 7 in Garden.
  const teacher_id = authoritative.teacher_id ?? secondary.teacher_id;
  const room = authoritative.room || secondary.room;
  // This is checked before anything is taken out, so a refused merge doesn't cost the other class
  // its place.
  if (teacher_id === authoritative.teacher_id && room === authoritative.room) {
    throw invalid({ secondary_record_id: ['The authoritative record lacks nothing that this one has.'] });
  }
  const stored = requireSchedule(call, authoritative.id);
  // The other class ends only if these two overlap each other; otherwise both go on. It is taken
  // out before the change below, so that the two don't claim the same teacher or room for one
  // hour.
  if (findScheduleOverlaps([authoritative, secondary]).length > 0) {
    // Whoever teaches the class in the other record hasn't lost it.
    takeOut(call, requireSchedule(call, secondary.id), { isSilent: secondary.teacher_id === teacher_id });
  }
  // Without a teacher on either side, only the room can be new, as the check above has shown, so
  // the class is just moved.
  if (teacher_id) changeClass(call, stored, { set: { teacher_id, room } });
  else moveClasses(call, [stored], room, false);
}

/** With the classes in which they go on. */
const storedNow = ({ db }: Call, records: PlannedClass[]) =>
  records.flatMap(({ id: record }) => storedRowsOf(db, record));
