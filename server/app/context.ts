/*
 * Answers GET /context with one object that describes the viewer. The viewer arrives with role,
 * capabilities, reach and the selected school and year; contextFor adds what the database knows
 * for them, such as sections, linked learners, badges and certificates. The page flags come last,
 * because they are spread into the tavrel part and may be overridden there. badgesOf takes the
 * beadle sections from its caller and doesn't look them up itself.
 */
import type { SchoolContext } from '../../src/app/access/types.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import type { Viewer } from '../core/request.ts';
import { leadershipOf } from '../directory/officers.ts';
import {
  advisorySections,
  beadleSectionIds,
  isLimited,
  linkedLearnerIds,
  officeSections,
  taughtSectionIds,
} from '../directory/reach.ts';
import { countOwnCertificates } from '../forms/certificates.ts';
import { hasHealthScope } from '../health/access.ts';
import { scopeLabel } from '../support/scopeLabel.ts';
import { functionsOf } from './accounts.ts';
import { flagsFor } from './standing.ts';
import { schoolsInReach } from './viewer.ts';

export const contextRoutes: Routes = {
  'GET /context': everyone(({ db, viewer }) => contextFor(db, viewer)),
};

type School = { id: number; name: string; region_name: string };
type SchoolYear = { id: number; label: string; start_date: string; end_date: string; is_current: number };

/**
 * Laid over the flags of flagsFor for a viewer without health scope. A health flag that is missing
 * here would keep the value that flagsFor gave it.
 */
const noHealthPages = {
  can_view_health: false,
  can_view_health_statistics: false,
  can_view_health_services: false,
};

/** Who the viewer is at the selected school and year. The client's menus, guards and buttons all hang on it. */
function contextFor(db: Database, viewer: Viewer): SchoolContext {
  const { account, workMode, role, roles, capabilities } = viewer;
  // The newest year comes first. The table holds is_current as a number, so it becomes a real
  // boolean here, and the label goes out under two names.
  const years = db
    .all<SchoolYear>('SELECT * FROM school_years ORDER BY start_date DESC')
    .map((year) => ({ ...year, year_label: year.label, is_current: Boolean(year.is_current) }));
  const schools = schoolsInReach(db, account, viewer);
  const advisory = advisorySections(db, viewer);
  const taught = taughtSectionIds(db, viewer);
  const children = linkedLearnerIds(db, viewer);
  // Both beadle flags, the list of ids and the badges are made from this one result, so they can't
  // contradict each other.
  const beadleOf = beadleSectionIds(db, viewer);
  // A plain array, because a Set would turn into {} in JSON.
  const granted = [...capabilities];

  // Order matters where objects are spread: noHealthPages stands after flagsFor, and the later
  // value wins. Spreading false adds nothing, so scope_label is absent for a viewer who isn't
  // limited. In dashboard_modes a length of 0 is dropped by the filter: no advisory and two taught
  // sections give [0, 'subject_teacher'], then ['subject_teacher'].
  return {
    school: schoolRecord(db, viewer.school_id),
    school_year: years.find((year) => year.id === viewer.school_year_id),
    school_id: viewer.school_id,
    school_year_id: viewer.school_year_id,
    assigned_school: schoolRecord(db, account.school_id),
    ...(isLimited(viewer) && { scope_label: scopeLabel({ db, viewer }, officeSections(db, viewer)) }),
    scope_options: { schools, school_years: years },
    role,
    role_label: viewer.label,
    roles: { primary: role, all: roles },
    capabilities: granted,
    permissions: granted,
    inventory: { capabilities: granted.filter((key) => key.startsWith('inventory.')) },
    teacher: account.teacher_id
      ? {
          id: account.teacher_id,
          subject_teacher_section_ids: taught,
          dashboard_modes: [advisory.length && 'adviser', taught.length && 'subject_teacher'].filter(Boolean),
        }
      : undefined,
    advisory_sections: advisory,
    is_adviser: viewer.reach.has('advisory'),
    active_work_mode: workMode,
    functions: functionsOf(account),
    access: { isStudent: viewer.viewerMode === 'student', isBeadle: beadleOf.length > 0 },
    tavrel: {
      viewer_mode: viewer.viewerMode,
      capabilities: granted.filter((key) => key.startsWith('tavrel.')),
      is_beadle: beadleOf.length > 0,
      beadle_section_ids: beadleOf,
      advisory_section_ids: advisory.map(({ id }) => id),
      linked_student_ids: children,
      linked_student_count: children.length,
      certificate_count: countOwnCertificates(db, viewer),
      student_badges: badgesOf(db, viewer, beadleOf),
      ...flagsFor(viewer),
      ...(!hasHealthScope({ db, viewer }) && noHealthPages),
    },
  };
}

function schoolRecord(db: Database, id: number | null): School | undefined {
  // An id of null finds no row, since nothing equals NULL in SQL. The row also carries school_name
  // and district_name, which the type School doesn't list.
  return db.get<School>(
    `SELECT s.id, s.name, s.name AS school_name, d.name AS district_name, d.region_name
     FROM schools s JOIN districts d ON d.id = s.district_id WHERE s.id = ?`,
    [id],
  );
}

/** The posts that a learner holds among the learners. */
export function badgesOf(db: Database, { account, school_year_id }: Viewer, beadleSections: number[]) {
  // section_id and scope_type stand outside the query's row, so a badge has them even if the
  // section isn't found.
  const beadles = beadleSections.map((section_id) => ({
    ...db.get(
      `SELECT g.level AS grade_level, s.section_name FROM sections s
       JOIN grade_levels g ON g.id = s.grade_level_id WHERE s.id = ?`,
      [section_id],
    ),
    section_id,
    scope_type: 'section',
  }));
  return { ...leadershipOf(db, account.student_id ?? 0, school_year_id), beadles };
}
