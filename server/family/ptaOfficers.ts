/*
 * Keeps the officers of the parents' association: it lists them from a chart, finds candidates,
 * and fills or empties seats in the officers table. The three handlers call requireKeeper before
 * they read input. An officer's id is the key of the seat, a dot and the holder's id; officerOf
 * and assignOfficer build it, and seatOf takes it apart again for removal and undo. Rows are found
 * through the shared condition isAt, so reading a holder and vacating a seat agree on what one
 * seat is. Both changes note the former holder before the row goes.
 */
import type { ChartPerson } from '../../src/directory/chartRecords.ts';
import { mostCandidates } from '../../src/family/community/choices.ts';
import { officerSeats } from '../../src/family/community/officerSeats.ts';
import type { PtaCandidate, PtaChart, PtaOfficer } from '../../src/family/community/records.ts';
import type { Routes } from '../core/api.ts';
import { managers } from '../core/callers.ts';
import { changesOf } from '../core/changes.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { id, oneOf, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { undoable } from '../core/undoable.ts';
import { columnsHold } from '../core/wordSearch.ts';
import { maySitForParents } from '../directory/officers.ts';
import { reachesSchool } from '../directory/reach.ts';
import { tellNewTreasurer } from '../payments/remittances.ts';
import { communitySections } from './communitySections.ts';

/**
 * The second argument of undoable looks up the officer by the id that assignOfficer returned, and
 * is true once that person no longer holds the seat.
 */
export const ptaOfficerRoutes: Routes = {
  'GET /community/pta/officers/candidates': managers(findCandidates),
  'POST /community/pta/officers': undoable<{ id: string }>(
    managers(assignOfficer),
    (call, { id: officer }) => !seatOf(call, officer).isHeld,
  ),
  'DELETE /community/pta/officers/:officer': managers(removeOfficer),
};

/**
 * Both must hold: the capability alone isn't enough for a viewer whom reachesSchool turns down.
 */
export const keepsOfficers = ({ viewer }: Call): boolean =>
  reachesSchool(viewer) && viewer.capabilities.has('governance.manage');

export function requireKeeper(call: Call): void {
  if (!keepsOfficers(call)) throw forbidden();
}

/** Everyone on the association's chart, as the list of its officers has them. */
export function officersOn(chart: PtaChart | null): PtaOfficer[] {
  // Board first, then class presidents, each in the chart's own order. Without a chart the list is
  // empty.
  return [...(chart?.officers ?? []), ...(chart?.class_presidents ?? [])].map(officerOf);
}

/**
 * A teacher's id goes to teacher_id and a parent's to parent_id, with null in the other. Whoever
 * isn't marked as a teacher counts as a parent.
 */
function officerOf(person: ChartPerson): PtaOfficer {
  const isTeacher = person.person_type === 'teacher';
  const type = person.type === 'hrpta' ? 'hrpta' : 'gpta';
  // A class president's seat is named by the section, any other by its seat_key. Person 7 for
  // section 12 gets the id "hrpta:12.7", and person 7 in the seat "treasurer" gets "treasurer.7".
  // The pattern in seatOf depends on this form.
  const seat = type === 'hrpta' ? `hrpta:${person.section_id}` : String(person.seat_key);
  return {
    id: `${seat}.${person.id}`,
    type,
    position: person.position ?? '',
    seat_key: person.seat_key,
    name: person.name ?? '',
    learner: person.learner,
    section_id: person.section_id,
    section_name: person.section_name,
    candidate_type: isTeacher ? 'teacher' : 'parent',
    person_type: person.person_type ?? 'parent',
    parent_id: isTeacher ? null : person.id,
    teacher_id: isTeacher ? person.id : null,
    profile_photo_ready: Boolean(person.profile_photo_ready),
  };
}

/**
 * Parents come one row for each learner, so a mother of two in the school shows twice, with a
 * different student_id. The limit counts those rows, and applies to parents and teachers
 * separately. A section narrows the parents only.
 */
function findCandidates(call: Call): { parents: PtaCandidate[]; teachers: PtaCandidate[] } {
  requireKeeper(call);
  const { db, viewer, query } = call;
  const { q, section_id } = readFields(query, { q: optional(text(120), ''), section_id: optional(id) });
  // The learner's columns are searched as well, so a parent can be found by the child's name or
  // LRN.
  const parent = columnsHold(['p.search_text', 'l.search_text', 'l.lrn'], q);
  const teacher = columnsHold(['t.search_text'], q);
  return {
    parents: db.all<PtaCandidate>(
      `SELECT 'parent' AS candidate_type, p.id AS parent_id, l.id AS student_id, p.list_name AS name,
         l.spoken_name AS learner, l.lrn, s.section_name
       FROM family_links f JOIN parents p ON p.id = f.parent_id AND ${maySitForParents}
       JOIN learners l ON l.id = f.learner_id JOIN stays_now e ON e.learner_id = l.id
       JOIN sections s ON s.id = e.section_id
       WHERE s.school_id = :school AND s.school_year_id = :year AND (:section IS NULL OR s.id = :section)
         AND ${parent.where}
       ORDER BY p.sort_name, p.id, l.id LIMIT ${mostCandidates}`,
      {
        ...parent.values,
        school: viewer.school_id,
        year: viewer.school_year_id,
        section: section_id,
      },
    ),
    teachers: db.all<PtaCandidate>(
      `SELECT 'teacher' AS candidate_type, t.id AS teacher_id, t.list_name AS name FROM teachers t
       WHERE t.school_id = :school AND t.is_active = 1 AND t.employment_status = 'active' AND ${teacher.where}
       ORDER BY t.sort_name, t.id LIMIT ${mostCandidates}`,
      { ...teacher.values, school: viewer.school_id },
    ),
  };
}

/**
 * What scope_id refers to depends on body: a section for 'hrpta', a school for the others. Section
 * 5 and school 5 share the number, so the two must not be compared without the body.
 */
type Office = { body: string; scope_id: number; position: string };
/**
 * On the board, 'gpta' and 'gpta_faculty' count as one seat, whichever of them is asked for. A
 * teacher put in a position therefore replaces a parent who held it, and the other way round. A
 * class presidency matches its own body only.
 */
const isAt = `scope_id = :scope_id AND school_year_id = :year AND position = :position
  AND (body = :body OR (:body <> 'hrpta' AND body IN ('gpta', 'gpta_faculty')))`;

/** Who holds the seat now. The faculty's members of the board stand apart from the elected parents. */
function holderOf({ db, viewer }: Call, { body, scope_id, position }: Office) {
  const holders = db.all<{ body: string; person_id: number }>(
    `SELECT body, person_id FROM officers WHERE ${isAt}`,
    { body, scope_id, position, year: viewer.school_year_id },
  );
  // Anything but 'gpta_faculty' counts as a parent, class presidents included. A vacant seat gives
  // null for both.
  const of = (teachers: boolean) =>
    holders.find((one) => (one.body === 'gpta_faculty') === teachers)?.person_id ?? null;
  return { parent_id: of(false), teacher_id: of(true) };
}

type Person = { parent_id: number | null; teacher_id: number | null };

/** As the chart names them: the seat of someone who has left the school, or has died, shows as vacant. */
const nameOf = ({ db }: Call, { parent_id, teacher_id }: Person): string | null =>
  db.get<{ name: string }>(
    `SELECT spoken_name AS name FROM ${parent_id ? 'parents' : 'teachers'} p
     WHERE id = ? AND ${parent_id ? maySitForParents : "is_active = 1 AND employment_status = 'active'"}`,
    [parent_id ?? teacher_id],
  )?.name ?? null;

/**
 * Removes the rows of both board bodies for this position in the viewer's school year. A seat that
 * is already vacant is no error.
 */
function vacate({ db, viewer }: Call, { body, scope_id, position }: Office): void {
  db.run(`DELETE FROM officers WHERE ${isAt}`, { body, scope_id, position, year: viewer.school_year_id });
}

/** Who held the seat and who holds it now, for the audit log. */
function noteChange(
  { event }: Call,
  { key, label = key }: { key: string; label?: string },
  former: string | null,
  present: string | null,
): void {
  // Filling a vacant seat labelled Treasurer with Luz Cruz reads "Treasurer: vacant → Luz Cruz".
  // Without a label the key stands in.
  const details = `${label}: ${former ?? 'vacant'} → ${present ?? 'vacant'}`;
  Object.assign(event, { subject: 'pta_officers', subject_id: key, details });
}

/**
 * Runs in a fixed order: find the seat, check the person, compare the holder, vacate, insert,
 * note. The old holder's name has to be read before vacate deletes the row it comes from.
 */
function assignOfficer(call: Call): { id: string } {
  requireKeeper(call);
  const { db, viewer } = call;
  const sent = readFields(call.body, {
    type: oneOf('gpta', 'hrpta'),
    position: text(60),
    seat_key: optional(text(60)),
    section_id: optional(id),
    candidate_type: oneOf('parent', 'teacher'),
    parent_id: optional(id),
    teacher_id: optional(id),
  });
  // Has to give the same key as officerSeats: "hrpta:12" for section 12, otherwise the seat_key,
  // or the position if none was sent.
  const key = sent.type === 'hrpta' ? `hrpta:${sent.section_id}` : (sent.seat_key ?? sent.position);
  const seats = officerSeats(communitySections(call));
  // Key and position must both fit, so a known key sent with another seat's position is refused.
  const seat = seats.find((one) => one.key === key && one.position === sent.position);
  if (!seat) throw invalid({ position: ['This position does not exist.'] });
  // The seat decides which of the two ids counts. A candidate_type of the other kind, or a missing
  // id of the right kind, is refused below.
  const person = seat.kind === 'teacher' ? sent.teacher_id : sent.parent_id;
  if (sent.candidate_type !== seat.kind || !person) {
    throw invalid({ candidate_type: [`A ${seat.kind} holds this position.`] });
  }
  // A class president is stored as 'president' under the section, whatever the seat's position is
  // called; a board member under the seat's key and the school. seatOf rebuilds the same values
  // from the id, so the two must change together.
  const office: Office = {
    body: seat.type === 'hrpta' ? 'hrpta' : seat.kind === 'teacher' ? 'gpta_faculty' : 'gpta',
    scope_id: seat.section_id ?? viewer.school_id,
    position: seat.type === 'hrpta' ? 'president' : seat.key,
  };
  requireEligible(call, seat, person);
  // The form showed who held the seat; a colleague may have filled it since.
  const chosen = nameOf(call, { parent_id: sent.parent_id, teacher_id: sent.teacher_id });
  const holder = nameOf(call, holderOf(call, office));
  changesOf({ body: { holder: chosen }, formerValues: call.formerValues }, { holder });
  // Goes before the check below: somebody appointed again to the seat they hold would otherwise be
  // stopped by their own row.
  vacate(call, office);
  const values = { ...office, year: viewer.school_year_id, person };
  // Looks at the exact body, as parents and teachers are numbered in separate tables: parent 7 on
  // the board doesn't stand in the way of teacher 7. The scope counts too, so a board member may
  // still preside over a class, and one parent over two classes.
  const isTaken = db.get(
    'SELECT 1 FROM officers WHERE body = :body AND scope_id = :scope_id AND school_year_id = :year AND person_id = :person',
    { body: office.body, scope_id: office.scope_id, year: viewer.school_year_id, person },
  );
  if (isTaken)
    throw invalid({ parent_id: ['This person already holds another position of the association.'] });
  db.run(
    `INSERT INTO officers (body, scope_id, school_year_id, position, person_id)
     VALUES (:body, :scope_id, :year, :position, :person)`,
    values,
  );
  // Comes after the insert, when the new treasurer's row is in place; removeOfficer likewise calls
  // it after the seat is emptied.
  if (office.position === 'treasurer') tellNewTreasurer(call);
  noteChange(call, seat, holder, chosen);
  return { id: `${key}.${person}` };
}

/**
 * A teacher must be active in the viewer's school. A parent needs at least one learner who stays
 * there this school year, and in the seat's own section if it has one.
 */
function requireEligible(
  { db, viewer }: Call,
  { kind, section_id }: { kind: string; section_id: number | null },
  person: number,
): void {
  const isEligible =
    kind === 'teacher'
      ? db.get(
          "SELECT 1 FROM teachers WHERE id = ? AND school_id = ? AND is_active = 1 AND employment_status = 'active'",
          [person, viewer.school_id],
        )
      : db.get(
          `SELECT 1 FROM parents p JOIN family_links f ON f.parent_id = p.id JOIN stays_now e ON e.learner_id = f.learner_id
           JOIN sections s ON s.id = e.section_id
           WHERE p.id = :person AND ${maySitForParents} AND s.school_id = :school
             AND s.school_year_id = :year AND (:section IS NULL OR s.id = :section)`,
          { person, school: viewer.school_id, year: viewer.school_year_id, section: section_id },
        );
  if (isEligible) return;
  const whose = section_id ? 'this section' : 'this school';
  throw invalid({
    parent_id: [
      kind === 'teacher'
        ? 'This teacher no longer serves here.'
        : `No learner of this parent is in ${whose}.`,
    ],
  });
}

/** The seat of an officer, whose id names the holder too, and whether they still hold it. */
function seatOf(call: Call, officer: string): { key: string; office: Office; isHeld: boolean } {
  // The split is at the last dot, as the first group is greedy: "hrpta:12.7" gives the key
  // "hrpta:12" and the person "7". An id that doesn't fit leaves person undefined, which becomes
  // NaN below and equals no holder, so isHeld is false.
  const [, key = '', person] = /^(.+)\.(\d+)$/.exec(officer) ?? [];
  const [, section] = /^hrpta:(\d+)$/.exec(key) ?? [];
  // 'gpta' will do for a faculty member too, because isAt looks in both board bodies.
  const office: Office = section
    ? { body: 'hrpta', scope_id: Number(section), position: 'president' }
    : { body: 'gpta', scope_id: call.viewer.school_id, position: key };
  // The section number comes from the id that was sent, so it is checked against the viewer's
  // school. Other seats take the school from the viewer and need no check.
  const isOurs =
    !section ||
    call.db.get('SELECT 1 FROM sections WHERE id = ? AND school_id = ?', [
      Number(section),
      call.viewer.school_id,
    ]);
  const { parent_id, teacher_id } = holderOf(call, office);
  // The id doesn't say whether its number is a parent's or a teacher's, so either holder may
  // match.
  const isHeld = Boolean(isOurs) && [parent_id, teacher_id].includes(Number(person));
  return { key, office, isHeld };
}

/** Whoever has taken the seat meanwhile keeps it. */
function removeOfficer(call: Call): null {
  requireKeeper(call);
  const { key, office, isHeld } = seatOf(call, call.params.officer ?? '');
  if (!isHeld) throw notFound('This officer no longer holds the position.');
  // The seat is looked up only for its label. If officerSeats no longer lists it, the officer can
  // still be removed, and the log shows the key.
  const seat = officerSeats(communitySections(call)).find((one) => one.key === key) ?? { key };
  // Must come before vacate, or the log would name the former holder as vacant.
  noteChange(call, seat, nameOf(call, holderOf(call, office)), null);
  vacate(call, office);
  if (office.position === 'treasurer') tellNewTreasurer(call);
  return null;
}
