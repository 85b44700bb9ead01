import type { EvidenceSelection } from '../../../src/support/anecdotal/records.ts';
import { roleOf } from '../../app/roles.ts';
import type { Database } from '../../core/database.ts';
import type { Call } from '../../core/request.ts';
import { isWithinScope, type SectionRow } from '../../directory/reach.ts';
import { hasGrades } from './evidenceSelection.ts';
import type { StoredRecord } from './storedRecords.ts';

/** The subjects of which a record may hold grades: the ids, or all that the learner has. */
export type EvidenceSubjects = 'all' | number[];

/**
 * Those that the viewer can see, and so attach: subject teachers know the grades of their own subjects alone. A record
 * keeps its own until other grades are chosen.
 */
export function chosenSubjects(
  call: Call,
  section: SectionRow,
  selection: EvidenceSelection,
  record: StoredRecord | null = null,
): EvidenceSubjects {
  if (record && gradesIn(record.evidence_selection) === gradesIn(selection)) return subjectsOf(call, record);
  const { db, viewer } = call;
  const { account, reach, capabilities } = viewer;
  const advises = record
    ? record.is_advised === 1
    : reach.has('advisory') && section.adviser_id === account.teacher_id;
  return advises || (capabilities.has('anecdotal.manage') && isWithinScope(db, viewer, section.id))
    ? 'all'
    : taughtSubjects(db, section.id, account.teacher_id);
}

const gradesIn = ({ type, term, minimum_subjects, subject_ids }: EvidenceSelection) =>
  JSON.stringify([hasGrades({ type }), term, minimum_subjects, subject_ids]);

/** Those of a stored record, the same for whoever reads it. */
export function subjectsOf({ db }: Pick<Call, 'db'>, record: StoredRecord): EvidenceSubjects {
  const { evidence_subjects, creator_context, section_id, reported_by } = record;
  if (evidence_subjects) return JSON.parse(evidence_subjects);
  const sawAll =
    creator_context === 'class_adviser' || roleOf(creator_context).capabilities.includes('anecdotal.manage');
  const reporter = db.get<{ teacher_id: number | null }>('SELECT teacher_id FROM users WHERE id = ?', [
    reported_by,
  ]);
  return sawAll ? 'all' : taughtSubjects(db, section_id, reporter?.teacher_id ?? null);
}

function taughtSubjects(db: Database, section: number, teacher: number | null): number[] {
  const rows = db.all<{ id: number }>(
    'SELECT subject_id AS id FROM teaching_loads WHERE section_id = ? AND teacher_id = ?',
    [section, teacher],
  );
  return rows.map(({ id }) => id);
}
