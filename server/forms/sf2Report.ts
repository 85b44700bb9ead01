/*
 * Builds School Form 2 for a section and month, or for single learners in it. The request settles
 * the span first, then the roster the viewer may see; one of two readers turns these into
 * attendance and school days. The rows made by learnerRows come next, since the five-day absences,
 * the sums and the check for printing are all worked out from them. Who is looking decides more
 * than the rows: reasons, tags and official remarks are each held back from viewers without the
 * right to them.
 */
import type { Sf2Date, Sf2Report } from '../../src/forms/api.ts';
import { subjectTeacherScope } from '../attendance/options.ts';
import { reasonsFor } from '../attendance/reasons.ts';
import { momentOf, recorderOf } from '../attendance/recorders.ts';
import { attendsOn } from '../attendance/sectionAttendance.ts';
import type { LearnerYear } from '../attendance/yearOfLearner.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { addDays, earliest, weekday } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import { flag, id, optional, readFields, wholeNumber } from '../core/fields.ts';
import { distinct } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { keeps } from '../directory/learners.ts';
import { idList, learnerIdsOfFamily, requireSection, type SectionRow } from '../directory/reach.ts';
import { type RosterLearner, rosterOf } from '../directory/roster.ts';
import { type Term, termsOf } from '../directory/schoolYear.ts';
import { sectionDetails } from '../directory/sectionDetails.ts';
import { staysOf } from '../directory/stays.ts';
import { type SchoolDay, weekdayNames } from '../scheduling/schoolDays.ts';
import {
  type Span as DaySpan,
  daysOfMonth,
  month,
  requireMonthInYear,
  yearSpan,
} from '../scheduling/yearLimits.ts';
import { absentFiveDays } from './fiveDayAbsences.ts';
import { movementFigures, movementsOf } from './schoolMovement.ts';
import { attendanceFigures, enrollmentFigures } from './sf2Counts.ts';
import { readClass, readLearners, type Sf2Span } from './sf2Days.ts';
import { learnerDays, monthTotals } from './sf2Learner.ts';
import { type Move, movesOf } from './sf2Moves.ts';
import { managesRemarks, overridesOf, sf2RemarkRoutes } from './sf2Overrides.ts';
import { sf2Remark } from './sf2Remarks.ts';
import { sectionRow } from './sf4Rows.ts';

export const sf2Routes: Routes = { 'GET /tavrel/attendance/sf2': everyone(sf2Report), ...sf2RemarkRoutes };

/** School Form 2 of a section and month, or of one learner in it; learners and families get their own rows only. */
function sf2Report(call: Call): Sf2Report {
  const { db, viewer, query } = call;
  const asked = readFields(query, {
    section_id: id,
    month,
    cumulative: optional(flag, false),
    term: optional(wholeNumber(1, 3)),
    student_id: optional(id),
  });
  const requested = requireSection(db, viewer, asked.section_id);
  const today = momentOf(call.now).date;
  const terms = termsOf(db, requested.school_year_id);
  const year = yearSpan(db, requested.school_year_id);
  requireMonthInYear(year, asked.month);
  const wholeMonth = daysOfMonth(asked.month);
  const { start, end, segment } = spanOf(wholeMonth, asked.term, terms);
  const yearStart = year.start;
  // Finds the first Friday on or after the start of the year, with weekdays numbered from Monday
  // as 1. A start on Monday gives (12 - 1) % 7 = 4 days to add, a Friday gives 0 and a Saturday 6.
  const firstFriday = addDays(yearStart, (12 - weekday(yearStart)) % 7);

  const isStaff = viewer.viewerMode === 'staff';
  const own = learnerIdsOfFamily(db, viewer);
  const isAsked = (learner: { id: number }) => !asked.student_id || learner.id === asked.student_id;
  // The form is that of a class; a learner's own month goes through all classes of the year.
  const isOfClass = isStaff && !asked.student_id;
  // For viewers who are not staff the roster shrinks to their own ids. Rows, moves and figures
  // below are built from it, so this filter is what keeps other learners out of them.
  const roster = rosterOf(db, requested.id, { start: yearStart, end }, { withPresent: !isOfClass }).filter(
    (learner) => isAsked(learner) && (isStaff || own.includes(learner.id)),
  );
  const span = { month: asked.month, start, end, yearStart, cumulative: asked.cumulative === true };
  const { section, read, days } = isOfClass
    ? readClass(db, requested, roster, span)
    : readLearners(call, requested, roster, span);
  // From here on the section that the reader handed back counts for details, moves and rights, not
  // the one that was requested.
  const { school, school_year, adviser, principal } = sectionDetails(db, section, wholeMonth.end);
  const stays = staysOf(
    db,
    section,
    roster.map(({ id }) => id),
  );
  // movementsOf answers for the whole section, so its moves are cut down to the learners on the
  // roster before anything is counted or named.
  const listed = new Set(roster.map(({ id }) => id));
  const moves = movementsOf(db, [section.id]).filter(({ learner_id }) => listed.has(learner_id));
  const transferees = new Set(
    moves.flatMap(({ kind, stay_id }) => (kind === 'transferred_in' ? stay_id : [])),
  );
  // A reason gets into the map only if the viewer may see it for that learner. Without an entry
  // the move is still named, as "Dropped out Sep 30" without its code.
  const maySee = reasonsFor(call, section);
  const reasons = new Map(
    moves.flatMap(({ stay_id, learner_id, reason }) =>
      reason && maySee(learner_id) ? [[stay_id, reason]] : [],
    ),
  );
  // Shared by the rows and by the count of late enrollees, so that both judge a move by the same
  // stays, transfers and first Friday.
  const movesIn = ({ id }: { id: number }) =>
    movesOf(stays.get(id) ?? [], section.id, { transferees, reasons, firstFriday, today });
  const students = learnerRows(call, section, read, span, days, movesIn);
  const fiveDays = absentFiveDays(db, section, students, span, today);
  const figures = attendanceFigures(students, earliest(end, today), fiveDays);
  const recorder = recorderOf(db, viewer, section);

  // A late arrival counts from the first day of the span up to its end or today, whichever comes
  // first.
  const late = roster.filter((learner) =>
    movesIn(learner).some(
      ({ kind, date }) => kind === 'late' && date >= start && date <= earliest(end, today),
    ),
  );
  const movements = movementFigures(moves, { start, end });
  // School Form 4 takes whole months. When a term cuts the month short, its row is worked out
  // again for the full month; otherwise this stays false and the figures already at hand are used
  // below.
  const isPart = start > wholeMonth.start || end < wholeMonth.end;
  const sf4Row = isOfClass && isPart && sectionRow(db, section, { ...wholeMonth, yearStart }, today);

  // Without an asked term, the report names the last term that had begun by the end of the span,
  // or 1 if none had. A part is ready to print once its last day is over and no listed learner has
  // an incomplete day in it.
  return {
    month: asked.month,
    term: segment?.term ?? terms.findLast((term) => term.start_date <= end)?.term ?? 1,
    term_segment: segment && { ...segment, ready_to_print: today > segment.end && isComplete(students) },
    viewer_mode: viewer.viewerMode === 'student' ? 'self' : viewer.viewerMode,
    can_edit: isStaff && recorder !== null && Boolean(section.is_active),
    can_manage_remarks: managesRemarks(call, section),
    can_see_reasons: roster.every((learner) => maySee(learner.id)),
    section: {
      ...section,
      adviser_name: adviser?.name ?? null,
      adviser_firstname: adviser?.firstname ?? null,
      adviser_middlename: adviser?.middlename ?? null,
      adviser_lastname: adviser?.lastname ?? null,
      adviser_suffix: adviser?.suffix ?? null,
    },
    school,
    school_year,
    principal,
    reporting_window: { min_month: yearStart.slice(0, 7), max_month: school_year.end_date.slice(0, 7) },
    sf2_scope:
      recorder?.as === 'teacher'
        ? { ...subjectTeacherScope, assignments: assignments(days, recorder.teacher_id) }
        : { assignments: [] },
    dates: days.filter((day) => weekday(day.date) <= 5 || day.is_class_day).map(dateEntry),
    students,
    summary: figures.summary,
    sex_summary: figures.sex_summary,
    ...enrollmentFigures(roster, late, firstFriday, figures.contribution.registered),
    movements,
    sf4_contribution: sf4Row || {
      grade_name: section.grade_name,
      section: section.section_name,
      source_section: section.base_name,
      ...figures.contribution,
      ...movements,
    },
  };
}

/** A day without its marks would be printed as one on which everybody came. */
const isComplete = (students: { incomplete_days: string[] }[]) =>
  students.every(({ incomplete_days }) => incomplete_days.length === 0);

/** The whole month, or the part of it that lies in one term. */
function spanOf({ start, end }: DaySpan, asked: number | null, terms: Term[]) {
  // No term asked for, or one that the year does not have, finds nothing here, and the whole month
  // stands.
  const term = terms.find((entry) => entry.term === asked);
  if (!term) return { start, end, segment: null };
  // The dates are ISO strings, so comparing them as text puts them in order. A term that begins on
  // 14 September gives, for that month, the part from the 14th to the 30th.
  const segment = {
    term: term.term,
    start: start > term.start_date ? start : term.start_date,
    end: earliest(end, term.end_date),
  };
  // When month and term do not overlap, the later start falls after the earlier end.
  if (segment.start > segment.end) throw invalid({ term: [`Term ${term.term} has no days in this month.`] });
  return { start: segment.start, end: segment.end, segment };
}

/**
 * Makes one row for each learner read. Rights, overrides and tags are fetched once for all of
 * them, and each row then takes what the viewer may see of that learner.
 */
function learnerRows(
  call: Call,
  section: SectionRow,
  read: LearnerYear[],
  { month, start, end }: Sf2Span,
  days: SchoolDay[],
  movesIn: (learner: RosterLearner) => Move[],
) {
  const now = momentOf(call.now);
  const overrides = overridesOf(call, section, month);
  const maySee = reasonsFor(call, section);
  const kept = keeps(call);
  const signs = managesRemarks(call, section);
  // Tags are loaded just for learners whose records the viewer keeps, or for all of them if the
  // viewer signs the form; the others get an empty object in their row.
  const tags = tagsOf(
    call,
    read.map(({ learner }) => learner).filter(({ id }) => signs || kept.of({ id, section_id: section.id })),
  );

  return read.map(({ learner, ...attendance }) => {
    const known = learnerDays(attendance, learner, now);
    // The known results may reach back before the span when earlier months were asked for. The
    // days and sums of the row are cut at its start, while the remark gets them all, because a
    // half-day may have its partner in an earlier month.
    const results = [...known.results].filter(([date]) => date >= start);
    const moves = movesIn(learner);
    const remarked = {
      month,
      start,
      results: known.results,
      reasons: maySee(learner.id)
        ? known.reasons.filter(({ date }) => date >= start).map(({ reason }) => reason)
        : [],
      moves,
    };
    // A viewer who may not see reasons gets the automatic remark and a null override, so nothing
    // shows that an official reason exists.
    const override = (maySee(learner.id) && overrides.get(learner.id)) || null;
    const incomplete = [...known.incomplete].filter(([date]) => date >= start);
    // Days on which the learner did not belong to the class are listed as excluded and do not
    // count as eligible.
    const ownDays = days.filter((day) => attendsOn(learner, day.date));
    // Eligible days are class days up to and including today, whether marked or not, so they can
    // exceed present and absent together. The late enrollment remark is the learner's last move up
    // to the end of the span that is not a departure.
    return {
      ...learner,
      learner_tags: tags.get(learner.id) ?? {},
      days: Object.fromEntries(results),
      incomplete_days: incomplete.map(([date]) => date),
      unmarked: incomplete.reduce((sum, [, periods]) => sum + periods, 0),
      excluded_dates: days.filter((day) => !ownDays.includes(day)).map((day) => day.date),
      attendance_scope_start: learner.enrollment_date,
      late_enrollment_remark:
        moves.findLast(({ kind, date }) => kind !== 'left' && date <= end)?.text ?? null,
      ...monthTotals(results.map(([, result]) => result)),
      eligible_class_days: ownDays.filter((day) => day.is_class_day && day.date <= now.date).length,
      remarks: sf2Remark(remarked, override),
      automatic_remarks: sf2Remark(remarked, null),
      remark_override: override,
    };
  });
}

/**
 * A session other than a morning or an afternoon alone is sent as an empty string.
 */
function dateEntry(day: SchoolDay): Sf2Date {
  const { class_session } = day;
  return {
    date: day.date,
    day: (weekdayNames[weekday(day.date) - 1] ?? '').slice(0, 3),
    number: Number(day.date.slice(8)),
    is_class_day: day.is_class_day,
    event_title: day.event_title,
    class_session: class_session === 'morning' || class_session === 'afternoon' ? class_session : '',
  };
}

/** The weekly periods that a subject teacher has in the class. */
function assignments(days: SchoolDay[], teacherId: number) {
  // Sorted by weekday, not by date, so that the list reads from Monday on. The days span several
  // weeks, and the same period on two Mondays gives the same text as its key and is kept once.
  const week = days.toSorted((a, b) => weekday(a.date) - weekday(b.date));
  const periods = week.flatMap((day) => day.periods).filter((period) => period.teacher_id === teacherId);
  const shown = periods.map(({ subject_name, day, time_start, time_end }) => ({
    subject_name,
    day,
    time_start,
    time_end,
  }));
  // Each term has its own record of a period that goes on.
  return distinct(shown, (period) => Object.values(period).join());
}

/**
 * The ids go in as one JSON list, so the statement has a single parameter however many learners
 * there are. The column holds JSON text and must parse, or the whole report fails.
 */
function tagsOf({ db }: Call, learners: RosterLearner[]): Map<number, Record<string, boolean>> {
  const rows = db.all<{ id: number; learner_tags: string }>(
    'SELECT id, learner_tags FROM learners WHERE id IN (SELECT value FROM json_each(?))',
    [idList(learners.map((learner) => learner.id))],
  );
  return new Map(rows.map((row) => [row.id, JSON.parse(row.learner_tags) as Record<string, boolean>]));
}
