import type { DirectoryList, Learner, Section } from '../../src/directory/records.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid } from '../core/errors.ts';
import {
  type Check,
  date,
  flag,
  id,
  oneOf,
  optional,
  personName,
  readFields,
  text,
  wholeNumber,
} from '../core/fields.ts';
import { listRecords, type RecordKind, type Row, readRecord } from '../core/records.ts';
import { type Call, pathId, type Viewer } from '../core/request.ts';
import { changeFirstDay, type Enrollment, enroll, moveTo } from './placement.ts';
import { idList, learnerIdsInReach, learnerIdsOfFamily, presentAdvisory, reachesSchool } from './reach.ts';
import { sections } from './records.ts';
import { hasPhoto } from './roster.ts';

/** Learners of the selected school year; whoever isn't staff of their school sees only those of the own reach. */
export const students: RecordKind = {
  table: 'learners',
  select: `SELECT r.id, r.school_id, r.lrn, r.firstname, r.middlename, r.lastname, r.suffix, r.sex, r.is_active,
      r.birthdate, r.contact_number, r.email, r.learner_tags,
      r.list_name AS name, e.section_id, e.enrolled_on AS enrollment_date,
      e.enrollment_status, e.entry_type, e.exit_date AS attendance_end_date, e.exit_type, e.exit_reason_code,
      e.exit_reason_note, s.section_name, s.school_year_id, g.level AS grade_level, g.name AS grade_name,
      (SELECT u.is_active FROM users u WHERE u.student_id = r.id) AS account_active,
      ${hasPhoto('r.id')} AS profile_photo_ready
    FROM learners r
    JOIN enrollments e ON e.learner_id = r.id AND e.is_active = 1
    JOIN sections s ON s.id = e.section_id
    JOIN grade_levels g ON g.id = s.grade_level_id`,
  orderBy: 'r.lastname, r.firstname',
  sorts: { name: 'r.lastname', lrn: 'r.lrn', grade_level: 'g.level' },
  scope: [],
  visible: ({ db, viewer, params }) => ({
    where: 's.school_year_id = :year AND r.id IN (SELECT value FROM json_each(:reach))',
    values: {
      year: viewer.school_year_id,
      reach: idList(learnerIdsInReach(db, viewer, params.id ? Number(params.id) : undefined)),
    },
  }),
  searchIn: ['r.search_text', 'r.lrn'],
  filters: { grade_level: 'g.level', section_id: 's.id', sex: 'r.sex', status: 'e.enrollment_status' },
  present: asKnownTo,
  fields: {},
  // Nobody expects them in class any more.
  deactivated: ({ db, viewer, now }, learner) =>
    void db.run(
      `UPDATE enrollments SET is_active = 0, exit_date = COALESCE(exit_date, ?)
       WHERE learner_id = ? AND school_year_id = ? AND is_active = 1`,
      [manilaDate(now), learner, viewer.school_year_id],
    ),
  writtenWith: 'tavrel.master_data.write',
};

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

/** Whose personal data the viewer works with: the offices' all learners, an adviser's own class, one's own family. */
export function keeps({ db, viewer }: Call) {
  const works = viewer.flags.has('view_sf9') || viewer.flags.has('import_sf1');
  const keepsAll = works && viewer.viewerMode === 'staff' && reachesSchool(viewer);
  const advisory = new Set(works ? presentAdvisory(db, viewer).map(({ id }) => id) : []);
  const family = new Set(learnerIdsOfFamily(db, viewer));
  return {
    any: keepsAll || advisory.size > 0,
    sections: keepsAll ? null : [...advisory],
    of: ({ id, section_id }: { id?: unknown; section_id?: unknown }) =>
      keepsAll || advisory.has(Number(section_id)) || family.has(Number(id)),
  };
}

/** A learner as far as the reader may know them; what is left out is not for the reader. */
function asKnownTo(call: Call): (row: Row) => Learner {
  const kept = keeps(call);
  const editable = new Set(editableSections(call).map(({ id }) => id));
  return (row) => {
    const { birthdate, contact_number, email, learner_tags, account_active, ...other } = row;
    const { entry_type, attendance_end_date, exit_type, exit_reason_code, exit_reason_note, ...known } =
      other;
    const movement = { entry_type, attendance_end_date, exit_type, exit_reason_code, exit_reason_note };
    const tags = JSON.parse(String(learner_tags)) as Record<string, boolean>;
    const canEdit = editable.has(Number(row.section_id));
    return {
      ...known,
      profile_photo_ready: Boolean(row.profile_photo_ready),
      ...(kept.of(row) && {
        birthdate,
        contact_number,
        email,
        is_ip_learner: Boolean(tags.ip),
        is_4ps: Boolean(tags.four_ps),
      }),
      ...(canEdit && { account_active, ...movement }),
      can_edit: canEdit,
    } as unknown as Learner;
  };
}

/** The sections whose class list the viewer may change. */
export function editableSections({ db, viewer }: Call): { id: number; grade_level: number }[] {
  const { school_id, school_year_id } = viewer;
  if (managesAll(viewer)) {
    return db.all(
      `SELECT s.id, g.level AS grade_level FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
       WHERE s.school_id = ? AND s.school_year_id = ? AND s.is_active = 1`,
      [school_id, school_year_id],
    );
  }
  return viewer.capabilities.has('tavrel.section_enrollment.write') ? presentAdvisory(db, viewer) : [];
}

const managesAll = (viewer: Viewer) =>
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
    ...(history && managesAll(call.viewer) && { visible: ofAnyYear }),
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
  email: optional(text()),
};
const place = {
  section_id: id,
  grade_level: optional(wholeNumber(7, 12)),
  enrollment_status: optional(oneOf('enrolled', 'transferred_in', 'promoted', 'retained'), 'enrolled'),
  enrollment_date: optional(date),
};

export function createLearner(call: Call) {
  const enrollment = readFields(call.body, place);
  requireEditable(call, enrollment);
  const learner = insertLearner(call);
  enroll(call, learner, enrollment);
  call.event.subject_id = String(learner);
  return readRecord(call, students, learner);
}

/** The person that the request describes, not yet in any section. */
export function insertLearner({ db, viewer, body }: Call): number {
  const values = readFields(body, person);
  requireNewLrn(db, values.lrn);
  const columns = Object.keys(values);
  return db.run(
    `INSERT INTO learners (school_id, ${columns.join(', ')})
     VALUES (:school_id, ${columns.map((name) => `:${name}`).join(', ')})`,
    { ...values, school_id: viewer.school_id },
  ).id;
}

/** Changes what the request names; another section means that the learner moves there today. */
export function updateLearner(call: Call) {
  const { db } = call;
  const id = pathId(call);
  const former = readRecord(call, students, id) as unknown as Learner & { exit_type: string | null };
  const { enrollment_status, ...others } = call.body;
  // A learner who has left is shown with the way out in place of the status; only the class list changes that.
  const body = enrollment_status && enrollment_status === former.exit_type ? others : call.body;
  if (!former.can_edit) throw forbidden('You can edit only learners in your authorized advisory section.');
  const named = Object.entries(person).filter(([name]) => name in body);
  const values: Row = readFields(
    body,
    Object.fromEntries(named) as Partial<typeof person> & Record<string, Check<string>>,
  );
  if (values.lrn && values.lrn !== former.lrn) requireNewLrn(db, String(values.lrn));
  if (named.length) {
    const changes = named.map(([name]) => `${name} = :${name}`).join(', ');
    db.run(`UPDATE learners SET ${changes} WHERE id = :id`, { ...values, id });
  }
  if ('section_id' in body || 'enrollment_status' in body || 'enrollment_date' in body) {
    const enrollment = readFields({ ...former, ...body }, place);
    if (enrollment.section_id !== former.section_id) {
      requireEditable(call, enrollment);
      // The whole record is sent, with the first day in the former section.
      const isNewDate = enrollment.enrollment_date !== former.enrollment_date;
      moveTo(call, id, { ...enrollment, enrollment_date: isNewDate ? enrollment.enrollment_date : null });
    } else {
      const first = enrollment.enrollment_date ?? String(former.enrollment_date);
      db.run(
        `UPDATE enrollments SET enrollment_status = ?, enrolled_on = ?
         WHERE learner_id = ? AND section_id = ? AND is_active = 1`,
        [enrollment.enrollment_status, first, id, enrollment.section_id],
      );
      changeFirstDay(
        call,
        id,
        { before: String(former.enrollment_date), now: first },
        editableSections(call),
      );
    }
  }
  return readRecord(call, students, id);
}

function requireEditable(call: Call, { section_id, grade_level }: Enrollment): void {
  const section = editableSections(call).find((entry) => entry.id === section_id);
  if (!section) throw invalid({ section_id: ['Choose a section whose class list you may change.'] });
  if (grade_level && section.grade_level !== grade_level) {
    throw invalid({ section_id: [`This section belongs to Grade ${section.grade_level}.`] });
  }
}

function requireNewLrn(db: Database, lrn: string): void {
  if (db.get('SELECT 1 FROM learners WHERE lrn = ?', [lrn])) {
    throw invalid({ lrn: ['A learner with this LRN is on record already.'] });
  }
}
