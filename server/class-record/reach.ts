import { todayOf } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { groupedBy } from '../core/lists.ts';
import { type Call, pathId, type Viewer } from '../core/request.ts';
import {
  advisorySections,
  answeredSections,
  idList,
  learnerIdsOfFamily,
  officeSections,
  reachesSchool,
  sectionsOfSchool,
  takesEntries,
} from '../directory/reach.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { recordIdsOf, type TeachingLoad, teacherNames, teachingLoads } from '../scheduling/loads.ts';

/** The subject teacher writes a class record. Others read it, advisers and families only what is released. */
export type Access = 'teacher' | 'staff' | 'adviser' | 'family';

export type OpenLoad = TeachingLoad & {
  /** In its term. */
  access: Access;
  /** In each term that is open to the viewer; of a colleague's, a teacher sees what is released. */
  accessIn: Record<number, Access>;
  /** The terms in which the section has the subject, and those of them that the viewer can turn to. */
  periods: number[];
  openPeriods: number[];
  /** The subsections that can share assessments: those that the teacher has in this subject, or just this one. */
  classes: { load_id: number; section_id: number; section_name: string }[];
};

const past = { ofClosedToo: true };

/** Whether all scores of the school are open to the viewer. Advisers read only what is released. */
export const readsAllRecords = ({ viewer }: Pick<Call, 'viewer'>): boolean =>
  reachesSchool(viewer) && viewer.flags.has('view_tavrel_record');

/** Families also read the grades of subjects that a learner had in a former class; nobody teaches them there now. */
export function loadsInReach(
  call: Call,
  { ofFormerToo = false } = {},
): (TeachingLoad & { access: Access })[] {
  const { db, viewer } = call;
  const known = classesOfFamily(call);
  const family = ofFormerToo ? known : { ...known, former: [] };
  const accessTo = accessRule(call, family);
  const own = readsAllRecords(call) ? undefined : recordsInReach(call, family);
  const onRecord = new Set(sectionsOfSchool(db, viewer, past).map(({ id }) => id));
  return teachingLoads(db, viewer, own, past).flatMap((load) => {
    const access = onRecord.has(load.section_id) && accessTo(load);
    return access ? [{ ...load, access }] : [];
  });
}

/** What the viewer teaches, and all subjects of the own sections: of an office, as an adviser, a learner or a parent. */
function recordsInReach({ db, viewer }: Call, { sections: families, former }: FamilyClasses): number[] {
  const mayView = viewer.flags.has('view_tavrel_record');
  const answered = mayView ? answeredSections(db, viewer, past) : advisorySections(db, viewer, past);
  const sections = [...families, ...answered.map(({ id }) => id)];
  const rows = db.all<{ id: number }>(
    'SELECT id FROM class_records WHERE section_id IN (SELECT value FROM json_each(?))',
    [idList(sections)],
  );
  return [...recordIdsOf(db, viewer.account.teacher_id), ...[...rows, ...former].map(({ id }) => id)];
}

/** Links, notices and devices may still name one of the loads that had records of their own. */
const recordIdOf = (db: Database, load: number): number =>
  db.get<{ id: number }>(
    `SELECT r.id FROM teaching_loads l JOIN class_records r ON r.section_id = l.section_id AND r.subject_id = l.subject_id
     WHERE l.id = ?`,
    [load],
  )?.id ?? load;

/** By record. */
export function formerIds(db: Database): Map<number, number[]> {
  const rows = db.all<{ record: number; ids: string }>(
    `SELECT r.id AS record, json_group_array(l.id) AS ids FROM class_records r
     JOIN teaching_loads l ON l.section_id = r.section_id AND l.subject_id = r.subject_id AND l.id <> r.id GROUP BY r.id`,
  );
  return new Map(rows.map(({ record, ids }) => [record, JSON.parse(ids)]));
}

/** All terms of a record, beside those of the same subject in the other subsections. */
export function termsOfRecord({ db, viewer }: Call, load: number) {
  const id = recordIdOf(db, load);
  const related = relatedRecords(db, viewer, 'r.id = ?', id);
  const terms = related.filter((term) => term.id === id);
  return { related, terms, periods: terms.map(({ period }) => period) };
}

/**
 * The record that the path names, in the asked term or, when the subject isn't taught then, in the first one that is open to
 * the viewer.
 */
export function requireLoad(
  call: Call,
  period?: number,
  load = pathId(call, 'load'),
  { related, terms, periods } = termsOfRecord(call, load),
): OpenLoad {
  const accessTo = accessRule(call, classesOfFamily(call));
  const open = terms.flatMap((term) => {
    const access = accessTo(term);
    return access ? [{ ...term, access }] : [];
  });
  const isTeacher = open.some(({ access }) => access === 'teacher');
  const asked = terms.find((term) => term.period === period);
  const first = open.find(({ access }) => access === 'teacher') ?? open[0];
  const found = asked ? open.find((term) => term.period === period) : first;
  if (!found) throw closedRecord(call, asked ?? terms[0]);
  const accessIn: OpenLoad['accessIn'] = {};
  if (isTeacher) for (const term of periods) accessIn[term] = 'adviser';
  for (const term of open) accessIn[term.period] = term.access;
  const teachers = found.access === 'teacher' ? [Number(call.viewer.account.teacher_id)] : found.writer_ids;
  const openPeriods = open.map(({ period }) => period);
  return { ...found, accessIn, periods, openPeriods, classes: classesOf(found, related, teachers) };
}

const whoHas = (db: Database, { writer_ids: [writer], subject_name, section_name, period }: TeachingLoad) =>
  `${teacherNames(db)(Number(writer))} has ${subject_name} of ${section_name} in Term ${period} now.`;

/** A page may still be open, or a link kept, from the days on which the viewer had the subject. */
function closedRecord({ db, viewer }: Call, term: TeachingLoad | undefined) {
  const teacher = viewer.account.teacher_id;
  const hadIt =
    term && !term.writer_ids.includes(Number(teacher)) && recordIdsOf(db, teacher).includes(term.id);
  return hadIt ? forbidden(whoHas(db, term)) : notFound('This class record was not found.');
}

export type SchoolYear = Pick<Viewer, 'school_id' | 'school_year_id'>;

/** The record of each subject of a section, opened with the given access, with whoever has the subject now. */
export function recordsOfSection(
  db: Database,
  year: SchoolYear,
  sectionId: number,
  access: Access,
): OpenLoad[] {
  const related = relatedRecords(db, year, 'r.section_id = ?', sectionId);
  const present = termOn(termsOf(db, year.school_year_id), todayOf(db));
  const records = groupedBy(
    related.filter(({ section_id }) => section_id === sectionId),
    ({ id }) => id,
  );
  return [...records.values()].map((terms) => {
    const term = terms.findLast(({ period }) => period <= present) ?? terms[0];
    const periods = terms.map(({ period }) => period);
    return {
      ...term,
      access,
      accessIn: Object.fromEntries(periods.map((period) => [period, access])),
      periods,
      openPeriods: periods,
      classes: classesOf(term, related, term.writer_ids),
    };
  });
}

/** Records with those of the same subject in the other subsections, since they can share assessments. */
function relatedRecords(db: Database, year: SchoolYear, which: string, id: number): TeachingLoad[] {
  const related = db.all<{ id: number }>(
    `SELECT DISTINCT o.id FROM class_records r JOIN sections s ON s.id = r.section_id
     JOIN sections t ON t.school_id = s.school_id AND t.school_year_id = s.school_year_id
       AND t.grade_level_id = s.grade_level_id AND t.base_name = s.base_name
     JOIN class_records o ON o.section_id = t.id AND o.subject_id = r.subject_id WHERE ${which}`,
    [id],
  );
  return teachingLoads(
    db,
    year,
    related.map((other) => other.id),
    past,
  );
}

/** The records that these teachers have among the related ones; that of a closed section stays as it was. */
export function classesOf(
  load: TeachingLoad,
  related: TeachingLoad[],
  teachers: number[],
): OpenLoad['classes'] {
  return related
    .filter(({ subject_id, period }) => subject_id === load.subject_id && period === load.period)
    .filter(
      ({ id, is_active, writer_ids }) =>
        id === load.id || (is_active && writer_ids.some((one) => teachers.includes(one))),
    )
    .map(({ id: load_id, section_id, section_name }) => ({ load_id, section_id, section_name }));
}

function accessRule({ db, viewer }: Call, family: FamilyClasses): (load: TeachingLoad) => Access | null {
  const teacher = viewer.account.teacher_id;
  const mayView = viewer.flags.has('view_tavrel_record');
  const mayEncode = viewer.capabilities.has('tavrel.encode');
  const office = reachesSchool(viewer) ? null : new Set(officeSections(db, viewer, past).map(({ id }) => id));
  return ({ id, period, writer_ids, adviser_id, section_id }) => {
    if (mayView) {
      if (mayEncode && teacher && writer_ids.includes(teacher)) return 'teacher';
      if (office === null || office.has(section_id)) return 'staff';
      if (teacher && viewer.reach.has('advisory') && adviser_id === teacher) return 'adviser';
    }
    const isFamily =
      family.sections.has(section_id) ||
      family.former.some((load) => load.id === id && load.period === period);
    return isFamily ? 'family' : null;
  };
}

type FamilyClasses = {
  /** Where the learners of the family are. */
  sections: Set<number>;
  /** Of classes that they have left: the terms whose grades are released, in subjects that the present class hasn't. */
  former: { id: number; period: number }[];
};

function classesOfFamily({ db, viewer }: Call): FamilyClasses {
  const own = { learners: idList(learnerIdsOfFamily(db, viewer)), year: viewer.school_year_id };
  const rows = db.all<{ section_id: number }>(
    `SELECT section_id FROM class_places
     WHERE school_year_id = :year AND learner_id IN (SELECT value FROM json_each(:learners))`,
    own,
  );
  const former = db.all<FamilyClasses['former'][number]>(
    `SELECT DISTINCT l.id, f.period FROM class_places p
     JOIN enrollments e ON e.learner_id = p.learner_id AND e.school_year_id = p.school_year_id
       AND e.section_id <> p.section_id
     JOIN class_records l ON l.section_id = e.section_id
     JOIN finalized_terms f ON f.load_id = l.id AND f.grades ->> ('$.' || p.learner_id) IS NOT NULL
     WHERE p.school_year_id = :year AND p.learner_id IN (SELECT value FROM json_each(:learners))
       AND NOT EXISTS (SELECT 1 FROM class_records t WHERE t.section_id = p.section_id AND t.subject_id = l.subject_id)`,
    own,
  );
  return { sections: new Set(rows.map(({ section_id }) => section_id)), former };
}

/** The record as its subject teacher may change it, in a term that is theirs. */
export function requireOwnLoad(
  call: Call,
  period?: number,
  id?: number,
  known?: ReturnType<typeof termsOfRecord>,
): OpenLoad {
  const load = requireLoad(call, period, id, known);
  if (period && !load.periods.includes(period))
    throw invalid({ period: [`This subject is not taught in Term ${period}.`] });
  if (load.access !== 'teacher') throw forbidden(whoHas(call.db, load));
  return load;
}

/** Of a closed section the grades can still be released; its scores and assessments stay as they were. */
export function requireTaking(load: OpenLoad, enteredAt: string): void {
  if (!takesEntries(load, enteredAt))
    throw invalid({ load_id: [`${load.section_name} was closed: its class record stays as it is.`] });
}

/** Finalized grades have been published, so nothing that they follow from may change. */
export function requireUnfinalized(db: Database, loadIds: number[], period: number): void {
  const finalized = db.get<{ section_name: string }>(
    `SELECT s.section_name FROM finalized_terms f JOIN class_records l ON l.id = f.load_id
     JOIN sections s ON s.id = l.section_id
     WHERE f.period = ? AND f.load_id IN (SELECT value FROM json_each(?))`,
    [period, idList(loadIds)],
  );
  if (!finalized) return;
  // It may be another subsection, with which an assessment is shared.
  throw invalid({
    period: [`Term ${period} is finalized in ${finalized.section_name}. Reopen its grades there first.`],
  });
}

/**
 * Of the sections that share assessments, and of others that have the subject, those whose grades of this term are released,
 * with their names.
 */
export function finalizedSections(
  db: Database,
  { classes, subject_id, period }: OpenLoad,
  others: Iterable<number> = [],
): Map<number, string> {
  const rows = db.all<{ id: number; section_name: string }>(
    `SELECT s.id, s.section_name FROM class_records l JOIN finalized_terms f ON f.load_id = l.id
     JOIN sections s ON s.id = l.section_id
     WHERE f.period = ? AND l.subject_id = ? AND s.id IN (SELECT value FROM json_each(?))`,
    [period, subject_id, idList([...classes.map(({ section_id }) => section_id), ...others])],
  );
  return new Map(rows.map(({ id, section_name }) => [id, section_name]));
}
