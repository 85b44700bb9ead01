/*
 * Decides who may assign the positions of the school and whose details the reader of a chart may
 * open. `chartFrame` puts the school and year above a chart and adds that access: staff who reach
 * the whole school get no limits, while others get lists of learner, teacher and parent ids. The
 * lists follow from the viewer's reach, family and school year.
 */
import type { ChartDetailAccess, OrganizationChart } from '../../src/directory/chartRecords.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid } from '../core/errors.ts';
import type { Call, Viewer } from '../core/request.ts';
import { isStanding } from '../scheduling/standing.ts';
import { isServing } from './employment.ts';
import { idList, learnerIdsInReach, learnerIdsOfFamily, reachesSchool } from './reach.ts';

/** Whoever keeps the officers and the management of the whole school. */
export function governsSchool(viewer: Viewer): boolean {
  // The capability alone is not enough: a viewer whose reach is narrower than the school is turned
  // down too.
  return viewer.capabilities.has('governance.manage') && reachesSchool(viewer);
}

/**
 * A chart that was opened for one year must not be saved into another, so a year in the body has
 * to match the viewer's.
 */
export function requireGovernance({ viewer, body }: Call): void {
  if (!governsSchool(viewer)) throw forbidden('Only school management assigns these positions.');
  const year = body.school_year_id;
  if (year && Number(year) !== viewer.school_year_id) {
    throw invalid({ school_year_id: ['Another school year has been chosen since. Open the chart again.'] });
  }
}

export const knowsEveryone = (viewer: Viewer) => viewer.viewerMode === 'staff' && reachesSchool(viewer);

/** Whose details the reader may open on any chart of the school. */
function detailAccess(call: Call): ChartDetailAccess {
  const { db, viewer } = call;
  if (knowsEveryone(viewer)) return { unrestricted: true };
  // Taken once for two lists: the parents, and the teachers of a viewer who is not staff. Staff
  // get everyone serving at the school as teachers instead.
  const family = learnerIdsOfFamily(db, viewer);
  return {
    unrestricted: false,
    student_ids: learnerIdsInReach(db, viewer),
    teacher_ids: viewer.viewerMode === 'staff' ? colleagues(db, viewer) : teachersOf(db, viewer, family),
    parent_ids: idsOf(
      db,
      'SELECT DISTINCT parent_id AS id FROM family_links WHERE learner_id IN (SELECT value FROM json_each(?))',
      [idList(family)],
    ),
  };
}

const colleagues = (db: Database, { school_id }: Viewer) =>
  idsOf(db, `SELECT t.id FROM teachers t WHERE t.school_id = ? AND ${isServing}`, [school_id]);

/** The advisers and subject teachers of these learners. */
const teachersOf = (db: Database, { school_year_id }: Viewer, learners: number[]) =>
  idsOf(
    db,
    `WITH own AS (SELECT section_id FROM class_places
       WHERE school_year_id = ? AND learner_id IN (SELECT value FROM json_each(?)))
     SELECT adviser_id AS id FROM sections WHERE adviser_id IS NOT NULL AND id IN own
     UNION SELECT teacher_id FROM schedule_entries
       WHERE teacher_id IS NOT NULL AND ${isStanding} AND section_id IN own`,
    [school_year_id, idList(learners)],
  );

/**
 * The statement must name its column `id`. In a UNION the first SELECT names it, which is why the
 * second one in `teachersOf` needs no alias.
 */
const idsOf = (db: Database, select: string, values: (string | number)[]) =>
  db.all<{ id: number }>(select, values).map(({ id }) => id);

/** The school and year that stand above every chart, and what its reader may open. */
export function chartFrame(
  call: Call,
): Pick<OrganizationChart, 'detail_access'> &
  Required<Pick<OrganizationChart, 'school' | 'school_year'>> & { school_year_id: number } {
  const { db, viewer } = call;
  return {
    school:
      db.get(
        `SELECT s.id, s.name, s.name AS school_name, s.city_name, s.province_name, d.region_name
         FROM schools s JOIN districts d ON d.id = s.district_id WHERE s.id = ?`,
        [viewer.school_id],
      ) ?? null,
    school_year:
      db.get('SELECT id, label, label AS year_label FROM school_years WHERE id = ?', [
        viewer.school_year_id,
      ]) ?? null,
    school_year_id: viewer.school_year_id,
    detail_access: detailAccess(call),
  };
}
