import type { Routes } from '../core/api.ts';
import { listRecords, recordRoutes } from '../core/records.ts';
import { learnerDetails } from './learnerDetails.ts';
import { schoolOrganization } from './organization.ts';
import { rooms, sections, students, subjects, teachersFor } from './records.ts';

export const directoryRoutes: Routes = {
  ...recordRoutes('/tavrel/sections', () => sections),
  ...recordRoutes('/tavrel/rooms', () => rooms),
  ...recordRoutes('/tavrel/subjects', () => subjects),
  ...recordRoutes('/tavrel/teachers', teachersFor),
  'GET /tavrel/students': (call) => listRecords(call, students),
  'GET /tavrel/students/:id': learnerDetails,
  'GET /tavrel/school-organization': schoolOrganization,
};
