/*
 * Draws the chart of the teachers' association and saves its officers. Officers are stored by
 * position and person under a body made of the school and the school year, so another year has its
 * own. Reading joins them with the teachers now serving, and saving answers with the same chart,
 * read anew. Those who govern the school also get what the editing form needs.
 */
import type { OrganizationChart } from '../../src/directory/chartRecords.ts';
import type { Routes } from '../core/api.ts';
import { everyone, managers } from '../core/callers.ts';
import { id, listOf, oneOf, readFields } from '../core/fields.ts';
import type { Call, Viewer } from '../core/request.ts';
import { chartFrame, governsSchool, requireGovernance } from './chartAccess.ts';
import { drawTeacher, serving } from './chartPeople.ts';
import { type Body, officersOf, saveOfficers, versionOf } from './officers.ts';

/** The association of the school's teachers and its elected officers. */
export const facultyAssociationRoutes: Routes = {
  'GET /tavrel/faculty-association': everyone(facultyAssociation),
  'PUT /tavrel/faculty-association/officers': managers(saveFacultyAssociation),
};

/**
 * The order of the keys is the order in which officers are drawn and positions offered. A key
 * added here is also accepted when saving.
 */
const labels: Record<string, string> = {
  president: 'President',
  vice_president: 'Vice President',
  secretary: 'Secretary',
  treasurer: 'Treasurer',
  auditor: 'Auditor',
  public_information_officer: 'Public Information Officer',
  business_manager: 'Business Manager',
  sergeant_at_arms: 'Sergeant-at-Arms',
};
export const facultyPositions = Object.keys(labels);

const bodyOf = ({ school_id, school_year_id }: Viewer): Body => ({
  body: 'faculty_association',
  scope_id: school_id,
  school_year_id,
});

function facultyAssociation(call: Call): OrganizationChart {
  const { db, viewer } = call;
  const teacher = drawTeacher(call);
  const staff = serving(call);
  const elected = officersOf(db, bodyOf(viewer));
  // A position is left out if nobody holds it, or if the holder is no longer among the teachers
  // serving.
  const officers = facultyPositions.flatMap((position) => {
    const holder = elected.find((officer) => officer.position === position)?.person_id;
    const found = staff.find((one) => one.id === holder);
    return found ? [teacher(found, position)] : [];
  });
  const canManage = governsSchool(viewer);
  // The version, positions and eligible teachers are spread in only for who can manage. For others
  // the spread of false adds nothing.
  return {
    chart_type: 'faculty_association',
    ...chartFrame(call),
    officers,
    members: staff.map((one) => teacher(one)),
    can_manage: canManage,
    ...(canManage && {
      officers_version: versionOf(elected),
      positions: facultyPositions.map((key) => ({ key, position: key, label: labels[key] ?? key })),
      eligible_teachers: staff.map(({ id, list_name, employee_id, designations, position }) => ({
        id,
        name: list_name,
        employee_id,
        designation: designations?.replaceAll(' | ', ' · '),
        position,
      })),
    }),
  };
}

function saveFacultyAssociation(call: Call): OrganizationChart {
  const { viewer, body } = call;
  // The route lets managers in, but this asks for more, and comes before the body is read or
  // anything is saved.
  requireGovernance(call);
  const { officers } = readFields(body, {
    officers: listOf({ position: oneOf(...facultyPositions), teacher_id: id }, 100),
  });
  // The last argument is the ids of the teachers serving now, the same people that the form offers
  // as eligible.
  saveOfficers(
    call,
    bodyOf(viewer),
    officers.map(({ position, teacher_id }) => ({ position, person_id: teacher_id })),
    serving(call).map((teacher) => teacher.id),
  );
  return facultyAssociation(call);
}
