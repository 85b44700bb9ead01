import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { directoryEntityFields } from '../../src/directory/entityFields.ts';
import type { DirectoryList, Learner, Section } from '../../src/directory/records.ts';
import {
  correctLrnOfAccounts,
  createLearnerAccount,
  remarkOnPassword,
  renameOwnAccount,
} from '../app/learnerAccounts.ts';
import { changedNames, changesOf } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { yearOf } from '../core/dates.ts';
import { forbidden, invalid } from '../core/errors.ts';
import {
  type Check,
  date,
  emailAddress,
  flag,
  id,
  oneOf,
  optional,
  personName,
  readFields,
  text,
  wholeNumber,
} from '../core/fields.ts';
import { distinct } from '../core/lists.ts';
import { listRecords, type RecordKind, type Row, readRecord } from '../core/records.ts';
import { type Call, pathId, type Viewer } from '../core/request.ts';
import type { Standing } from '../core/viewer.ts';
import { remarkOnNamesake } from './namesakes.ts';
import {
  changeFirstDay,
  changeStatus,
  type Enrollment,
  enroll,
  goesOnOrComes,
  takeOff,
} from './placement.ts';
import {
  idList,
  isLimited,
  isOfOffice,
  learnerIdsInReach,
  learnerIdsOfFamily,
  officeSections,
  presentAdvisory,
  reachesSchool,
  type SectionRow,
} from './reach.ts';
import { sections } from './records.ts';
import { hasPhoto } from './roster.ts';
import { movementColumns, placeOf, standing } from './stays.ts';

/** A learner `r` with their place `e`, its section and grade. */
const selectLearners = (
  joins: string,
) => `SELECT r.id, r.school_id, r.lrn, r.firstname, r.middlename, r.lastname, r.suffix, r.sex, r.is_active,
      r.birthdate, r.contact_number, r.email, r.learner_tags,
      r.list_name AS name, e.section_id, e.enrolled_on AS enrollment_date, e.has_left,
      ${standing} AS enrollment_status, e.entry_type, ${movementColumns}, s.section_name, s.school_year_id,
      g.level AS grade_level, g.name AS grade_name,
      (SELECT u.is_active FROM users u WHERE u.student_id = r.id) AS account_active,
      ${hasPhoto('r.id')} AS profile_photo_ready
    FROM learners r ${joins}`;

/** Learners of the selected school year; whoever isn't staff of their school sees only those of the own reach. */
const students: RecordKind = {
  table: 'learners',
  select: selectLearners(`JOIN class_places e ON e.learner_id = r.id
    JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id`),
  orderBy: 'r.sort_name',
  sorts: { name: 'r.sort_name', lrn: 'r.lrn', grade_level: 'g.level' },
  scope: [],
  visible: ({ db, viewer, params }) => ({
    // Whoever was taken off the class list is in no list, and still has a record to open.
    where: `e.school_year_id = :year AND r.id IN (SELECT value FROM json_each(:reach))
      ${params.id ? '' : 'AND e.is_listed'}`,
    values: {
      year: viewer.school_year_id,
      reach: idList(learnerIdsInReach(db, viewer, params.id ? Number(params.id) : undefined)),
    },
  }),
  searchIn: ['r.search_text', 'r.lrn'],
  // Graduates who are deactivated in the holidays still finished the year.
  listed: `(r.is_active = 1 OR (e.is_listed AND NOT ${goesOnOrComes}))`,
  filters: { grade_level: 'g.level', section_id: 's.id', sex: 'r.sex', status: standing },
  present: asKnownTo,
  fields: {},
  // Nobody expects them in class any more.
  deactivated: (call, learner) =>
    void takeOff(call, `e.learner_id = :learner AND ${goesOnOrComes}`, { learner }),
};

/** Those who have been in no class of the year: the offices can still open their records. */
const withoutClass: RecordKind = {
  ...students,
  select: selectLearners(
    'LEFT JOIN class_places e ON FALSE LEFT JOIN sections s ON FALSE LEFT JOIN grade_levels g ON FALSE',
  ),
  visible: ({ viewer }) => ({
    where: 'r.school_id = :school AND :reaches',
    values: { school: viewer.school_id, reaches: reachesSchool(viewer) },
  }),
};

/** The record of the learner whom the path names. */
export const learnerOfPath = (call: Call): RecordKind =>
  placeOf(call.db, pathId(call), call.viewer.school_year_id) ? students : withoutClass;

/** Filters that tell something private of everyone they leave: only learners whose records the reader keeps. */
function conditions({ any, sections }: ReturnType<typeof keeps>): Record<string, string> {
  if (!any) return {};
  const isKept = sections ? `s.id IN (${sections.join(', ')})` : 'TRUE';
  const tag = (name: string) => `iif(r.learner_tags ->> '${name}' AND ${isKept}, 'yes', '')`;
  return {
    ip_status: tag('ip'),
    four_ps_status: tag('four_ps'),
    als_status: tag('alive'),
    sned_status: tag('sned'),
    muslim_status: tag('muslim'),
  };
}

const past = { ofClosedToo: true };

/** Whose personal data the viewer works with: the offices' their learners, an adviser's own class, one's own family. */
export function keeps({ db, viewer }: Call) {
  const works = viewer.flags.has('view_sf9') || viewer.flags.has('import_sf1');
  const keepsAll = works && viewer.viewerMode === 'staff' && reachesSchool(viewer);
  const offices = works && viewer.viewerMode === 'staff' ? officeSections(db, viewer, past) : [];
  const own = new Set(works ? [...offices, ...presentAdvisory(db, viewer)].map(({ id }) => id) : []);
  const family = new Set(learnerIdsOfFamily(db, viewer));
  return {
    any: keepsAll || own.size > 0,
    sections: keepsAll ? null : [...own],
    of: ({ id, section_id }: { id?: unknown; section_id?: unknown }) =>
      keepsAll || own.has(Number(section_id)) || family.has(Number(id)),
  };
}

/** What everyone may know who finds the learner. A field that stands in none of these lists is for nobody. */
const forAll = [
  ...['id', 'school_id', 'lrn', 'firstname', 'middlename', 'lastname', 'suffix', 'name', 'sex', 'is_active'],
  ...['school_year_id', 'grade_level', 'grade_name', 'section_id', 'section_name'],
  ...['enrollment_date', 'enrollment_status'],
];
/** For those who work with the learner's personal data. */
const personal = ['birthdate', 'contact_number', 'email'];
const forEditors = [
  ...['account_active', 'entry_type', 'attendance_end_date', 'exit_type', 'exit_reason_code'],
  'exit_reason_note',
];

/** A learner as far as the reader may know them. Value by value: `...` takes ten times as long, and a school has thousands. */
function asKnownTo(call: Call): (row: Row) => Learner {
  const kept = keeps(call);
  // Who was in a section that closed has no class by now; the office finds them another.
  const editable = new Set([...sectionsInCharge(call, past), ...editableSections(call)].map(({ id }) => id));
  return (row) => {
    const known: Record<string, unknown> = {};
    for (const name of forAll) known[name] = row[name];
    known.profile_photo_ready = Boolean(row.profile_photo_ready);
    if (kept.of(row)) {
      const tags = JSON.parse(String(row.learner_tags)) as Record<string, boolean>;
      for (const name of personal) known[name] = row[name];
      known.is_ip_learner = Boolean(tags.ip);
      known.is_4ps = Boolean(tags.four_ps);
    }
    const canEdit = editable.has(Number(row.section_id));
    known.has_left = Boolean(row.has_left);
    if (canEdit) for (const name of forEditors) known[name] = row[name];
    known.can_edit = canEdit;
    return known as unknown as Learner;
  };
}

/** The sections whose class list the viewer may change. */
export function editableSections(call: Call): SectionRow[] {
  const { db, viewer } = call;
  const advisory = viewer.capabilities.has('tavrel.section_enrollment.write')
    ? presentAdvisory(db, viewer)
    : [];
  return distinct([...sectionsInCharge(call), ...advisory], ({ id }) => id);
}

/** Those of the registrar's office and the heads. */
const sectionsInCharge = ({ db, viewer }: Call, asked?: { ofClosedToo: boolean }) =>
  viewer.capabilities.has('tavrel.master_data.write') ? officeSections(db, viewer, asked) : [];

export const managesAll = (viewer: Standing) =>
  reachesSchool(viewer) && viewer.capabilities.has('tavrel.master_data.write');

const ofAnyYear: RecordKind['visible'] = ({ viewer }) => ({
  where: 's.school_id = :school',
  values: { school: viewer.school_id },
});

export function listLearners(call: Call): DirectoryList<Learner> {
  const kept = keeps(call);
  const { history } = readFields(call.query, { history: optional(flag, false) });
  const kind = {
    ...students,
    filters: { ...students.filters, ...conditions(kept) },
    // Of several years, the list shows the first that it finds of each learner.
    ...(history &&
      managesAll(call.viewer) && {
        visible: ofAnyYear,
        orderBy: `${students.orderBy}, r.id, e.enrolled_on DESC`,
      }),
  };
  const { data, summary, ...pages } = listRecords(call, kind);
  const editable = editableSections(call).map(({ id }) => id);
  const sectionList = listRecords({ ...call, query: {} }, sections).data as unknown as Section[];
  return {
    ...pages,
    data: data as unknown as Learner[],
    can_create: editable.length > 0,
    can_demographics: kept.any,
    editable_sections: sectionList.filter((section) => editable.includes(section.id)),
  };
}

const lrn: Check<string> = (value) =>
  typeof value === 'string' && /^\d{12}$/.test(value.trim())
    ? { value: value.trim() }
    : { problem: 'must have 12 digits' };

const person = {
  lrn,
  lastname: personName(),
  firstname: personName(),
  middlename: optional(personName()),
  suffix: optional(personName(20)),
  sex: oneOf('Male', 'Female'),
  birthdate: date,
  contact_number: optional(text(50)),
  email: optional(emailAddress),
};
const place = {
  section_id: id,
  grade_level: optional(wholeNumber(7, 12)),
  enrollment_status: optional(oneOf('enrolled', 'transferred_in', 'promoted', 'retained'), 'enrolled'),
  enrollment_date: optional(date),
};

/** For whoever adds a learner of another class, and keeps only the own list. */
export const whoCanMove = 'If it is right, ask the registrar, who can move learners of this school.';

export function createLearner(call: Call) {
  const enrollment = readFields(call.body, place);
  requireEditable(call, enrollment);
  const learner = insertLearner(call, whoCanMove);
  enroll(call, learner, enrollment);
  createLearnerAccount(call.db, learner);
  call.corrections.areAll = true;
  return { ...readRecord(call, students, learner), remark: remarkOnNewcomer(call.db, learner) };
}

/** What is still to be seen to after a learner was entered. */
export const remarkOnNewcomer = (db: Database, learner: number): string =>
  [remarkOnPassword(db, learner), remarkOnNamesake(db, learner)].filter(Boolean).join(' ');

/** The person that the request describes, not yet in any section. */
export function insertLearner(call: Call, ifTaken = ''): number {
  const { db, viewer, body, now } = call;
  const values = readFields(body, person);
  requireBorn(values.birthdate, now);
  requireNoFormerLearner(db, viewer, values.lrn);
  requireNewLrn(call, values.lrn, ifTaken);
  const columns = Object.keys(values);
  return db.run(
    `INSERT INTO learners (school_id, ${columns.join(', ')})
     VALUES (:school_id, ${columns.map((name) => `:${name}`).join(', ')})`,
    { ...values, school_id: viewer.school_id },
  ).id;
}

/** What the audit log says of a changed learner's record. */
export function changedFields(former: object, present: object): string | null {
  const names = changedNames(former, present);
  const changed = directoryEntityFields.students.fields.filter(({ key }) => names.includes(key));
  return changed.map(({ label }) => label).join(', ') || null;
}

/** Writes what the user has changed; another section means that the learner moves there today. */
export function updateLearner(call: Call) {
  const { db } = call;
  const id = pathId(call);
  const former = readRecord(call, learnerOfPath(call), id) as unknown as Learner;
  const body = changesOf(call, former);
  // The records of those who are in no class are asked for years later, and the office mends them.
  if (!former.can_edit && (former.section_id || !managesAll(call.viewer)))
    throw forbidden('You can edit only learners in your authorized advisory section.');
  const named = Object.entries(person).filter(([name]) => name in body);
  const values: Row = readFields(
    body,
    Object.fromEntries(named) as Partial<typeof person> & Record<string, Check<string>>,
  );
  const isNewLrn = values.lrn !== undefined && values.lrn !== former.lrn;
  const duplicate = isNewLrn ? duplicateWith(call, former, String(values.lrn)) : undefined;
  if (duplicate) setLrn(call, duplicate.id, `-${String(duplicate.id).padStart(11, '0')}`);
  else if (isNewLrn) requireNewLrn(call, String(values.lrn));
  if (values.birthdate !== former.birthdate) requireBorn(String(values.birthdate ?? ''), call.now);
  if (named.length) {
    const changes = named.map(([name]) => `${name} = :${name}`).join(', ');
    db.run(`UPDATE learners SET ${changes} WHERE id = :id`, { ...values, id });
    correctLrnOfAccounts(call, id, former.lrn);
  }
  if (duplicate) setLrn(call, duplicate.id, former.lrn);
  const isMoved = ['section_id', 'enrollment_status', 'enrollment_date'].some((name) => name in body);
  if (isMoved) changePlace({ ...call, body }, former);
  call.event.details = changedFields(former, body);
  call.corrections.areAll = named.length === 0;
  const learner = readRecord(call, learnerOfPath(call), id);
  if (!duplicate) return isMoved ? { ...learner, remark: remarkOnNextClass(call, id) } : learner;
  const remark = `The deactivated record of ${duplicate.name} had the LRN ${values.lrn}, and has ${former.lrn} now.`;
  call.event.details = `${former.name}: LRN ${values.lrn}. ${remark}`;
  return { ...learner, remark };
}

/** Until the first day there, the list and the form go on showing the present class, as if nothing had been saved. */
function remarkOnNextClass({ db, now, viewer }: Call, learner: number): string | undefined {
  const next = db.get<{ name: string; first: string }>(
    `SELECT s.section_name AS name, e.enrolled_on AS first FROM enrollments e JOIN sections s ON s.id = e.section_id
     WHERE e.learner_id = ? AND e.school_year_id = ? AND e.is_active = 1 AND e.enrolled_on > ?`,
    [learner, viewer.school_year_id, manilaDate(now)],
  );
  return next && `The learner will be in ${next.name} from ${dateLabel(next.first)} on.`;
}

/**
 * A child's second record, which was deactivated before it counted in any class: it gives up its LRN for that of the one
 * which the office mends.
 */
const duplicateWith = ({ db, viewer }: Call, { id }: Learner, lrn: string) =>
  managesAll(viewer)
    ? db.get<{ id: number; name: string }>(
        `SELECT o.id, o.list_name AS name FROM learners o JOIN learners l ON l.school_id = o.school_id
         WHERE l.id = ? AND o.lrn = ? AND o.is_active = 0
           AND NOT EXISTS (SELECT 1 FROM enrollments e WHERE e.learner_id = o.id)`,
        [id, lrn],
      )
    : undefined;

function setLrn(call: Call, learner: number, number: string): void {
  call.db.run('UPDATE learners SET lrn = ? WHERE id = ?', [number, learner]);
  renameOwnAccount(call, learner);
}

/** The form sends the whole record: only what differs from the learner's present stay is a change of it. */
function changePlace(call: Call, former: Learner): void {
  const { db, viewer } = call;
  const stay = placeOf(db, former.id, viewer.school_year_id);
  if (!stay) {
    const { section_id, enrollment_date, enrollment_status: named } = call.body;
    // The form names "enrolled" where nothing is on record.
    if (!section_id && !enrollment_date && (!named || named === 'enrolled')) return;
    const enrollment = readFields(call.body, place);
    requireEditable(call, enrollment);
    enroll(call, former.id, enrollment);
    return;
  }
  const { enrollment_status: status = former.enrollment_status, ...others } = call.body;
  const isShown = status === former.enrollment_status;
  // A learner who has left is shown with the way out in place of the status.
  const sent = { ...former, ...others, enrollment_status: isShown && stay.has_left ? null : status };
  const enrollment = readFields(sent, place);
  const { section_id, enrollment_status, enrollment_date: first } = enrollment;
  const isNewDate = first !== null && first !== stay.start;
  const comesBack = stay.has_left && (!isShown || (isNewDate && first > (stay.end ?? first)));
  if (section_id !== stay.section_id || comesBack) {
    requireEditable(call, enrollment);
    enroll(call, former.id, { ...enrollment, enrollment_date: isNewDate ? first : null });
    return;
  }
  if (isNewDate) changeFirstDay(call, stay, first, editableSections(call));
  if (!isShown) changeStatus(db, stay, enrollment_status);
}

function requireEditable(call: Call, { section_id, grade_level }: Enrollment): void {
  const section = editableSections(call).find((entry) => entry.id === section_id);
  if (!section) throw invalid({ section_id: ['Choose a section whose class list you may change.'] });
  if (grade_level && section.grade_level !== grade_level) {
    throw invalid({ section_id: [`This section belongs to Grade ${section.grade_level}.`] });
  }
}

/** A phone’s calendar opens in the present year. */
export function requireBorn(
  birthdate: string,
  now: Date,
  field = 'birthdate',
  wayOut = 'Check the year.',
): void {
  const today = manilaDate(now);
  if (birthdate <= `${yearOf(today) - 8}${today.slice(4)}`) return;
  throw invalid({ [field]: [`The learner would be younger than 8. ${wayOut}`] });
}

/**
 * In SQL: the section in which a learner `l` has a place in the viewer's year, if only from a later day on. Whoever has left
 * the school is free for another one; an office that is limited to some classes learns that of its own alone.
 */
export const sectionOfPlace = (viewer: Viewer): string =>
  `(SELECT e.section_id FROM class_lists e JOIN sections s ON s.id = e.section_id
     WHERE e.learner_id = l.id AND e.school_year_id = ${Number(viewer.school_year_id)}
       AND NOT (e.has_left AND ${isLimited(viewer) ? isOfOffice(viewer) : 'TRUE'}))`;

/** Last year's learners, and those who had left, are taken into a class with all that is on record about them. */
function requireNoFormerLearner(db: Database, viewer: Viewer, lrn: string): void {
  const known = db.get<{ name: string }>(
    `SELECT l.spoken_name AS name FROM learners l
     WHERE l.lrn = ? AND l.school_id = ? AND ${sectionOfPlace(viewer)} IS NULL`,
    [lrn, viewer.school_id],
  );
  if (!known) return;
  throw invalid({
    lrn: [
      `${known.name} is on record, and in no class now. Use “Search existing learners” on the class list of the section.`,
    ],
  });
}

/**
 * Only those who may know the learner read who has the number: it may have been guessed. `ifTaken` is for those who can't
 * move that learner themselves.
 */
function requireNewLrn(call: Call, lrn: string, ifTaken = ''): void {
  const { db, viewer } = call;
  const holder = db.get<{
    id: number;
    school_id: number;
    name: string;
    is_active: number;
    section_id: number | null;
    section: string | null;
  }>(
    `SELECT l.id, l.school_id, l.spoken_name AS name, l.is_active, s.id AS section_id, s.section_name AS section
     FROM learners l LEFT JOIN sections s ON s.id = ${sectionOfPlace(viewer)} WHERE l.lrn = ?`,
    [lrn],
  );
  if (!holder) return;
  const { id, school_id, name, is_active, section_id, section } = holder;
  const isKnown =
    learnerIdsInReach(db, viewer, id).includes(id) || (managesAll(viewer) && school_id === viewer.school_id);
  const canMove = managesAll(viewer) || editableSections(call).some((own) => own.id === section_id);
  const place = section === null ? '' : `, and is in ${section}`;
  // No list has who was deactivated.
  const whose = is_active ? name : `The deactivated record of ${name}`;
  const who = isKnown ? `${whose} has this LRN${place}.` : 'Another learner has this LRN.';
  throw invalid({ lrn: [[who, 'Check the number.', !canMove && ifTaken].filter(Boolean).join(' ')] });
}
