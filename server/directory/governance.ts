import { directoryOptionLists } from '../../src/directory/entityFields.ts';
import type {
  DesignationCatalogEntry,
  GovernedTeacher,
  TeacherDesignation,
  TeacherDesignationList,
  TeacherSubjectAreas,
} from '../../src/directory/governanceRecords.ts';
import { designationKey, subjectAreaKey } from '../../src/directory/recordRules.ts';
import type { Routes } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid, notFound, overtaken } from '../core/errors.ts';
import { date, listOf, oneOf, optional, readFields, text } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import { type Call, pathId } from '../core/request.ts';
import { versionOfStored } from '../core/version.ts';
import { officialDocument } from './legalReferences.ts';
import { keepsStaffRecords } from './records.ts';
import { keyOf, staffCatalogs } from './staffCatalogs.ts';

/** What teachers are appointed to beside teaching, and for which subject areas they answer. */
export const governanceRoutes: Routes = {
  'GET /tavrel/teacher-designations': designationList,
  'PUT /tavrel/teacher-designations/:id': saveDesignations,
  'GET /tavrel/teacher-subject-areas/:id': subjectAreas,
  'PUT /tavrel/teacher-subject-areas/:id': saveSubjectAreas,
};

const functions = directoryOptionLists.designation.map(([name]) => name);
const order = officialDocument('School designation order', '', 'designation-of-teachers.pdf');
const designationCatalog: DesignationCatalogEntry[] = [
  ...functions.map((name) => ({
    key: keyOf(name),
    name,
    source: order.title,
    source_url: order.url,
  })),
  { key: 'other', name: 'Other designation', source: 'Local designation order', source_url: null },
];

/** What the catalogue doesn't know is another designation. */
export const designationKeyOf = (name: string) => designationKey(name, designationCatalog);

function requireStaffKeeper({ viewer }: Call): void {
  if (!keepsStaffRecords(viewer)) throw forbidden();
}

function requireTeacher(call: Call): number {
  const teacher = pathId(call);
  const ofSchool = 'SELECT 1 FROM teachers WHERE id = ? AND school_id = ?';
  if (!call.db.get(ofSchool, [teacher, call.viewer.school_id])) throw notFound('This teacher was not found.');
  return teacher;
}

function designationList(call: Call): TeacherDesignationList {
  requireStaffKeeper(call);
  return { catalog: designationCatalog, teachers: governedTeachers(call) };
}

function governedTeachers({ db, viewer }: Call): GovernedTeacher[] {
  const teachers = db.all<Omit<GovernedTeacher, 'designations'>>(
    `SELECT id, lastname || ', ' || firstname AS name, position, employee_id, employment_status,
       employment_status_date, employment_status_reason
     FROM teachers WHERE school_id = ? ORDER BY lastname, firstname`,
    [viewer.school_id],
  );
  const held = db.all<TeacherDesignation & { teacher_id: number }>(
    `SELECT d.teacher_id, d.key, d.name, d.effective_start, d.effective_end
     FROM teacher_designations d JOIN teachers t ON t.id = d.teacher_id WHERE t.school_id = ? ORDER BY d.place`,
    [viewer.school_id],
  );
  const byTeacher = groupedBy(held, ({ teacher_id }) => teacher_id);
  return teachers.map((teacher) => {
    const designations = (byTeacher.get(teacher.id) ?? []).map(
      ({ teacher_id, ...designation }) => designation,
    );
    return { ...teacher, designations, governance_version: versionOf({ ...teacher, designations }) };
  });
}

function versionOf(teacher: GovernedTeacher): string {
  const { designations, employment_status, employment_status_date, employment_status_reason } = teacher;
  return versionOfStored([designations, employment_status, employment_status_date, employment_status_reason]);
}

/** Whoever sends the designations alone leaves the period of those that stay, and the employment. */
function saveDesignations(call: Call): Pick<GovernedTeacher, 'governance_version'> {
  requireStaffKeeper(call);
  const { db, body } = call;
  const teacher = requireTeacher(call);
  const { designations, governance_version } = readFields(body, {
    designations: listOf({ key: text(100), name: text(200) }, 60),
    governance_version: optional(text()),
  });
  const storedVersion = () => governedTeachers(call).find(({ id }) => id === teacher)?.governance_version;
  const former = storedVersion();
  const period = 'effective_start' in body || 'effective_end' in body ? sentPeriod(body) : null;
  replaceDesignations(db, teacher, designations, period);
  if ('employment_status' in body) saveEmployment(db, teacher, body);
  const version = storedVersion();
  // What changes nothing was sent before, and the reply was lost.
  if (governance_version && governance_version !== former && version !== former) {
    throw overtaken('Someone else has changed this teacher’s record meanwhile. Close it and open it again.');
  }
  return { governance_version: version };
}

export const heldDesignations = (db: Database, teacher: number) =>
  db.all<TeacherDesignation>('SELECT * FROM teacher_designations WHERE teacher_id = ? ORDER BY place', [
    teacher,
  ]);

/** Without a period, each designation that stays keeps its own. */
export function replaceDesignations(
  db: Database,
  teacher: number,
  designations: Pick<TeacherDesignation, 'key' | 'name'>[],
  period: Pick<TeacherDesignation, 'effective_start' | 'effective_end'> | null = null,
): void {
  const former = heldDesignations(db, teacher);
  const known = new Set(designationCatalog.map((entry) => entry.key));
  db.run('DELETE FROM teacher_designations WHERE teacher_id = ?', [teacher]);
  for (const [place, { key, name }] of designations.entries()) {
    const before = former.find((entry) => entry.name.toLowerCase() === name.toLowerCase());
    const { effective_start = null, effective_end = null } = period ?? before ?? {};
    db.run('INSERT INTO teacher_designations VALUES (?, ?, ?, ?, ?, ?)', [
      teacher,
      place,
      known.has(key) ? key : 'other',
      name,
      effective_start,
      effective_end,
    ]);
  }
  db.run('UPDATE teachers SET designations = ? WHERE id = ?', [
    designations.map(({ name }) => name).join(' | ') || null,
    teacher,
  ]);
}

function sentPeriod(body: Record<string, unknown>) {
  const period = readFields(body, { effective_start: optional(date), effective_end: optional(date) });
  if (period.effective_start && period.effective_end && period.effective_end < period.effective_start) {
    throw invalid({ effective_end: ['The designation end date cannot be before its start date.'] });
  }
  return period;
}

function saveEmployment(db: Database, teacher: number, body: Record<string, unknown>): void {
  const { employment_status: status, ...details } = readFields(body, {
    employment_status: oneOf('active', 'resigned', 'retired'),
    employment_status_date: optional(date),
    employment_status_reason: optional(text(1_000)),
  });
  const left = status === 'active' ? null : details;
  db.run(
    `UPDATE teachers SET employment_status = ?, employment_status_date = ?, employment_status_reason = ?, is_active = ?
     WHERE id = ?`,
    [
      status,
      left?.employment_status_date ?? null,
      left?.employment_status_reason ?? null,
      status === 'active',
      teacher,
    ],
  );
}

export const areaNames: Record<string, string> = {
  english: 'English',
  filipino: 'Filipino',
  mathematics: 'Mathematics',
  science: 'Science',
  araling_panlipunan: 'Araling Panlipunan',
  values_education: 'Edukasyon sa Pagpapakatao',
  mapeh: 'MAPEH',
  tle_techpro: 'Technology and Livelihood Education / TechPro',
};

const otherAreaNames: Record<string, string> = {
  'music, arts, physical education, and health': 'mapeh',
  'edukasyong pantahanan at pangkabuhayan': 'tle_techpro',
  'values education': 'values_education',
};

/** The subject area of a teacher's profile, or of a subject such as "Science 7"; empty when it belongs to none. */
export function areaKeyOf(name: string | null): string {
  const area = (name ?? '').replace(/ \d+$/, '');
  return subjectAreaKey(area) || (otherAreaNames[area.toLowerCase()] ?? '');
}

/** The areas that certificates know, and those that the school has added. */
function areaCatalog(call: Call): Record<string, string> {
  const added = staffCatalogs(call).subject_areas.filter(({ name }) => !areaKeyOf(name));
  return { ...areaNames, ...Object.fromEntries(added.map(({ key, name }) => [key, name])) };
}

function subjectAreas(call: Call): TeacherSubjectAreas {
  if (call.viewer.viewerMode !== 'staff') throw forbidden();
  return {
    catalog: Object.entries(areaCatalog(call)).map(([key, name]) => ({ key, name })),
    areas: subjectAreasOf(call, requireTeacher(call)),
  };
}

/** With where each one is known from, the leadership's own word last. */
export function subjectAreasOf(call: Call, teacher: number): TeacherSubjectAreas['areas'] {
  const { db, viewer } = call;
  const catalog = areaCatalog(call);
  const sources = new Map<string, Set<string>>();
  const add = (key: string, source: string) => {
    if (key) sources.set(key, (sources.get(key) ?? new Set()).add(source));
  };
  const profile = db.get<{ subject_area: string | null }>('SELECT subject_area FROM teachers WHERE id = ?', [
    teacher,
  ]);
  add(areaKeyOf(profile?.subject_area ?? null), 'teacher_profile');
  const taught = db.all<{ name: string }>(
    `SELECT DISTINCT b.name FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id
     JOIN sections s ON s.id = l.section_id WHERE l.teacher_id = ? AND s.school_year_id = ?`,
    [teacher, viewer.school_year_id],
  );
  for (const { name } of taught) add(areaKeyOf(name), 'class_program');
  const assigned = db.all<{ key: string }>('SELECT key FROM teacher_subject_areas WHERE teacher_id = ?', [
    teacher,
  ]);
  for (const { key } of assigned) add(key, 'head_teacher');
  return [...sources].map(([key, from]) => ({ key, name: catalog[key] ?? key, sources: [...from] }));
}

function saveSubjectAreas(call: Call): null {
  requireStaffKeeper(call);
  const teacher = requireTeacher(call);
  const sent = call.body.areas;
  const catalog = areaCatalog(call);
  // The choices of a teacher's record have keys of their own for areas that have another name here.
  const byChoice = new Map(staffCatalogs(call).subject_areas.map(({ key, name }) => [key, areaKeyOf(name)]));
  const areas = Array.isArray(sent)
    ? sent.map(String).map((key) => (key in catalog ? key : byChoice.get(key) || key))
    : null;
  if (!areas || areas.some((key) => !Object.hasOwn(catalog, key))) {
    throw invalid({ areas: ['Choose subject areas of the catalogue.'] });
  }
  call.db.run('DELETE FROM teacher_subject_areas WHERE teacher_id = ?', [teacher]);
  for (const key of new Set(areas)) {
    call.db.run('INSERT INTO teacher_subject_areas VALUES (?, ?)', [teacher, key]);
  }
  return null;
}
