/*
 * Lists, names and removes the beadles of a section. Each request first looks for the section
 * among those the viewer answers for, and one out of reach is answered as not found. The list and
 * the nomination count active beadles through the same query, so the limit applies to what the
 * list shows. Assignments are never deleted here: they get an end time, and a new nomination adds
 * a new row.
 */
import type { BeadleAssignment, BeadleRoster } from '../../src/attendance/beadles/api.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { holders } from '../core/callers.ts';
import { invalid, notFound } from '../core/errors.ts';
import { id, oneOf, readFields } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNoMore, undoable } from '../core/undoable.ts';
import {
  answeredSections,
  idList,
  isActiveBeadle,
  officeAnswersFor,
  officeSections,
  type SectionRow,
} from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';

const managers = holders('manage_beadles');

export const beadleRoutes: Routes = {
  'GET /tavrel/attendance/beadles': managers(listBeadles),
  'POST /tavrel/attendance/beadles': undoable(managers(nominate), isNoMore('beadles', 'ended_at IS NULL')),
  'DELETE /tavrel/attendance/beadles/:id': managers(dismiss),
};

/**
 * The limit for one section. It is checked on nomination and also sent with the list, so that
 * clients needn't know the number themselves.
 */
const maximum = 2;

/** The section, for its adviser and for whoever answers for the school. */
function requireOwnSection({ db, viewer }: Call, sectionId: number): SectionRow {
  // A section that doesn't exist and one the viewer doesn't answer for get the same answer, so the
  // refusal doesn't tell which it was.
  const section = answeredSections(db, viewer).find((one) => one.id === sectionId);
  if (!section) throw notFound('This section was not found.');
  return section;
}

/**
 * The row as the database gives it: the photo comes as a number and is turned into the boolean
 * profile_photo_ready before it leaves.
 */
type Row = Omit<BeadleAssignment, 'profile_photo_ready'> & { photo: number };

/** Those of some sections; who has left the class takes no attendance any more. */
function assignments({ db }: Call, sections: Pick<SectionRow, 'id'>[]): BeadleAssignment[] {
  // The ids travel as one JSON list in a single placeholder, so one section and many use the same
  // statement. The LEFT JOIN keeps assignments without a nominator, with nominated_by as null.
  const rows = db.all<Row>(
    `SELECT b.id, b.learner_id AS student_id, l.lastname, l.firstname, l.middlename, l.suffix, l.lrn, b.scope_type, g.level AS grade_level,
       a.section_name, u.spoken_name AS nominated_by,
       ${hasPhoto()} AS photo
     FROM beadles b JOIN sections a ON a.id = b.section_id JOIN grade_levels g ON g.id = a.grade_level_id
     JOIN learners l ON l.id = b.learner_id
     LEFT JOIN users u ON u.id = b.nominated_by
     WHERE a.id IN (SELECT value FROM json_each(?)) AND ${isActiveBeadle()}
     ORDER BY g.level, a.section_name, l.sort_name`,
    [idList(sections.map((section) => section.id))],
  );
  return rows.map(({ photo, ...row }) => ({ ...row, profile_photo_ready: Boolean(photo) }));
}

function listBeadles(call: Call): BeadleRoster {
  const { db, viewer, query } = call;
  const section = requireOwnSection(call, readFields(query, { section_id: id }).section_id);
  // Decides whether the list over the office's sections is added. When false, the spread below
  // adds nothing and all_active is absent, not empty.
  const manager_view = officeAnswersFor(db, viewer, section.id);
  return {
    active: assignments(call, [section]),
    students: db
      .all<Omit<BeadleRoster['students'][number], 'profile_photo_ready'> & { photo: number }>(
        `SELECT l.id, l.lastname, l.firstname, l.middlename, l.suffix, l.lrn,
           ${hasPhoto()} AS photo
         FROM stays_now e JOIN learners l ON l.id = e.learner_id WHERE e.section_id = ?
         ORDER BY l.sort_name`,
        [section.id],
      )
      .map(({ photo, ...learner }) => ({ ...learner, profile_photo_ready: Boolean(photo) })),
    maximum,
    manager_view,
    ...(manager_view && { all_active: assignments(call, officeSections(db, viewer)) }),
  };
}

function nominate(call: Call): { id: number } {
  const { db, viewer, now } = call;
  const { section_id, student_id, scope_type } = readFields(call.body, {
    section_id: id,
    student_id: id,
    scope_type: oneOf('subsection', 'section'),
  });
  const section = requireOwnSection(call, section_id);
  // The id comes from the client, so the learner must be found in this very section now; otherwise
  // the field is refused.
  const isHere = db.get('SELECT 1 FROM stays_now WHERE section_id = ? AND learner_id = ?', [
    section.id,
    student_id,
  ]);
  if (!isHere) throw invalid({ student_id: ['Choose a learner of this section.'] });
  // The nominee's own assignment isn't counted, so naming a beadle again can change the scope even
  // when the section is full. With A and B active, naming B leaves [A], and 1 is below 2; naming C
  // leaves [A, B] and is refused.
  const active = assignments(call, [section]).filter((beadle) => beadle.student_id !== student_id);
  if (active.length >= maximum) {
    throw invalid({ student_id: [`A section has at most ${maximum} beadles. Remove one first.`] });
  }
  // Also that of whoever has left the class, and would go on with it after coming back.
  db.run(
    `UPDATE beadles SET ended_at = ? WHERE section_id = ? AND ended_at IS NULL
       AND id NOT IN (SELECT value FROM json_each(?))`,
    [now.toISOString(), section.id, idList(active.map(({ id }) => id))],
  );
  nameLearner(call.event, [student_id]);
  // The insert must follow the update: the new row isn't among the ids kept, so the update would
  // end it at once. A beadle named again gets a new row here, as the old one has just been ended.
  return db.run(
    'INSERT INTO beadles (section_id, learner_id, scope_type, nominated_by) VALUES (?, ?, ?, ?)',
    [section.id, student_id, scope_type, viewer.account.id],
  );
}

/**
 * The assignment is read first, because only its row tells which section the viewer must answer
 * for. One that has ended is not found, so removing it twice gives the message below instead of a
 * new end time.
 */
function dismiss(call: Call): null {
  const beadle = call.db.get<{ id: number; section_id: number; learner_id: number }>(
    'SELECT id, section_id, learner_id FROM beadles WHERE id = ? AND ended_at IS NULL',
    [pathId(call)],
  );
  if (!beadle) throw notFound('This assignment was already removed.');
  requireOwnSection(call, beadle.section_id);
  nameLearner(call.event, [beadle.learner_id]);
  // The row stays with its end time, and the queries for ended_at IS NULL no longer find it.
  call.db.run('UPDATE beadles SET ended_at = ? WHERE id = ?', [call.now.toISOString(), beadle.id]);
  return null;
}
