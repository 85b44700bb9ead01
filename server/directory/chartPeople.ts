import type { ChartPerson } from '../../src/directory/chartRecords.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call } from '../core/request.ts';
import { yearSpan } from '../scheduling/yearLimits.ts';
import { knowsEveryone } from './chartAccess.ts';
import { designationsOn, isServingOn } from './employment.ts';
import { keeps } from './learners.ts';
import { learnerIdsInReach } from './reach.ts';
import { hasPhoto } from './roster.ts';
import { headOn, isPrincipal, presentHead } from './schoolHeads.ts';
import { isPresentYear } from './schoolYear.ts';

/**
 * Everybody at the school may see who holds an office or sits in the own class. What else the charts say of a person is
 * what the directory tells the same reader.
 */

export type ChartLearner = {
  id: number;
  spoken_name: string;
  sex: string;
  birthdate: string;
  lrn: string;
  section_id: number;
  section_name: string;
  subsection: string | null;
  grade_level: number;
  photo: number;
};

/** Learners where they sit now; those who have left hold no office. */
export const chartLearnerColumns = `l.id, l.spoken_name, l.sex, l.birthdate, l.lrn,
  s.id AS section_id, s.section_name, s.subsection, g.level AS grade_level, ${hasPhoto()} AS photo`;
export const seatedLearners = `stays_now e JOIN learners l ON l.id = e.learner_id
  JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id`;

export function drawLearner(call: Call): (learner: ChartLearner, office?: string) => ChartPerson {
  const { db, viewer } = call;
  const known = knowsEveryone(viewer) ? null : new Set(learnerIdsInReach(db, viewer));
  const kept = keeps(call);
  return (learner, office) => {
    const { id, sex, lrn, birthdate, section_id, section_name, subsection, grade_level, photo } = learner;
    const isKnown = known === null || known.has(id);
    return {
      id,
      name: learner.spoken_name,
      person_type: 'student',
      section_id,
      section_name,
      subsection_name: subsection,
      grade_level,
      profile_photo_ready: isKnown && Boolean(photo),
      ...(office && { position: office, position_key: office }),
      ...(isKnown && { sex, lrn }),
      ...(kept.of(learner) && { birthdate }),
    };
  };
}

/** In SQL: whether the section `s` is on the charts of its year. One closed in the holidays kept its class to the end. */
export const ranAsClass = '(s.is_active = 1 OR s.id IN (SELECT section_id FROM stays_now))';

export type ChartTeacher = {
  id: number;
  list_name: string;
  spoken_name: string;
  sex: string;
  position: string;
  subject_area: string | null;
  /** Joined by " | ". */
  designations: string | null;
  employee_id: string | null;
  major_specialization: string | null;
  program_pool: string | null;
  photo: number;
};

const selectTeachersOn = (
  day: string,
) => `SELECT t.id, t.spoken_name, t.list_name, t.sex, t.position, t.subject_area,
    ${designationsOn(day)} AS designations, t.employee_id, t.major_specialization, t.program_pool,
    EXISTS (SELECT 1 FROM photos p WHERE p.owner_type = 'teacher' AND p.owner_id = t.id) AS photo
  FROM teachers t`;
export const selectChartTeachers = selectTeachersOn('(SELECT today())');

/** The last day of an earlier year, of which its charts tell; null for one that goes on. */
function dayEnded({ db, viewer, now }: Call): string | null {
  const { end } = yearSpan(db, viewer.school_year_id);
  return end < manilaDate(now) && !isPresentYear(db, viewer.school_year_id) ? end : null;
}

/** The teachers who serve at the school, by name; of an earlier year, those who served to its end. */
export function serving(call: Call): ChartTeacher[] {
  const { db, viewer } = call;
  const end = dayEnded(call);
  if (!end) return servingToday(call);
  const head = presentHead(db, viewer.school_id);
  return servingOn(call, end, end, headOn(db, viewer.school_id, end) === head ? null : head);
}

export const servingToday = (call: Call) => servingOn(call, manilaDate(call.now));

/** A new head of whom no day of hiring is known came from elsewhere. */
const servingOn = ({ db, viewer }: Call, day: string, hiredBy = '9999', newHead: number | null = null) =>
  db.all<ChartTeacher>(
    `${selectTeachersOn(':day')} WHERE t.school_id = :school AND ${isServingOn(':day')}
       AND COALESCE(t.date_hired, iif(t.id = :newHead, '9999', '')) <= :hiredBy
     ORDER BY t.sort_name, t.id`,
    { school: viewer.school_id, day, hiredBy, newHead },
  );

export function drawTeacher(call: Call): (teacher: ChartTeacher, office?: string) => ChartPerson {
  const isColleague = call.viewer.viewerMode === 'staff';
  const isHead = schoolHeadOf(call);
  return (teacher, office) => {
    const { id, sex, position, subject_area, designations, employee_id, major_specialization, photo } =
      teacher;
    return {
      id,
      name: teacher.spoken_name,
      person_type: 'teacher',
      position: office ?? position,
      ...(office && { position_key: office }),
      specialization: subject_area,
      profile_photo_ready: Boolean(photo),
      ...((isHead(teacher) || /registrar/i.test(teacher.position)) && { public_detail: true }),
      ...(isColleague && {
        sex,
        employee_id,
        major_specialization,
        designation: designations?.replaceAll(' | ', ' · '),
      }),
    };
  };
}

/** Tells the one who signs for the school; as long as nobody is designated, the position says who heads it. */
export function schoolHeadOf(call: Call): (teacher: Pick<ChartTeacher, 'id' | 'position'>) => boolean {
  const { db, viewer, now } = call;
  const head = headOn(db, viewer.school_id, dayEnded(call) ?? manilaDate(now));
  return ({ id, position }) => (head ? id === head : isPrincipal(position));
}
