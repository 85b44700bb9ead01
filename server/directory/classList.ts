/*
 * Answers the requests that read and change a class list: showing it, adding or enrolling
 * learners, removing them, setting the days that count, and opening a subsection. Each handler
 * first passes requireEditableSection, which turns the id in the path into a section row, then
 * reads the body, checks it and hands the writing of stays to the placement functions. Refusals
 * are thrown under the name of the form field concerned. Two of the undo checks share areTakenOff,
 * which looks at where the learners stand at that moment.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import type { Learner } from '../../src/directory/records.ts';
import { shownEntry } from '../../src/directory/roster/movement.ts';
import {
  type LearnerMovement,
  mostCandidates,
  type RosterEntry,
  type SectionLearnerRegistry,
} from '../../src/directory/rosterRecords.ts';
import { createLearnerAccount } from '../app/learnerAccounts.ts';
import { reviewAlertsOf } from '../attendance/alerts.ts';
import { Reply, type Routes } from '../core/api.ts';
import { classListKeepers } from '../core/callers.ts';
import { changedNames, fieldWords, upToDateBody } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import { invalid, notFound, RequestError } from '../core/errors.ts';
import { date, id, ids, oneOf, optional, readFields, text } from '../core/fields.ts';
import { checkReferences, type Row, readRecord } from '../core/records.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNow, removable, undoable } from '../core/undoable.ts';
import { columnsHold } from '../core/wordSearch.ts';
import { absenceReasons } from '../forms/absenceReasons.ts';
import { askNewClass } from '../payments/newClass.ts';
import { requireInYear, yearSpan } from '../scheduling/yearLimits.ts';
import { leftSchoolAfter, requireNotJustBack } from './firstDay.ts';
import { editableSections, insertLearner, remarkOnNewcomer, sectionOfPlace, whoCanMove } from './learners.ts';
import { flagsOf } from './otherInformation.ts';
import {
  attendedAfter,
  cancelPlans,
  changeFirstDay,
  enroll,
  noClass,
  takeOff,
  writeMovement,
} from './placement.ts';
import { idList, learnerIdsInReach, type SectionRow, sectionsInReach } from './reach.ts';
import { sections } from './records.ts';
import { sexOrder } from './roster.ts';
import { sectionFamily } from './sectionFamily.ts';
import { movementColumns, placeOf, standing } from './stays.ts';

/** Who belongs to a section, kept by its adviser and the registrar. */
export const classListRoutes: Routes = {
  'GET /tavrel/sections/:id/learners': classListKeepers(registry),
  'POST /tavrel/sections/:id/learners': undoable(classListKeepers(addLearners), isAnyTakenOff),
  'POST /tavrel/sections/:id/learners/manual': undoable<{ id: number }>(
    classListKeepers(enrollNewLearner),
    // Their record remains: done anew, it is refused with the way to take them in again.
    (call, { id: learner }) => areTakenOff(call, pathId(call), [learner]),
  ),
  'DELETE /tavrel/sections/:id/learners/:learner': classListKeepers(removeLearner),
  'PUT /tavrel/sections/:id/learners/:learner/attendance-scope': classListKeepers(saveMovement),
  'POST /tavrel/sections/:id/subsections': removable(
    classListKeepers(addSubsection),
    isNow('sections', 'is_active = 0'),
  ),
};

/**
 * Two checks in a row: the id must be among the sections the caller may edit, and its row must
 * then be found within the viewer's reach. Both failures give the same not-found answer, so a
 * caller can't tell a section that does not exist from one that is closed to them.
 */
function requireEditableSection(call: Call): SectionRow {
  const section = pathId(call);
  const mayEdit = editableSections(call).some((entry) => entry.id === section);
  const [found] = mayEdit ? sectionsInReach(call.db, call.viewer, section) : [];
  if (!found) throw notFound('This section was not found among those whose class list you keep.');
  return found;
}

function registry(call: Call): SectionLearnerRegistry {
  const { db, viewer, query } = call;
  const section = requireEditableSection(call);
  const found = columnsHold(['l.search_text', 'l.lrn'], query.search ?? '');
  // Candidates are learners of the viewer's school for whom sectionOfPlace yields no section, so
  // somebody who already has a class never turns up here. That fragment goes into queries where
  // learners has the alias l; keep the alias when changing them.
  const candidates = db.all<Learner>(
    `SELECT l.id, l.lrn, l.firstname, l.middlename, l.lastname, l.suffix, l.sex, l.birthdate
     FROM learners l
     WHERE l.school_id = :school AND ${sectionOfPlace(viewer)} IS NULL AND ${found.where}
     ORDER BY l.sort_name LIMIT ${mostCandidates}`,
    { school: viewer.school_id, ...found.values },
  );
  const { section_name: name, grade_name, grade_level, school_year_id } = section;
  return {
    section: { name, grade_name, grade_level, school_year_id },
    candidates,
    roster: rosterFor(call, section),
  };
}

/**
 * The fragments standing and movementColumns are used with the alias e, here over class_lists and
 * in saveMovement over class_places.
 */
function rosterFor({ db }: Call, section: SectionRow): RosterEntry[] {
  const rows = db.all<RosterEntry & { learner_tags: string }>(
    `SELECT l.id, l.lrn, l.firstname, l.middlename, l.lastname, l.suffix, l.sex, l.learner_tags,
       ${standing} AS enrollment_status, e.enrolled_on AS attendance_start_date, e.entry_type, ${movementColumns}
     FROM class_lists e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id = ? ORDER BY ${sexOrder}, l.sort_name`,
    [section.id],
  );
  // The raw learner_tags are taken out of the row and only the flags derived from them go out. The
  // flags are spread last, so they would win over a column of the same name.
  return rows.map(({ learner_tags, ...row }) => ({
    ...row,
    section_id: section.id,
    grade_level: section.grade_level,
    ...flagsOf(learner_tags),
  }));
}

/**
 * Reads the same student_ids that addLearners took, from the body of the call.
 */
function isAnyTakenOff(call: Call): boolean {
  return areTakenOff(call, pathId(call), readFields(call.body, { student_ids: ids }).student_ids);
}

/** A colleague may have done so: whoever is told that they were added would look for them in vain. */
export function areTakenOff(call: Call, section: number, learners: number[]): boolean {
  // IS NOT matters here: a learner without any section yields NULL, and NULL <> 5 would be NULL
  // and drop the row, while NULL IS NOT 5 is true and counts them as taken off. One such learner
  // is enough. An empty list gives false.
  const missing = call.db.get(
    `SELECT 1 FROM learners l WHERE l.id IN (SELECT value FROM json_each(:learners))
       AND ${sectionOfPlace(call.viewer)} IS NOT :section`,
    { learners: idList(learners), section },
  );
  return missing !== undefined;
}

/**
 * Checks the whole choice first (not empty, all found, none placed), then tries to enroll
 * everybody and collects the refusals about the date. Only when all have been tried is it known
 * whether to answer with one refusal for the shared date or with one for each learner.
 */
function addLearners(call: Call): Reply {
  const { db, viewer } = call;
  const section = requireEditableSection(call);
  const { student_ids, enrollment_date } = readFields(call.body, {
    student_ids: ids,
    enrollment_date: optional(date),
  });
  if (!student_ids.length) throw invalid({ student_ids: ['Choose the learners to add.'] });
  // The LEFT JOIN keeps learners without a class, with section null. Learners of another school
  // drop out and so count as not found below.
  const found = db.all<{ id: number; section: string | null }>(
    `SELECT l.id, s.section_name AS section FROM learners l LEFT JOIN sections s ON s.id = ${sectionOfPlace(viewer)}
     WHERE l.id IN (SELECT value FROM json_each(:learners)) AND l.school_id = :school`,
    { learners: idList(student_ids), school: viewer.school_id },
  );
  // Compared with the distinct ids, as the query returns a learner once however often they were
  // sent: [4, 4, 7] finds two rows, which is complete.
  if (found.length < new Set(student_ids).size) throw invalid({ student_ids: ['A learner was not found.'] });
  const placed = found.filter((learner) => learner.section !== null);
  if (placed.length) {
    // Whoever chose them has their names. In which class they are is for those who may know the learner.
    const known = new Set(learnerIdsInReach(db, viewer));
    // The key holds the position in the list as it was sent, so that the form can mark the right
    // line: with [12, 30, 41] a refusal of 30 stands under student_ids.1.
    const refusals = placed.map(({ id, section }) => [
      `student_ids.${student_ids.indexOf(id)}`,
      [`Already enrolled in ${known.has(id) ? section : 'another class'}.`],
    ]);
    throw invalid(Object.fromEntries(refusals));
  }
  // A success adds nothing to the list, a refusal adds one entry.
  const refusals = found.flatMap(({ id }) => {
    try {
      enroll(call, id, { section_id: section.id, enrollment_status: 'enrolled', enrollment_date });
      return [];
    } catch (refusal) {
      // Only a refusal of the enrollment date is collected. Anything else ends the request at
      // once.
      if (!(refusal instanceof RequestError && refusal.details.errors?.enrollment_date)) throw refusal;
      return [{ id, refusal, texts: refusal.details.errors.enrollment_date }];
    }
  });
  // Those whose enrollment went through with this date.
  const others = found.map(({ id }) => id).filter((id) => !refusals.some((refused) => refused.id === id));
  // The day that is then given counts for all.
  const isForMost = refusals.length > others.length && !isAnyThereAlready(call, section.id, others);
  // With five learners and three refused, 3 > 2 makes the date itself the problem, and the first
  // refusal goes out unchanged, under enrollment_date. A tie of two and two names the learners
  // instead, and so does a majority if one of the others has a first day before today. A single
  // refused learner counts as the majority, 1 > 0.
  if (isForMost && refusals[0]) throw refusals[0].refusal;
  if (refusals.length > 0) {
    const afterwards = 'Untick them here, and add them afterwards.';
    const named = refusals.map(({ id, texts }) => [
      `student_ids.${student_ids.indexOf(id)}`,
      [`${texts[0]} ${afterwards}`],
    ]);
    throw invalid(Object.fromEntries(named));
  }
  call.corrections.areAll = true;
  // Counts the rows found, so an id sent twice is one learner.
  const count = `${found.length} ${found.length === 1 ? 'learner' : 'learners'}`;
  return new Reply({ message: `${count} added to ${section.section_name}.` });
}

/** Whether a later first day would make one of the learners late. */
const isAnyThereAlready = ({ db, now }: Call, section: number, learners: number[]): boolean =>
  db.get(
    `SELECT 1 FROM enrollments WHERE section_id = :section AND is_active = 1 AND enrolled_on < :today
       AND learner_id IN (SELECT value FROM json_each(:learners))`,
    { section, today: manilaDate(now), learners: idList(learners) },
  ) !== undefined;

/**
 * The order is fixed by the id: insertLearner creates the learner, and the enrollment, the account
 * and the remark all need what it returns. The id also goes out as data, because the undo check of
 * this route reads it from there.
 */
function enrollNewLearner(call: Call): Reply {
  const section = requireEditableSection(call);
  // Without a status the learner counts as enrolled, and no other status than these two is taken.
  const enrollment = readFields(call.body, {
    enrollment_status: optional(oneOf('enrolled', 'transferred_in'), 'enrolled'),
    enrollment_date: optional(date),
  });
  const learner = insertLearner(call, whoCanMove);
  enroll(call, learner, { section_id: section.id, ...enrollment });
  createLearnerAccount(call.db, learner);
  call.corrections.areAll = true;
  const remark = remarkOnNewcomer(call.db, learner);
  return new Reply({
    message: `The learner was enrolled in ${section.section_name}. ${remark}`.trim(),
    data: { id: learner },
  });
}

/** The learner may belong to any subsection of the section that the request names. */
function removeLearner(call: Call): Reply {
  const section = requireEditableSection(call);
  const learner = pathId(call, 'learner');
  const editable = new Set(editableSections(call).map((entry) => entry.id));
  const subsections = sectionFamily(call, section.id)?.subsections ?? [];
  // Limited to the subsections the caller may edit, so a learner in a sister class kept by
  // somebody else is not taken off. If no family is found the list is empty, nothing matches and
  // the answer is that the learner is not in the section.
  const own = subsections.map((entry) => entry.id).filter((entry) => editable.has(entry));
  requireNotJustBack(call, learner, own);
  // A function because the place is read twice, before and after takeOff. The message depends on
  // the difference.
  const place = () => placeOf(call.db, learner, section.school_year_id);
  const former = place();
  const taken = takeOff(
    call,
    'e.learner_id = :learner AND e.section_id IN (SELECT value FROM json_each(:own))',
    { learner, own: idList(own) },
    { leaveAgain: true },
  );
  if (!taken) throw notFound('This learner is not in the section.');
  const left = place();
  call.event.details = `${section.section_name} → ${noClass}`;
  // The date is told only if a place is still on record, the learner had not already left before
  // this request, and leftSchoolAfter holds for what remains. Otherwise the plain message stands.
  return new Reply({
    message:
      left && !former?.has_left && leftSchoolAfter(left)
        ? `The learner is on record as having left on ${dateLabel(left.end)}.`
        : 'Learner removed from the section roster.',
  });
}

const dropoutReasons = Object.keys(absenceReasons);

/** From and up to which day a learner's attendance counts here; the forms and certificates follow it. */
function saveMovement(call: Call): Reply {
  const { db } = call;
  const section = requireEditableSection(call);
  const learner = pathId(call, 'learner');
  const former = placeOf(db, learner, section.school_year_id);
  // Stricter than removal: the place must be in this very section, not in a subsection beside it.
  if (former?.section_id !== section.id) throw notFound('This learner is not in the section.');
  const stored = db.get<RosterEntry>(
    `SELECT enrolled_on AS attendance_start_date, entry_type, ${standing} AS enrollment_status,
       ${movementColumns}
     FROM class_places e WHERE id = ?`,
    [former.id],
  );
  // What the form was showing, with the entry type as shownEntry gives it for the grade instead of
  // the stored one. The body is checked against it, and later the entry type and the list of
  // changes are compared with it, so all three must use this same object.
  const shown = { ...stored, entry_type: shownEntry(section.grade_level, stored ?? {}) };
  const sent = readFields(upToDateBody(call, shown), {
    attendance_start_date: date,
    entry_type: oneOf('regular', 'moved_in', 'transferred_in'),
    attendance_end_date: optional(date),
    exit_type: optional(oneOf('transferred_out', 'moved_out', 'dropped_out')),
    exit_reason_code: optional(oneOf(...dropoutReasons)),
    exit_reason_note: optional(text(500)),
  }) as LearnerMovement;
  const { attendance_start_date: start, attendance_end_date: end, exit_type, exit_reason_code } = sent;
  const year = yearSpan(db, section.school_year_id);
  requireInYear(year, 'attendance_start_date', { start, end: start });
  if (end) requireInYear(year, 'attendance_end_date', { start: end, end });
  // The same day for both passes: that is a stay of one day.
  if (end && end < start) {
    throw invalid({ attendance_end_date: ['The last date cannot be before the first.'] });
  }
  // The reverse is allowed: a last date may be given without a way of leaving.
  if (exit_type && !end) throw invalid({ attendance_end_date: ['Give the last date that counts.'] });
  const hasDroppedOut = exit_type === 'dropped_out';
  if (hasDroppedOut && !exit_reason_code) throw invalid({ exit_reason_code: ['Choose the SF2 reason.'] });
  if (hasDroppedOut && exit_reason_code === 'f' && !sent.exit_reason_note) {
    throw invalid({ exit_reason_note: ['Specify the reason.'] });
  }
  const field = 'attendance_start_date';
  // A move to another section that is recorded but has not taken place yet. Its end date is no
  // departure, so a later first day must not be read as a return.
  const isToMove = former.exit_type === 'moved_section' && !former.has_left;
  // If the stay ended on the 13th and the first day sent is the 20th, the learner came back and is
  // enrolled anew. A first day on or before the 13th only corrects the existing stay.
  const hasReturned = former.end !== null && start > former.end && !isToMove;
  if (hasReturned) {
    // The form still shows how they came the first time. Grade 7 has another word for who transferred in.
    const enrollment_status = sent.entry_type === 'regular' ? 'enrolled' : 'transferred_in';
    enroll(call, learner, { section_id: section.id, enrollment_status, enrollment_date: start }, field);
  } else {
    changeFirstDay(call, former, start, editableSections(call), field);
  }
  // The form has no choice for moved_section, so a planned move comes back without an exit type.
  // It is recognised by its unchanged last date; any other last date or a chosen exit type gives
  // up the plan.
  const isStillPlanned = former.exit_type === 'moved_section' && end === former.end && !exit_type;
  if (!isStillPlanned) cancelPlans(call, learner, section.school_year_id, start);
  // The stay is named by learner, year and start instead of former.id, since after a return former
  // is the earlier one. The entry is null when it equals what was shown, which may be derived and
  // not stored. A reason or note sent with any exit other than dropping out is discarded.
  writeMovement(db, {
    entry: sent.entry_type === shown.entry_type ? null : sent.entry_type,
    end,
    exit: isStillPlanned ? former.exit_type : exit_type,
    code: hasDroppedOut ? exit_reason_code : null,
    note: hasDroppedOut ? sent.exit_reason_note : null,
    newest: !isStillPlanned,
    learner,
    year: section.school_year_id,
    start,
  });
  reviewAlertsOf(call, learner);
  const changed = changedNames(shown, sent);
  // How somebody left stands on the class list, too.
  const leaving = changed.includes('exit_type') && (exit_type?.replace('_', ' ') ?? 'still enrolled');
  // The exit type is told in words of its own, as in "dropped out", or "still enrolled" when it
  // was cleared, and is therefore left out here. If it did not change, leaving is false and the
  // filter below removes it.
  const others = fieldWords(changed.filter((name) => name !== 'exit_type'));
  call.event.details = [section.section_name, leaving, others].filter(Boolean).join(' · ');
  const attended = attendedAfter(call, former, end);
  // Only a hint in the reply: by now the movement has been written, and the caller decides whether
  // the last date was wrong.
  const message = attended
    ? `They were marked present on ${dateLabel(attended)}, which no longer counts. If that is wrong, correct the last date.`
    : '';
  return new Reply({ data: null, message });
}

function addSubsection(call: Call) {
  const { db } = call;
  const parent = requireEditableSection(call);
  const { subsection_name, ...placement } = readFields(call.body, {
    subsection_name: text(100),
    room_id: optional(id),
    track_id: optional(id),
    strand_id: optional(id),
    specialization_id: optional(id),
    specialization_subject_id: optional(id),
  });
  if (parent.grade_level < 11)
    throw invalid({ subsection_name: ['Only Grades 11 and 12 have subsections.'] });
  // Parentheses are stripped because the section name adds its own: "(A)" under the base name
  // Narra becomes "Narra (A)". Input of nothing but parentheses ends up empty and is refused.
  const subsection = subsection_name.replace(/[()]/g, '').trim();
  if (!subsection) throw invalid({ subsection_name: ['Subsection name is required.'] });
  const section_name = `${parent.base_name} (${subsection})`;
  // A name is taken only within the same school, year and grade, regardless of case, and only by
  // an active section. The name of a deactivated one can be used again.
  const isKnown = db.get(
    `SELECT 1 FROM sections s JOIN sections p ON p.id = ? AND p.school_id = s.school_id
       AND p.school_year_id = s.school_year_id AND p.grade_level_id = s.grade_level_id
     WHERE s.section_name = ? COLLATE NOCASE AND s.is_active = 1`,
    [parent.id, section_name],
  );
  if (isKnown) throw invalid({ subsection_name: [`${section_name} exists already.`] });
  const beside = db.get<Row>('SELECT room_id FROM sections WHERE id = ?', [parent.id]);
  checkReferences(call, sections, placement, beside);
  // School, year, grade, adviser and curriculum are copied from the parent's row and can't be set
  // by the request. The base name is copied too, so starting from "Narra (A)" gives "Narra (B)",
  // without nesting.
  const created = db.run(
    `INSERT INTO sections (school_id, school_year_id, grade_level_id, base_name, subsection, section_name, adviser_id,
       curriculum, curriculum_code, room_id, track_id, strand_id, specialization_id, specialization_subject_id)
     SELECT school_id, school_year_id, grade_level_id, base_name, :subsection, :section_name, adviser_id, curriculum,
       curriculum_code, :room_id, :track_id, :strand_id, :specialization_id, :specialization_subject_id
     FROM sections WHERE id = :parent`,
    { ...placement, subsection, section_name, parent: parent.id },
  );
  askNewClass(call, created.id);
  return readRecord(call, sections, created.id);
}
