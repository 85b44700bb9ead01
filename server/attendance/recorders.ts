import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays, datesBetween } from '../core/dates.ts';
import { requireInTime } from '../core/deviceTimes.ts';
import type { Call, Viewer } from '../core/request.ts';
import { adviserOn } from '../directory/advisers.ts';
import {
  beadleSectionIds,
  idList,
  learnerIdsOfFamily,
  type MarkedAt,
  officeAnswersFor,
  type SectionRow,
} from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { calendarDay, eventsOf } from '../scheduling/calendar.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import type { Moment } from './periodClock.ts';
import type { Recorder } from './recording.ts';

/**
 * In which function the viewer may take the attendance of a section; null for someone who only looks on. Those count as well
 * who could do so `then`: what they marked may have waited on a device without signal.
 */
export function recorderOf(
  db: Database,
  viewer: Viewer,
  section: SectionRow,
  then?: MarkedAt,
): Recorder | null {
  const { capabilities, account, reach } = viewer;
  if (capabilities.has('governance.manage') && officeAnswersFor(db, viewer, section.id))
    return { as: 'manager' };
  if (capabilities.has('tavrel.encode') && account.teacher_id) {
    const advisers = [section.adviser_id, then && adviserUntil(db, section, then.day)];
    const advises = reach.has('advisory') && advisers.includes(account.teacher_id);
    return advises ? { as: 'adviser' } : { as: 'teacher', teacher_id: account.teacher_id };
  }
  return beadleSectionIds(db, viewer, then).includes(section.id) ? { as: 'beadle' } : null;
}

/** The adviser of the eve: whoever was replaced on the day itself may not have known. */
const adviserUntil = (db: Database, { id }: SectionRow, day: string) =>
  db.get<{ id: number | null }>(
    `SELECT ${adviserOn(':eve', ':eve')} AS id FROM sections s WHERE s.id = :id`,
    {
      id,
      eve: addDays(day, -1),
    },
  )?.id;

/**
 * The moment by which a recorder is judged. For a beadle it is when the mark was made, also if the device sends it the
 * next day; for staff the server's time, so that a device whose clock is slow loses nothing.
 */
export const momentFor = (call: Call, recorder: Recorder | null): Moment =>
  recorder?.as === 'beadle' ? learnersMoment(call) : momentOf(call.now);

export function learnersMoment(call: Call): Moment {
  requireInTime(call, () => isFewClassDaysAgo(call));
  return momentOf(new Date(call.recordedAt));
}

const [mostDays, mostClassDays] = [30, 5];

/** Many a phone has no signal until classes go on after the holidays. */
function isFewClassDaysAgo({ db, viewer, now, recordedAt }: Call): boolean {
  const [entered, today] = [manilaDate(new Date(recordedAt)), manilaDate(now)];
  if (entered < addDays(today, -mostDays)) return false;
  const events = eventsOf(db, viewer).filter(({ section_ids }) => section_ids.length === 0);
  const calendar = { terms: termsOf(db, viewer.school_year_id), events };
  const since = datesBetween(addDays(entered, 1), today).filter(
    (date) => calendarDay(date, calendar).class_session !== 'none',
  );
  return since.length < mostClassDays;
}

export function momentOf(time: Date): Moment {
  return { date: manilaDate(time), time: manilaTime(time) };
}

/** Learners and families see their own rows; a beadle needs the whole roster of the section. */
export const seesWholeClass = ({ db, viewer }: Call, section: SectionRow): boolean =>
  viewer.viewerMode === 'staff' || recorderOf(db, viewer, section) !== null;

/** The present class and, with a span, those who were in it then. */
export function visibleRoster(call: Call, section: SectionRow, span?: Span): RosterLearner[] {
  const { db, viewer } = call;
  const roster = rosterOf(db, section.id, span, { withPresent: true });
  if (viewer.viewerMode === 'staff') return roster;
  const own = learnerIdsOfFamily(db, viewer);
  if (!seesWholeClass(call, section)) return roster.filter(({ id }) => own.includes(id));
  // A beadle marks the classmates and gets none of their photos, nor where they go on.
  return roster.map((learner) =>
    own.includes(learner.id) ? learner : { ...learner, profile_photo_ready: false, next_class_on: null },
  );
}

/**
 * The periods of a day that a beadle may mark for having been at school then, by the own check-in or a teacher's mark.
 * Who serves several subsections attends one of them and marks the others at the same time.
 */
export function verifiedPeriods(
  { db, viewer, now }: Call,
  date: string,
  moment = now.toISOString(),
): Set<number> {
  const verified = db.all<{ id: number }>(
    `SELECT e.id FROM attendance_marks m
     JOIN schedule_entries own ON own.id = m.schedule_id
     JOIN schedule_entries e ON e.section_id IN (SELECT value FROM json_each(:sections))
       AND (e.term, e.day) = (own.term, own.day) AND e.time_start < own.time_end AND own.time_start < e.time_end
     WHERE m.learner_id = :learner AND m.date = :date
       AND m.status IS NOT NULL AND (m.recorded_by = :user OR m.status IN ('present', 'late'))`,
    {
      sections: idList(beadleSectionIds(db, viewer, { day: date, moment })),
      learner: viewer.account.student_id,
      date,
      user: viewer.account.id,
    },
  );
  return new Set(verified.map(({ id }) => id));
}

type RecorderInfo = { name: string; role: string };
type User = { id: number; name: string; role: string; teacher_id: number | null; student_id: number | null };

/** Names who recorded or approved marks, in the function that the person had towards the learner on that day, else has now. */
export function recorderNames(
  db: Database,
  present: Pick<SectionRow, 'id' | 'adviser_id'>,
  userIds: (number | null)[],
  day?: string,
) {
  const then = day && `SELECT ${adviserOn(':day')} AS adviser_id FROM sections s WHERE s.id = :id`;
  const section = (then && db.get<typeof present>(then, { day, id: present.id })) || present;
  const wanted = [...new Set(userIds)].filter((id) => id !== null);
  const users = new Map(
    db
      .all<User>(
        `SELECT id, spoken_name AS name, role, teacher_id, student_id
         FROM users WHERE id IN (SELECT value FROM json_each(?))`,
        [idList(wanted)],
      )
      .map((user) => [user.id, user]),
  );
  return (userId: number | null | undefined, learnerId: number): RecorderInfo | null => {
    const user = userId ? users.get(userId) : undefined;
    if (!user) return null;
    return { name: user.name, role: roleTowards(user, section, learnerId) };
  };
}

function roleTowards(user: User, section: Pick<SectionRow, 'adviser_id'>, learnerId: number): string {
  if (user.student_id) return user.student_id === learnerId ? 'self' : 'beadle';
  if (user.teacher_id && user.teacher_id === section.adviser_id) return 'class_adviser';
  return user.role === 'class_adviser' ? 'subject_teacher' : user.role;
}
