/*
 * Reads and replaces sets of officers, and serves the officers of a class over two routes. A set
 * is named by its body, its scope and its school year, and saving replaces it whole. For a class
 * the scope is the section family, so its subsections share one set, whichever of them the path
 * names. A reader receives a version with the set and sends it back on saving, which is how
 * saveOfficers notices that someone else has saved in between. Other functions here turn the same
 * rows into the offices of one learner or the badges of parents.
 */
import type { OfficerCandidate, SectionOfficerRoster } from '../../src/directory/governanceRecords.ts';
import { titleCaseText } from '../../src/directory/recordRules.ts';
import type { Routes } from '../core/api.ts';
import { anyOf, classListKeepers, managers } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { invalid, notFound, overtaken } from '../core/errors.ts';
import { id, listOf, oneOf, optional, readFields, text } from '../core/fields.ts';
import { distinct } from '../core/lists.ts';
import { type Call, pathId } from '../core/request.ts';
import { versionOfStored } from '../core/version.ts';
import { usualOffices } from './electedOffices.ts';
import { editableSections } from './learners.ts';
import { idList, officeAnswersFor } from './reach.ts';
import { hasPhoto, sexOrder } from './roster.ts';
import { type SectionFamily, sectionFamily } from './sectionFamily.ts';

/**
 * Passing this check opens the routes only; requireFamily then decides whether the caller may
 * reach the section in the path.
 */
const officerKeepers = anyOf(classListKeepers, managers);

export const officerRoutes: Routes = {
  'GET /tavrel/sections/:id/officers': officerKeepers((call) => officerRoster(call, requireFamily(call))),
  'PUT /tavrel/sections/:id/officers': officerKeepers(saveClassOfficers),
};

/**
 * Serves both as the list that the form offers and as the check on what it sends, so an office
 * added here is offered and accepted at once.
 */
export const classPositions = [...usualOffices, 'peace_officer'];

/**
 * What scope_id points to depends on body: a school for 'sslg', a section family for 'section'.
 */
export type Body = { body: string; scope_id: number; school_year_id: number };
/**
 * The body decides whose id person_id is: a learner's, a teacher's or a parent's.
 */
type Officer = { position: string; person_id: number };

/**
 * The rows come in no promised order, which is why versionOf sorts them.
 */
export function officersOf(db: Database, { body, scope_id, school_year_id }: Body): Officer[] {
  return db.all<Officer>(
    'SELECT position, person_id FROM officers WHERE body = ? AND scope_id = ? AND school_year_id = ?',
    [body, scope_id, school_year_id],
  );
}

/** The offices that a learner holds now: whoever has changed the class has left those of the former one. */
export function leadershipOf(db: Database, learner: number, schoolYear: number) {
  // The learner's present section decides what counts. A class office is kept while the section it
  // was stored under shares school, grade and base name with the present one: an office stored
  // under one subsection of Rizal still counts for a learner in the other, but not after a move to
  // a class of another name. An office of the 'sslg' body needs only the same school.
  const offices = db.all<{
    body: string;
    position: string;
    grade_level: number;
    section_id: number;
    section_name: string;
  }>(
    `SELECT o.body, o.position, g.level AS grade_level, s.id AS section_id, s.base_name AS section_name
     FROM officers o
     JOIN stays_now e ON e.learner_id = o.person_id AND e.school_year_id = o.school_year_id
     JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     LEFT JOIN sections f ON o.body = 'section' AND f.id = o.scope_id AND f.school_id = s.school_id
       AND f.grade_level_id = s.grade_level_id AND f.base_name = s.base_name
     WHERE o.person_id = ? AND o.school_year_id = ?
       AND (f.id IS NOT NULL OR (o.body = 'sslg' AND o.scope_id = s.school_id))
     ORDER BY o.position`,
    [learner, schoolYear],
  );
  const of = (body: string) => offices.filter((office) => office.body === body);
  return {
    sslg_officers: of('sslg').map(({ position, grade_level }) => ({
      position,
      position_key: position,
      grade_level,
    })),
    // Subsections elect theirs together.
    class_officers: of('section').map(({ body, ...office }) => ({ ...office, scope_type: 'section' })),
  };
}

/**
 * Sorting makes the version depend on who holds what, not on order: "president 12" and "secretary
 * 15" give the same version either way round.
 */
export function versionOf(officers: Officer[]): string {
  return versionOfStored(officers.map(({ position, person_id }) => `${position} ${person_id}`).sort());
}

/** In SQL: whether the parent `p` may have an office of the parents' associations. The seat of one who has died is vacant. */
export const maySitForParents = 'p.is_active = 1 AND NOT p.is_deceased';

/** What these parents do for the associations this year; the seats of the board have numbers that only the chart needs. */
export function ptaBadgesOf({ db, viewer }: Call, parents: number[]) {
  // DISTINCT leaves one row where a parent holds the same position in several scopes.
  const offices = db.all<{ body: string; position: string }>(
    `SELECT DISTINCT o.body, o.position FROM officers o JOIN parents p ON p.id = o.person_id AND ${maySitForParents}
     WHERE p.id IN (SELECT value FROM json_each(?)) AND o.school_year_id = ? AND o.body IN ('gpta', 'hrpta')
     ORDER BY o.body, o.position`,
    [idList(parents), viewer.school_year_id],
  );
  // The pattern cuts whatever follows "board_member", so "board_member_3" becomes "board_member";
  // other positions pass unchanged.
  return offices.map(({ body, position }) => ({
    type: body.toUpperCase(),
    position: titleCaseText(position.replace(/^(board_member).*/, '$1')),
  }));
}

/** For the audit log: who has taken whose place. */
function handedOn(db: Database, { body }: Body, former: Officer[], present: Officer[]): string {
  const persons = body === 'faculty_association' ? 'teachers' : 'learners';
  // A null id matches no row, so an office without a holder reads as vacant.
  const nameOf = (id: number | null) =>
    db.get<{ name: string }>(`SELECT list_name AS name FROM ${persons} WHERE id = ?`, [id])?.name ?? 'vacant';
  // Positions come from both lists, so that offices given up and offices newly filled both appear.
  // If 12 was president, and now 15 is president and 12 auditor, two lines result: the presidency
  // passes from 12 to 15, and the auditor's place from vacant to 12. Unchanged offices give no
  // line.
  const lines = distinct([...former, ...present], ({ position }) => position).flatMap(({ position }) => {
    const holderIn = (officers: Officer[]) =>
      officers.find((officer) => officer.position === position)?.person_id ?? null;
    const [was, is] = [holderIn(former), holderIn(present)];
    return was === is ? [] : [`${titleCaseText(position)}: ${nameOf(was)} → ${nameOf(is)}`];
  });
  return lines.join('; ');
}

/** One office for each person, and one person for each office. */
export function saveOfficers(
  { db, event, body: sent }: Call,
  of: Body,
  officers: Officer[],
  eligible: number[],
): void {
  const { officers_version } = readFields(sent, { officers_version: optional(text()) });
  const former = officersOf(db, of);
  const stored = versionOf(former);
  // A client that sends no version skips this check and replaces whatever is stored.
  const isOvertaken = officers_version !== null && officers_version !== stored;
  // Those who are stored already were sent before, and the reply was lost.
  if (isOvertaken && versionOf(officers) !== stored) {
    throw overtaken(
      'Someone else has saved these officers since you opened them. Check the positions, then save again.',
    );
  }
  // The checks on persons, positions and eligibility come before the first write, so a refused
  // list leaves the stored officers as they were.
  const persons = officers.map(({ person_id }) => person_id);
  if (new Set(persons).size < persons.length) {
    throw invalid({ officers: ['Each person may hold one position.'] });
  }
  if (new Set(officers.map(({ position }) => position)).size < officers.length) {
    throw invalid({ officers: ['Each position has one holder.'] });
  }
  // Each caller passes its own list of eligible ids, since the bodies draw on different people.
  const stranger = officers.find(({ person_id }) => !eligible.includes(person_id));
  if (stranger) {
    const position = stranger.position.replaceAll('_', ' ');
    throw invalid({ officers: [`The person chosen as ${position} is not eligible, or no longer here.`] });
  }
  // When nobody has changed places the text is empty, and null is recorded instead.
  event.details = handedOn(db, of, former, officers) || null;
  const { body, scope_id, school_year_id } = of;
  // The old set goes entirely, so an office missing from the new list becomes vacant, and an empty
  // list clears them all.
  db.run('DELETE FROM officers WHERE body = ? AND scope_id = ? AND school_year_id = ?', [
    body,
    scope_id,
    school_year_id,
  ]);
  for (const { position, person_id } of officers) {
    // No columns are named, so the values must follow the column order of the table.
    db.run('INSERT INTO officers VALUES (?, ?, ?, ?, ?)', [
      body,
      scope_id,
      school_year_id,
      position,
      person_id,
    ]);
  }
}

/**
 * Whoever governs and answers for the section passes without being among its editors; others need
 * it among their editable sections. Either failure is reported as not found.
 */
function requireFamily(call: Call): SectionFamily {
  const { db, viewer } = call;
  const section = pathId(call);
  const governs = viewer.capabilities.has('governance.manage') && officeAnswersFor(db, viewer, section);
  if (!governs && !editableSections(call).some((entry) => entry.id === section)) {
    throw notFound('This section was not found among those whose officers you keep.');
  }
  const family = sectionFamily(call, section);
  if (!family?.subsections.length) throw notFound('This section was not found.');
  return family;
}

/**
 * The scope is the id of the family, not the section of the path; with the latter, each subsection
 * would have its own officers.
 */
export const classBody = ({ viewer }: Call, { id }: SectionFamily): Body => ({
  body: 'section',
  scope_id: id,
  school_year_id: viewer.school_year_id,
});

const idsOf = ({ subsections }: SectionFamily) => subsections.map(({ id }) => id);

/**
 * The version covers the stored officers, including those who have left, because saveOfficers
 * compares it with the full set. Taken from the filtered list, it would never match once an
 * officer had left, and saving would be refused as overtaken.
 */
function officerRoster(call: Call, family: SectionFamily): SectionOfficerRoster {
  const { db } = call;
  const students = learnersOf(db, idsOf(family));
  const stored = officersOf(db, classBody(call, family));
  return {
    scope_type: 'section',
    positions: classPositions,
    students,
    // The office of a learner who has left is vacant.
    officers: stored
      .filter(({ person_id }) => students.some(({ id }) => id === person_id))
      .map(({ position, person_id }) => ({ position, student_id: person_id })),
    officers_version: versionOf(stored),
    scope_section_ids: family.subsections.length > 1 ? idsOf(family) : [],
  };
}

/** The learners of these sections who are still there. */
function learnersOf(db: Database, sections: number[]): OfficerCandidate[] {
  const rows = db.all<OfficerCandidate>(
    `SELECT l.id, l.list_name AS name, l.lrn, s.section_name, s.grade_level_id,
       g.level AS grade_level,
       ${hasPhoto()} AS profile_photo_ready
     FROM stays_now e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.id IN (SELECT value FROM json_each(?))
     ORDER BY ${sexOrder}, l.sort_name`,
    [idList(sections)],
  );
  // SQLite has no boolean type, so the photo column is turned into one here.
  return rows.map((row) => ({ ...row, profile_photo_ready: Boolean(row.profile_photo_ready) }));
}

function saveClassOfficers(call: Call): SectionOfficerRoster {
  const family = requireFamily(call);
  const { officers } = readFields(call.body, {
    officers: listOf({ position: oneOf(...classPositions), student_id: id }),
  });
  // Learners of any subsection are eligible, the same ones that the roster offers.
  const eligible = learnersOf(call.db, idsOf(family)).map((learner) => learner.id);
  const chosen = officers.map(({ position, student_id }) => ({ position, person_id: student_id }));
  saveOfficers(call, classBody(call, family), chosen, eligible);
  // This must follow saveOfficers, which overwrites the details. If nothing has changed they are
  // null, and the name of the class stands alone.
  call.event.details = [family.name, call.event.details].filter(Boolean).join('; ');
  return officerRoster(call, family);
}
