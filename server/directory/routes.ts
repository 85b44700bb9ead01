/*
 * Merges the directory's endpoints into one table, from a method and path to the handler that
 * answers it. Sections, rooms, subjects, teachers and students get entries from recordRoutes,
 * which takes a path, the callers who may read and write, and a function that supplies the
 * records. Handlers written out here are wrapped in a caller check such as everyone or staff,
 * while the neighbouring modules' tables are spread in as they are.
 */
import type { Routes } from '../core/api.ts';
import { classListKeepers, everyone, recordKeepers, staff } from '../core/callers.ts';
import { lasting } from '../core/lasting.ts';
import { recordRoutes } from '../core/records.ts';
import { undoable } from '../core/undoable.ts';
import { directoryAccountRoutes } from './accounts.ts';
import { areTakenOff, classListRoutes } from './classList.ts';
import { listWithProgress } from './classProgress.ts';
import { enrollmentRoutes } from './enrollment.ts';
import { familyProfileRoutes } from './familyProfile.ts';
import { governanceRoutes } from './governance.ts';
import { learnerDetails } from './learnerDetails.ts';
import { createLearner, learnerOfPath, updateLearner } from './learners.ts';
import { learningSystemRoutes } from './learningSystem.ts';
import { roomOccupancy } from './occupancy.ts';
import { officerRoutes } from './officers.ts';
import { directoryOptions } from './options.ts';
import { organizationRoutes } from './organization.ts';
import { otherInformationRoutes } from './otherInformation.ts';
import { rooms, sections, subjects, teachersFor } from './records.ts';
import { searchRoutes } from './search.ts';
import { staffCatalogRoutes } from './staffCatalogs.ts';
import { subjectAreaRoutes } from './subjectAreas.ts';
import { teacherProfile } from './teacherProfile.ts';

/**
 * Rooms spread this first and name readers after it, so that staff replaces everyone there and the
 * writers stay.
 */
const byOffice = { readers: everyone, writers: recordKeepers };

/**
 * Of two equal keys in an object literal the later one counts. A written-out entry must therefore
 * stay below the recordRoutes spreads to win over one of theirs, and a module's table further down
 * would in turn replace it.
 */
export const directoryRoutes: Routes = {
  ...recordRoutes('/tavrel/sections', byOffice, () => sections),
  ...recordRoutes('/tavrel/rooms', { ...byOffice, readers: staff }, () => rooms),
  ...recordRoutes('/tavrel/subjects', byOffice, () => subjects),
  ...recordRoutes('/tavrel/teachers', byOffice, teachersFor),
  ...recordRoutes('/tavrel/students', byOffice, learnerOfPath),
  'GET /tavrel/teachers/:id': everyone(teacherProfile),
  'GET /tavrel/students': everyone(lasting('learners', listWithProgress)),
  'GET /tavrel/students/:id': everyone(learnerDetails),
  'POST /tavrel/students': undoable<{ id: number; section_id: number }>(
    classListKeepers(createLearner),
    (call, { id, section_id }) => areTakenOff(call, section_id, [id]),
  ),
  'PUT /tavrel/students/:id': classListKeepers(updateLearner),
  'GET /tavrel/options': everyone(directoryOptions),
  'GET /tavrel/rooms/:id/occupancy': staff(roomOccupancy),
  ...classListRoutes,
  ...directoryAccountRoutes,
  ...otherInformationRoutes,
  ...enrollmentRoutes,
  ...familyProfileRoutes,
  ...learningSystemRoutes,
  ...officerRoutes,
  ...organizationRoutes,
  ...searchRoutes,
  ...governanceRoutes,
  ...subjectAreaRoutes,
  ...staffCatalogRoutes,
};
