/*
 * Draws the chart of the parents' association: the officers of the whole school seat by seat, the
 * presidents of the classes, and the staff who advise them. Elected parents are read from the
 * stored officers and teachers from the staff now serving; a drawing function for each kind turns
 * them into the same sort of chart person. Names and seats go to all viewers, while learners and
 * photos are added parent by parent according to what the viewer may open.
 */
import type { ChartPerson, OrganizationChart } from '../../src/directory/chartRecords.ts';
import { ptaOfficerPositions } from '../../src/family/community/officerSeats.ts';
import type { PtaChart } from '../../src/family/community/records.ts';
import type { Call } from '../core/request.ts';
import { chartFrame } from '../directory/chartAccess.ts';
import { drawTeacher, ranAsClass, schoolHeadOf, serving } from '../directory/chartPeople.ts';
import { officialDocument } from '../directory/legalReferences.ts';
import { maySitForParents, officersOf } from '../directory/officers.ts';
import { isChildFor, knowsParent } from './parentRecords.ts';

/** The general association elects parents to its offices and board; the faculty sends members of its own. */
const isOf = (kind: 'parent' | 'teacher') => (seat: { kind: string }) => seat.kind === kind;
const keysOf = (kind: 'parent' | 'teacher') => ptaOfficerPositions.filter(isOf(kind)).map(({ key }) => key);
/** A parent who was elected treasurer keeps the office until a designate takes it over. */
export const ptaPositions = [...keysOf('parent'), 'treasurer'];
/**
 * The treasurer is already in `ptaPositions`; without the filter the seat could stand in both
 * lists.
 */
export const ptaFacultySeats = keysOf('teacher').filter((key) => key !== 'treasurer');

/**
 * A row of `selectOfficers`. The section fields are filled for class presidents and null for
 * officers of the whole school.
 */
type Parent = {
  id: number;
  name: string;
  position: string;
  photo: number;
  section_id: number | null;
  section_name: string | null;
  grade_level: number | null;
};

/** None before the association has elected anyone. */
export function ptaChart(call: Call): PtaChart | null {
  const { db, viewer } = call;
  const { school_id, school_year_id } = viewer;
  const frame = chartFrame(call);
  const parent = drawParent(call, frame.detail_access);
  const elected = db.all<Parent>(
    `${selectOfficers('NULL', 'NULL', 'NULL')}
     WHERE o.body = 'gpta' AND o.scope_id = ? AND o.school_year_id = ?`,
    [school_id, school_year_id],
  );
  // Here `scope_id` is a section, while for the general association it is the school.
  const presidents = db.all<Parent>(
    `${selectOfficers('s.id', 's.section_name', 'g.level')}
     JOIN sections s ON s.id = o.scope_id AND ${ranAsClass} JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE o.body = 'hrpta' AND o.position = 'president' AND s.school_id = ? AND o.school_year_id = ?
     ORDER BY g.level DESC, s.section_name`,
    [school_id, school_year_id],
  );
  const staff = serving(call);
  const teacher = drawTeacher(call);
  const sent = officersOf(db, { body: 'gpta_faculty', scope_id: school_id, school_year_id });
  const officers = [
    ...ptaOfficerPositions.flatMap(({ key }) => {
      // An elected parent goes before a teacher sent for the same seat, which is how a parent
      // stays treasurer. A seat with neither gives an empty list and vanishes from the chart.
      const officer = elected.find(({ position }) => position === key);
      if (officer) return [{ ...parent(officer, 'gpta'), ...seatOf(key) }];
      // The teacher is looked up among those now serving, so a seat whose holder has left counts
      // as vacant.
      const member = staff.find(({ id }) => sent.some((one) => one.position === key && one.person_id === id));
      return member ? [{ ...teacher(member), type: 'gpta', ...seatOf(key) }] : [];
    }),
  ];
  if (officers.length + presidents.length === 0) return null;
  // Designations are free text. `PTA Coordinator` matches, but `HRPTA Coordinator` doesn't, as no
  // word begins at its `PTA`.
  const advises = ({ designations }: { designations: string | null }) =>
    /\bPTA\b|parent-teacher/i.test(designations ?? '');
  // What follows a spread wins: `position` replaces the teacher's usual one. A school head who is
  // also designated for the PTA is listed twice, once in each role.
  return {
    chart_type: 'pta',
    ...frame,
    officers,
    class_presidents: presidents.map((president) => parent(president, 'hrpta')),
    advisers: [
      ...staff.filter(advises).map((one) => ({ ...teacher(one), position: 'PTA Adviser' })),
      ...staff.filter(schoolHeadOf(call)).map((one) => ({ ...teacher(one), position: 'School Principal' })),
    ],
    can_manage: false,
    legal_reference: officialDocument(
      'Morvad Order No. 13, s. 2022 · Omnibus PTA Guidelines',
      'Says how parents’ associations are organized, which offices they have and who may hold them.',
      'MO_s2022_13.pdf',
    ),
  };
}

/**
 * The arguments are put in as SQL, either column names or `NULL`, so both queries return the same
 * shape. The text ends after a join, which lets the caller add more joins before its WHERE.
 */
const selectOfficers = (section: string, name: string, grade: string) =>
  `SELECT p.id, p.spoken_name AS name, o.position, ${section} AS section_id,
     ${name} AS section_name, ${grade} AS grade_level,
     EXISTS (SELECT 1 FROM photos f WHERE f.owner_type = 'parent' AND f.owner_id = p.id) AS photo
   FROM officers o JOIN parents p ON p.id = o.person_id AND ${maySitForParents}`;

/**
 * Numbered board seats share one position but keep their own key: `board_member_parent_1` becomes
 * `board_member`, with the full key in the other two fields.
 */
function seatOf(key: string): Pick<ChartPerson, 'position' | 'position_key' | 'seat_key'> {
  return {
    position: key.startsWith('board_member') ? 'board_member' : key,
    position_key: key,
    seat_key: key,
  };
}

/** Everybody may know who speaks for the parents; whose parents they are, only whoever may open their details. */
function drawParent(call: Call, access: OrganizationChart['detail_access']) {
  const { db, viewer } = call;
  // This runs a query for each parent, and only once access has been granted. It names the
  // learners enrolled this year, and to a family only its own.
  const learnersOf = (id: number) =>
    db
      .all<{ name: string }>(
        `SELECT l.spoken_name AS name FROM family_links f JOIN learners l ON l.id = f.learner_id
         JOIN stays_now e ON e.learner_id = l.id AND e.school_year_id = ?
         WHERE f.parent_id = ? AND ${isChildFor(viewer)} ORDER BY l.birthdate, l.id`,
        [viewer.school_year_id, id],
      )
      .map(({ name }) => name)
      .join(', ');
  // Without access, `learner` is missing from the result altogether. `knowsParent` is asked only
  // when there is a photo, which saves its queries for the others.
  return ({ id, photo, ...officer }: Parent, type: 'gpta' | 'hrpta'): ChartPerson => ({
    ...officer,
    id,
    parent_id: id,
    person_type: 'parent',
    type,
    profile_photo_ready: Boolean(photo) && knowsParent(call, id),
    ...((access?.unrestricted || access?.parent_ids?.includes(id)) && { learner: learnersOf(id) }),
  });
}
