import type { Call } from '../core/request.ts';

/** The subsections of a section are one class, with one set of officers. */
export type SectionFamily = {
  /** Of the first section that the class ever had; what belongs to the whole class is kept under it. */
  id: number;
  name: string;
  subsections: { id: number; subsection: string | null }[];
};

/** The class to which a section of the selected school year belongs. */
export function sectionFamily({ db, viewer }: Call, section: number): SectionFamily | null {
  const members = db.all<SectionFamily['subsections'][number] & { name: string; is_active: number }>(
    `SELECT f.id, f.base_name AS name, f.subsection, f.is_active FROM sections s JOIN sections f ON f.school_id = s.school_id
       AND f.school_year_id = s.school_year_id AND f.grade_level_id = s.grade_level_id AND f.base_name = s.base_name
     WHERE s.id = ? AND s.school_id = ? AND s.school_year_id = ? ORDER BY f.id`,
    [section, viewer.school_id, viewer.school_year_id],
  );
  const [first] = members;
  if (!first) return null;
  const active = members.filter(({ is_active }) => is_active === 1);
  return {
    id: first.id,
    name: first.name,
    subsections: active.map(({ id, subsection }) => ({ id, subsection })),
  };
}
