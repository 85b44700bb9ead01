import type { TeacherSubjectAreas } from '../../src/directory/governanceRecords.ts';
import { subjectAreaKey, titleCaseText } from '../../src/directory/recordRules.ts';
import type { Routes } from '../core/api.ts';
import { staff, staffKeepers } from '../core/callers.ts';
import { forbidden, invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { isTaught } from '../scheduling/standing.ts';
import { requireTeacher } from './governance.ts';
import { type OfSchool, staffCatalogs } from './staffCatalogs.ts';

/** The subject areas for which teachers answer. */
export const subjectAreaRoutes: Routes = {
  'GET /tavrel/teacher-subject-areas/:id': staff(subjectAreas),
  'PUT /tavrel/teacher-subject-areas/:id': staff(saveSubjectAreas),
};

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

const withoutGrade = (name: string | null) => (name ?? '').replace(/ \d+$/, '');

/** The subject area of a teacher's profile, or of a subject such as "Science 7"; empty when it belongs to none. */
export function areaKeyOf(name: string | null): string {
  const area = withoutGrade(name);
  return subjectAreaKey(area) || (otherAreaNames[area.toLowerCase()] ?? '');
}

/** The areas that certificates know, and those that the school has added. */
export function areaCatalog(call: OfSchool): Record<string, string> {
  const added = staffCatalogs(call).subject_areas.filter(({ name }) => !areaKeyOf(name));
  return { ...areaNames, ...Object.fromEntries(added.map(({ key, name }) => [key, name])) };
}

/** As `areaKeyOf`, for the areas that the school has added too. */
export function areaFinder(call: OfSchool): (name: string | null) => string {
  const keys = new Map(Object.entries(areaCatalog(call)).map(([key, name]) => [name.toLowerCase(), key]));
  return (name) => areaKeyOf(name) || (keys.get(withoutGrade(name).toLowerCase()) ?? '');
}

function subjectAreas(call: Call): TeacherSubjectAreas {
  const areas = subjectAreasOf(call, requireTeacher(call));
  // One that the school has taken off its list can still be taken off the teacher.
  const held = Object.fromEntries(areas.map(({ key, name }) => [key, name]));
  const catalog = Object.entries({ ...held, ...areaCatalog(call) }).map(([key, name]) => ({ key, name }));
  return { catalog, areas };
}

/** With where each one is known from, the leadership's own word last. */
export function subjectAreasOf(call: Call, teacher: number): TeacherSubjectAreas['areas'] {
  const { db, viewer } = call;
  const catalog = areaCatalog(call);
  const areaOf = areaFinder(call);
  const sources = new Map<string, Set<string>>();
  const add = (key: string, source: string) => {
    if (key) sources.set(key, (sources.get(key) ?? new Set()).add(source));
  };
  const profile = db.get<{ subject_area: string | null }>('SELECT subject_area FROM teachers WHERE id = ?', [
    teacher,
  ]);
  add(areaOf(profile?.subject_area ?? null), 'teacher_profile');
  const taught = db.all<{ name: string }>(
    `SELECT DISTINCT b.name FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id
     JOIN sections s ON s.id = l.section_id WHERE l.teacher_id = ? AND s.school_year_id = ? AND ${isTaught}`,
    [teacher, viewer.school_year_id],
  );
  for (const { name } of taught) add(areaOf(name), 'class_program');
  const named = db.all<{ key: string; source: string }>(
    'SELECT key, source FROM teacher_subject_areas WHERE teacher_id = ? ORDER BY source DESC',
    [teacher],
  );
  for (const { key, source } of named) add(key, source);
  return [...sources].map(([key, from]) => ({
    key,
    name: catalog[key] ?? titleCaseText(key),
    sources: [...from],
  }));
}

/** Teachers say for themselves what they teach; what the leadership assigns stands beside it. */
function saveSubjectAreas(call: Call): null {
  const teacher = requireTeacher(call);
  const { account } = call.viewer;
  const source = teacher === account.teacher_id ? 'self' : 'head_teacher';
  if (source === 'head_teacher' && !staffKeepers.include(call.viewer)) {
    throw forbidden('Only the leadership assigns subject areas to others.');
  }
  const sent = call.body.areas;
  const catalog = areaCatalog(call);
  // The choices of a teacher's record have keys of their own for areas that have another name here.
  const byChoice = new Map(staffCatalogs(call).subject_areas.map(({ key, name }) => [key, areaKeyOf(name)]));
  const areas = Array.isArray(sent)
    ? sent.map(String).map((key) => (key in catalog ? key : byChoice.get(key) || key))
    : null;
  const held = subjectAreasOf(call, teacher).map(({ key }) => key);
  if (!areas || areas.some((key) => !Object.hasOwn(catalog, key) && !held.includes(key))) {
    throw invalid({ areas: ['Choose subject areas of the catalogue.'] });
  }
  call.db.run('DELETE FROM teacher_subject_areas WHERE teacher_id = ? AND source = ?', [teacher, source]);
  for (const key of new Set(areas)) {
    call.db.run('INSERT INTO teacher_subject_areas VALUES (?, ?, ?)', [teacher, key, source]);
  }
  return null;
}
