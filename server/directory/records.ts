/*
 * Describes sections, rooms, teachers and subjects as record kinds: for each, the SQL to read it,
 * checks for the fields that may be sent, and hooks that turn checked fields into columns or carry
 * a change further. Values pass through the field checks into `write`, which may refuse them or
 * add derived columns. Hooks such as `changed` and `deactivated` then keep advisers, enrollments,
 * room names and employment in step. On reading, `visible` narrows the rows and `present` shapes
 * them, while `summary` counts over the rows it is given. Teachers are the one kind built per
 * call, because columns and rows depend on who is looking.
 */
import { hasFormerCurriculum } from '../../src/directory/placement.ts';
import { renamedText } from '../core/audit.ts';
import { staffKeepers } from '../core/callers.ts';
import { requireSeen } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import { invalid } from '../core/errors.ts';
import {
  type Check,
  date,
  emailAddress,
  id,
  listOf,
  number,
  oneOf,
  optional,
  personName,
  text,
  wholeNumber,
} from '../core/fields.ts';
import type { RecordKind, Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { askNewClass } from '../payments/newClass.ts';
import { passOnReceipts } from '../payments/news.ts';
import { passOnNotices } from '../payments/notices.ts';
import { renameRoom } from '../scheduling/rooms.ts';
import { isStanding } from '../scheduling/standing.ts';
import { tellAdviser, tellFormerAdviser } from './adviserNews.ts';
import { adviserChanged } from './advisers.ts';
import { employmentChanged, employmentIn } from './dismissal.ts';
import { employmentOf } from './employment.ts';
import { requireMayAppoint } from './governance.ts';
import { learningSystemOf } from './learningSystem.ts';
import { remarkOnColleague } from './namesakes.ts';
import { enroll, goesOnOrComes, takeOff } from './placement.ts';
import { idList, isLimited, sectionsInReach, sectionsOnRecord } from './reach.ts';
import { keepFormerHeads } from './schoolHeads.ts';
import { settleVacancy } from './vacantClasses.ts';

/** Lists that are kept as JSON. */
const termList: Check<string> = (value) => {
  // Numbers are coerced and duplicates dropped before the check, so `["3", 1, 1]` is stored as
  // `[1,3]`. Anything that isn't a list becomes an empty one and is refused like an empty list.
  const terms = Array.isArray(value) ? [...new Set(value.map(Number))].sort() : [];
  return terms.length > 0 && terms.every((term) => [1, 2, 3].includes(term))
    ? { value: JSON.stringify(terms) }
    : { problem: 'must name terms from 1 to 3' };
};
/**
 * Runs the ordinary list check first and turns only a good result into JSON text for the column; a
 * problem is handed back unchanged.
 */
const credentials: Check<string> = (value) => {
  const known = listOf({
    level: oneOf('undergraduate', 'masters', 'doctorate'),
    degree: optional(text()),
    major: optional(text()),
    progress: optional(oneOf('completed', 'cars', 'units')),
    units_earned: optional(number(0, 999)),
  })(value);
  return 'value' in known ? { value: JSON.stringify(known.value) } : known;
};

/** Counted for each section that is shown: one section doesn't count the whole school. */
const learnersOfSex = (condition: string) =>
  `(SELECT COUNT(*) FROM stays_now e JOIN learners l ON l.id = e.learner_id
    WHERE e.section_id = r.id AND l.sex ${condition})`;

export const sections: RecordKind = {
  table: 'sections',
  select: `SELECT r.*, g.level AS grade_level, g.name AS grade_name, m.room_name, st.name AS strand_name,
      tr.id AS track_id, tr.name AS track_name, COALESCE(sp.name, ss.name) AS specialization_name,
      COALESCE(sp.code, ss.code) AS specialization_code,
      CASE WHEN g.level > 10 THEN COALESCE(r.curriculum_code, r.curriculum) END AS curriculum_code,
      t.firstname AS adviser_firstname, t.lastname AS adviser_lastname,
      t.spoken_name AS adviser_name,
      ${learnersOfSex("= 'Male'")} AS male_count, ${learnersOfSex("<> 'Male'")} AS female_count,
      (SELECT COUNT(*) FROM stays_now e WHERE e.section_id = r.id) AS total_count
    FROM sections r
    JOIN grade_levels g ON g.id = r.grade_level_id
    LEFT JOIN teachers t ON t.id = r.adviser_id
    LEFT JOIN rooms m ON m.id = r.room_id
    LEFT JOIN strands st ON st.id = r.strand_id
    LEFT JOIN tracks tr ON tr.id = COALESCE(r.track_id, st.track_id)
    LEFT JOIN specializations sp ON sp.id = r.specialization_id
    LEFT JOIN subjects ss ON ss.id = r.specialization_subject_id`,
  orderBy: 'g.level, r.section_name',
  scope: ['school_id', 'school_year_id'],
  // Everybody may know the classes of the school; an office that is limited to some finds only them and the own ones.
  visible: ({ db, viewer }) =>
    isLimited(viewer)
      ? {
          where: 'r.id IN (SELECT value FROM json_each(:reach))',
          values: { reach: idList(sectionsOnRecord(db, viewer).map((section) => section.id)) },
        }
      : { where: 'TRUE' },
  searchIn: ['r.section_name'],
  filters: { grade_level: 'g.level' },
  fields: {
    section_name: text(100),
    grade_level_id: id,
    adviser_id: optional(id),
    adviser_since: optional(date),
    room_id: optional(id),
    curriculum_code: optional(oneOf('k12', 'sshs', 'k12_als', 'sshs_als')),
    track_id: optional(id),
    strand_id: optional(id),
    specialization_id: optional(id),
    specialization_subject_id: optional(id),
  },
  // `adviser_since` is accepted as a field but taken out here, so it isn't among the section's
  // columns that are returned.
  write: ({ adviser_since: _, ...fields }, call, former) => {
    // The track may be known by the strand alone, and stays when that goes.
    const track: Row = fields.strand_id === undefined ? {} : { track_id: former?.track_id ?? null };
    // Later spreads win. A track that was sent replaces the kept one, and `placementOf` comes last
    // so that its nulls for grades below 11 overrule any strand or specialization sent along.
    const values = { ...track, ...fields, ...nameParts(fields), ...placementOf(fields, call) };
    // Clearing the adviser or sending the same one again tells nobody. The message gets the former
    // row merged with the new values, because a change may carry the adviser alone and nothing
    // else about the class.
    if (fields.adviser_id && fields.adviser_id !== former?.adviser_id) {
      tellAdviser(call, Number(fields.adviser_id), { ...former, ...values });
    }
    return values;
  },
  references: { adviser_id: 'teachers', room_id: 'rooms' },
  added: askNewClass,
  // Sending `adviser_id` as null counts as a change here, while leaving it out doesn't. The
  // vacancy is settled only when somebody takes over, but receipts and notices are passed on in
  // both cases.
  changed: (call, fields, former) => {
    adviserChanged(call, fields, former);
    if (fields.adviser_id === undefined || fields.adviser_id === former.adviser_id) return;
    if (former.adviser_id) tellFormerAdviser(call, Number(former.adviser_id), former);
    if (fields.adviser_id) settleVacancy(call, Number(former.id));
    passOnReceipts(call, Number(former.id));
    passOnNotices(call, Number(former.id));
  },
  // Its learners can be taken into another section.
  deactivated: (call, section) => {
    // Whoever deletes an empty section may not know who has come into it since.
    const learners = 'SELECT COUNT(*) AS total_count FROM stays_now WHERE section_id = ?';
    // Stands before the first update, so that a refusal leaves the section open and its learners
    // where they are.
    requireSeen(call, call.db.get<Row>(learners, [section]) ?? {});
    // From here the order matters: the section is closed first, then plans to move into it are
    // cancelled while those enrollments can still be read, and only then are its own learners
    // taken off.
    call.db.run('UPDATE sections SET closed_at = ? WHERE id = ?', [call.now.toISOString(), section]);
    settleVacancy(call, section);
    cancelMovesInto(call, section);
    takeOff(call, `e.section_id = :section AND ${goesOnOrComes}`, { section });
  },
  // `male` and `female` need not add up to `learners`: a learner whose sex is NULL meets neither
  // SQL condition, yet is in `total_count`.
  summary: (rows) => ({
    sections: rows.length,
    learners: sum(rows, 'total_count'),
    male: sum(rows, 'male_count'),
    female: sum(rows, 'female_count'),
    grade_distribution: distribution(rows, 'grade_name', 'total_count'),
  }),
};

/** Who was to come later stays in the present class. */
function cancelMovesInto(call: Call, section: number): void {
  // Finds enrollments into this section that start after today, joined to the stay the learner has
  // now in another section of the same school year. Learners without such a present stay aren't
  // found here.
  const planned = call.db.all<{ learner_id: number; section_id: number; enrollment_status: string }>(
    `SELECT n.learner_id, n.section_id, n.enrollment_status FROM enrollments e
     JOIN stays_now n ON n.learner_id = e.learner_id AND n.school_year_id = e.school_year_id
     WHERE e.section_id = ? AND n.section_id <> e.section_id AND e.enrolled_on > (SELECT today())`,
    [section],
  );
  // Enrolls each learner again where they already are, with the same status and no date of their
  // own, in place of the planned move.
  for (const { learner_id, ...present } of planned) {
    enroll(call, learner_id, { ...present, enrollment_date: null });
  }
}

/** "Rizal (STEM)" is the subsection STEM of the section Rizal. */
function nameParts({ section_name }: Row): Row {
  // A change that doesn't send the name leaves all three name columns alone.
  if (typeof section_name !== 'string') return {};
  const name = section_name.replace(/\s+/g, ' ');
  // Only a bracket at the very end counts: "Rizal (A) (B)" gives the base "Rizal (A)" and the
  // subsection "B". Without a bracket the base is the whole name and the subsection null. A name
  // that is nothing but "(STEM)" has an empty base, so the whole name stands in for it.
  const [, base, subsection] = /^(.*?)\s*\(([^)]+)\)$/.exec(name) ?? [];
  return { section_name: name, base_name: base || name, subsection: subsection?.trim() ?? null };
}

/**
 * Explicit nulls rather than missing keys, so that a section moved from grade 11 to a lower grade
 * loses the placement it had.
 */
const noPlacement = {
  curriculum_code: null,
  track_id: null,
  strand_id: null,
  specialization_id: null,
  specialization_subject_id: null,
};

/** Grades 11 and 12 have a choice of curricula; who names none gets that of the grade and year. */
function placementOf({ grade_level_id, curriculum_code }: Row, { db, viewer }: Call): Row {
  // The class program knows the curricula, not their forms for out-of-school learners.
  const program: Row =
    typeof curriculum_code === 'string' ? { curriculum: curriculum_code.replace('_als', '') } : {};
  // Without a grade in the change, only a curriculum that was named is written: `sshs_als` gives
  // the curriculum `sshs`, and naming none leaves the column as it is.
  if (grade_level_id === undefined) return program;
  const grade = db.get<{ level: number }>('SELECT level FROM grade_levels WHERE id = ?', [grade_level_id]);
  if (!grade) throw invalid({ grade_level_id: ['Choose a grade level.'] });
  // Below grade 11 there is no choice, so a curriculum sent along is ignored.
  if (grade.level < 11) return { ...noPlacement, curriculum: 'matatag' };
  const year = db.get<{ label: string; is_current: number }>(
    'SELECT label, is_current FROM school_years WHERE id = ?',
    [viewer.school_year_id],
  );
  // `program` is spread last, so a named curriculum wins over the one worked out from the grade
  // and the viewer's school year.
  return { curriculum: hasFormerCurriculum(grade.level, year) ? 'k12' : 'sshs', ...program };
}

/**
 * The name matters beyond this table: `write` refuses one that is taken, and `changed` carries a
 * new one on to the scheduling side.
 */
export const rooms: RecordKind = {
  table: 'rooms',
  select: 'SELECT r.* FROM rooms r',
  orderBy: 'r.room_name',
  scope: ['school_id'],
  searchIn: ['r.room_name', 'r.building'],
  filters: { room_type: 'r.room_type' },
  fields: {
    room_name: text(100),
    building: optional(text(100)),
    floor: optional(text(40)),
    location_name: optional(text(100)),
    description: optional(text(1_000)),
    room_type: optional(text(40), 'classroom'),
    capacity: optional(wholeNumber(0, 5_000)),
  },
  write: (fields, call, former) => {
    refuseTakenName(call, fields, former);
    return fields;
  },
  changed: renameInPrograms,
  // Any type with "lab" in it, in small letters, counts as a laboratory, while a workshop must
  // match exactly. Rooms without a capacity add 0.
  summary: (rows) => ({
    rooms: rows.length,
    capacity: sum(rows, 'capacity'),
    laboratories: rows.filter(({ room_type }) => String(room_type).includes('lab')).length,
    workshops: rows.filter(({ room_type }) => room_type === 'workshop').length,
    type_distribution: distribution(rows, 'room_type'),
  }),
};

/** Schools may still have rooms of one name from before: these can be changed and renamed. */
function refuseTakenName({ db, viewer }: Call, { room_name: name }: Row, former?: Row): void {
  // Saving other fields with the name unchanged skips the check, which is what lets rooms that
  // already share a name be edited.
  if (name === undefined || name === former?.room_name) return;
  // Case is ignored, so "lab 1" clashes with "Lab 1", but rooms that are no longer active don't
  // hold their name. `IS NOT` matters for a new room, whose id is null: it is then true for every
  // stored id, whereas `<>` would match no row and let duplicates through.
  const other = db.get(
    `SELECT 1 FROM rooms WHERE school_id = ? AND room_name = ? COLLATE NOCASE AND is_active = 1 AND id IS NOT ?`,
    [viewer.school_id, name, former?.id ?? null],
  );
  if (other) throw invalid({ room_name: ['This value is already in use.'] });
}

/**
 * Needs the former name, since the room is looked up by name and not by id. A change without a new
 * name does nothing.
 */
function renameInPrograms({ db, viewer }: Call, { room_name: name }: Row, { room_name: former }: Row): void {
  if (name === undefined || name === former) return;
  renameRoom(db, viewer.school_id, (former as string | null) ?? null, String(name));
}

/**
 * Refers to the alias `r`, so it works only in a query that reads `teachers r`. SQLite answers 0
 * or 1, which the presenters turn into a boolean.
 */
const hasPhoto = `EXISTS (
    SELECT 1 FROM photos p WHERE p.owner_type = 'teacher' AND p.owner_id = r.id
  ) AS profile_photo_ready`;

/** What families and learners may know of a teacher. */
const publicTeacher = `r.id, r.firstname, r.middlename, r.lastname, r.suffix, r.list_name, r.position, r.subject_area, r.is_active,
  r.employment_status, ${hasPhoto}`;

/** What colleagues may know. All else, also a new field, is for the teacher and for those who keep the staff's records. */
const forColleagues = new Set([
  ...['id', 'school_id', 'firstname', 'middlename', 'lastname', 'suffix', 'list_name', 'spoken_name'],
  ...['sex', 'email', 'employee_id', 'position', 'designations', 'subject_area', 'program_pool'],
  ...['highest_education', 'major_specialization', 'vocational_training', 'national_certificates'],
  ...['license_number', 'date_hired', 'employment_status', 'is_active'],
]);

/**
 * The viewer's rights are worked out once for the call; the returned function then compares each
 * row with the viewer's own teacher id, so teachers find their own record in full among
 * colleagues' shorter ones.
 */
function asKnownToStaff({ viewer }: Call): (row: Row) => Record<string, unknown> {
  const keepsAll = staffKeepers.include(viewer);
  return (row) => {
    const isKnown = keepsAll || row.id === viewer.account.teacher_id;
    // These two columns serve searching and sorting and are dropped for everybody, keepers of the
    // staff's records included.
    const { search_text: _, sort_name: _order, ...shown } = row;
    const known = Object.entries(shown).filter(([name]) => isKnown || forColleagues.has(name));
    return {
      ...Object.fromEntries(known),
      designation: row.designations,
      education_credentials: JSON.parse(String(row.education_credentials)),
      profile_photo_ready: Boolean(row.profile_photo_ready),
    };
  };
}

/**
 * The base that `teachersFor` adapts to the viewer. It isn't exported, so that callers go through
 * that choice.
 */
const staffTeachers: RecordKind = {
  table: 'teachers',
  isPerson: true,
  select: `SELECT r.*, ${hasPhoto} FROM teachers r`,
  orderBy: 'r.sort_name',
  scope: ['school_id'],
  searchIn: ['r.search_text', 'r.employee_id'],
  filters: {
    employment_status: 'r.employment_status',
    sex: 'r.sex',
  },
  fields: {
    employee_id: optional(text(40)),
    lastname: personName(),
    firstname: personName(),
    middlename: optional(personName()),
    suffix: optional(personName(20)),
    sex: optional(oneOf('Male', 'Female')),
    birthdate: optional(date),
    position: optional(text(100)),
    subject_area: optional(text(100)),
    program_pool: optional(oneOf('jhs', 'shs', 'both')),
    civil_status: optional(text(40)),
    date_hired: optional(date),
    highest_education: optional(text(100)),
    education_credentials: optional(credentials, '[]'),
    appointment_status: optional(text(100)),
    vocational_training: optional(text()),
    national_certificates: optional(text(2_000)),
    major_specialization: optional(text()),
    license_number: optional(text(40)),
    contact_number: optional(text(40)),
    email: optional(emailAddress),
    employment_status: oneOf('active', 'resigned', 'retired'),
    employment_status_date: optional(date),
    employment_status_reason: optional(text(1_000)),
  },
  write: (fields, call, former) => {
    // Asks whether the key is present, not whether it has a value, so taking a position away needs
    // the same right as giving one.
    if ('position' in fields) requireMayAppoint(call.viewer, fields.position, former?.position);
    // Called before the new values are returned, thus while the teacher's row still shows the
    // former position and employment.
    keepFormerHeads(call.db, call.viewer.school_id);
    return employmentOf(fields, call, former);
  },
  remark: ({ db }, teacher) => remarkOnColleague(db, teacher),
  // The details of the event are replaced only when `renamedText` gives a text for the former row
  // against the merged one; otherwise those already there stay.
  changed: (call, fields, former) => {
    employmentChanged(call, former);
    call.event.details = renamedText(former, { ...former, ...fields }) ?? call.event.details;
  },
  deactivated: (call, teacher) => {
    // Read before the update, because `employmentChanged` needs the state that the update
    // overwrites.
    const former = employmentIn(call.db, teacher);
    keepFormerHeads(call.db, call.viewer.school_id);
    // An active teacher becomes resigned as of today. One whose leaving is still ahead keeps the
    // status, but the date is brought forward: retired as of 30 June and deactivated on 1 June
    // gives retired as of 1 June. Who left today or earlier isn't touched, so the true date
    // survives.
    call.db.run(
      `UPDATE teachers SET employment_status = iif(employment_status = 'active', 'resigned', employment_status),
         employment_status_date = :today
       WHERE id = :teacher AND (employment_status = 'active' OR employment_status_date > :today)`,
      { today: manilaDate(call.now), teacher },
    );
    employmentChanged(call, former);
  },
  present: asKnownToStaff,
  summary: (rows) => ({
    teachers: rows.length,
    ...countsOf(rows, 'employment_status', ['active', 'resigned', 'retired']),
    position_distribution: distribution(rows, 'position'),
  }),
};

/** Families and learners find the teachers of their own classes. */
const ofOwnClasses: RecordKind['visible'] = ({ db, viewer }) => ({
  where: `r.id IN (
    SELECT adviser_id FROM sections WHERE id IN (SELECT value FROM json_each(:classes))
    UNION SELECT teacher_id FROM schedule_entries
    WHERE ${isStanding} AND section_id IN (SELECT value FROM json_each(:classes)))`,
  values: { classes: idList(sectionsInReach(db, viewer).map(({ id }) => id)) },
});

/**
 * Gives the text `true` or an empty one, to be matched against the filter's value. The year is
 * written straight into the SQL, as a filter is a bare expression here; `Number` makes sure that
 * nothing but a number gets in.
 */
const isAdviserIn = (schoolYear: number) => `(SELECT iif(COUNT(*), 'true', '') FROM sections s
  WHERE s.adviser_id = r.id AND s.is_active = 1 AND s.school_year_id = ${Number(schoolYear)})`;

/**
 * Staff get the full kind, whose `present` hides columns row by row. For everybody else the query
 * itself reads only the public columns, and `visible` limits the rows to teachers of their own
 * classes.
 */
export function teachersFor({ viewer }: Call): RecordKind {
  // Built for each call, since the filter depends on the school year the viewer is in.
  const filters = { ...staffTeachers.filters, advisers_only: isAdviserIn(viewer.school_year_id) };
  if (viewer.viewerMode === 'staff') return { ...staffTeachers, filters };
  const select = `SELECT ${publicTeacher} FROM teachers r`;
  const present = () => (row: Row) => ({ ...row, profile_photo_ready: Boolean(row.profile_photo_ready) });
  // `employee_id` isn't a public column, so it also leaves the search.
  return { ...staffTeachers, filters, select, searchIn: ['r.search_text'], visible: ofOwnClasses, present };
}

/**
 * Clients speak of `grade_level`, `hours_per_week` and `semester`, while the table keeps
 * `grade_level_id`, `weekly_hours` and `offered_terms`. `subjectColumns` translates on the way in,
 * the select and `present` on the way out.
 */
export const subjects: RecordKind = {
  table: 'subjects',
  select: `SELECT r.*, g.level AS grade_level, g.name AS grade_name, r.weekly_hours AS hours_per_week
    FROM subjects r LEFT JOIN grade_levels g ON g.id = r.grade_level_id`,
  orderBy: 'g.level, r.name',
  scope: ['school_id'],
  searchIn: ['r.name', 'r.code'],
  filters: {
    curriculum: 'r.curriculum',
    grade_level: 'g.level',
    integrated: "iif(r.id IN (SELECT subject_id FROM subject_lms_links), '1', '0')",
  },
  fields: {
    code: text(40),
    name: text(),
    curriculum: oneOf('matatag', 'sshs', 'k12'),
    category: optional(text(40), 'core'),
    subject_type: optional(text(40), 'core'),
    grade_level: optional(wholeNumber(7, 12)),
    semester: optional(wholeNumber(1, 3)),
    offered_terms: optional(termList),
    units: optional(number(0, 60)),
    hours_per_week: optional(number(0, 60)),
    description: optional(text(2_000)),
  },
  write: subjectColumns,
  // The school's learning system is looked up once and then asked per row. `semester` is derived
  // from the terms: `[2]` gives 2, `[1,2,3]` gives null. The column must hold a JSON list, as a
  // null would fail at `length`.
  present: ({ db, viewer }) => {
    const learningSystem = learningSystemOf(db, viewer.school_id);
    return (row) => {
      const offered_terms = JSON.parse(String(row.offered_terms)) as number[];
      const semester = offered_terms.length === 1 ? offered_terms[0] : null;
      return { ...row, ...learningSystem(Number(row.id)), offered_terms, semester };
    };
  },
};

/** The junior curriculum names one term or none, the others list theirs. */
function termsOf({ curriculum, semester, offered_terms }: Row): string | null {
  // A string here is JSON text that `termList` has already checked, so it can be parsed below
  // without a guard.
  const listed = typeof offered_terms === 'string' ? offered_terms : null;
  // A list goes before a single semester: with neither, null tells `subjectColumns` to leave the
  // stored terms alone.
  if (curriculum !== 'matatag' || semester === undefined)
    return listed ?? (semester ? `[${semester}]` : null);
  // For `matatag` a semester that was sent decides, even against a list: 2 gives `[2]`.
  if (semester) return `[${semester}]`;
  // Here the semester was sent as empty, meaning no single term. A list of several terms is kept,
  // but `[2]` would contradict that and becomes all three.
  return listed && JSON.parse(listed).length > 1 ? listed : '[1,2,3]';
}

function subjectColumns(sent: Row, { db }: Call, former: Row = {}): Row {
  const { grade_level, hours_per_week, semester: _semester, offered_terms: _terms, ...fields } = sent;
  // With no grade given the query compares with NULL, which matches nothing, so a grade sent as
  // null ends up clearing `grade_level_id`.
  const grade = db.get<{ id: number }>('SELECT id FROM grade_levels WHERE level = ?', [grade_level ?? null]);
  // The stored curriculum fills in when a change doesn't name one, because the meaning of a lone
  // `semester` depends on it.
  const terms = termsOf({ curriculum: former.curriculum ?? null, ...sent });
  // Columns that weren't sent are left out rather than set to null; spreading `false` or null adds
  // nothing.
  return {
    ...fields,
    ...(grade_level !== undefined && { grade_level_id: grade?.id ?? null }),
    ...(hours_per_week !== undefined && { weekly_hours: hours_per_week }),
    ...(terms && { offered_terms: terms }),
  };
}

/**
 * A missing or null value adds 0, and no rows give 0.
 */
function sum(rows: Row[], column: string): number {
  return rows.reduce((total, row) => total + Number(row[column] ?? 0), 0);
}

/**
 * Each named value gets an entry even when its count is 0; rows with any other value aren't
 * counted.
 */
function countsOf(rows: Row[], column: string, values: string[]) {
  return Object.fromEntries(
    values.map((value) => [value, rows.filter((row) => row[column] === value).length]),
  );
}

/** The bars of a chart: how many rows, or how much of a column, stand under each value. */
function distribution(rows: Row[], column: string, amount?: string) {
  // A Map keeps the order in which labels first appear, so the bars follow the order of the rows.
  const totals = new Map<string, number>();
  for (const row of rows) {
    const label = String(row[column] ?? 'Not set');
    // Two sections of one grade with 30 and 35 learners give 65 when `amount` names the learner
    // count, and 2 without it.
    totals.set(label, (totals.get(label) ?? 0) + (amount ? Number(row[amount]) : 1));
  }
  return [...totals].map(([label, total]) => ({ label, total }));
}
