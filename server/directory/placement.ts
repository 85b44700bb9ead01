import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { reviewAlertsOf } from '../attendance/alerts.ts';
import { manilaDate, manilaTime } from '../core/clock.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { addDays, earliest, latest } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { tellNextReviewer } from '../family/nextReviewer.ts';
import { movementsOf } from '../forms/schoolMovement.ts';
import { settleSectionChange } from '../home/accounts/sectionChange.ts';
import { passOnReceipts } from '../payments/news.ts';
import { countedInSql, isCounted } from '../scheduling/countedPeriods.ts';
import { schoolDays } from '../scheduling/schoolDays.ts';
import { requireInYear, yearSpan } from '../scheduling/yearLimits.ts';
import { tellNewAdviser } from '../support/anecdotal/newAdviser.ts';
import {
  hasRecords,
  hasScores,
  isMistake,
  isRecent,
  latelyFrom,
  leftSchool,
  leftSchoolAfter,
  requireNotMarkedByMistake,
  usualFirstDay,
} from './firstDay.ts';
import { type Stay, staysOfLearner } from './stays.ts';

/**
 * All that writes stays. A change adds one or ends one; what a class has on record stays with it. Only a stay without
 * records, such as a plan or a mistake, disappears.
 */

export type Enrollment = {
  section_id: number;
  grade_level: number | null;
  enrollment_status: string;
  enrollment_date: string | null;
};

type Asked = Omit<Enrollment, 'grade_level'>;

/**
 * Takes a learner into a section, and passes on what waits about them. Refusals stand beside the `field` of the form; it is
 * `decision` when a learner's own request is approved.
 */
export function enroll(call: Call, learner: number, asked: Asked, field = 'enrollment_date'): void {
  noteMove(call, learner, asked.section_id);
  beginStay(call, learner, asked, field);
  reviewAlertsOf(call, learner);
  tellNextReviewer(call, asked.section_id, { learner });
  passOnReceipts(call, asked.section_id, learner);
  // An approved request is settled by whoever approves it.
  if (field !== 'decision') settleSectionChange(call, learner);
}

export const noClass = 'no class';

/** The learner's history tells who has moved them from which class to which, by whatever page. */
function noteMove({ db, corrections, recordedAt }: Call, learner: number, section: number): void {
  const move = db.get<{ was: string; is_now: string }>(
    `SELECT COALESCE(f.section_name, :noClass) AS was, s.section_name AS is_now FROM sections s
     LEFT JOIN stays_now e ON e.learner_id = :learner AND e.school_year_id = s.school_year_id
     LEFT JOIN sections f ON f.id = e.section_id WHERE s.id = :section AND f.id IS NOT s.id`,
    { learner, section, noClass },
  );
  if (move)
    corrections.made.push({ learner, was: move.was, is: move.is_now, of: '', within: '', recordedAt });
}

/**
 * From that day on, or the usual one, the learner is in the section; a stay in another one ends the day before. Who was
 * forgotten in a former year was there from its first day.
 */
function beginStay(
  call: Call,
  learner: number,
  { section_id, enrollment_date, ...asked }: Asked,
  field: string,
): void {
  const { db, now, viewer } = call;
  const year = yearSpan(db, viewer.school_year_id);
  const today = manilaDate(now);
  const isNew = !staysOfLearner(db, learner, viewer.school_year_id).length;
  const isForgotten = isNew && today > year.end;
  const isPutBack = isNew && asked.enrollment_status === 'enrolled' && wasTransferee(call, learner);
  const enrollment_status = isPutBack ? 'transferred_in' : asked.enrollment_status;
  const isNewest = isNewestYear(db, viewer.school_year_id);
  if (isForgotten && !enrollment_date && isNewest) throw dayMissing(year, isNewest, field);
  // A request that is approved has no field for a day.
  if (!enrollment_date && field !== 'decision') requireNotMarkedByMistake(call, learner, section_id, field);
  const first =
    enrollment_date ??
    (isForgotten ? year.start : usualFirstDay(call, learner, { section_id, enrollment_status }, year));
  requireInYear(year, field, { start: first, end: first });
  // A learner who had left the school is back.
  db.run('UPDATE learners SET is_active = 1 WHERE id = ?', [learner]);
  const overtaken = removeOvertaken(db, learner, viewer.school_year_id, { first, today });
  const known = staysOfLearner(db, learner, viewer.school_year_id);
  const before = known.findLast(({ start }) => start <= first);
  const isSame = before?.section_id === section_id;
  if (before !== known.at(-1) || (before?.start === first && !isSame)) {
    throw alreadyThere(known, first, field);
  }
  if (before) {
    const last = addDays(first, -1);
    const isThere = before.end === null || (before.exit_type === 'moved_section' && before.end >= today);
    const until = isThere ? first : (markedAfterwards(db, before, first) ?? before.end ?? first);
    // A learner who was to leave later, but is in another class by then, hasn't left.
    const hadLeftSchool = leftSchool.includes(before.exit_type ?? '') && until < first;
    if (isSame && (until >= first || (until === last && !hadLeftSchool))) {
      // Taken off or moved by mistake: the stay goes on.
      db.run('UPDATE enrollments SET is_active = 1, exit_type = NULL, exit_date = NULL WHERE id = ?', [
        before.id,
      ]);
      if (enrollment_status !== 'enrolled') changeStatus(db, before, enrollment_status);
      return;
    }
    if (!enrollment_date && today > year.end) throw dayMissing(year, isNewest, field);
    if (!isSame) requireNotAttended(call, before, { first, section_id }, field);
    // A learner who was in no class for weeks didn't move then: the forms of that month stay as they were handed in.
    const hasMoved = !isSame && !hadLeftSchool && until >= latelyFrom(first);
    db.run('UPDATE enrollments SET is_active = 0, exit_type = ?, exit_date = ? WHERE id = ?', [
      hasMoved ? 'moved_section' : before.exit_type,
      earliest(until, last),
      before.id,
    ]);
  }
  // Who was in the wrong class still came to the school as that stay says. But `entered_on` is today: for a week, this
  // stay can be taken back without a trace, as that one was.
  const entry = overtaken.find(({ enrolled_on }) => enrolled_on === first || !before);
  const status = enrollment_status === 'enrolled' ? entry?.enrollment_status : undefined;
  db.run(
    `INSERT INTO enrollments (learner_id, school_year_id, section_id, enrollment_status, entry_type, enrolled_on, entered_on,
       follows_on) VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      learner,
      viewer.school_year_id,
      section_id,
      status ?? enrollment_status,
      entry?.entry_type ?? null,
      first,
      today,
      hasMissedNothing(call, before, { first, section_id }),
    ],
  );
  if (before && !isSame) tellNewAdviser(call, learner, section_id, first);
}

/** What became of a transferee's year takes the place of "transferred in", and School Form 4 still counts the transfer. */
export function changeStatus(db: Database, { id, section_id }: Stay, status: string): void {
  const isOutcome = status === 'promoted' || status === 'retained';
  const isTransferee =
    isOutcome &&
    movementsOf(db, [section_id]).some(({ kind, stay_id }) => kind === 'transferred_in' && stay_id === id);
  db.run('UPDATE enrollments SET enrollment_status = ?, entry_type = COALESCE(?, entry_type) WHERE id = ?', [
    status,
    isTransferee ? 'transferred_in' : null,
    id,
  ]);
}

/** Until the next year is open, whoever is entered may be a newcomer for that one. */
const isNewestYear = (db: Database, schoolYear: number): boolean =>
  !db.get(
    `SELECT 1 FROM school_years y JOIN school_years chosen ON chosen.id = ? AND y.start_date > chosen.start_date`,
    [schoolYear],
  );

/** Today would lie after the year. */
const dayMissing = ({ start, end }: { start: string; end: string }, isNewest: boolean, field: string) =>
  invalid({
    [field]: [
      `The school year is over. ${isNewest ? 'Newcomers are enrolled once the next one is open, and can register until then. ' : ''}For a learner who was in this class, give the first day, ${dateLabel(start)} to ${dateLabel(end)}.`,
    ],
  });

/** A stay that was taken back before anything was on record there says how the learner came. */
const wasTransferee = ({ db, viewer }: Call, learner: number): boolean =>
  db.get(
    `SELECT 1 FROM withdrawn_stays w JOIN sections s ON s.id = w.section_id
     WHERE w.learner_id = ? AND w.is_transferee AND s.school_year_id = ?`,
    [learner, viewer.school_year_id],
  ) !== undefined;

type Entry = { enrolled_on: string; enrollment_status: string; entry_type: string | null };

/** Removes stays that were only planned or entered by mistake, or that are on days of which no class has records. */
function removeOvertaken(
  db: Database,
  learner: number,
  school_year: number,
  { first, today }: { first: string; today: string },
): Entry[] {
  return db.all<Entry>(
    `DELETE FROM enrollments AS e WHERE learner_id = :learner AND school_year_id = :school_year
       AND (enrolled_on > :today
         OR enrolled_on >= :first AND (enrolled_on = :today OR ${isMistake} OR NOT ${hasRecords}))
     RETURNING enrolled_on, enrollment_status, entry_type`,
    { learner, school_year, first, today, lately: latelyFrom(today) },
  );
}

/** Every day belongs to one class, or School Form 2 would count the learner in two. */
function alreadyThere(stays: Stay[], first: string, field: string, remedy = '') {
  const other = stays.find(({ end }) => end === null || end >= first);
  const when = other?.end ? `until ${dateLabel(other.end)}` : `from ${dateLabel(other?.start)} on`;
  return invalid({ [field]: [`The learner was in ${other?.section_name} ${when}.${remedy}`] });
}

type NextClass = { first: string; section_id: number };

/** Days attended in the former class would leave School Form 2 and the report card without a word. */
function requireNotAttended(call: Call, former: Stay, next: NextClass, field: string): void {
  const last = lastAttended(call, former, next);
  if (!last) return;
  throw invalid({
    [field]: [
      `The learner attended ${former.section_name} until ${dateLabel(last)}. Choose a day after that.`,
    ],
  });
}

/** Neither class had attendance since the former one. Of a day that is farther ahead, that isn't known yet. */
function hasMissedNothing({ db, now }: Call, former: Stay | undefined, { first, section_id }: NextClass) {
  if (!former?.end || latelyFrom(first) > manilaDate(now)) return false;
  const taken = `SELECT 1 FROM attendance_marks
    WHERE section_id IN (:section_id, :former) AND date > :end AND date < :first AND status IS NOT NULL
      -- Without a class program, days are marked under 0.
      AND schedule_id IN (SELECT id FROM schedule_entries WHERE section_id IN (:section_id, :former) UNION ALL SELECT 0)`;
  return db.get(taken, { section_id, former: former.section_id, end: former.end, first }) === undefined;
}

/** For whoever isn't asked the day of a change of class: tomorrow, if the learner's day in the former class is over. */
export function laterFirstDay(call: Call, learner: number, section_id: number): string | null {
  const today = manilaDate(call.now);
  const former = staysOfLearner(call.db, learner, call.viewer.school_year_id).findLast(
    ({ start }) => start <= today,
  );
  const isMove = former && former.section_id !== section_id;
  return isMove && lastAttended(call, former, { first: today, section_id }) ? addDays(today, 1) : null;
}

/** The last day in the former class that the next one would take from it. */
function lastAttended(
  { db, viewer, now }: Call,
  { learner_id, section_id, end }: Stay,
  next: NextClass,
): string | undefined {
  const today = manilaDate(now);
  // Who moves today may have been in the first period of the former class, if the new one still meets.
  const [day] = schoolDays(db, { ...viewer, id: next.section_id }, today, today);
  const meets = day?.periods.some(({ closed, time_end }) => !closed && time_end > manilaTime(now));
  return db.get<{ date: string }>(
    `SELECT date FROM attendance_marks WHERE learner_id = :learner_id AND section_id = :section_id
       AND status IN ('present', 'late') AND date BETWEEN :first AND COALESCE(:end, date) AND date < :until
     ORDER BY date DESC LIMIT 1`,
    { learner_id, section_id, first: next.first, end, until: meets ? today : addDays(today, 1) },
  )?.date;
}

/**
 * Who was marked absent on the day of being taken off the list has that day on no form, unless the next class has it. Who had
 * left the school, or was in no class for weeks, keeps the last day that was handed in.
 */
function markedAfterwards(
  db: Database,
  { learner_id, section_id, end, exit_type }: Stay,
  first: string,
): string | undefined {
  if (leftSchoolAfter({ end, exit_type })) return undefined;
  return db.get<{ date: string }>(
    `SELECT date FROM attendance_marks WHERE learner_id = :learner_id AND section_id = :section_id
       AND status IS NOT NULL AND date > :end AND date >= :lately AND date < :first ORDER BY date DESC LIMIT 1`,
    { learner_id, section_id, end, lately: latelyFrom(first), first },
  )?.date;
}

/** A day in class that a new last day takes from the learner. It may be right: classes also mark who has gone. */
export function attendedAfter({ db }: Call, { learner_id, section_id, end }: Stay, last: string | null) {
  return db.get<{ date: string }>(
    `SELECT date FROM attendance_marks WHERE learner_id = :learner_id AND section_id = :section_id
       AND status IN ('present', 'late') AND date > :last AND date <= COALESCE(:end, date) ORDER BY date DESC LIMIT 1`,
    { learner_id, section_id, end, last },
  )?.date;
}

/** A mark that the calendar has closed since counts nowhere, and can't be corrected. */
function firstAttended(
  { db, viewer }: Call,
  { learner_id, section_id, start }: Stay,
  end: string,
): string | undefined {
  const counted = countedInSql(db, [{ ...viewer, id: section_id }], { start, end });
  return db.get<{ date: string }>(
    `SELECT date FROM attendance_marks m WHERE learner_id = :learner_id AND section_id = :section_id
       AND status IN ('present', 'late') AND ${isCounted} ORDER BY date LIMIT 1`,
    { learner_id, section_id, counted },
  )?.date;
}

/** Days that a learner has attended would leave School Form 2 without a word. */
function requireNotYetThere(call: Call, stay: Stay, first: string, field: string): void {
  const attended = first > stay.start && firstAttended(call, stay, addDays(first, -1));
  if (!attended) return;
  throw invalid({
    [field]: [
      `The learner was in class on ${dateLabel(attended)}. If that is wrong, correct the attendance first. If they left and came back, record the last day first, with “Attendance / dropout” on the class list.`,
    ],
  });
}

/** Takes back a whole stay in a class that never saw the learner. How they came to the school, the next stay says then. */
function replaceFormer(call: Call, before: Stay, next: Stay, field: string): void {
  const { db } = call;
  if (db.get(`SELECT 1 FROM enrollments e WHERE id = ? AND ${hasScores}`, [before.id])) {
    throw alreadyThere([before], before.start, field);
  }
  if (firstAttended(call, before, addDays(next.start, -1))) {
    throw alreadyThere([before], before.start, field, ' If that is wrong, correct its attendance first.');
  }
  const status = db.get<Entry>('SELECT enrollment_status FROM enrollments WHERE id = ?', [
    next.id,
  ])?.enrollment_status;
  // The former stay takes the status first, so that School Form 4 still counts its transfer.
  if (status && status !== 'enrolled') changeStatus(db, before, status);
  const entry = db.get<Entry>('DELETE FROM enrollments WHERE id = ? RETURNING *', [before.id]);
  db.run('UPDATE enrollments SET enrollment_status = ?, entry_type = COALESCE(entry_type, ?) WHERE id = ?', [
    entry?.enrollment_status ?? 'enrolled',
    entry?.entry_type ?? null,
    next.id,
  ]);
}

/**
 * Corrects the first day of a stay. The last one in the section before it moves with it, for those who keep both class
 * lists; if no day is left there, that stay goes.
 */
export function changeFirstDay(
  call: Call,
  stay: Stay,
  first: string,
  editableSections: { id: number }[],
  field = 'enrollment_date',
): void {
  const { db, viewer } = call;
  if (first === stay.start) return;
  reviewAlertsOf(call, stay.learner_id);
  requireInYear(yearSpan(db, viewer.school_year_id), field, { start: first, end: first });
  if (stay.end && first > stay.end) {
    const last = `The last day in ${stay.section_name} is ${dateLabel(stay.end)}.`;
    throw invalid({ [field]: [`${last} The first one can’t be after it.`] });
  }
  requireNotYetThere(call, stay, first, field);
  const earlier = staysOfLearner(db, stay.learner_id, viewer.school_year_id).filter(
    ({ start }) => start < stay.start,
  );
  const before = earlier.at(-1);
  const movesAlong =
    before?.exit_type === 'moved_section' &&
    // After a removal, a weekend may lie between them.
    (before.end ?? '') >= earliest(first, addDays(stay.start, -1)) &&
    editableSections.some(({ id }) => id === before.section_id);
  // Two stays in one class, with none between them, would read as an exit and a return. And many a class marks only who is
  // absent: after a month, it may well have seen the learner.
  const mayGo = earlier.at(-2)?.section_id !== stay.section_id && stay.start < addDays(first, 30);
  if (before && movesAlong && before.start < first) {
    requireNotAttended(call, before, { first, section_id: stay.section_id }, field);
    db.run('UPDATE enrollments SET exit_date = ? WHERE id = ?', [addDays(first, -1), before.id]);
  } else if (before && movesAlong && before.start === first && mayGo) {
    replaceFormer(call, before, stay, field);
  } else if (before && (before.end ?? first) >= first) {
    throw alreadyThere(earlier, first, field);
  }
  // By now the one before it may have another last day, or be gone.
  const former = staysOfLearner(db, stay.learner_id, viewer.school_year_id).findLast(
    ({ start }) => start < stay.start,
  );
  db.run('UPDATE enrollments SET enrolled_on = ?, follows_on = ? WHERE id = ?', [
    first,
    hasMissedNothing(call, former, { first, section_id: stay.section_id }),
    stay.id,
  ]);
}

/** A move that was planned for later doesn't take place. The stay that begins on the day `kept` may itself be ahead. */
export function cancelPlans({ db, now }: Call, learner: number, schoolYear: number, kept = ''): void {
  db.run(
    'DELETE FROM enrollments WHERE learner_id = ? AND school_year_id = ? AND enrolled_on > ? AND enrolled_on <> ?',
    [learner, schoolYear, manilaDate(now), kept],
  );
}

/** Notes how the learner came into the class on the day `start`, and when and how they left it. */
export function writeMovement(db: Database, movement: Record<string, SqlValue>): void {
  db.run(
    `UPDATE enrollments SET entry_type = COALESCE(:entry, entry_type), exit_date = :end, exit_type = :exit, exit_reason_code = :code,
       exit_reason_note = :note, is_active = :newest
     WHERE learner_id = :learner AND school_year_id = :year AND enrolled_on = :start`,
    movement,
  );
}

/** In SQL: the year of a place `e` has days left. Whoever was in class to its last one has finished it there. */
export const goesOnOrComes =
  'e.school_year_id IN (SELECT id FROM school_years WHERE end_date > (SELECT today()))';

type Listed = {
  id: number;
  learner_id: number;
  school_year_id: number;
  start: string;
  end: string | null;
  recorded: number;
  is_mistake: number;
  came: number;
  has_left: number;
  is_here: number;
};

/**
 * Takes learners off their class lists: those for whose place `e` the condition holds. Yesterday was their last day, or
 * today if they came. Those who have long been on the list stay on its papers even without a mark: many a class marks only
 * who is absent. School Form 4 goes on counting who had left the school. With `leaveAgain`, a learner who had left it before this
 * stay is on record as having left again, and not as being in no class. Answers how many there were.
 */
export function takeOff(
  call: Call,
  condition: string,
  values: Record<string, SqlValue>,
  { leaveAgain = false } = {},
): number {
  const { db, now } = call;
  const today = manilaDate(now);
  const listed = db.all<Listed>(
    `SELECT e.id, e.learner_id, e.school_year_id, e.enrolled_on AS start, e.exit_date AS end,
       e.has_left AND COALESCE(e.exit_type, 'moved_section') <> 'moved_section' AS has_left, NOT e.has_left AS is_here,
       ${hasRecords} OR NOT ${isRecent} AS recorded, ${isMistake} AS is_mistake,
       EXISTS (SELECT 1 FROM attendance_marks m WHERE m.learner_id = e.learner_id AND m.section_id = e.section_id
         AND m.date = :today AND m.status IN ('present', 'late')) AS came
     FROM class_lists e WHERE ${condition}`,
    { ...values, today, lately: latelyFrom(today) },
  );
  for (const stay of listed) {
    const { id, learner_id, school_year_id, start, end, recorded, is_mistake, came, has_left, is_here } =
      stay;
    cancelPlans(call, learner_id, school_year_id);
    reviewAlertsOf(call, learner_id);
    const stays = leaveAgain ? staysOfLearner(db, learner_id, school_year_id) : [];
    const before = stays.findLast((one) => one.start < start);
    const hadLeft = leftSchoolAfter(before);
    if (!has_left && (!recorded || (hadLeft && is_mistake))) {
      db.run('DELETE FROM enrollments WHERE id = ?', [id]);
      if (hadLeft) db.run('UPDATE enrollments SET is_active = 1 WHERE id = ?', [before?.id ?? null]);
      passOnReceipts(call, null, learner_id);
      continue;
    }
    const last = came ? today : latest(start, addDays(today, -1));
    const year = yearSpan(db, school_year_id);
    const leavesAgain = hadLeft && is_here;
    db.run(
      `UPDATE enrollments SET is_active = :leavesAgain, exit_date = :last,
         exit_type = iif(:has_left, exit_type, iif(:leavesAgain, NULL, 'removed')) WHERE id = :id`,
      { id, has_left, leavesAgain, last: earliest(end ?? year.end, earliest(last, year.end)) },
    );
  }
  return listed.length;
}
