/*
 * Draws the chart of the learners' elected government and saves who holds its offices. Both routes
 * start from the same list of positions, whose `key` is stored as an officer's office and matched
 * again when the chart is drawn. A save checks the chosen learners against those positions and the
 * electorate, hands them to `saveOfficers`, and then answers with the chart read anew. What a
 * reader gets depends on their rights: the lists needed for editing go only to those who govern
 * the school.
 */
import type { ChartPosition, OrganizationChart } from '../../src/directory/chartRecords.ts';
import type { OfficerCandidate } from '../../src/directory/governanceRecords.ts';
import { titleCaseText } from '../../src/directory/recordRules.ts';
import type { Routes } from '../core/api.ts';
import { everyone, managers } from '../core/callers.ts';
import { invalid } from '../core/errors.ts';
import { id, listOf, optional, readFields, text } from '../core/fields.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call, Viewer } from '../core/request.ts';
import { chartFrame, governsSchool, knowsEveryone, requireGovernance } from './chartAccess.ts';
import {
  type ChartLearner,
  chartLearnerColumns,
  drawLearner,
  drawTeacher,
  ranAsClass,
  schoolHeadOf,
  seatedLearners,
  serving,
} from './chartPeople.ts';
import { usualOffices } from './electedOffices.ts';
import { officialDocument } from './legalReferences.ts';
import { type Body, officersOf, saveOfficers, versionOf } from './officers.ts';
import { hasPhoto } from './roster.ts';

/** The government that all learners of the school elect. */
export const studentGovernmentRoutes: Routes = {
  'GET /tavrel/sslg/organization-chart': everyone(studentGovernment),
  'PUT /tavrel/sslg/officers': managers(saveStudentGovernment),
};

export const executivePositions: ChartPosition[] = [...usualOffices, 'protocol_officer'].map((position) => ({
  key: position,
  position,
  label: titleCaseText(position),
}));

/**
 * Serves both as the position that all grade representatives share and as the start of their keys.
 */
const representative = 'grade_representative';

/** The executive officers, and one representative for each grade that has classes this year. */
function positionsOf({ db, viewer }: Call): ChartPosition[] {
  const grades = db.all<{ id: number; level: number }>(
    `SELECT id, level FROM grade_levels WHERE id IN (
       SELECT grade_level_id FROM sections s WHERE school_id = ? AND school_year_id = ? AND ${ranAsClass}
     ) ORDER BY level DESC`,
    [viewer.school_id, viewer.school_year_id],
  );
  // The level makes the key unique where the position is not: level 10 gives
  // `grade_representative_10`, labelled "Grade 10 Representative". `grade_level_id` carries the
  // row's id, which is what a save sends and compares, not the level.
  return [
    ...executivePositions,
    ...grades.map(({ id, level }) => ({
      key: `${representative}_${level}`,
      position: representative,
      label: `Grade ${level} Representative`,
      grade_level_id: id,
    })),
  ];
}

/**
 * Names the set of officers by body, school and year. The chart's own query filters by the same
 * three values, so a change here has to be made there too.
 */
const bodyOf = ({ school_id, school_year_id }: Viewer): Body => ({
  body: 'sslg',
  scope_id: school_id,
  school_year_id,
});

type Officer = ChartLearner & { office: string };
/**
 * Matches only person and year. A learner may hold a class office and a school office at once, so
 * each query that uses this must also narrow `o.body` and the scope.
 */
const officeHeld = 'JOIN officers o ON o.person_id = e.learner_id AND o.school_year_id = e.school_year_id';

function studentGovernment(call: Call): OrganizationChart {
  const { db, viewer } = call;
  const { school_id, school_year_id } = viewer;
  const positions = positionsOf(call);
  const learner = drawLearner(call);
  const elected = db.all<Officer>(
    `SELECT ${chartLearnerColumns}, o.position AS office
     FROM ${seatedLearners} ${officeHeld}
     WHERE o.body = 'sslg' AND o.scope_id = ? AND o.school_year_id = ? AND s.school_id = o.scope_id`,
    [school_id, school_year_id],
  );
  // Order comes from the positions, not from the query. A vacant position adds nothing, and a
  // stored office whose key is no longer among the positions, such as that of a grade without
  // classes this year, is left out. The learner is drawn with the key, then `position` is set back
  // to the shared name: `grade_representative_7` becomes `grade_representative`.
  const officers = positions.flatMap(({ key, position }) => {
    const officer = elected.find(({ office }) => office === key);
    return officer ? [{ ...learner(officer, key), position }] : [];
  });
  const classOfficers = classOfficersOf(call).map((officer) => learner(officer, officer.office));
  // Spreading `false` adds no properties, so readers without the right don't get these fields at
  // all, rather than empty ones.
  return {
    chart_type: 'sslg',
    ...chartFrame(call),
    officers,
    class_presidents: classOfficers.filter(({ position }) => position === 'president'),
    ...(knowsEveryone(viewer) && { class_officers: classOfficers }),
    advisers: advisersOf(call),
    legal_reference: officialDocument(
      'Morvad Order No. 47, s. 2014',
      'Constitution and By-Laws of the Supreme Pupil and Supreme Student Governments',
      'MO_s2014_47.pdf',
    ),
    can_manage: governsSchool(viewer),
    ...(governsSchool(viewer) && {
      positions,
      officers_version: versionOf(officersOf(db, bodyOf(viewer))),
      eligible_students: electorate(call),
    }),
  };
}

/** The officers of every class, or its presidents alone for readers who don't know everyone. */
function classOfficersOf({ db, viewer }: Call): Officer[] {
  // For a class, `scope_id` is a section. It is compared with the learner's section by base name
  // and grade, not by id, so officers still count when seated in another section row of the same
  // name and grade.
  return db.all<Officer>(
    `SELECT ${chartLearnerColumns}, o.position AS office
     FROM ${seatedLearners} ${officeHeld}
     JOIN sections f ON f.id = o.scope_id AND f.base_name = s.base_name AND f.grade_level_id = s.grade_level_id
     WHERE o.body = 'section' AND o.school_year_id = :year AND f.school_id = :school
       AND (:all OR o.position = 'president')
     ORDER BY g.level DESC, s.section_name, o.position`,
    { year: viewer.school_year_id, school: viewer.school_id, all: knowsEveryone(viewer) },
  );
}

function advisersOf(call: Call) {
  const teacher = drawTeacher(call);
  const staff = serving(call);
  const advises = ({ designations }: { designations: string | null }) =>
    /student government|sslg/i.test(designations ?? '');
  // Whoever passes both filters appears twice, once under each position.
  return [
    ...staff.filter(advises).map((one) => ({ ...teacher(one), position: 'SSLG Adviser' })),
    ...staff.filter(schoolHeadOf(call)).map((one) => ({ ...teacher(one), position: 'School Principal' })),
  ];
}

// biome-ignore format: a list of names
const candidateColumns: (keyof OfficerCandidate)[] = [
  'id', 'name', 'lrn', 'section_name', 'grade_level_id', 'grade_level', 'profile_photo_ready',
];

/** Every learner of the school may be elected. */
function electorate({ db, viewer }: Call): OfficerCandidate[] {
  const rows = manyRows<OfficerCandidate>(
    db,
    candidateColumns,
    `SELECT l.id, l.list_name AS name, l.lrn, s.section_name, s.grade_level_id,
       g.level AS grade_level, ${hasPhoto()} AS profile_photo_ready
     FROM ${seatedLearners}
     WHERE s.school_id = :school AND s.school_year_id = :year ORDER BY l.sort_name, l.id`,
    { school: viewer.school_id, year: viewer.school_year_id },
  );
  // SQLite yields 0 or 1 for a condition, while the record promises a boolean.
  return rows.map((row) => ({ ...row, profile_photo_ready: Boolean(row.profile_photo_ready) }));
}

function saveStudentGovernment(call: Call): OrganizationChart {
  const { viewer, body } = call;
  requireGovernance(call);
  const { officers } = readFields(body, {
    officers: listOf({ position: text(60), grade_level_id: optional(id), student_id: id }, 100),
  });
  const positions = positionsOf(call);
  const learners = electorate(call);
  const chosen = officers.map(({ position, grade_level_id, student_id }) => {
    // The grade is part of the match: a representative sent without one, or an executive office
    // sent with one, finds no slot and is refused.
    const slot = positions.find(
      (one) => one.position === position && (one.grade_level_id ?? null) === grade_level_id,
    );
    if (!slot) throw invalid({ officers: ['Choose a position of the student government.'] });
    const learner = learners.find((one) => one.id === student_id);
    // Only a learner found in the electorate can be checked for grade here; the electorate's ids
    // go to `saveOfficers` along with the choices.
    if (learner && slot.grade_level_id && learner.grade_level_id !== slot.grade_level_id) {
      throw invalid({ officers: [`${learner.name} is not in the grade of the ${slot.label}.`] });
    }
    // Stores the key, not the position, since the chart looks officers up by key and would
    // otherwise not tell the grades' representatives apart.
    return { position: slot.key, person_id: student_id };
  });
  saveOfficers(
    call,
    bodyOf(viewer),
    chosen,
    learners.map((learner) => learner.id),
  );
  // Read after the save, so the answer carries the version of the officers as they now stand.
  return studentGovernment(call);
}
