/*
 * Answers one page of the accounts that an organiser may invite, with the paging figures beside
 * it. The scope in the query is checked against mayOrganise first; then the conditions of
 * eligiblePlayers, of the search words and of the school level are joined into a single WHERE.
 * That text and its values serve both the count and the page, so the two can't disagree about who
 * belongs.
 */
import { Reply } from '../../core/api.ts';
import { forbidden } from '../../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../../core/fields.ts';
import { limitOf, pageOf } from '../../core/pages.ts';
import type { Call } from '../../core/request.ts';
import { isTaught } from '../../scheduling/standing.ts';
import { wordsOfSearch } from '../search.ts';
import { eligiblePlayers, mayOrganise, type Scope } from './scopes.ts';

const levels: Record<string, [from: number, to: number]> = { jhs: [7, 10], shs: [11, 12] };

/** Who can be invited to a tournament of this scope, page by page. */
export function listCandidates(call: Call): Reply {
  const { db, viewer, query } = call;
  const asked = readFields(query, {
    scope_type: oneOf('subsection', 'section', 'grade', 'school'),
    section_id: optional(id),
    grade_level_id: optional(id),
    eligibility: optional(text(20), 'students'),
  });
  const scope: Scope = asked;
  if (!mayOrganise(call, scope)) throw forbidden('You cannot organise a tournament for these players.');
  const eligible = eligiblePlayers(call, scope, asked.eligibility);
  const words = wordsOfSearch((query.q ?? '').slice(0, 60));
  // Without a known level the range starts at 0, and `:from = 0` switches the level filter off.
  // With `shs` it is 11 to 12, and only accounts tied to a section of those levels in the viewer's
  // school year remain.
  const [from, to] = levels[query.school_level ?? ''] ?? [0, 99];
  const where = `${eligible.where} AND ${words.where} AND (:from = 0 OR EXISTS (
    SELECT 1 FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
    WHERE s.school_year_id = :level_year AND g.level BETWEEN :from AND :to
      AND (s.adviser_id = u.teacher_id
        OR s.id IN (SELECT e.section_id FROM stays_now e WHERE e.learner_id = u.student_id)
        OR s.id IN (SELECT l.section_id FROM teaching_loads l WHERE l.teacher_id = u.teacher_id AND ${isTaught}))))`;
  const values = { ...eligible.values, ...words.values, from, to, level_year: viewer.school_year_id };
  // The count comes first because pageOf needs it to settle the page that limitOf then cuts out.
  const total = db.get<{ n: number }>(`SELECT count(*) AS n FROM users u WHERE ${where}`, values)?.n ?? 0;
  const pagination = pageOf(query, total);
  const { current_page, last_page, per_page } = pagination;
  const data = db.all(
    `SELECT u.id, u.spoken_name AS name, iif(u.teacher_id IS NULL, 'Student', 'Teacher') AS participant_role
     FROM users u WHERE ${where} ORDER BY u.spoken_name ${limitOf(pagination)}`,
    values,
  );
  return new Reply({ data, meta: { total, last_page, page: current_page, per_page } });
}
