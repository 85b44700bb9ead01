/*
 * Answers what the family directory can be narrowed to, and lists a page of its parents. Both
 * start from the learners in the viewer's reach and the sections where these sit. The list checks
 * the section asked for against that reach, lets SQL group the family links by parent, and then
 * searches the names and cuts the page in memory. The search has to come before the paging, or the
 * totals would count parents who don't match.
 */
import { holdsWords, searchWords } from '../../src/app/textSearch.ts';
import { schoolsInReach } from '../app/viewer.ts';
import { notFound } from '../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../core/fields.ts';
import { pageOf } from '../core/pages.ts';
import type { Call } from '../core/request.ts';
import { idList, learnerIdsInReach } from '../directory/reach.ts';
import { familyScope, labelsOf } from './familyTexts.ts';

type Section = { id: number; name: string; grade_id: number; grade_name: string; level: number };

/** Whose families the viewer may look for, and in which sections. */
function inReach({ db, viewer }: Call) {
  // The keys are the named parameters :year and :learners, which the query for parents binds too.
  // The learners travel as one JSON text for json_each, so the SQL stays the same for any number
  // of them.
  const scope = { year: viewer.school_year_id, learners: idList(learnerIdsInReach(db, viewer)) };
  // A section without a learner in reach on its class list is left out, so it can't be chosen as a
  // filter either.
  const sections = db.all<Section>(
    `SELECT s.id, s.section_name AS name, g.id AS grade_id, g.name AS grade_name, g.level
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.school_year_id = :year AND EXISTS (
       SELECT 1 FROM class_lists e
       WHERE e.section_id = s.id AND e.learner_id IN (SELECT value FROM json_each(:learners)))
     ORDER BY g.level, s.section_name`,
    scope,
  );
  return { scope, sections };
}

/** What the directory can be narrowed to. */
export function familyLinkOptions(call: Call) {
  const { db, viewer } = call;
  const { sections } = inReach(call);
  const schools = schoolsInReach(db, viewer.account, viewer);
  return {
    scope: familyScope(call),
    school_years: db.all('SELECT id, label, is_current FROM school_years ORDER BY start_date DESC'),
    schools,
    sections: sections.map(({ grade_id, grade_name, level, ...section }) => ({
      ...section,
      grade: { id: grade_id, name: grade_name, level },
    })),
    filters: { can_select_school: schools.length > 1 },
  };
}

/**
 * One parent with the joined rows folded in: names is the text to search and isn't sent on,
 * relationships is a comma-separated list, section_ids a JSON array.
 */
type Row = {
  id: number;
  display_name: string;
  names: string;
  /**
   * Counts the rows that pass the filters: with section_id set, a parent of three with one child
   * in that section gets 1.
   */
  children_count: number;
  relationships: string;
  section_ids: string;
  photo: number;
};

/**
 * The parents of the learners who are here, as far as the viewer may open their families. A family finds its own record
 * also when the learner has left, the reader's first.
 */
export function familyDirectory(call: Call) {
  const { db, viewer, query } = call;
  const { scope, sections } = inReach(call);
  const filters = readFields(query, {
    section_id: optional(id),
    relationship: optional(oneOf('father', 'mother', 'guardian')),
    q: optional(text(120)),
  });
  // The statement has no :q, so the search text is kept apart from the filters bound to it.
  const { q, ...narrowed } = filters;
  // An unknown section and one out of reach get the same answer.
  if (narrowed.section_id && !sections.some((section) => section.id === narrowed.section_id)) {
    throw notFound('This section was not found.');
  }
  // For readers other than staff, own lifts the condition that the learner is listed and hasn't
  // left. The reader's own parent id sorts first; 0 stands in when there is none. The id at the
  // end settles equal names, so that pages don't overlap.
  const parents = db.all<Row>(
    `SELECT p.id, p.spoken_name AS display_name, p.search_text || ' ' || group_concat(l.search_text, ' ') AS names, COUNT(*) AS children_count,
       group_concat(DISTINCT f.relationship) AS relationships, json_group_array(e.section_id) AS section_ids,
       EXISTS (SELECT 1 FROM photos o WHERE o.owner_type = 'parent' AND o.owner_id = p.id) AS photo
     FROM family_links f JOIN parents p ON p.id = f.parent_id AND p.is_active = 1
     JOIN learners l ON l.id = f.learner_id AND l.is_active = 1
     JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = :year
     WHERE l.id IN (SELECT value FROM json_each(:learners)) AND (:own OR (e.is_listed AND NOT e.has_left))
       AND (:section_id IS NULL OR e.section_id = :section_id)
       AND (:relationship IS NULL OR f.relationship = :relationship)
     GROUP BY p.id ORDER BY p.id = :self DESC, p.sort_name, p.id`,
    {
      ...scope,
      ...narrowed,
      own: viewer.viewerMode !== 'staff',
      self: (viewer.viewerMode === 'family' && viewer.account.parent_id) || 0,
    },
  );
  const words = searchWords(q ?? '');
  const found = parents.filter(({ names }) => holdsWords(names, words));
  // Counts the matches, not all parents. from starts at 1: 11 to 20 takes the indexes 10 to 19.
  // Math.max keeps a from of 0 from slicing off the end of the list.
  const { current_page: page, last_page, per_page, total, from, to } = pageOf(query, found.length);
  return {
    scope: familyScope(call),
    parents: found.slice(Math.max(0, from - 1), to).map((parent) => {
      // Picking from the sections in reach keeps their order by grade, names a section once when
      // siblings share it, and leaves out the others.
      const own: number[] = JSON.parse(parent.section_ids);
      return {
        id: parent.id,
        display_name: parent.display_name,
        children_count: parent.children_count,
        relationship_labels: labelsOf(parent.relationships),
        sections: sections
          .filter((section) => own.includes(section.id))
          .map(({ id, name, grade_name }) => ({ id, name, grade_name })),
        profile_photo_ready: Boolean(parent.photo),
      };
    }),
    pagination: { page, per_page, total, last_page },
    filters,
  };
}
