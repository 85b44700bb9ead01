import { date, id, number, oneOf, optional, text, wholeNumber } from '../core/fields.ts';
import type { RecordKind, Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { idList, learnerIdsInReach } from './reach.ts';

const masterData = 'tavrel.master_data.write';

/** Counted for each section that is shown: one section doesn't count the whole school. */
const learnersOfSex = (condition: string) =>
  `(SELECT COUNT(*) FROM enrollments e JOIN learners l ON l.id = e.learner_id
    WHERE e.section_id = r.id AND e.is_active = 1 AND l.sex ${condition})`;

export const sections: RecordKind = {
  table: 'sections',
  select: `SELECT r.*, g.level AS grade_level, g.name AS grade_name, m.room_name, st.name AS strand_name,
      t.firstname AS adviser_firstname, t.lastname AS adviser_lastname,
      t.firstname || ' ' || t.lastname AS adviser_name,
      ${learnersOfSex("= 'Male'")} AS male_count, ${learnersOfSex("<> 'Male'")} AS female_count,
      (SELECT COUNT(*) FROM enrollments e WHERE e.section_id = r.id AND e.is_active = 1) AS total_count
    FROM sections r
    JOIN grade_levels g ON g.id = r.grade_level_id
    LEFT JOIN teachers t ON t.id = r.adviser_id
    LEFT JOIN rooms m ON m.id = r.room_id
    LEFT JOIN strands st ON st.id = r.strand_id`,
  orderBy: 'g.level, r.section_name',
  scope: ['school_id', 'school_year_id'],
  searchIn: ['r.section_name'],
  filters: { grade_level: 'g.level' },
  fields: {
    section_name: text(100),
    grade_level_id: id,
    adviser_id: optional(id),
    room_id: optional(id),
  },
  derive: nameParts,
  references: { adviser_id: 'teachers', room_id: 'rooms' },
  writtenWith: masterData,
  summary: (rows) => ({
    sections: rows.length,
    learners: sum(rows, 'total_count'),
    male: sum(rows, 'male_count'),
    female: sum(rows, 'female_count'),
    grade_distribution: distribution(rows, 'grade_name', 'total_count'),
  }),
};

/** "Rizal (STEM)" is the subsection STEM of the section Rizal. */
function nameParts({ section_name }: Row): Row {
  if (typeof section_name !== 'string') return {};
  const [, base, subsection] = /^(.*?)\s*\(([^)]+)\)$/.exec(section_name) ?? [];
  return { base_name: base || section_name, subsection: subsection?.trim() ?? null };
}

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
    room_type: optional(text(40)),
    capacity: optional(wholeNumber(0, 5_000)),
  },
  writtenWith: masterData,
  summary: (rows) => ({
    rooms: rows.length,
    capacity: sum(rows, 'capacity'),
    laboratories: rows.filter(({ room_type }) => String(room_type).includes('lab')).length,
    workshops: rows.filter(({ room_type }) => room_type === 'workshop').length,
    type_distribution: distribution(rows, 'room_type'),
  }),
};

const byName = ["r.firstname || ' ' || r.lastname", "r.lastname || ', ' || r.firstname"];

/** What families and learners may know of a teacher. */
const publicTeacher =
  'r.id, r.firstname, r.middlename, r.lastname, r.suffix, r.position, r.subject_area, r.is_active';

const staffTeachers: RecordKind = {
  table: 'teachers',
  select: `SELECT r.*, EXISTS (
      SELECT 1 FROM photos p WHERE p.owner_type = 'teacher' AND p.owner_id = r.id
    ) AS profile_photo_ready FROM teachers r`,
  orderBy: 'r.lastname, r.firstname',
  scope: ['school_id'],
  searchIn: [...byName, 'r.employee_id'],
  filters: { employment_status: 'r.employment_status' },
  fields: {
    employee_id: text(40),
    lastname: text(100),
    firstname: text(100),
    middlename: optional(text(100)),
    suffix: optional(text(20)),
    sex: oneOf('Male', 'Female'),
    birthdate: optional(date),
    position: optional(text(100)),
    subject_area: optional(text(100)),
    email: optional(text()),
    employment_status: oneOf('active', 'resigned', 'retired'),
  },
  writtenWith: masterData,
  summary: (rows) => ({
    teachers: rows.length,
    ...countsOf(rows, 'employment_status', ['active', 'resigned', 'retired']),
    position_distribution: distribution(rows, 'position'),
  }),
};

export function teachersFor({ viewer }: Call): RecordKind {
  if (viewer.viewerMode === 'staff') return staffTeachers;
  const select = `SELECT ${publicTeacher} FROM teachers r`;
  return { ...staffTeachers, select, searchIn: byName, summary: undefined };
}

export const subjects: RecordKind = {
  table: 'subjects',
  select: `SELECT r.*, g.level AS grade_level, g.name AS grade_name, r.weekly_hours AS hours_per_week
    FROM subjects r JOIN grade_levels g ON g.id = r.grade_level_id`,
  orderBy: 'g.level, r.name',
  scope: ['school_id'],
  searchIn: ['r.name', 'r.code'],
  filters: { curriculum: 'r.curriculum', grade_level: 'g.level' },
  fields: {
    code: text(40),
    name: text(),
    curriculum: oneOf('matatag', 'sshs', 'k12'),
    category: text(40),
    subject_type: text(40),
    grade_level_id: id,
    weekly_hours: optional(number(0, 60)),
  },
  writtenWith: masterData,
};

/** Learners of the selected school year; whoever isn't staff of their school sees only those of the own reach. */
export const students: RecordKind = {
  table: 'learners',
  select: `SELECT r.id, r.school_id, r.lrn, r.firstname, r.middlename, r.lastname, r.suffix, r.sex, r.is_active,
      r.lastname || ', ' || r.firstname AS name, e.section_id, e.enrolled_on AS enrollment_date,
      s.section_name, s.school_year_id, g.level AS grade_level, g.name AS grade_name, EXISTS (
        SELECT 1 FROM photos p WHERE p.owner_type = 'student' AND p.owner_id = r.id
      ) AS profile_photo_ready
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
  searchIn: [...byName, 'r.lrn'],
  filters: { grade_level: 'g.level', section_id: 's.id', sex: 'r.sex' },
  fields: {},
  writtenWith: masterData,
};

function sum(rows: Row[], column: string): number {
  return rows.reduce((total, row) => total + Number(row[column] ?? 0), 0);
}

function countsOf(rows: Row[], column: string, values: string[]) {
  return Object.fromEntries(
    values.map((value) => [value, rows.filter((row) => row[column] === value).length]),
  );
}

/** The bars of a chart: how many rows, or how much of a column, stand under each value. */
function distribution(rows: Row[], column: string, amount?: string) {
  const totals = new Map<string, number>();
  for (const row of rows) {
    const label = String(row[column] ?? 'Not set');
    totals.set(label, (totals.get(label) ?? 0) + (amount ? Number(row[amount]) : 1));
  }
  return [...totals].map(([label, total]) => ({ label, total }));
}
