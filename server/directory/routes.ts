import type { Routes } from '../core/api.ts';
import { recordRoutes } from '../core/records.ts';
import { directoryAccountRoutes } from './accounts.ts';
import { classListRoutes } from './classList.ts';
import { listWithProgress } from './classProgress.ts';
import { enrollmentRoutes } from './enrollment.ts';
import { familyProfileRoutes } from './familyProfile.ts';
import { governanceRoutes } from './governance.ts';
import { learnerDetails } from './learnerDetails.ts';
import { createLearner, students, updateLearner } from './learners.ts';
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

export const directoryRoutes: Routes = {
  ...recordRoutes('/tavrel/sections', () => sections),
  ...recordRoutes('/tavrel/rooms', () => rooms),
  ...recordRoutes('/tavrel/subjects', () => subjects),
  ...recordRoutes('/tavrel/teachers', teachersFor),
  ...recordRoutes('/tavrel/students', () => students),
  'GET /tavrel/teachers/:id': teacherProfile,
  'GET /tavrel/students': listWithProgress,
  'GET /tavrel/students/:id': learnerDetails,
  'POST /tavrel/students': createLearner,
  'PUT /tavrel/students/:id': updateLearner,
  'GET /tavrel/options': directoryOptions,
  'GET /tavrel/rooms/:id/occupancy': roomOccupancy,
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
