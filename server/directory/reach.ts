import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import { distinct } from '../core/lists.ts';
import type { Viewer } from '../core/request.ts';
import type { Standing } from '../core/viewer.ts';
import { isStanding } from '../scheduling/standing.ts';
import { isPresentYear, presentYear } from './schoolYear.ts';

/** A list of ids as one bound value: `IN (SELECT value FROM json_each(?))`. */
export const idList = (ids: number[]) => JSON.stringify(ids);

export type SectionRow = {
  id: number;
  school_id: number;
  school_year_id: number;
  section_name: string;
  base_name: string;
  grade_level_id: number;
  grade_level: number;
  grade_name: string;
  adviser_id: number | null;
  /** 0 once the section is closed. */
  is_active: number;
  closed_at: string | null;
};

const selectSections = `SELECT s.id, s.school_id, s.school_year_id, s.section_name, s.base_name, s.adviser_id,
    s.is_active, s.closed_at, s.grade_level_id, g.level AS grade_level, g.name AS grade_name
  FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id`;

/** Who reads or prints what is on record asks for the closed sections too; who plans or enters something doesn't. */
type Asked = { ofClosedToo?: boolean };

/** A closed section without learners or payments was entered by mistake. */
const inScope = ({ ofClosedToo = false }: Asked = {}) =>
  `s.school_id = :school_id AND s.school_year_id = :school_year_id AND (s.is_active = 1 ${
    ofClosedToo
      ? `OR EXISTS (SELECT 1 FROM enrollments r WHERE r.section_id = s.id)
        OR EXISTS (SELECT 1 FROM payments r WHERE r.section_id = s.id)`
      : ''
  })`;

/** A closed section takes nothing new, but what was entered before on a device without signal still counts. */
export const takesEntries = (
  { is_active, closed_at }: Pick<SectionRow, 'is_active' | 'closed_at'>,
  enteredAt: string,
): boolean => Boolean(is_active) || (closed_at !== null && enteredAt < closed_at);

/** The section as a list names it, where a new one may have the same name by now. */
export const listedName = ({ section_name, is_active }: Pick<SectionRow, 'section_name' | 'is_active'>) =>
  is_active ? section_name : `${section_name} (closed)`;

/** The sections with these ids, whoever asks and whether or not they are still active. */
export function sectionRows(db: Database, ids: number[]): SectionRow[] {
  return db.all<SectionRow>(`${selectSections} WHERE s.id IN (SELECT value FROM json_each(?))`, [
    idList(ids),
  ]);
}

export function advisorySections(db: Database, viewer: Viewer, asked?: Asked): SectionRow[] {
  if (!viewer.reach.has('advisory') || !viewer.account.teacher_id) return [];
  return db.all<SectionRow>(
    `${selectSections} WHERE ${inScope(asked)} AND s.adviser_id = :teacher
     ORDER BY s.is_active DESC, g.level, s.section_name`,
    {
      ...scopeOf(viewer),
      teacher: viewer.account.teacher_id,
    },
  );
}

/** The classes that the viewer advises now. There are none in an earlier year: others care for its learners since. */
export function presentAdvisory(db: Database, viewer: Viewer): SectionRow[] {
  return isPresentYear(db, viewer.school_year_id) ? advisorySections(db, viewer) : [];
}

export function sectionsOfGrades(db: Database, viewer: Viewer, grades: number[]): SectionRow[] {
  return db.all<SectionRow>(
    `${selectSections} WHERE ${inScope()} AND g.level IN (SELECT value FROM json_each(:grades))`,
    { ...scopeOf(viewer), grades: idList(grades) },
  );
}

/** The classes of the timetable, and those that are assigned to the account, unless they limit an office of it. */
export function taughtSectionIds(db: Database, viewer: Viewer, asked?: Asked): number[] {
  const { teacher_id } = viewer.account;
  const { grades, sections } = (!hasOffice(viewer) && viewer.scope) || { grades: [], sections: [] };
  if (!viewer.reach.has('classes') || !teacher_id) return [];
  return ids(
    db.all(
      `SELECT s.id FROM schedule_entries e JOIN sections s ON s.id = e.section_id
       WHERE ${inScope(asked)} AND ${isStanding} AND e.teacher_id = :teacher
       UNION SELECT s.id FROM sections s
       WHERE ${inScope(asked)} AND (s.id IN (SELECT value FROM json_each(:sections))
         OR s.grade_level_id IN (SELECT value FROM json_each(:grades)))
       ORDER BY id`,
      { ...scopeOf(viewer), teacher: teacher_id, sections: idList(sections), grades: idList(grades) },
    ),
  );
}

/** When marks were made: for which day at the latest, and the moment. */
export type MarkedAt = { day: string; moment: string };

/**
 * The sections in which a learner takes the attendance for the teacher, or did when marks were made: the own one and its
 * other subsections.
 */
export function beadleSectionIds(db: Database, viewer: Viewer, then?: MarkedAt): number[] {
  if (!viewer.reach.has('self') || !viewer.account.student_id) return [];
  return ids(
    db.all(
      `SELECT DISTINCT s.id FROM beadles b JOIN sections a ON a.id = b.section_id
       JOIN sections s ON ${isServedWith('s')}
       WHERE ${inScope()} AND b.learner_id = :learner AND ${isActiveBeadle(then)}
       ORDER BY s.id`,
      {
        ...scopeOf(viewer),
        learner: viewer.account.student_id,
        ...(then && { day: then.day, moment: then.moment }),
      },
    ),
  );
}

/** In SQL: whether a beadle `b` of section `a` takes the attendance of another one with it. */
const isServedWith = (other: string) =>
  `(${other}.id = a.id OR (b.scope_type = 'section'
     AND (${other}.base_name, ${other}.school_id, ${other}.school_year_id, ${other}.grade_level_id)
       = (a.base_name, a.school_id, a.school_year_id, a.grade_level_id)))`;

/** In SQL: whether a beadle `b` of section `a` still has the task and is in a class that they serve, or was `then`. */
export const isActiveBeadle = (then?: MarkedAt) =>
  `(b.ended_at IS NULL ${then ? 'OR b.ended_at > :moment' : ''})
   AND EXISTS (SELECT 1 FROM ${
     then
       ? '(SELECT * FROM enrollments WHERE enrolled_on <= :day AND COALESCE(exit_date >= :day, 1))'
       : 'stays_now'
   } e JOIN sections own ON own.id = e.section_id
     WHERE e.learner_id = b.learner_id AND ${isServedWith('own')})`;

export function linkedLearnerIds(db: Database, viewer: Viewer): number[] {
  if (!viewer.reach.has('children') || !viewer.account.parent_id) return [];
  return ids(
    db.all('SELECT learner_id AS id FROM family_links WHERE parent_id = ? ORDER BY learner_id', [
      viewer.account.parent_id,
    ]),
  );
}

type Office = Pick<Standing, 'reach' | 'scope'>;

/** Whoever works for the school, or a part of it, rather than for classes of their own. */
export const hasOffice = ({ reach }: Pick<Office, 'reach'>): boolean =>
  (['everywhere', 'district', 'school'] as const).some((place) => reach.has(place));

/** An office for all classes of the school, not limited to some of them. */
export const reachesSchool = (viewer: Office): boolean => hasOffice(viewer) && viewer.scope === null;

/** An office for some classes only. */
export const isLimited = (viewer: Office): boolean => hasOffice(viewer) && viewer.scope !== null;

/** In SQL, of a section `s`: the viewer has an office that answers for it. */
export function isOfOffice(viewer: Office): string {
  if (!hasOffice(viewer)) return 'FALSE';
  if (!viewer.scope) return 'TRUE';
  const { grades, sections } = viewer.scope;
  return `(s.grade_level_id IN (${grades.map(Number)}) OR s.id IN (${sections.map(Number)}))`;
}

/** The same of one section, of whichever year. */
export const officeAnswersFor = (db: Database, viewer: Office, section: number | null): boolean =>
  reachesSchool(viewer) ||
  db.get(`SELECT 1 FROM sections s WHERE s.id = ? AND ${isOfOffice(viewer)}`, [section]) !== undefined;

/** Whether what a right opens in the whole school is open in this section too, or outside of a limited office. */
export const isWithinScope = (db: Database, viewer: Office, section: number | null): boolean =>
  !isLimited(viewer) || officeAnswersFor(db, viewer, section);

/** The classes of a limited office in all years, as a JSON list; null where no limit applies. */
export const classesWithinScope = (db: Database, viewer: Office): string | null =>
  isLimited(viewer) ? idList(ids(db.all(`SELECT s.id FROM sections s WHERE ${isOfOffice(viewer)}`))) : null;

/** The sections for which an office of the viewer answers: all of the school, or those of its scope. */
export function officeSections(db: Database, viewer: Viewer, asked?: Asked): SectionRow[] {
  return db.all<SectionRow>(
    `${selectSections} WHERE ${inScope(asked)} AND ${isOfOffice(viewer)}
     ORDER BY s.is_active DESC, g.level, s.section_name`,
    scopeOf(viewer),
  );
}

/** The same with the own advisory class. */
export function answeredSections(db: Database, viewer: Viewer, asked?: Asked): SectionRow[] {
  return distinct(
    [...officeSections(db, viewer, asked), ...advisorySections(db, viewer, asked)],
    ({ id }) => id,
  );
}

type Asker = { db: Database; viewer: Viewer };

/** The request as one about the present school year, whichever year the page shows. */
export function inPresentYear<Asked extends Asker>(call: Asked): Asked {
  const year = presentYear(call.db);
  return year ? { ...call, viewer: { ...call.viewer, school_year_id: year } } : call;
}

/**
 * For what goes with a person and not with a year, such as an account or a family: an office for some classes reaches those
 * who are there now, whichever year the page shows.
 */
export const amongPresent = <Asked extends Asker>(call: Asked): Asked =>
  isLimited(call.viewer) ? inPresentYear(call) : call;

/** The learners whom a limited office may know of, as a JSON list; null where no limit applies. */
export const learnersWithinScope = (db: Database, viewer: Viewer): string | null =>
  isLimited(viewer) ? idList(learnerIdsInReach(db, viewer)) : null;

/** The learners whose records the viewer may see in the selected school year; with an id, at most that one. */
export function learnerIdsInReach(db: Database, viewer: Viewer, only?: number): number[] {
  const own = viewer.reach.has('self') && viewer.account.student_id ? [viewer.account.student_id] : [];
  const persons = idList([...own, ...linkedLearnerIds(db, viewer)]);
  const classes = reachesSchool(viewer)
    ? null
    : idList([...advisorySections(db, viewer).map(({ id }) => id), ...taughtSectionIds(db, viewer)]);
  const enrolled = `SELECT e.learner_id AS id FROM enrollments e JOIN sections s ON s.id = e.section_id
    WHERE s.school_year_id = :school_year_id ${only === undefined ? '' : 'AND e.learner_id = :only'}`;
  return ids(
    db.all(
      `${enrolled} AND e.learner_id IN (SELECT value FROM json_each(:persons))
       UNION ${enrolled} AND s.school_id = :school_id
         ${classes === null ? '' : `AND (${isOfOffice(viewer)} OR s.id IN (SELECT value FROM json_each(:classes)))`}`,
      {
        ...scopeOf(viewer),
        persons,
        ...(classes !== null && { classes }),
        ...(only !== undefined && { only }),
      },
    ),
  );
}

/**
 * The sections whose attendance the viewer may open: all, the own classes, or those of oneself and the children.
 * With an id, that one alone.
 */
export function sectionsInReach(db: Database, viewer: Viewer, only?: number, asked?: Asked): SectionRow[] {
  const classes = [
    ...advisorySections(db, viewer, asked).map(({ id }) => id),
    ...taughtSectionIds(db, viewer, asked),
    ...beadleSectionIds(db, viewer),
  ];
  return db.all<SectionRow>(
    `${selectSections} WHERE ${inScope(asked)} ${only === undefined ? '' : 'AND s.id = :only'} AND (${isOfOffice(viewer)}
       OR s.id IN (SELECT value FROM json_each(:classes))
       OR s.id IN (SELECT section_id FROM class_places
         WHERE learner_id IN (SELECT value FROM json_each(:learners))))
     ORDER BY s.is_active DESC, g.level, s.section_name`,
    {
      ...scopeOf(viewer),
      learners: idList(learnerIdsOfFamily(db, viewer)),
      classes: idList(classes),
      ...(only !== undefined && { only }),
    },
  );
}

/** The same with those that were closed since: for whatever reads or prints the past. */
export const sectionsOnRecord = (db: Database, viewer: Viewer): SectionRow[] =>
  sectionsInReach(db, viewer, undefined, { ofClosedToo: true });

export function sectionsOfSchool(db: Database, viewer: Viewer, asked?: Asked): SectionRow[] {
  return db.all<SectionRow>(
    `${selectSections} WHERE ${inScope(asked)} ORDER BY s.is_active DESC, g.level, s.section_name`,
    scopeOf(viewer),
  );
}

/** Oneself for a learner, the children for a parent. */
export function learnerIdsOfFamily(db: Database, viewer: Viewer): number[] {
  const own = viewer.reach.has('self') ? viewer.account.student_id : null;
  return [...(own ? [own] : []), ...linkedLearnerIds(db, viewer)];
}

/**
 * The section whose records are asked for, though it may be closed by now. Not found rather than forbidden: nobody
 * learns from the answer which records exist.
 */
export function requireSection(db: Database, viewer: Viewer, id: number): SectionRow {
  const [section] = sectionsInReach(db, viewer, id, { ofClosedToo: true });
  if (!section) throw notFound('This section was not found.');
  return section;
}

function scopeOf({ school_id, school_year_id }: Viewer) {
  return { school_id, school_year_id };
}

function ids(rows: Record<string, unknown>[]): number[] {
  return rows.map(({ id }) => Number(id));
}
