import { forbidden } from '../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../core/fields.ts';
import { limitOf, pageOf } from '../core/pages.ts';
import type { Call } from '../core/request.ts';
import { idList, learnerIdsInReach } from '../directory/reach.ts';
import { familyScope, labelsOf } from './familyTexts.ts';

type Row = {
  id: number;
  display_name: string;
  children_count: number;
  relationships: string;
  sections: string;
};

const name = `p.firstname || ' ' || COALESCE(p.middlename || ' ', '') || p.lastname || COALESCE(' ' || p.suffix, '')`;

/** Of parents and learners, who are known without their middle names too. */
const searched = `${name} || ' ' || p.firstname || ' ' || p.lastname || ' ' || l.firstname || ' ' || l.lastname`;

/** The parents whose families the viewer may open, oneself first. */
export function familyDirectory(call: Call) {
  const { db, viewer, query } = call;
  if (!viewer.flags.has('view_family_links')) {
    throw forbidden('The family directory is outside your authorized scope.');
  }
  const filters = readFields(query, {
    section_id: optional(id),
    relationship: optional(oneOf('father', 'mother', 'guardian')),
    q: optional(text(120)),
  });
  const values = { ...filters, year: viewer.school_year_id, learners: idList(learnerIdsInReach(db, viewer)) };
  const links = `FROM parents p JOIN family_links f ON f.parent_id = p.id
    JOIN enrollments e ON e.learner_id = f.learner_id AND e.is_active = 1 AND e.school_year_id = :year
    JOIN learners l ON l.id = f.learner_id
    JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
    WHERE p.is_active = 1 AND l.is_active = 1 AND f.learner_id IN (SELECT value FROM json_each(:learners))
      AND (:section_id IS NULL OR s.id = :section_id)
      AND (:relationship IS NULL OR f.relationship = :relationship)
      AND (:q IS NULL OR instr(lower(${searched}), lower(:q)) > 0)`;
  const total = db.get<{ n: number }>(`SELECT COUNT(DISTINCT p.id) AS n ${links}`, values)?.n ?? 0;
  const page = pageOf(query, total);
  const rows = db.all<Row>(
    `SELECT p.id, ${name} AS display_name, COUNT(DISTINCT f.learner_id) AS children_count,
       group_concat(DISTINCT f.relationship) AS relationships,
       json_group_array(json_object('id', s.id, 'name', s.section_name, 'grade_name', g.name)) AS sections
     ${links} GROUP BY p.id ORDER BY p.id = :self DESC, p.lastname, p.firstname, p.id ${limitOf(page)}`,
    { ...values, self: viewer.account.parent_id ?? 0 },
  );
  return {
    scope: familyScope(call),
    parents: rows.map(({ relationships, sections, ...row }) => ({
      ...row,
      relationship_labels: labelsOf(relationships),
      sections: JSON.parse(sections),
    })),
    pagination: { page: page.current_page, per_page: page.per_page, total, last_page: page.last_page },
    filters,
  };
}
