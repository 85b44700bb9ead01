import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { learnerIdsOfFamily, type SectionRow, sectionRows, sectionsOnRecord } from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { type SchoolYear, sectionsIn, staysOf } from '../directory/stays.ts';
import { type Span, yearSpan } from '../scheduling/yearLimits.ts';
import { reasonsFor } from './reasons.ts';
import { seesWholeClass } from './recorders.ts';
import { attendsOn, type Mark, type SectionAttendance, sectionAttendance } from './sectionAttendance.ts';

/** A section in which a learner has been this year, with the learner as its roster names them. */
export type LearnerClass = {
  section: SectionRow;
  learner: RosterLearner;
  hidesReason?: (mark: Mark) => boolean;
};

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
  return classesOfLearners(db, scope, [learnerId])[0] ?? [];
}

/** The same for many, in their order: each class list is read once. */
export function classesOfLearners(db: Database, scope: SchoolYear, learnerIds: number[]): LearnerClass[][] {
  const stays = staysOf(db, scope, learnerIds);
  const year = yearSpan(db, scope.school_year_id);
  const lists = new Map(
    sectionRows(db, [...new Set([...stays.values()].flatMap(sectionsIn))]).map((section) => {
      const roster = rosterOf(db, section.id, year).map((learner) => [learner.id, learner] as const);
      return [section.id, { section, roster: new Map(roster) }];
    }),
  );
  return learnerIds.map((learnerId) =>
    sectionsIn(stays.get(learnerId) ?? []).flatMap((id) => {
      const list = lists.get(id);
      const learner = list?.roster.get(learnerId);
      return list && learner ? [{ section: list.section, learner }] : [];
    }),
  );
}

type ReadClass = (entry: LearnerClass) => SectionAttendance;

/** For `yearOfLearner`, when many learners of the same classes are read: the marks of each class come together. */
export function attendanceTogether(db: Database, all: LearnerClass[], { start, end }: Span): ReadClass {
  const bySection = groupedBy(all, ({ section }) => section.id);
  const read = new Map(
    [...bySection].map(([id, entries]) => {
      const learners = entries.map(({ learner }) => learner);
      return [id, sectionAttendance(db, entries[0].section, start, end, learners)];
    }),
  );
  return ({ section }) => read.get(section.id) as SectionAttendance;
}

/**
 * Those whose attendance the viewer may open: the family knows all of them, others the classes that they work with, and
 * the reasons of absence as in each class.
 */
export function classesInReach(call: Call, learnerId: number): LearnerClass[] {
  const { db, viewer } = call;
  const classes = classesOfYear(db, viewer, learnerId);
  if (learnerIdsOfFamily(db, viewer).includes(learnerId)) return classes;
  const reach = new Set(sectionsOnRecord(db, viewer).map(({ id }) => id));
  return classes
    .filter(({ section }) => reach.has(section.id) && seesWholeClass(call, section))
    .map((entry) =>
      reasonsFor(call, entry.section)(learnerId) ? entry : { ...entry, hidesReason: () => true },
    );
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
  read: ReadClass = ({ section, learner }) => sectionAttendance(db, section, start, end, [learner]),
): LearnerYear {
  const present = presentOf(classes);
  const attendance = new Map(classes.map((entry) => [entry, read(entry)]));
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
      const { hidesReason } = entry;
      if (!hidesReason) return records;
      return records.map((record) =>
        record.mark && hidesReason(record.mark)
          ? { ...record, mark: { ...record.mark, remarks: null } }
          : record,
      );
    },
  };
}
