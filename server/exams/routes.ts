import type { Routes } from '../core/api.ts';
import { everyone, learners, recordKeepers, staff } from '../core/callers.ts';
import { listExams, reportExams } from './catalogue.ts';
import {
  courseRoster,
  createCourse,
  enrollInCourse,
  enrollInExam,
  examRoster,
  listCourses,
} from './courses.ts';
import { saveManagement } from './management.ts';
import { launchExam, openPage, openSession } from './session.ts';
import { submitAttempt } from './submission.ts';

/** The examinations of the connected learning system: clients never talk to it themselves. */
export const examRoutes: Routes = {
  'GET /tavrel/exams': everyone(listExams),
  'GET /tavrel/exams/report': staff(reportExams),
  'POST /tavrel/exams/launch': learners(launchExam),
  'POST /tavrel/exams/session': learners(openSession),
  'POST /tavrel/exams/session/page': learners(openPage),
  'POST /tavrel/exams/session/submit': learners(submitAttempt),
  'PUT /tavrel/exams/:id/management': staff(saveManagement),
  'GET /tavrel/exams/:id/roster-options': staff(examRoster),
  'POST /tavrel/exams/:id/sync-roster': staff(enrollInExam),
  'GET /tavrel/quillet/courses': staff(listCourses),
  'POST /tavrel/quillet/courses': recordKeepers(createCourse),
  'GET /tavrel/quillet/courses/:id/roster-options': staff(courseRoster),
  'POST /tavrel/quillet/courses/:id/sync-roster': staff(enrollInCourse),
};
