/*
 * Finds the schedule conflicts that concern the viewer and turns them into the cases shown for
 * settling. openConflicts gathers the conflicts term by term and keeps those that touch the
 * viewer's sections or own teaching; caseOf then joins one conflict with the last decision about
 * it. The title and explanation are made from the records each time, so they follow the schedule
 * as it stands.
 */
import type { OverlapKind } from '../../../../src/scheduling/scheduleOverlaps.ts';
import type { ReconciliationCase } from '../../../../src/support/governance/reconciliation/records.ts';
import { manilaDate } from '../../../core/clock.ts';
import { type Call, digest } from '../../../core/request.ts';
import { ownSections } from '../../../directory/ownSections.ts';
import { termsOf } from '../../../directory/schoolYear.ts';
import { type Conflict, conflictsIn, overlapsAhead } from '../../../scheduling/conflicts.ts';
import type { PlannedClass } from '../../../scheduling/timetable.ts';

/** The conflicts of this term and the later ones, as far as they concern the viewer's classes. */
export function openConflicts(call: Call): Conflict[] {
  const { db, viewer, now } = call;
  const { school_year_id, account } = viewer;
  const today = manilaDate(now);
  // A term that ends today still counts, since the last day is compared with >=.
  const terms = termsOf(db, school_year_id).filter(({ end_date }) => end_date >= today);
  const own = new Set(ownSections(call).map(({ id }) => id));
  // One matching record is enough, and the conflict then keeps all its records, also those of
  // sections the viewer doesn't have. The null check keeps a class without a teacher from matching
  // an account without one.
  return terms
    .flatMap(({ term }) => conflictsIn(overlapsAhead(call, term)))
    .filter(({ records }) =>
      records.some(
        ({ section_id, teacher_id }) =>
          own.has(section_id) || (teacher_id !== null && teacher_id === account.teacher_id),
      ),
    );
}

export type LastDecision = { id: number; records_key: string; action: string; reason: string };

const reasons: Record<OverlapKind, string> = {
  teacher: 'the same teacher',
  class: 'the same class',
  room: 'the same room',
};

export const classTitle = ({ section_name, subject_name, day, time_start }: PlannedClass): string =>
  `${section_name} · ${subject_name}, ${day} ${time_start}`;
export const titleOf = ({ records: [first] }: Conflict): string => (first ? classTitle(first) : '');

/**
 * Two records of Term 2 with the kinds teacher and room give "In Term 2, 2 schedules need the same
 * teacher and the same room at the same time."
 */
export const explanationOf = ({ records, kinds }: Conflict): string =>
  `In Term ${records[0]?.term}, ${records.length} schedules need ${kinds.map((kind) => reasons[kind]).join(' and ')} at the same time.`;

/**
 * The id is the key plus twelve characters of a digest over the records and the id of the last
 * decision. A changed record or a new decision therefore gives the same conflict another id, and
 * an id from an older page no longer matches.
 */
export function caseOf(conflict: Conflict, decision?: LastDecision): ReconciliationCase {
  const { key, records } = conflict;
  return {
    id: `${key}.${digest(JSON.stringify([records, decision?.id])).slice(0, 12)}`,
    status: decision ? 'resolved' : 'conflicting',
    title: titleOf(conflict),
    explanation: explanationOf(conflict),
    records: records.length,
    records_detail: records.map((record) => ({
      id: record.id,
      subject_name: record.subject_name,
      teacher_name: record.teacher_name,
      section_name: record.section_name,
      day_of_week: record.day,
      time_start: record.time_start,
      time_end: record.time_end,
      room: record.room,
      source_program: null,
      updated_at: record.updated_at,
    })),
    explainability: { source: 'Class program' },
    ...(decision && {
      case: { status: 'resolved', decision: decision.action, reason: decision.reason },
    }),
  };
}
