import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { learnerIdsOfFamily, type SectionRow, sectionRows, sectionsInReach } from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { type SchoolYear, sectionsIn, staysOf } from '../directory/stays.ts';
import { yearSpan } from '../scheduling/yearLimits.ts';
import { reasonsFor } from './reasons.ts';
import { seesWholeClass } from './recorders.ts';
import { attendsOn, type SectionAttendance, sectionAttendance } from './sectionAttendance.ts';

/** A section in which a learner has been this year, with the learner as its roster names them. */
export type LearnerClass = { section: SectionRow; learner: RosterLearner; hidesReasons?: boolean };

export function presentOf(classes: LearnerClass[]): LearnerClass {
  const present = classes.at(-1);
  if (!present) throw notFound('This learner is in no section this year.');
  return present;
}

/** Where the learner was on a day; the present class for one that lies outside of all. */
export function classOn(classes: LearnerClass[], date: string): LearnerClass {
  return classes.find(({ learner }) => attendsOn(learner, date)) ?? presentOf(classes);
}

/** All sections of a learner's year, the present one last. */
export function classesOfYear(db: Database, scope: SchoolYear, learnerId: number): LearnerClass[] {
  const stays = staysOf(db, scope, [learnerId]).get(learnerId) ?? [];
  const sections = sectionRows(db, sectionsIn(stays));
  const year = yearSpan(db, scope.school_year_id);
  return sectionsIn(stays).flatMap((id) => {
    const section = sections.find((entry) => entry.id === id);
    const learner = section && rosterOf(db, id, year).find((entry) => entry.id === learnerId);
    return learner ? [{ section, learner }] : [];
  });
}

/**
 * Those whose attendance the viewer may open: the family knows all of them, others the classes that they work with, and
 * the reasons of absence as in each class.
 */
export function classesInReach(call: Call, learnerId: number): LearnerClass[] {
  const { db, viewer } = call;
  const classes = classesOfYear(db, viewer, learnerId);
  if (learnerIdsOfFamily(db, viewer).includes(learnerId)) return classes;
  const reach = new Set(sectionsInReach(db, viewer).map(({ id }) => id));
  return classes
    .filter(({ section }) => reach.has(section.id) && seesWholeClass(call, section))
    .map((entry) => ({ ...entry, hidesReasons: !reasonsFor(call, entry.section)(learnerId) }));
}

/** A learner with the days that are counted for them. */
export type LearnerYear = Pick<SectionAttendance, 'days' | 'recordsOf'> & {
  learner: RosterLearner;
};

/**
 * A learner's days from one date to another as if they were those of one class: each is read in the class in which the
 * learner was then, and what lies outside of all of them in the last one.
 */
export function yearOfLearner(
  db: Database,
  classes: LearnerClass[],
  start: string,
  end: string,
): LearnerYear {
  const present = presentOf(classes);
  const attendance = new Map(
    classes.map((entry) => [entry, sectionAttendance(db, entry.section, start, end, [entry.learner])]),
  );
  const stays = classes
    .flatMap(
      ({ learner }) =>
        learner.stays ?? [{ start: learner.enrollment_date, end: learner.attendance_end_date }],
    )
    .sort((one, other) => one.start.localeCompare(other.start));
  return {
    learner: {
      ...present.learner,
      ...(stays.length > 1 && { stays, enrollment_date: stays[0]?.start ?? present.learner.enrollment_date }),
    },
    days: (attendance.get(present)?.days ?? []).flatMap(
      ({ date }, at) => attendance.get(classOn(classes, date))?.days[at] ?? [],
    ),
    recordsOf(learner, day) {
      const entry = classOn(classes, day.date);
      const records = attendance.get(entry)?.recordsOf(learner, day) ?? [];
      if (!entry.hidesReasons) return records;
      return records.map((record) => ({ ...record, mark: record.mark && { ...record.mark, remarks: null } }));
    },
  };
}
