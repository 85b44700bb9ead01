/*
 * Puts together the start pages of parents and of learners. Both take their figures from shared
 * queries and add the term in which today falls, looked up in the school year of the viewer. A
 * parent’s counts are the lengths of the lists that are sent along, so the two can’t disagree.
 */
import type { DashboardData } from '../../src/home/dashboard/records.ts';
import { loadsInReach } from '../class-record/reach.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import { learnerIdsOfFamily, sectionsInReach } from '../directory/reach.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { attendanceOn } from './attendanceToday.ts';
import { subjectsOf, teachersOf } from './staffDashboard.ts';
import { studentOverview } from './studentOverview.ts';

/** For a parent: the subjects, the teachers and today's attendance of the own children, and nothing of others. */
export function familyDashboard(call: Call): DashboardData {
  const { db, viewer, now } = call;
  // Keeps what the viewer reaches as family, and no load reached in another way. Subjects and
  // teachers both follow from this list.
  const loads = loadsInReach(call).filter(({ access }) => access === 'family');
  const subjects = subjectsOf(db, loads);
  const teachers = teachersOf(db, loads);
  const today = manilaDate(now);
  return {
    metrics: {
      subjects: subjects.length,
      teachers: teachers.length,
    },
    charts: {
      attendance_today: attendanceOn(db, today, sectionsInReach(db, viewer), learnerIdsOfFamily(db, viewer)),
    },
    scoped_teachers: teachers,
    scoped_subjects: subjects,
    ...period(call),
  };
}

export function learnerDashboard(call: Call): DashboardData {
  // Metrics and charts stay empty here; the learner’s own figures are in the overview.
  return { metrics: {}, charts: {}, student_overview: studentOverview(call), ...period(call) };
}

function period({ db, viewer, now }: Call) {
  const terms = termsOf(db, viewer.school_year_id);
  return { period_mode: 'terms', current_period: termOn(terms, manilaDate(now)) };
}
