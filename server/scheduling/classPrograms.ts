/*
 * Serves the class programs of sections and teachers, the choices that go with them, and a change
 * of room for chosen class periods. The reading handlers decide themselves what a viewer gets: a
 * section has to be among those the viewer can read, a teacher has to pass mayReadProgram, and
 * whatever fails is answered as not found. Both programs take their term from the query or from
 * the present day, and their signatory as of the last day of that term. The room change checks all
 * chosen classes before it moves them, then describes the move in the event of the call.
 */
import type {
  ClassProgramOptions,
  ProgramReferences,
  ProgramSection,
  ReferenceRoom,
  ReferenceSubject,
  ReferenceTeacher,
  SectionProgram,
  TeacherProgram,
} from '../../src/scheduling/programApi.ts';
import { wholeClasses } from '../../src/scheduling/wholeClasses.ts';
import type { Routes } from '../core/api.ts';
import { Reply } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { flag, ids, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import {
  idList,
  isWithinScope,
  listedName,
  reachesSchool,
  type SectionRow,
  sectionRows,
  sectionsInReach,
  sectionsOnRecord,
} from '../directory/reach.ts';
import { type Term, termOn, termsOf } from '../directory/schoolYear.ts';
import { sectionDetails } from '../directory/sectionDetails.ts';
import { type Pool, poolsOf } from './eligibleTeachers.ts';
import { mayMove, scheduleEntries } from './entries.ts';
import { coordinatedSections, planners, planning } from './planners.ts';
import { presentClassFirst } from './presentClass.ts';
import { classText } from './programNews.ts';
import { moveClasses } from './rooms.ts';
import { weekdayNames } from './schoolDays.ts';
import { isStanding } from './standing.ts';
import { requireShown } from './storedClass.ts';

export const programRoutes: Routes = {
  'GET /tavrel/class-program/options': everyone(options),
  'GET /tavrel/class-program/sections/:id': everyone(sectionProgram),
  'GET /tavrel/class-program/teachers/:id': everyone(teacherProgram),
  'PATCH /tavrel/class-program/schedules/location': planners(changeLocation),
};

function options(call: Call): ClassProgramOptions {
  const { db, viewer, now } = call;
  const year = db.get<{ id: number; name: string }>(
    'SELECT id, label AS name FROM school_years WHERE id = ?',
    [viewer.school_year_id],
  );
  // Loaded once, for the present term and for the last term of each closed section.
  const terms = termsOf(db, viewer.school_year_id);
  return {
    sections: presentClassFirst(call, sectionsToRead(call)).map((section) => listed(section, terms)),
    current_term: termOn(terms, manilaDate(now)),
    defaults: { school_id: viewer.school_id },
    school_year: year,
    coordinator_section_ids: coordinatedSections(call).map((section) => section.id),
  };
}

/** The own classes and, for a coordinator, those of the grade. */
function visibleSections(call: Call): SectionRow[] {
  const own = sectionsInReach(call.db, call.viewer);
  // A coordinator can have own classes within the grade, so those already in the first list are
  // left out here and no section comes twice.
  const others = coordinatedSections(call).filter((section) => !own.some(({ id }) => id === section.id));
  // Equal grades subtract to 0, which lets the name decide: grades 7 and 8 give -1, grades 7 and 7
  // go on to compare the names.
  return [...own, ...others].sort(
    (one, other) => one.grade_level - other.grade_level || one.section_name.localeCompare(other.section_name),
  );
}

/** The staff also reads what a section that was closed had been taught. */
function sectionsToRead(call: Call): SectionRow[] {
  const { db, viewer } = call;
  // The record can hold active sections as well. Only the closed ones are taken from it, and they
  // follow the sorted list without being sorted into it.
  const closed = viewer.viewerMode === 'staff' ? sectionsOnRecord(db, viewer) : [];
  return [...visibleSections(call), ...closed.filter(({ is_active }) => !is_active)];
}

/**
 * An active section passes through unchanged and has no last_term added. A closed one gets its
 * term from the day in Manila on which it closed, or 3 when no closing time is stored.
 */
function listed(section: SectionRow, terms: Term[]): ProgramSection {
  const { is_active, closed_at, base_name } = section;
  if (is_active) return section;
  return {
    ...section,
    section_name: listedName(section),
    base_name: listedName({ is_active, section_name: base_name }),
    last_term: closed_at ? termOn(terms, manilaDate(new Date(closed_at))) : 3,
  };
}

/**
 * The query may name a term from 1 to 3. Without one, the term of the present day in Manila
 * applies.
 */
function askedTerm({ db, viewer, now, query }: Call): number {
  const { period } = readFields(query, { period: optional(wholeNumber(1, 3)) });
  return period ?? termOn(termsOf(db, viewer.school_year_id), manilaDate(now));
}

/** Who was in office then signs the program of a term that is over. */
const lastDayOf = ({ db, viewer }: Call, term: number) =>
  termsOf(db, viewer.school_year_id).find((one) => one.term === term)?.end_date;

const fromSchedules = { type: 'class_program', filename: null, blocker_count: 0 };

function sectionProgram(call: Call): SectionProgram {
  const { db, viewer } = call;
  // Looking the id up among the readable sections, not in the whole table, gives a section out of
  // reach the same answer as one that doesn't exist.
  const section = sectionsToRead(call).find(({ id }) => id === pathId(call));
  if (!section) throw notFound('This section was not found.');
  const term = askedTerm(call);
  const entries = scheduleEntries(call, { section_id: section.id }, term);
  const { school, school_year, adviser, principal } = sectionDetails(db, section, lastDayOf(call, term));
  // The first five weekday names are listed even when they have no classes, later ones only when
  // an entry falls on them. An entry without a teacher hands 0 to the references, so that the list
  // holds numbers only. Managing takes all three: an active section, the planning capability and a
  // section within the viewer's scope.
  return {
    section: {
      id: section.id,
      section_name: section.section_name,
      grade: { level: section.grade_level, name: section.grade_name },
      adviser: adviser && { name: adviser.name },
      school: { name: school.school_name },
    },
    entries,
    days: weekdayNames.filter((day, index) => index < 5 || entries.some((entry) => entry.day === day)),
    references: references(
      call,
      section,
      entries.map((entry) => entry.teacher_id ?? 0),
    ),
    can_manage:
      Boolean(section.is_active) &&
      viewer.capabilities.has(planning) &&
      isWithinScope(db, viewer, section.id),
    source: fromSchedules,
    signatory: principal && { name: principal.name, position: principal.position, signature: null },
    school_year: { label: school_year.label },
  };
}

/**
 * The row as SQLite returns it: level_groups is still JSON text and is_active a number. Neither
 * goes out in that form.
 */
type StoredReference = Omit<ReferenceTeacher, 'level_groups'> & {
  level_groups: string;
  program_pool: string | null;
  is_active: number;
};

/** The choices of the schedule editor. Families get only the names of the teachers of the class. */
function references({ db, viewer }: Call, section: SectionRow, teaching: number[]): ProgramReferences {
  const isStaff = viewer.viewerMode === 'staff';
  // Levels above 10 count as shs, so grade 10 gives jhs and grade 11 gives shs. A teacher without
  // matching entries in the section's school year gets the text '[]', which the filter below
  // compares literally. Someone inactive therefore stays listed only while such entries exist.
  const teachers = db
    .all<StoredReference>(
      `SELECT t.id, t.lastname, t.firstname, t.middlename, t.suffix, t.position, t.program_pool, ${isStaff ? 't.employee_id,' : ''}
         t.is_active, (
         SELECT json_group_array(DISTINCT CASE WHEN g.level > 10 THEN 'shs' ELSE 'jhs' END)
         FROM schedule_entries e JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
         WHERE e.teacher_id = t.id AND ${isStanding} AND s.school_year_id = :year
       ) AS level_groups
       FROM teachers t
       WHERE t.school_id = :school
         AND (:everyone OR t.id IN (SELECT value FROM json_each(:teaching)))
       ORDER BY t.sort_name`,
      {
        year: section.school_year_id,
        school: section.school_id,
        everyone: isStaff,
        teaching: idList(teaching),
      },
    )
    // Who leaves, or has left, still has programs to show, but gets no other class.
    .filter(({ is_active, level_groups }) => is_active || level_groups !== '[]')
    .map(({ program_pool, level_groups, is_active, ...teacher }) => {
      // The stored pool and the levels already taught are merged, so a teacher of the jhs pool
      // with a grade 11 class gets both groups. lacks_pool appears only when both sources are
      // empty. An inactive teacher has at least one taught level here and so gets an empty list
      // without that mark.
      const groups = new Set([...poolsOf(program_pool), ...(JSON.parse(level_groups) as Pool[])]);
      return {
        ...teacher,
        level_groups: is_active ? [...groups] : [],
        ...(groups.size === 0 && { lacks_pool: true }),
      };
    });
  // Empty lists keep the shape of the answer the same for families and spare the two queries
  // below.
  if (!isStaff) return { subjects: [], teachers, rooms: [] };
  return {
    teachers,
    subjects: db.all<ReferenceSubject>(
      `SELECT b.id, b.code, b.name, b.curriculum, g.level AS grade_level, b.category, b.subject_type
       FROM subjects b LEFT JOIN grade_levels g ON g.id = b.grade_level_id WHERE b.school_id = ? AND b.is_active = 1 ORDER BY g.level, b.name`,
      [section.school_id],
    ),
    rooms: db.all<ReferenceRoom>(
      'SELECT id, room_name, building FROM rooms WHERE school_id = ? AND is_active = 1 ORDER BY room_name',
      [section.school_id],
    ),
  };
}

type StoredTeacher = Omit<TeacherProgram['teacher'], 'profile_photo_ready' | 'education_credentials'> & {
  photo: number;
  education_credentials: string;
};
const staffDetails =
  't.appointment_status, t.education_credentials, t.vocational_training, t.national_certificates';
/**
 * Has to name the same columns as staffDetails, since either one is put into the same query. The
 * credentials are '[]' and not NULL because teacherProgram parses them as a JSON list.
 */
const noDetails =
  "NULL AS appointment_status, '[]' AS education_credentials, NULL AS vocational_training, NULL AS national_certificates";

function teacherProgram(call: Call): TeacherProgram {
  const { db, viewer } = call;
  const teacherId = pathId(call);
  // What a teacher has studied, and how long the contract runs, is for the staff.
  const teacher = db.get<StoredTeacher>(
    `SELECT t.id, t.firstname, t.middlename, t.lastname, t.suffix, t.spoken_name AS name, t.position,
       ${viewer.viewerMode === 'staff' ? staffDetails : noDetails},
       EXISTS (SELECT 1 FROM photos p WHERE p.owner_type = 'teacher' AND p.owner_id = t.id) AS photo
     FROM teachers t WHERE t.id = ? AND t.school_id = ?`,
    [teacherId, viewer.school_id],
  );
  // Both cases get the same words, so the answer doesn't tell whether the teacher exists.
  if (!teacher || !mayReadProgram(call, teacherId)) throw notFound('This teacher was not found.');
  const term = askedTerm(call);
  const entries = scheduleEntries(call, { teacher_id: teacherId }, term);
  // Periods and weekly minutes are counted from these whole classes, while subjects, sections and
  // rooms are counted from the single entries.
  const classes = wholeClasses(entries);
  // Missing values don't count: the rooms A, A and null make 1.
  const distinct = (values: unknown[]) => new Set(values.filter(Boolean)).size;
  const { photo, education_credentials, ...person } = teacher;
  // There is no section here, so the viewer is handed over in its place, and only the principal is
  // used.
  const { principal } = sectionDetails(db, viewer, lastDayOf(call, term));
  return {
    teacher: {
      ...person,
      education_credentials: JSON.parse(education_credentials),
      profile_photo_ready: Boolean(photo),
    },
    entries,
    stats: {
      schedule_entries: classes.length,
      subjects: distinct(entries.map(({ subject }) => subject.id)),
      sections: distinct(entries.map(({ section_id }) => section_id)),
      rooms: distinct(entries.map(({ room }) => room)),
      weekly_minutes: classes.reduce((sum, { duration_minutes }) => sum + duration_minutes, 0),
    },
    source: fromSchedules,
    signatory: principal && { name: principal.name, position: principal.position, signature: null },
  };
}

/** One's own program, any of the school for its offices, and those of the teachers of one's classes. */
function mayReadProgram(call: Call, teacherId: number): boolean {
  const { db, viewer } = call;
  if (reachesSchool(viewer) || viewer.account.teacher_id === teacherId) return true;
  // Asks about the visible sections only. The closed ones that sectionsToRead adds for the staff
  // aren't included.
  return teachesIn(
    db,
    teacherId,
    visibleSections(call).map((section) => section.id),
  );
}

function teachesIn(db: Database, teacherId: number, sectionIds: number[]): boolean {
  // The ids travel as one JSON text, so the statement has two parameters however many sections
  // there are. An empty list finds nothing.
  const taught = `SELECT 1 FROM schedule_entries WHERE teacher_id = ? AND ${isStanding}
    AND section_id IN (SELECT value FROM json_each(?))`;
  return db.get(taught, [teacherId, idList(sectionIds)]) !== undefined;
}

function changeLocation(call: Call) {
  const { schedule_ids } = readFields(call.body, { schedule_ids: ids });
  // An id sent twice is looked up once: 4, 4, 9 gives two entries.
  const entries = [...new Set(schedule_ids)].map((entryId) => requireShown(call, entryId));
  // The body is read in two steps because upToDateBody needs the present room, which is known only
  // once the entries are found. A missing apply_to_all counts as false.
  const { room, apply_to_all } = readFields(upToDateBody(call, { room: entries[0]?.room }), {
    room: optional(text(120)),
    apply_to_all: optional(flag, false),
  });
  // This loop has to finish before moveClasses runs. One class that may not be moved then refuses
  // the whole request, and none of the others has changed yet. A section that isn't found is
  // refused like an inactive one.
  for (const entry of entries) {
    const [section] = sectionRows(call.db, [entry.section_id]);
    if (!section?.is_active || !mayMove(call, entry.section_id, entry.teacher_id))
      throw forbidden('You may not change the location of this class.');
  }
  // The count comes from moveClasses, not from the ids sent, and the message and the data both
  // report it.
  const moved = moveClasses(call, entries, room, apply_to_all);
  call.event.subject_id = schedule_ids.join(',');
  call.event.details = `${entries.map((entry) => classText(call, entry)).join('; ')} → ${room ?? 'no room'}`;
  const classes = moved === 1 ? '1 class period' : `${moved} class periods`;
  return new Reply({ message: `The location of ${classes} was updated.`, data: { updated: moved } });
}
