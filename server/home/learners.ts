/*
 * Reads the class lists of the given sections and shapes each row into a learner: listed holds
 * what the page shows, the fields beside it serve the figures. The names of grade and section come
 * from the rows passed in, not from the query.
 */
import type { DashboardLearner } from '../../src/home/dashboard/records.ts';
import type { Database } from '../core/database.ts';
import { manyRows } from '../core/manyRows.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';

/** A learner as the start page lists them, with what only the figures need. */
export type ScopedLearner = {
  id: number;
  section_id: number;
  enrolled_on: string;
  /** Still on the class list, for the grades of the terms before. */
  has_left: number;
  listed: DashboardLearner;
};

/**
 * The row as the query gives it, with the photo still a number.
 */
type Row = Omit<ScopedLearner, 'listed'> &
  Pick<DashboardLearner, 'lrn' | 'firstname' | 'middlename' | 'lastname' | 'suffix' | 'sex'> & {
    name: string;
    photo: number;
  };

/** The class lists of these sections, in the order of the directory. */
export function learnersOf(db: Database, sections: SectionRow[]): ScopedLearner[] {
  const byId = new Map(sections.map((section) => [section.id, section]));
  // These twelve names are the columns of the SELECT, though in another order. A new column has to
  // go into both and into Row. Learners with the same sort_name are ordered by id, so the list
  // stays steady.
  const rows = manyRows<Row>(
    db,
    [
      ...(['id', 'lrn', 'firstname', 'middlename', 'lastname', 'suffix', 'name', 'sex'] as const),
      ...(['section_id', 'enrolled_on', 'has_left', 'photo'] as const),
    ],
    `SELECT l.id, l.lrn, l.firstname, l.middlename, l.lastname, l.suffix, l.sex,
       l.list_name AS name, e.section_id, e.enrolled_on, e.has_left,
       ${hasPhoto()} AS photo
     FROM class_lists e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id IN (SELECT value FROM json_each(:sections))
     ORDER BY l.sort_name, l.id`,
    { sections: idList(sections.map(({ id }) => id)) },
  );
  // One entry for each row of a class list: a learner on two of these lists comes twice.
  return rows.map((row) => {
    // The query keeps to the sections in the map, so one is found.
    const section = byId.get(row.section_id);
    const { id, section_id, enrolled_on, has_left } = row;
    const listed: DashboardLearner = {
      id,
      name: row.name,
      firstname: row.firstname,
      middlename: row.middlename,
      lastname: row.lastname,
      suffix: row.suffix,
      lrn: row.lrn,
      sex: row.sex,
      grade: section?.grade_name,
      grade_level: section?.grade_level,
      section: section?.section_name,
      base_section: section?.base_name,
      section_id,
      profile_photo_ready: Boolean(row.photo),
    };
    return { id, section_id, enrolled_on, has_left, listed };
  });
}
