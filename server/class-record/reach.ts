import type { Database } from '../core/database.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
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
import { type TeachingLoad, teachingLoads } from '../scheduling/loads.ts';

/** The subject teacher writes a class record. Others read it, advisers and families only what is released. */
export type Access = 'teacher' | 'staff' | 'adviser' | 'family';

export type OpenLoad = TeachingLoad & {
  access: Access;
  /** The terms in which the section has the subject. */
  periods: number[];
  /** Those that are open to the viewer, where that isn't all of them. */
  openPeriods?: number[];
  /** The sections that share assessments: the teacher's subsections in this subject, or just this section. */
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
  const own = readsAllRecords(call) ? undefined : loadIdsOf(call, family);
  const onRecord = new Set(sectionsOfSchool(db, viewer, past).map(({ id }) => id));
  return teachingLoads(db, viewer, own, past).flatMap((load) => {
    const access = onRecord.has(load.section_id) && accessTo(load);
    return access ? [{ ...load, access }] : [];
  });
}

/** What the viewer teaches, and all subjects of the own sections: of an office, as an adviser, a learner or a parent. */
function loadIdsOf({ db, viewer }: Call, { sections: families, former }: FamilyClasses): number[] {
  const mayView = viewer.flags.has('view_tavrel_record');
  const answered = mayView ? answeredSections(db, viewer, past) : advisorySections(db, viewer, past);
  const sections = [...families, ...answered.map(({ id }) => id)];
  const rows = db.all<{ id: number }>(
    `SELECT id FROM teaching_loads WHERE teacher_id = ?
     UNION SELECT id FROM teaching_loads WHERE section_id IN (SELECT value FROM json_each(?))`,
    [viewer.account.teacher_id, idList(sections)],
  );
  return [...rows, ...former].map(({ id }) => id);
}

/** The load that the path names, in the asked term or, when the subject isn't taught then, in its first one. */
export function requireLoad(call: Call, period?: number, id = pathId(call, 'load')): OpenLoad {
  const all = relatedLoads(call.db, call.viewer, 'l.id = ?', id);
  const load =
    all.find((term) => term.id === id && term.period === period) ?? all.find((term) => term.id === id);
  const accessTo = accessRule(call, classesOfFamily(call));
  const access = load && accessTo(load);
  if (!access) throw notFound('This class record was not found.');
  const openPeriods = all.filter((term) => term.id === id && accessTo(term)).map((term) => term.period);
  return { ...openLoad(load, all, access), openPeriods };
}

export type SchoolYear = Pick<Viewer, 'school_id' | 'school_year_id'>;

/** Every load of a section, once each, opened with the given access. */
export function loadsOfSection(
  db: Database,
  year: SchoolYear,
  sectionId: number,
  access: Access,
): OpenLoad[] {
  const all = relatedLoads(db, year, 'l.section_id = ?', sectionId);
  const first = new Map(
    all.filter((load) => load.section_id === sectionId).map((load) => [load.id, load] as const),
  );
  return [...first.values()].map((load) => openLoad(load, all, access));
}

/** Loads with all that their teachers have in the same subjects, since subsections can share assessments. */
function relatedLoads(db: Database, year: SchoolYear, which: string, id: number): TeachingLoad[] {
  const related = db.all<{ id: number }>(
    `SELECT DISTINCT o.id FROM teaching_loads l
     JOIN teaching_loads o ON o.teacher_id = l.teacher_id AND o.subject_id = l.subject_id WHERE ${which}`,
    [id],
  );
  return teachingLoads(
    db,
    year,
    related.map((other) => other.id),
    past,
  );
}

function openLoad(load: TeachingLoad, all: TeachingLoad[], access: Access): OpenLoad {
  const classes = all
    .filter((other) => other.id === load.id || isSubsectionOf(load, other))
    .map(({ id: load_id, section_id, section_name }) => ({ load_id, section_id, section_name }));
  return {
    ...load,
    access,
    periods: all.filter((term) => term.id === load.id).map((term) => term.period),
    classes: [...new Map(classes.map((entry) => [entry.load_id, entry])).values()],
  };
}

function isSubsectionOf(load: TeachingLoad, other: TeachingLoad): boolean {
  return (['base_name', 'grade_level', 'subject_id', 'teacher_id'] as const).every(
    (field) => load[field] === other[field],
  );
}

function accessRule({ db, viewer }: Call, family: FamilyClasses): (load: TeachingLoad) => Access | null {
  const teacher = viewer.account.teacher_id;
  const mayView = viewer.flags.has('view_tavrel_record');
  const mayEncode = viewer.capabilities.has('tavrel.encode');
  const office = reachesSchool(viewer) ? null : new Set(officeSections(db, viewer, past).map(({ id }) => id));
  return ({ id, period, teacher_id, adviser_id, section_id }) => {
    if (mayView) {
      if (mayEncode && teacher_id === teacher) return 'teacher';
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
     JOIN teaching_loads l ON l.section_id = e.section_id
     JOIN finalized_terms f ON f.load_id = l.id AND f.grades ->> ('$.' || p.learner_id) IS NOT NULL
     WHERE p.school_year_id = :year AND p.learner_id IN (SELECT value FROM json_each(:learners))
       AND NOT EXISTS (SELECT 1 FROM teaching_loads t WHERE t.section_id = p.section_id AND t.subject_id = l.subject_id)`,
    own,
  );
  return { sections: new Set(rows.map(({ section_id }) => section_id)), former };
}

/** The load as its subject teacher may change it, in a term in which it is taught. */
export function requireOwnLoad(call: Call, period?: number, id?: number): OpenLoad {
  const load = requireLoad(call, period, id);
  if (load.access !== 'teacher') throw forbidden('Only the subject teacher may change this class record.');
  if (period && load.period !== period)
    throw invalid({ period: [`This subject is not taught in Term ${period}.`] });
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
    `SELECT s.section_name FROM finalized_terms f JOIN teaching_loads l ON l.id = f.load_id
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

/** Of the sections that share assessments, those whose grades of this term are released. */
export function finalizedSections(db: Database, { classes, period }: OpenLoad): Set<number> {
  const rows = db.all<{ section_id: number }>(
    `SELECT l.section_id FROM finalized_terms f JOIN teaching_loads l ON l.id = f.load_id
     WHERE f.period = ? AND f.load_id IN (SELECT value FROM json_each(?))`,
    [period, idList(classes.map(({ load_id }) => load_id))],
  );
  return new Set(rows.map(({ section_id }) => section_id));
}
