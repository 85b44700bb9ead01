/*
 * Lets a teacher see the own weekly program, change it and confirm having looked it over. A change
 * is read into a Place and checked for subject fit and obstacles. If it concerns nobody else,
 * placeOwnClass writes it at once; otherwise it waits in schedule_requests until the colleague
 * approves and one of the two applies it. Applying checks again, because the program can change
 * between the two steps. Each handler finds the teacher through ownTeacher, so no request body
 * decides whose program it is about.
 */
import type { ScheduleEntry } from '../../src/scheduling/programEntries.ts';
import type { MyProgramReview, ReviewSection, ReviewSubject } from '../../src/scheduling/review/api.ts';
import { isTaughtIn } from '../../src/scheduling/subjectFit.ts';
import { Reply, type Routes } from '../core/api.ts';
import { staff } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { isServing } from '../directory/employment.ts';
import { type SectionRow, sectionRows, sectionsOfGrades } from '../directory/reach.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { poolsOf } from './eligibleTeachers.ts';
import { type Obstacle, refusalOf } from './obstacles.ts';
import { addClass, changeClass, changedClassOf, newClassOf, takeOut } from './planClass.ts';
import { classText, tellingOfNewTeacher, tellTeacher } from './programNews.ts';
import {
  concernedColleague,
  openRequest,
  type Proposal,
  requestsOf,
  requireRequest,
} from './scheduleRequests.ts';
import { changeOf, dayName, readPlace, shownClass } from './schedules.ts';
import { isPresent } from './standing.ts';
import { type ClassRow, requireShown } from './storedClass.ts';
import { hourOf } from './storedPlan.ts';
import type { Place } from './timetable.ts';
import { compare } from './writeClass.ts';

/** What teachers do with their own weekly programs. */
export const programReviewRoutes: Routes = {
  'GET /tavrel/class-program/my-review': staff(myReview),
  'POST /tavrel/class-program/my-review': staff(propose),
  'POST /tavrel/class-program/my-review/:id/decision': staff(decide),
  'POST /tavrel/class-program/my-review/:id/apply': staff(applyRequest),
  'POST /tavrel/class-program/my-review/confirm': staff(confirmReview),
};

type Teacher = MyProgramReview['teacher'];

/**
 * The teacher comes from the account. One whose teacher_id is null matches no row and gets the
 * not-found answer, as does a teacher of another school or one who fails isServing.
 */
function ownTeacher({ db, viewer }: Call): Teacher {
  const teacher = db.get<Teacher>(
    `SELECT t.id, t.firstname, t.lastname, t.program_pool FROM teachers t
     WHERE t.id = ? AND t.school_id = ? AND ${isServing}`,
    [viewer.account.teacher_id, viewer.school_id],
  );
  if (!teacher) throw notFound('Your account has no teacher record in this school.');
  return teacher;
}

/**
 * Keyed by pool: a teacher in both pools gets grades 7 to 12.
 */
const gradesOf = { jhs: [7, 8, 9, 10], shs: [11, 12] };

/**
 * Feeds both the sections offered in myReview and the check in requireOwnSection, so what is
 * offered and what is accepted can't drift apart.
 */
const ownSections = ({ db, viewer }: Call, { program_pool }: Teacher): SectionRow[] =>
  sectionsOfGrades(
    db,
    viewer,
    poolsOf(program_pool ?? null).flatMap((pool) => gradesOf[pool]),
  );

function myReview(call: Call): MyProgramReview {
  const { db, viewer, now } = call;
  const { school_id: school, school_year_id: year } = viewer;
  const teacher = ownTeacher(call);
  const sections = ownSections(call, teacher);
  // One query for the whole year, looked up by section id below. A section that is not in the map
  // gets a null curriculum_code.
  const curricula = new Map(
    db
      .all<{ id: number; curriculum: string }>(
        'SELECT id, curriculum FROM sections WHERE school_id = ? AND school_year_id = ?',
        [school, year],
      )
      .map((section) => [section.id, section.curriculum]),
  );
  // The database gives is_async as a number, and the answer carries a boolean. Without sections
  // the subjects are not even queried, and reviewed_at stays null until confirmReview has run for
  // this year.
  return {
    teacher,
    school_year: db.get<MyProgramReview['school_year']>(
      'SELECT id, label AS year_label FROM school_years WHERE id = ?',
      [year],
    ) ?? { id: year, year_label: '' },
    current_term: termOn(termsOf(db, year), manilaDate(now)),
    entries: db
      .all<Omit<ScheduleEntry, 'is_async'> & { is_async: number }>(
        `SELECT e.id, e.term AS semester, e.day, e.time_start, e.time_end, e.room, e.section_id, s.section_name,
           e.subject_id, b.name AS subject_name, e.effective_start, e.effective_end, e.is_async
         FROM schedule_entries e JOIN sections s ON s.id = e.section_id JOIN subjects b ON b.id = e.subject_id
         WHERE e.teacher_id = ? AND ${isPresent} AND s.is_active = 1 AND s.school_id = ? AND s.school_year_id = ?
         ORDER BY e.term, e.time_start, e.id`,
        [teacher.id, school, year],
      )
      .map((entry) => ({ ...entry, is_async: Boolean(entry.is_async) })),
    preview_entries: [],
    sections: sections.map(({ id, grade_level, section_name }) => ({
      id,
      grade_level,
      section_name,
      curriculum_code: curricula.get(id) ?? null,
    })),
    subjects:
      sections.length === 0
        ? []
        : db.all(
            `SELECT b.id, b.name, g.level AS grade_level, b.curriculum
             FROM subjects b LEFT JOIN grade_levels g ON g.id = b.grade_level_id
             WHERE b.school_id = ? AND b.is_active = 1 ORDER BY b.name`,
            [school],
          ),
    rooms: db
      .all<{ room_name: string }>(
        'SELECT room_name FROM rooms WHERE school_id = ? AND is_active = 1 ORDER BY room_name',
        [school],
      )
      .map(({ room_name }) => room_name),
    requests: requestsOf(call, teacher.id),
    reviewed_at:
      db.get<{ reviewed_at: string }>(
        'SELECT reviewed_at FROM program_reviews WHERE teacher_id = ? AND school_year_id = ?',
        [teacher.id, year],
      )?.reviewed_at ?? null,
  };
}

/** What concerns nobody else is saved at once, the rest is for the colleague to decide. */
function propose(call: Call): Reply {
  const teacher = ownTeacher(call);
  const { schedule_id } = readFields(call.body, { schedule_id: optional(id) });
  // Undefined stands for a class that does not exist yet, here and in each helper below that takes
  // `stored`.
  const stored = schedule_id === null ? undefined : requireOwnClass(call, teacher, schedule_id);
  // For a change, the class as it stands is the base of the body, so a field that upToDateBody
  // leaves out keeps its value. The teacher_id is spread last and overrides whatever the form
  // sent.
  const shown = stored && shownClass(call, stored);
  // The form has no dates: those of the class stay.
  const body = { ...shown, ...(shown ? upToDateBody(call, shown) : call.body), teacher_id: teacher.id };
  const { day_of_week: day } = readFields(body, { day_of_week: dayName });
  const place: Place = { ...readPlace(call, body, stored, requireOwnSection(teacher)), day };
  call.event.details = classText(call, place);
  requireFitting(call, place, stored);
  // Throws if the teacher's own classes are in the way. Null means that nobody has to be asked.
  const colleague = concernedColleague(call, place, obstaclesTo(call, place, stored), stored);
  if (!colleague) {
    placeOwnClass(call, place, stored);
    return new Reply({ data: null, message: 'Schedule saved.' });
  }
  // For a change, `asked` is stored beside the full place, so that agreedPlace can later lay just
  // the wishes over the class as it is by then.
  openRequest(call, {
    requester: teacher.id,
    reviewer: colleague,
    stored: stored?.id ?? null,
    place: { ...place, ...(shown && { asked: askedOf(shown, place) }) },
  });
  return new Reply({
    data: null,
    message: 'This change concerns a colleague, who was asked to review it. The class program is unchanged.',
  });
}

/** What the teacher wants to be another than it is. */
function askedOf(shown: ReturnType<typeof shownClass>, place: Place): Partial<Place> {
  const { set, start, end } = changeOf(shown, place);
  // The teacher is no part of the wish: agreedPlace takes it from the proposal itself.
  const { teacher_id: _, ...hour } = set;
  // Spreading false adds no key, so what stays the same is left out. Going from section 5 to 6
  // within the same term adds section_id 6 and no term.
  return {
    ...hour,
    ...(start !== undefined && { effective_start: start }),
    ...(end !== undefined && { effective_end: end }),
    ...(place.section_id !== shown.section_id && { section_id: place.section_id }),
    ...(place.term !== shown.term && { term: place.term }),
  };
}

/** The office may have changed the rest of the class since. */
function agreedPlace(call: Call, { asked, ...place }: Proposal, stored?: ClassRow): Place {
  // A new class has nothing to merge with, and a request without `asked` can't tell wishes from
  // the rest, so the stored place is taken whole.
  if (!stored || !asked) return place;
  const { section_id, term, effective_start, effective_end, ...shown } = shownClass(call, stored);
  const { teacher_id } = place;
  // The order matters: current values first, the wishes over them, the requester last. If only
  // another day was asked for and the room has changed from A to B since, the result is the new
  // day in room B.
  return { section_id, term, effective_start, effective_end, ...hourOf(shown), ...asked, teacher_id };
}

/**
 * Needed when applying, since a section can close while a request waits and requireOwnSection runs
 * only when proposing.
 */
function requireOpen({ db }: Call, { section_id }: Place): void {
  const [section] = sectionRows(db, [section_id]);
  if (section?.is_active) return;
  throw invalid({
    section_id: [`${section?.grade_name} ${section?.section_name} was closed, and takes no more classes.`],
  });
}

/**
 * Another day, hour or room changes the class in place; only section and term count here. A new
 * class is never moved.
 */
const isMoved = (place: Place, stored?: ClassRow) =>
  stored !== undefined && (stored.section_id !== place.section_id || stored.term !== place.term);

/** In another section or term, a class is a new one. */
const ownPlan = (call: Call, place: Place, stored?: ClassRow) =>
  stored && !isMoved(place, stored)
    ? changedClassOf(call, stored, changeOf(shownClass(call, stored), place))
    : newClassOf(call, place, stored);

/**
 * Plans the change by the same isMoved split as placeOwnClass and compares it with the program, so
 * propose can find out whom it concerns before anything is placed.
 */
function obstaclesTo(call: Call, place: Place, stored?: ClassRow): Obstacle[] {
  const next = ownPlan(call, place, stored);
  const { obstacles } = compare(call, next.stored, next.plan);
  // A class must not block itself. If class 12 goes to another section at the same hour, its old
  // entry still has the same teacher then, and concernedColleague would refuse the move as a clash
  // with an own class.
  return obstacles.filter(({ other }) => other.class_id !== stored?.class_id);
}

function placeOwnClass(call: Call, place: Place, stored?: ClassRow): void {
  tellingOfNewTeacher(call, place, () => {
    if (stored && !isMoved(place, stored)) {
      changeClass(call, stored, changeOf(shownClass(call, stored), place));
      return;
    }
    // The old class goes first; otherwise it would stand beside its successor, with the same
    // teacher in both.
    if (stored) takeOut(call, stored);
    addClass(call, place, stored);
  });
}

/**
 * Takes the teacher first and returns the check in the form that readPlace is given.
 */
const requireOwnSection = (teacher: Teacher) => (call: Call, section: number) => {
  const found = ownSections(call, teacher).find((one) => one.id === section);
  if (!found) throw invalid({ section_id: ['Choose a section of your part of the school.'] });
  return found;
};

/** What the office has planned against the rule may keep its subject. */
function requireFitting({ db }: Call, { section_id, subject_id }: Place, stored?: ClassRow): void {
  // Both must be unchanged: a new hour skips the check, while the same subject in another section
  // goes through it.
  if (stored?.section_id === section_id && stored.subject_id === subject_id) return;
  const section = db.get<ReviewSection>(
    `SELECT s.id, s.section_name, g.level AS grade_level, s.curriculum AS curriculum_code
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id WHERE s.id = ?`,
    [section_id],
  );
  // The LEFT JOIN keeps a subject that has no grade level; its grade_level is then null, and
  // isTaughtIn judges it.
  const subject = db.get<ReviewSubject>(
    `SELECT b.id, b.name, g.level AS grade_level, b.curriculum
     FROM subjects b LEFT JOIN grade_levels g ON g.id = b.grade_level_id WHERE b.id = ?`,
    [subject_id],
  );
  if (section && subject && isTaughtIn(subject, section)) return;
  throw invalid({ subject_id: ['Choose a subject of the section’s grade and curriculum.'] });
}

/**
 * Only for proposing. applyRequest can't use it, because the colleague may be the one who applies.
 */
function requireOwnClass(call: Call, teacher: Teacher, scheduleId: number): ClassRow {
  const stored = requireShown(call, scheduleId);
  if (stored.teacher_id !== teacher.id) throw forbidden('You may change only your own classes.');
  return stored;
}

function decide(call: Call): Reply {
  const teacher = ownTeacher(call);
  const request = requireRequest(call, teacher.id);
  // requireRequest lets both sides in, so this keeps requesters from approving their own change.
  if (request.reviewer_id !== teacher.id) throw forbidden('Only the colleague may decide on this change.');
  const { decision, note } = readFields(call.body, {
    decision: oneOf('approve', 'reject'),
    note: optional(text(1_000)),
  });
  const isApproved = decision === 'approve';
  // An approved request stays pending, because requireRequest finds no other status and
  // applyRequest still needs it. Until it is applied, the colleague can therefore decide anew. A
  // rejection closes it.
  call.db.run('UPDATE schedule_requests SET approved = ?, status = ?, decision_note = ? WHERE id = ?', [
    isApproved,
    isApproved ? 'pending' : 'rejected',
    note,
    request.id,
  ]);
  const place = JSON.parse(request.proposal) as Place;
  call.event.details = `${classText(call, place)} · ${isApproved ? 'approved' : 'rejected'}`;
  if (isApproved) {
    tellTeacher(call, request.requester_id, 'Your schedule change was approved: apply it', place, 'warning');
  } else tellTeacher(call, request.requester_id, 'Your schedule change was rejected', place);
  return new Reply({
    data: null,
    message: isApproved ? 'Approved. Apply it once your schedules leave room for it.' : 'Proposal rejected.',
  });
}

/**
 * Open to the requester and the colleague alike; the class goes to the teacher in the proposal,
 * whoever applies it.
 */
function applyRequest(call: Call): Reply {
  const teacher = ownTeacher(call);
  const request = requireRequest(call, teacher.id);
  if (!request.approved) throw invalid({ decision: ['The colleague has not approved this change yet.'] });
  // The id comes from requireRequest, which looks up the entry the requester has now, so it may
  // differ from the one first stored. Null means a new class: a request whose class is gone no
  // longer counts as pending.
  const stored = request.schedule_id === null ? undefined : requireShown(call, request.schedule_id);
  const proposal = JSON.parse(request.proposal) as Proposal;
  const place = agreedPlace(call, proposal, stored);
  call.event.details = classText(call, place);
  requireOpen(call, place);
  requireFitting(call, place, stored);
  // The one who was asked may only have had to make room. Whoever has the subject there decides once the hour is free.
  const colleague = concernedColleague(call, place, [], stored, request.reviewer_id);
  if (colleague) {
    // The next colleague is asked only once the hour is free; until then the approval already
    // given stays as it is.
    const obstacles = obstaclesTo(call, place, stored);
    if (obstacles.length > 0) throw refusalOf(call, obstacles);
    const { requester_id: requester, schedule_id } = request;
    // Passes the proposal as stored, not the merged place: openRequest finds a pending request by
    // its exact JSON, so this one gets the new reviewer and loses its approval. Another text would
    // open a second request.
    openRequest(call, { requester, reviewer: colleague, stored: schedule_id, place: proposal });
    return new Reply({
      data: null,
      message:
        'Another colleague teaches this subject there, and was asked to review the change. The class program is unchanged.',
    });
  }
  placeOwnClass(call, place, stored);
  // Comes after the class is placed, so a refusal there never marks the request as applied. Once
  // marked, it can't be applied again.
  call.db.run("UPDATE schedule_requests SET status = 'applied' WHERE id = ?", [request.id]);
  // Whoever has asked for it hears of it as of any other change to the own program.
  if (request.reviewer_id !== teacher.id) {
    tellTeacher(call, request.reviewer_id, 'A schedule change you agreed on is in the class program', place);
  }
  return new Reply({ data: null, message: 'The class program was updated.' });
}

function confirmReview(call: Call): Reply {
  // Confirming again in the same school year overwrites the time instead of adding a row.
  call.db.run(
    `INSERT INTO program_reviews (teacher_id, school_year_id, reviewed_at) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET reviewed_at = excluded.reviewed_at`,
    [ownTeacher(call).id, call.viewer.school_year_id, call.now.toISOString()],
  );
  return new Reply({ data: null, message: 'Your program review was recorded.' });
}
