/*
 * Answers one staff route with an attendance rate and what lies below it: the school's grades, a
 * grade's sections, a section's learners, a learner's days or a day's marks. `provenance` reads
 * the query and picks the level. School and grade add up the remembered counts per section, while
 * a section counts its own learners. Learner and day first need a class of the learner within the
 * viewer's reach, then work on the records from `yearOfLearner`.
 */
import type { PersonName } from '../../../src/app/personNames.ts';
import type { AttendanceProvenance, PeriodEvidence } from '../../../src/support/provenance/api.ts';
import { countedRecords, resultOf } from '../../attendance/dayResult.ts';
import { attendsOn, type MarkStatus } from '../../attendance/sectionAttendance.ts';
import { classesInReach, classOn, presentOf, yearOfLearner } from '../../attendance/yearOfLearner.ts';
import type { Routes } from '../../core/api.ts';
import { staff } from '../../core/callers.ts';
import { manilaDate } from '../../core/clock.ts';
import { earliest } from '../../core/dates.ts';
import { notFound } from '../../core/errors.ts';
import { date, id, optional, readFields } from '../../core/fields.ts';
import { groupedBy } from '../../core/lists.ts';
import type { Call } from '../../core/request.ts';
import type { Steps } from '../../core/steps.ts';
import {
  idList,
  listedName,
  reachesSchool,
  type SectionRow,
  sectionsOnRecord,
} from '../../directory/reach.ts';
import { yearSpan } from '../../scheduling/yearLimits.ts';
import { scopeLabel } from '../scopeLabel.ts';
import { type Counts, countInSteps, countsByLearner, countsBySection, none, rateOf, sumOf } from './rates.ts';

export const provenanceRoutes: Routes = { 'GET /tavrel/attendance-provenance': staff(provenance) };

/**
 * 36 present of 40 records give a rate of 90, next to both counts. Without records the rate is
 * null, not 0.
 */
const summaryOf = (counts: Counts) => ({ rate: rateOf(counts), ...counts });
/**
 * Late counts as present, as in the SQL of `countsByLearner`; if only one of them changed, section
 * and learner level would drift apart. Present, late and one other status make 2 of 3, a rate of
 * 66.7.
 */
const countsOf = (marks: { status: MarkStatus }[]): Counts => ({
  records: marks.length,
  present: marks.filter(({ status }) => status === 'present' || status === 'late').length,
});
/**
 * The maps have no entry for a section or learner without marks. The default turns that into a
 * null rate and 0 records, where destructuring undefined would throw.
 */
const ratedOf = (counts: Counts = none) => ({ rate: rateOf(counts), records: counts.records });

/** The way from the school's rate to a mark; the deepest key says how far down. */
function* provenance(call: Call): Steps<AttendanceProvenance> {
  const asked = readFields(call.query, {
    grade_id: optional(id),
    section_id: optional(id),
    student_id: optional(id),
    date: optional(date),
  });
  // A learner goes before a section and a section before a grade, so the upper keys may stay in
  // the query. A date counts only together with a learner.
  if (asked.student_id) {
    return asked.date ? dayOf(call, asked.student_id, asked.date) : learnerOf(call, asked.student_id);
  }
  // Fills the remembered counts span by span and lets other requests in between, so that
  // `countsBySection` need not count everything in one go. A section skips this because it counts
  // its learners with a query of its own.
  if (!asked.section_id) yield* countInSteps(call);
  const sections = sectionsOnRecord(call.db, call.viewer);
  if (asked.section_id) {
    const section = sections.find((one) => one.id === asked.section_id);
    // An id that isn't on the viewer's list gets this same answer, whether or not such a section
    // exists.
    if (!section) throw notFound('This section was not found.');
    return sectionOf(call, section);
  }
  const counts = countsBySection(call);
  // Adds up marks instead of averaging rates: 90 of 100 and 10 of 20 make 100 of 120, so 83.3 and
  // not 70. The map covers the whole school, and the list passed in narrows it to the viewer's
  // sections.
  const of = (list: SectionRow[]) => sumOf(list.map((section) => counts.get(section.id) ?? none));
  // Grades are named by their number here: it is the same in every school.
  const grades = groupedBy(sections, ({ grade_level }) => grade_level);
  if (asked.grade_id) {
    // A grade without sections on the viewer's list gives no items and a null rate, not an error.
    // The key is the grade level, which the school level hands out as `id`.
    const own = grades.get(asked.grade_id) ?? [];
    return {
      level: 'grade',
      scope_label: `Grade ${asked.grade_id}${reachesSchool(call.viewer) ? '' : ' · Your classes'}`,
      summary: summaryOf(of(own)),
      selection: {},
      items: own.map((section) => ({
        id: section.id,
        section_name: listedName(section),
        ...ratedOf(counts.get(section.id)),
      })),
    };
  }
  const sizes = sizesOf(call);
  // `subsection` is null where the listed name is just the base name, so the reply doesn't carry
  // the same name twice.
  return {
    level: 'school',
    scope_label: scopeLabel(call, sections),
    summary: summaryOf(of(sections)),
    selection: {},
    items: [...grades].map(([level, own]) => ({
      id: level,
      level,
      ...ratedOf(of(own)),
      sections: own.map((section) => ({
        id: section.id,
        name: section.base_name,
        subsection: listedName(section) === section.base_name ? null : listedName(section),
        learners_count: sizes.get(section.id) ?? 0,
        rate: rateOf(counts.get(section.id) ?? none),
      })),
    })),
  };
}

/**
 * The inner join gives no row for a section without stays, so a missing id has to be read as 0.
 */
function sizesOf({ db, viewer }: Call): Map<number, number> {
  const rows = db.all<{ id: number; learners: number }>(
    `SELECT s.id, COUNT(*) AS learners FROM sections s JOIN stays_now e ON e.section_id = s.id
     WHERE s.school_id = ? AND s.school_year_id = ? GROUP BY s.id`,
    [viewer.school_id, viewer.school_year_id],
  );
  return new Map(rows.map(({ id, learners }) => [id, learners]));
}

/**
 * Expects a section from the viewer's own list, since reach isn't looked at again here.
 */
function sectionOf(call: Call, section: SectionRow): AttendanceProvenance {
  const { db } = call;
  const counts = countsByLearner(call, section);
  // Joins the class list with everybody who has marks in this section. Without the second half,
  // the summary would count marks of learners whom no item shows. Those on the list without marks
  // appear with a null rate.
  const learners = db.all<{
    id: number;
    lastname: string;
    firstname: string;
    middlename: string | null;
    suffix: string | null;
    sex: string | null;
    lrn: string | null;
    photo: number;
  }>(
    `SELECT l.id, l.lastname, l.firstname, l.middlename, l.suffix, l.sex, l.lrn,
       EXISTS (SELECT 1 FROM photos p WHERE p.owner_type = 'student' AND p.owner_id = l.id) AS photo
     FROM learners l WHERE l.id IN (SELECT learner_id FROM class_lists WHERE section_id = :section
       UNION SELECT value FROM json_each(:marked))
     ORDER BY l.sort_name`,
    { section: section.id, marked: idList([...counts.keys()]) },
  );
  return {
    level: 'section',
    scope_label: `${section.grade_name} · ${section.section_name}`,
    summary: summaryOf(sumOf(counts.values())),
    selection: { sectionId: section.id },
    items: learners.map(({ photo, ...learner }) => ({
      ...learner,
      profile_photo_ready: Boolean(photo),
      ...ratedOf(counts.get(learner.id)),
    })),
  };
}

/**
 * Both learner levels call this before they read a name or a mark, because `nameOf` takes any id.
 * The list it returns has at least one class for `presentOf` or `classOn` to choose from.
 */
function requireClasses(call: Call, learner: number) {
  const classes = classesInReach(call, learner);
  if (classes.length === 0) throw notFound('This learner was not found.');
  return classes;
}

const nameOf = ({ db }: Call, learner: number) =>
  db.get<PersonName & { name: string }>(
    'SELECT lastname, firstname, middlename, suffix, spoken_name AS name FROM learners WHERE id = ?',
    [learner],
  ) ?? { lastname: '', firstname: '', name: '' };

function learnerOf(call: Call, learnerId: number): AttendanceProvenance {
  const classes = requireClasses(call, learnerId);
  const year = yearSpan(call.db, call.viewer.school_year_id);
  // While the year runs, days after today stay out; once it is over, its last day is the limit.
  const until = earliest(manilaDate(call.now), year.end);
  const { learner, days, recordsOf } = yearOfLearner(call.db, classes, year.start, until);
  const attended = days.filter((day) => day.is_class_day && attendsOn(learner, day.date));
  // A record without a mark adds nothing, so it doesn't lower the rate.
  const marks = attended.flatMap((day) =>
    countedRecords(recordsOf(learner, day)).flatMap(({ mark }) => mark ?? []),
  );
  const { name, ...selected_learner } = nameOf(call, learnerId);
  // The summary counts single marks, but each item is the result of a whole day. Days without a
  // result are left out, and every status that begins with `half_day` is cut to just that.
  return {
    level: 'learner',
    scope_label: name,
    summary: summaryOf(countsOf(marks)),
    selection: { studentId: learnerId, sectionId: presentOf(classes).section.id },
    selected_learner,
    items: attended.flatMap((day) => {
      const status = resultOf(recordsOf(learner, day));
      if (!status) return [];
      return [{ attendance_date: day.date, calendar_status: status.replace(/^half_day.*/, 'half_day') }];
    }),
  };
}

/**
 * `schedule_id` only serves to pair marks with requests and is dropped before the reply.
 */
type MarkRow = Omit<PeriodEvidence, 'verification_history'> & { schedule_id: number };

/** Who made the marks of a day, and who confirmed them. */
function dayOf(call: Call, learnerId: number, day: string): AttendanceProvenance {
  const { db } = call;
  const classes = requireClasses(call, learnerId);
  const { section } = classOn(classes, day);
  const { learner, days, recordsOf } = yearOfLearner(db, classes, day, day);
  // On a day without classes the summary stays at 0 records, though marks saved for that day are
  // still listed below.
  const counted = days.flatMap((one) => (one.is_class_day ? countedRecords(recordsOf(learner, one)) : []));
  // An approved mark takes its source from the newest request for the same period and day.
  // Otherwise the source is filled only if the learner recorded the mark. The left joins keep
  // marks whose schedule entry or user can't be found.
  const rows = db.all<MarkRow>(
    `SELECT m.id, m.schedule_id, m.status, b.name AS subject_name, m.time_in, NULL AS time_out,
       iif(m.approved_by, (SELECT r.submission_source FROM attendance_requests r
         WHERE r.learner_id = m.learner_id AND r.schedule_id = m.schedule_id AND r.date = m.date
         ORDER BY r.id DESC LIMIT 1), iif(u.student_id = m.learner_id, 'learner’s own check-in', NULL)) AS source,
       u.spoken_name AS encoder, m.recorded_at AS created_at, iif(m.approved_by, 'approved', NULL) AS approval_status,
       v.spoken_name AS verifier
     FROM attendance_marks m
     LEFT JOIN schedule_entries e ON e.id = m.schedule_id LEFT JOIN subjects b ON b.id = e.subject_id
     LEFT JOIN users u ON u.id = m.recorded_by LEFT JOIN users v ON v.id = m.approved_by
     WHERE m.learner_id = ? AND m.date = ? AND m.status IS NOT NULL ORDER BY e.time_start, m.id`,
    [learnerId, day],
  );
  const requests = db.all<PeriodEvidence['verification_history'][number] & { schedule_id: number }>(
    `SELECT r.id, r.schedule_id, r.requested_status, r.status, l.spoken_name AS requested_by, r.submission_source,
       u.spoken_name AS reviewed_by, r.reviewed_at, r.requested_at
     FROM attendance_requests r JOIN learners l ON l.id = r.learner_id LEFT JOIN users u ON u.id = r.reviewed_by
     WHERE r.learner_id = ? AND r.date = ? ORDER BY r.id`,
    [learnerId, day],
  );
  const { name, ...selected_learner } = nameOf(call, learnerId);
  // Each mark gets the requests of its own period, lowest id first. A request for a period without
  // a mark appears nowhere in the reply.
  return {
    level: 'day',
    scope_label: name,
    summary: summaryOf(countsOf(counted.flatMap(({ mark }) => mark ?? []))),
    selection: { date: day, studentId: learnerId, sectionId: section.id },
    selected_learner,
    items: rows.map(({ schedule_id, ...row }) => ({
      ...row,
      verification_history: requests
        .filter((request) => request.schedule_id === schedule_id)
        .map(({ schedule_id: _, ...request }) => request),
    })),
  };
}
