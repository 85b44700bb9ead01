/*
 * Stores a new report with its learners and first step, then lets people know of it. The number is
 * taken before the insert, because it is a count of the rows so far, and the insert yields the id
 * that the learners, the step and the notices to coming advisers need. Last comes a look at
 * whether the adviser has an account that can read it; if not, the heads are told.
 */
import type { AnecdotalStatus } from '../../../src/support/anecdotal/records.ts';
import { notifyStaff, worksHere } from '../../app/staffNotices.ts';
import { manilaDate } from '../../core/clock.ts';
import type { SqlValue } from '../../core/database.ts';
import type { Call } from '../../core/request.ts';
import type { Standing } from '../../core/viewer.ts';
import { idList, isWithinScope, type SectionRow } from '../../directory/reach.ts';
import { yearSpan } from '../../scheduling/yearLimits.ts';
import { leads } from './access.ts';
import { tellComingAdvisers } from './newAdviser.ts';
import { tell } from './notices.ts';
import { addStep } from './steps.ts';

/**
 * Keeps a new record of learners of a class, sends it to the adviser and tells those concerned. Where no adviser reads
 * it, the school's heads do.
 */
export function fileRecord(
  call: Call,
  section: SectionRow,
  learners: number[],
  values: Record<string, SqlValue>,
): { id: number; report_no: string } {
  const { db, viewer, now } = call;
  const isAdviser = section.adviser_id !== null && section.adviser_id === viewer.account.teacher_id;
  // Advisers needn't confirm to themselves that they know of it.
  const status: AnecdotalStatus = isAdviser ? 'reviewed' : 'pending';
  const report_no = nextNumber(call, section);
  // `values` may replace creator_context, which stands before it, but none of the fields after it:
  // class, number, reporter and status are set here whatever a caller passes.
  const row: Record<string, SqlValue> = {
    creator_context: isAdviser ? 'class_adviser' : viewer.role,
    ...values,
    school_id: section.school_id,
    school_year_id: section.school_year_id,
    section_id: section.id,
    report_no,
    evidence_day: manilaDate(now),
    reported_by: viewer.account.id,
    created_at: now.toISOString(),
    status,
    reviewed_at: isAdviser ? now.toISOString() : null,
  };
  // These names go into the SQL text itself and the values are bound by name, so the keys of
  // `values` must be column names from code, not from a request.
  const names = Object.keys(row);
  const { id } = db.run(
    `INSERT INTO anecdotal_records (${names.join(', ')}) VALUES (${names.map((name) => `:${name}`).join(', ')})`,
    row,
  );
  // DISTINCT keeps a learner who was sent twice from getting two rows.
  db.run('INSERT INTO anecdotal_learners SELECT DISTINCT ?, value FROM json_each(?)', [id, idList(learners)]);
  addStep(call, id, 'reported');
  const news = { title: 'A new anecdotal record', body: `${report_no} is ready to read.` };
  tell(call, { learners, advisers: section.adviser_id ? [section.adviser_id] : [] }, news);
  tellComingAdvisers(call, id);
  // A class without an adviser gives null here, which equals no teacher_id in SQL, so no reader is
  // found.
  const hasReader = db.get(`SELECT 1 FROM users u WHERE u.teacher_id = ? AND ${worksHere}`, [
    section.adviser_id,
  ]);
  const heads = (standing: Standing) => leads(standing) && isWithinScope(db, standing, section.id);
  // A head who writes the record knows of it already, so the other heads aren't told.
  if (!hasReader && !heads(viewer))
    notifyStaff(call, section.school_id, heads, { ...news, path: '/anecdotal' });
  return { id, report_no };
}

/** Numbered through the school year, as AR-2026-0042. Nothing is ever deleted, so the count is the last number. */
function nextNumber({ db }: Call, { school_id, school_year_id }: SectionRow): string {
  const found = db.get<{ n: number }>(
    'SELECT COUNT(*) AS n FROM anecdotal_records WHERE school_id = ? AND school_year_id = ?',
    [school_id, school_year_id],
  );
  const [year] = yearSpan(db, school_year_id).start.split('-');
  // With 41 records in a school year that starts in 2026, the next is AR-2026-0042. After 9999 the
  // number simply grows to five digits.
  return `AR-${year}-${String((found?.n ?? 0) + 1).padStart(4, '0')}`;
}
