/*
 * Answers which sections and learners a reader may pick for a report form, and builds the forms
 * themselves. sectionsFor and learnersFor decide what is within reach, and both the options and
 * the forms go through them, so a form opens for just those whom the options list. asked joins the
 * two with the learner's subjects; reportCard then adds attendance and may strip the grades, while
 * permanentRecord returns the subjects as they are. Grades pass two separate gates: accessOf sets
 * which ones are worked out, gradeAccess whether a learner gets to see them.
 */
import type {
  GradeAccess,
  PermanentRecord,
  ReportAttendanceMonth,
  ReportForm,
  ReportLearner,
  ReportOptions,
  ReportSection,
  SchoolFormReport,
} from '../../src/forms/report-cards/api.ts';
import { hasPhoto } from '../app/photos.ts';
import { momentOf } from '../attendance/recorders.ts';
import { attendsOn } from '../attendance/sectionAttendance.ts';
import { classesOfYear, yearOfLearner } from '../attendance/yearOfLearner.ts';
import type { Access } from '../class-record/reach.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { earliest } from '../core/dates.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { id, oneOf, optional, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import {
  answeredSections,
  learnerIdsOfFamily,
  listedName,
  officeAnswersFor,
  type SectionRow,
  sectionsOnRecord,
} from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { sectionDetails } from '../directory/sectionDetails.ts';
import { placeOf } from '../directory/stays.ts';
import { yearSpan } from '../scheduling/yearLimits.ts';
import { type CardSubject, reportSubjects } from './reportSubjects.ts';
import { learnerDays, monthTotals } from './sf2Learner.ts';

export const reportCardRoutes: Routes = {
  'GET /tavrel/reports/options': holders('view_sf9', 'view_school_forms')(reportOptions),
  'GET /tavrel/reports/sf9': holders('view_sf9')((call) => reportCard(call, 'sf9')),
  'GET /tavrel/reports/sf9b': holders('view_school_forms')((call) => reportCard(call, 'sf9b')),
  'GET /tavrel/reports/sf10': holders('view_school_forms')(permanentRecord),
};

/** The advisers' own sections, for an office those that it answers for, and a learner's own. */
function sectionsFor({ db, viewer }: Call, form: ReportForm): SectionRow[] {
  // The options route names both permissions, so the one that belongs to the form is checked here.
  const mayOpen = viewer.flags.has(form === 'sf9' ? 'view_sf9' : 'view_school_forms');
  if (!mayOpen) throw forbidden('This school form is restricted.');
  const sections =
    viewer.viewerMode === 'staff'
      ? answeredSections(db, viewer, { ofClosedToo: true })
      : sectionsOnRecord(db, viewer);
  // sf9b begins with grade 11: a section of grade 10 is dropped for it but stays for the other two
  // forms.
  return sections.filter(({ grade_level }) => form !== 'sf9b' || grade_level >= 11);
}

/** The permanent record is asked for years later, also of those whom the class list no longer names. */
function learnersFor({ db, viewer }: Call, section: SectionRow, form: ReportForm): RosterLearner[] {
  // A section that is no longer active is treated like the permanent record for any form, listing
  // those who were in it last.
  const namesAll = form === 'sf10' || !section.is_active;
  const roster = namesAll ? lastLearnersOf(db, section) : rosterOf(db, section.id);
  if (viewer.viewerMode === 'staff') return roster;
  const own = learnerIdsOfFamily(db, viewer);
  return roster.filter((learner) => own.includes(learner.id));
}

/** All who were in the section, but for those who have joined another one since. */
function lastLearnersOf(db: Database, { id, school_year_id }: SectionRow): RosterLearner[] {
  // The roster over the whole year also holds learners who moved on. One who went from section 4
  // to section 7 is in both rosters, but placeOf names 7, so 4 leaves them out. This takes a
  // lookup per learner.
  return rosterOf(db, id, yearSpan(db, school_year_id)).filter(
    (learner) => placeOf(db, learner.id, school_year_id)?.section_id === id,
  );
}

function reportOptions(call: Call): ReportOptions {
  const { form, section_id } = readFields(call.query, {
    form: oneOf('sf9', 'sf9b', 'sf10'),
    section_id: optional(id),
  });
  const sections = sectionsFor(call, form as ReportForm);
  // Without a section_id nothing is found, which is no error: the reader gets the sections and an
  // empty list of students. Only an id that was asked for and is out of reach is refused.
  const section = sections.find((entry) => entry.id === section_id);
  if (section_id && !section) throw notFound('This section was not found.');
  return {
    sections: sections.map((one) => ({
      id: one.id,
      name: listedName(one),
      base_name: one.base_name,
      grade_level: one.grade_level,
    })),
    students: section ? learnersFor(call, section, form as ReportForm) : [],
  };
}

/** The section and learner that are asked for, when this reader may have their form, and the learner's subjects. */
function asked(call: Call, form: ReportForm) {
  const { section_id, student_id } = readFields(call.query, { section_id: id, student_id: id });
  const section = sectionsFor(call, form).find((entry) => entry.id === section_id);
  // A section out of reach leaves the learner undefined as well, so one message covers both and
  // does not tell which of the two failed.
  const learner = section && learnersFor(call, section, form).find((entry) => entry.id === student_id);
  if (!learner) throw notFound('This learner was not found.');
  return {
    section,
    learner,
    ...reportSubjects(call.db, call.viewer, section, learner.id, accessOf(call, section)),
  };
}

function reportCard(call: Call, form: 'sf9' | 'sf9b'): SchoolFormReport {
  const { db, viewer } = call;
  const { section, learner, subjects, isProvisional } = asked(call, form);
  const grade_access = gradeAccess(call);
  const { school_year } = sectionDetails(db, section);
  // The mark for provisional grades follows the grades and is false while they are hidden. The
  // note on transition subjects needs grade 12 and at least one subject of the k12 curriculum.
  return {
    student: withBirthdate(db, learner),
    section: reportSection(db, section),
    school_year,
    subjects: grade_access.grades_visible ? subjects : subjects.map(withoutGrades),
    attendance: monthsOf(call, section, learner.id, school_year),
    has_provisional_grades: Boolean(grade_access.grades_visible) && isProvisional,
    viewer_mode: viewer.viewerMode,
    grade_access,
    uses_transition_grade_12_subjects:
      section.grade_level === 12 && subjects.some(({ curriculum }) => curriculum === 'k12'),
  };
}

function permanentRecord(call: Call): PermanentRecord {
  const { db } = call;
  const { section, learner, subjects, isProvisional } = asked(call, 'sf10');
  return {
    section: reportSection(db, section),
    school_year: sectionDetails(db, section).school_year,
    has_provisional_grades: isProvisional,
    students: [{ ...withBirthdate(db, learner), subjects }],
  };
}

/** As in the class record: who reads all records sees grades in the making, others the released ones. */
function accessOf({ db, viewer }: Call, section: SectionRow): Access {
  // The order counts: families are settled before any flag is read. Staff access takes both the
  // flag and an office that answers for this section; with one of the two it is 'adviser'.
  if (viewer.viewerMode !== 'staff') return 'family';
  return viewer.flags.has('view_tavrel_record') && officeAnswersFor(db, viewer, section.id)
    ? 'staff'
    : 'adviser';
}

/** Learners see their grades once their profile has a picture, by which the school knows them. */
export const gradesAreVisible = ({ db, viewer }: Pick<Call, 'db' | 'viewer'>): boolean =>
  viewer.viewerMode !== 'student' || hasPhoto(db, viewer.account);

export const hiddenGradesText = 'Add your profile picture to see your grades.';

function gradeAccess(call: Call): GradeAccess {
  // True for a student even if the picture is there: it states the rule, and grades_visible states
  // whether it is met. Other readers get false and true, and no message.
  const requires_profile_photo = call.viewer.viewerMode === 'student';
  const grades_visible = gradesAreVisible(call);
  const message = grades_visible ? null : hiddenGradesText;
  return { requires_profile_photo, grades_visible, message };
}

/**
 * Lists what may be shown rather than what must go, so a field added to CardSubject stays hidden
 * until it is named here. Final and temporary grades are missing from the result, not null.
 */
function withoutGrades({
  id,
  name,
  code,
  teacher,
  subject_type,
  category,
  curriculum,
  offered_terms,
}: CardSubject) {
  const subject = { id, name, code, teacher, subject_type, category, curriculum, offered_terms };
  return {
    ...subject,
    grades: {},
    remarks: 'Profile picture required',
    remarks_status: 'profile_required' as const,
  };
}

function withBirthdate(db: Database, learner: RosterLearner): ReportLearner {
  const record = db.get<{ birthdate: string }>('SELECT birthdate FROM learners WHERE id = ?', [learner.id]);
  // A learner without a row gets an undefined birthdate, which JSON leaves out.
  return { ...learner, birthdate: record?.birthdate };
}

function reportSection(db: Database, section: SectionRow): ReportSection {
  const { school, principal, adviser } = sectionDetails(db, section);
  // The section's own track comes before that of its strand, and a specialization before a
  // specialization subject. A section without a strand still gets a track name if its track_id is
  // set. The left joins keep sections that have none of these.
  const details = db.get<ReportSection>(
    `SELECT c.barangay_name, c.city_name, c.province_name, k.name AS track_name, d.name AS strand_name,
       COALESCE(p.name, b.name) AS specialization_name
     FROM sections s JOIN schools c ON c.id = s.school_id
     LEFT JOIN strands d ON d.id = s.strand_id LEFT JOIN tracks k ON k.id = COALESCE(s.track_id, d.track_id)
     LEFT JOIN specializations p ON p.id = s.specialization_id
     LEFT JOIN subjects b ON b.id = s.specialization_subject_id WHERE s.id = ?`,
    [section.id],
  );
  const { grade_level, grade_name, section_name } = section;
  // Later entries win, so where the school details and the query share a name, the school details
  // count.
  return {
    ...details,
    ...school,
    grade_level,
    grade_name,
    section_name,
    adviser_name: adviser?.name ?? null,
    adviser_firstname: adviser?.firstname ?? null,
    adviser_middlename: adviser?.middlename ?? null,
    adviser_lastname: adviser?.lastname ?? null,
    adviser_suffix: adviser?.suffix ?? null,
    principal_name: principal,
  };
}

/**
 * Class days, presence and absence by month, counted as School Form 2 of each class counts them. Today counts from the
 * learner's first mark on.
 */
function monthsOf(
  { db, now }: Call,
  section: SectionRow,
  learnerId: number,
  year: { start_date: string; end_date: string },
): ReportAttendanceMonth[] {
  const moment = momentOf(now);
  // The year's end or today, whichever is first, so days to come are not counted. Dates are texts
  // with the year first and compare in order of time.
  const end = earliest(year.end_date, moment.date);
  // The year has not begun, so there are no months to show.
  if (end < year.start_date) return [];
  // Covers the classes that the learner had in the year, not just the section asked for, so months
  // spent elsewhere are counted too.
  const classes = classesOfYear(db, section, learnerId);
  const { learner, ...attendance } = yearOfLearner(db, classes, year.start_date, end);
  const { results } = learnerDays(attendance, learner, moment);
  // Past days count with or without a mark. Today counts once it has a result: on 2026-10-06
  // without one, that date is neither earlier than today nor in results.
  const counts = (date: string) => date < moment.date || results.has(date);
  const classDays = attendance.days.filter(
    (day) => day.is_class_day && attendsOn(learner, day.date) && counts(day.date),
  );
  // '2026-10-06' gives '2026-10'. The set keeps the order in which months first occur among the
  // days, and a month without class days does not appear.
  return [...new Set(classDays.map(({ date }) => date.slice(0, 7)))].map((month) => {
    const days = classDays.filter(({ date }) => date.startsWith(month));
    // Days without a result count as school days but as neither present nor absent. With 20 class
    // days, 18 of them recorded and 2 absent, the month shows 20, 16 and 2.
    const { absent, days_recorded } = monthTotals(days.flatMap(({ date }) => results.get(date) ?? []));
    return { month, school_days: days.length, present: days_recorded - absent, absent };
  });
}
