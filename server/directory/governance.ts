/*
 * Lists the teachers of a school with their designations and employment, and saves changes to
 * both. A save reads the stored state, writes, reads it again and only then decides whether the
 * viewer may change the school head and whether the form was out of date. It therefore depends on
 * a request that throws having its writes undone. A version computed from designations and
 * employment ties the list to the later save. Designations are kept twice, as rows with a place
 * and as one joined text in the teacher's row, and both are written together.
 */
import { heldAmong, isInCharge, type Period, periodsAfter } from '../../src/directory/designationPeriod.ts';
import { directoryOptionLists } from '../../src/directory/entityFields.ts';
import type {
  DesignationCatalogEntry,
  GovernedTeacher,
  TeacherDesignation,
  TeacherDesignationList,
} from '../../src/directory/governanceRecords.ts';
import { designationKey } from '../../src/directory/recordRules.ts';
import type { Routes } from '../core/api.ts';
import { staffKeepers } from '../core/callers.ts';
import { updateRow } from '../core/changeRow.ts';
import { changesOf } from '../core/changes.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid, notFound, overtaken } from '../core/errors.ts';
import { date, listOf, oneOf, optional, readFields, text } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import { type Call, pathId, type Viewer } from '../core/request.ts';
import { versionOfStored } from '../core/version.ts';
import { employmentChanged, employmentIn } from './dismissal.ts';
import { employmentOf } from './employment.ts';
import { officialDocument } from './legalReferences.ts';
import { reachesSchool } from './reach.ts';
import { changeDesignations, headshipVersion, isPrincipal, keepFormerHeads } from './schoolHeads.ts';
import { keyOf } from './staffCatalogs.ts';

/** What teachers are appointed to beside teaching. */
export const governanceRoutes: Routes = {
  'GET /tavrel/teacher-designations': staffKeepers(designationList),
  'PUT /tavrel/teacher-designations/:id': staffKeepers(saveDesignations),
};

const functions = directoryOptionLists.designation.map(([name]) => name);
const order = officialDocument('School designation order', '', 'designation-of-teachers.pdf');
/**
 * Keys are derived from the names, so renaming a function also changes its key. The last entry is
 * the one under which unlisted designations are stored.
 */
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

/**
 * Returns the id from the path once it is known to belong to the viewer's school. A teacher of
 * another school gets the same answer as one who doesn't exist.
 */
export function requireTeacher(call: Call): number {
  const teacher = pathId(call);
  const ofSchool = 'SELECT 1 FROM teachers WHERE id = ? AND school_id = ?';
  if (!call.db.get(ofSchool, [teacher, call.viewer.school_id])) throw notFound('This teacher was not found.');
  return teacher;
}

function designationList(call: Call): TeacherDesignationList {
  return { catalog: designationCatalog, teachers: governedTeachers(call) };
}

function governedTeachers({ db, viewer }: Call): GovernedTeacher[] {
  const teachers = db.all<Omit<GovernedTeacher, 'designations'>>(
    `SELECT id, list_name AS name, position, employee_id, employment_status,
       employment_status_date, employment_status_reason
     FROM teachers WHERE school_id = ? ORDER BY sort_name`,
    [viewer.school_id],
  );
  // One query for the whole school instead of one for each teacher. The order by place has to
  // survive the grouping, as the version and the joined names depend on it.
  const held = db.all<TeacherDesignation & { teacher_id: number }>(
    `SELECT d.teacher_id, d.key, d.name, d.effective_start, d.effective_end
     FROM teacher_designations d JOIN teachers t ON t.id = d.teacher_id WHERE t.school_id = ? ORDER BY d.place`,
    [viewer.school_id],
  );
  const byTeacher = groupedBy(held, ({ teacher_id }) => teacher_id);
  return teachers.map((teacher) => {
    // A teacher without designations gets an empty list. The teacher's id is taken out so that the
    // entries hold only what the form shows.
    const designations = (byTeacher.get(teacher.id) ?? []).map(
      ({ teacher_id, ...designation }) => designation,
    );
    return { ...teacher, designations, governance_version: versionOf({ ...teacher, designations }) };
  });
}

/**
 * Covers the designations with their order and dates, and the employment. A new name or position
 * of the teacher leaves the version as it is, so it causes no conflict here.
 */
function versionOf(teacher: GovernedTeacher): string {
  const { designations, employment_status, employment_status_date, employment_status_reason } = teacher;
  return versionOfStored([designations, employment_status, employment_status_date, employment_status_reason]);
}

/**
 * Text for the log, such as "Librarian | active". Dates are not in it, so a change of period alone
 * gives the same text before and after.
 */
const officesOf = ({ designations, employment_status }: GovernedTeacher) =>
  [...designations.map(({ name }) => name), employment_status].join(' | ');

/** Whoever sends the designations alone leaves the period of those that stay, and the employment. */
function saveDesignations(call: Call): Pick<GovernedTeacher, 'governance_version'> {
  const { db, body } = call;
  const teacher = requireTeacher(call);
  const { designations, governance_version } = readFields(body, {
    designations: listOf(
      { key: text(100), name: text(200), effective_start: optional(date), effective_end: optional(date) },
      60,
    ),
    governance_version: optional(text()),
  });
  // The form of the teacher's record shows them as one text.
  const shownAs = (list: { name: string }[]) => ({ designation: list.map(({ name }) => name).join(' | ') });
  // Compares what the form showed, what was sent and what is stored. If the form's text was left
  // alone, the designations are not rewritten, and those that a colleague added remain.
  const sent = { formerValues: call.formerValues, body: shownAs(designations) };
  const isChanged = 'designation' in changesOf(sent, shownAs(heldDesignations(db, teacher)));
  // Reads from the database at each call: once before the writes and once after them.
  const stored = () => governedTeachers(call).find(({ id }) => id === teacher) as GovernedTeacher;
  const held = stored();
  const former = held.governance_version;
  // Null means that no period was sent and the stored ones stay. A period whose dates are both
  // null is something else: the form did send one, and it is open.
  const period = 'effective_start' in body || 'effective_end' in body ? sentPeriod(body) : null;
  const headship = () => headshipVersion(db, call.viewer.school_id, teacher);
  const formerHeadship = headship();
  if (isChanged) replaceDesignations(db, teacher, designations, period);
  // Whether a change touches the school head shows only after it is written, so the two versions
  // are compared here. Viewers who don't reach the whole school may still change everything else.
  if (headship() !== formerHeadship) requireSchoolOffice(call.viewer);
  if ('employment_status' in body) {
    // The state before has to be read ahead of the update, since both the new values and the
    // follow-up work are derived from it. The former heads are also recorded first, while the old
    // employment still stands.
    const before = employmentIn(db, teacher);
    keepFormerHeads(db, call.viewer.school_id);
    updateRow(call, 'teachers', teacher, employmentOf(readFields(body, employment), call, before));
    employmentChanged(call, before);
  }
  const present = stored();
  // Three versions meet here: the one sent, the one before the writes and the one after. If a form
  // sends A while B is stored, the save passes only if it leaves B unchanged. Without a version
  // sent, nothing is compared.
  const version = present.governance_version;
  // What changes nothing was sent before, and the reply was lost.
  if (governance_version && governance_version !== former && version !== former) {
    throw overtaken('Someone else has changed this teacher’s record meanwhile. Close it and open it again.');
  }
  // The set drops the second text if it equals the first, so the arrow appears only when names or
  // status have changed.
  call.event.details = `${present.name}: ${[...new Set([held, present].map(officesOf))].join(' → ')}`;
  return { governance_version: version };
}

function requireSchoolOffice(viewer: Viewer): void {
  if (reachesSchool(viewer)) return;
  throw forbidden('Your account is for some classes. The school’s office names the school head.');
}

/** While nobody is designated, whoever has a principal's position is the school head. */
export function requireMayAppoint(viewer: Viewer, position: unknown, former: unknown = null): void {
  // Only moving into or out of a principal's position needs the office. Changing from one such
  // position to another doesn't, and a new teacher counts as having had none.
  if (isPrincipal(position) !== isPrincipal(former)) requireSchoolOffice(viewer);
}

export const heldDesignations = (db: Database, teacher: number) =>
  db.all<TeacherDesignation & { is_in_charge: number }>(
    'SELECT * FROM teacher_designations WHERE teacher_id = ? ORDER BY place',
    [teacher],
  );

/**
 * Replaces the whole list: what is missing from it is lost, and the index of each entry becomes
 * its place.
 */
export function replaceDesignations(
  db: Database,
  teacher: number,
  designations: TeacherDesignation[],
  period: Period | null = null,
): void {
  // Has to be read before the rows are deleted, because the periods and flags of designations that
  // stay are taken from it.
  const former = heldDesignations(db, teacher);
  const held = heldAmong(former);
  const periodOf = periodsAfter(designations, former, period);
  const known = new Set(designationCatalog.map((entry) => entry.key));
  changeDesignations(db, teacher, () => {
    db.run('DELETE FROM teacher_designations WHERE teacher_id = ?', [teacher]);
    for (const [place, sent] of designations.entries()) {
      const { key, name } = sent;
      // Undefined for a new designation, whose flag is then read from its name. One that keeps its
      // start date also keeps its stored flag, even if the name now reads differently; a new start
      // date has the name looked at again.
      const before = held(sent);
      const { effective_start = null, effective_end = null } = periodOf(sent);
      // The values go in by position, so their order must match the columns of the table.
      db.run('INSERT INTO teacher_designations VALUES (?, ?, ?, ?, ?, ?, ?)', [
        teacher,
        place,
        known.has(key) ? key : 'other',
        name,
        effective_start,
        effective_end,
        before?.effective_start === effective_start ? before.is_in_charge : Number(isInCharge(name)),
      ]);
    }
  });
  // The joined copy must follow each change of the rows. An empty list gives an empty text, which
  // is stored as null.
  db.run('UPDATE teachers SET designations = ? WHERE id = ?', [
    designations.map(({ name }) => name).join(' | ') || null,
    teacher,
  ]);
}

function sentPeriod(body: Record<string, unknown>) {
  const period = readFields(body, { effective_start: optional(date), effective_end: optional(date) });
  // Dates are compared as text, which works for year-month-day. Start and end on the same day are
  // allowed, and a period with one open side is not checked.
  if (period.effective_start && period.effective_end && period.effective_end < period.effective_start) {
    throw invalid({ effective_end: ['The designation end date cannot be before its start date.'] });
  }
  return period;
}

/**
 * Read only if the body has a status; a date or reason sent without one is ignored.
 */
const employment = {
  employment_status: oneOf('active', 'resigned', 'retired'),
  employment_status_date: optional(date),
  employment_status_reason: optional(text(1_000)),
};
