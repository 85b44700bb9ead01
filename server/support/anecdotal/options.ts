/*
 * Gathers what the report form offers: classes, learners, subjects, class periods, rooms,
 * categories and signatories. It all hangs on reportableSections, which decides the classes a
 * viewer may write about; saving a record asks the same function, so the form and the check agree.
 * The ids of those classes then limit the learners and the periods, and a viewer without such a
 * class gets no lists to fill in a report with.
 */
import { type AnecdotalOptions, attendanceCategory } from '../../../src/support/anecdotal/records.ts';
import { manilaDate } from '../../core/clock.ts';
import { addDays } from '../../core/dates.ts';
import type { Call } from '../../core/request.ts';
import { idList, type SectionRow, sectionsInReach } from '../../directory/reach.ts';
import { isPresentYear, termOn, termsOf } from '../../directory/schoolYear.ts';
import { isPresent } from '../../scheduling/standing.ts';
import { guidanceStaff, signatoryOptions } from './signatories.ts';

const usualCategories = [
  attendanceCategory,
  'Bullying',
  'Cheating',
  'Disrespect',
  'Fighting',
  'Leaving class without permission',
  'Unfinished work',
  'Use of a mobile phone in class',
  'Vandalism',
];

/** The classes whose learners the viewer may report on: those of the present year that they work with. */
export function reportableSections({ db, viewer }: Pick<Call, 'db' | 'viewer'>): SectionRow[] {
  const { viewerMode, capabilities } = viewer;
  const mayReport = capabilities.has('anecdotal.create') || capabilities.has('anecdotal.manage');
  // Families and staff without either right get an empty list, which makes can_create false and,
  // on saving, refuses every class.
  if (viewerMode !== 'staff' || !mayReport) return [];
  return isPresentYear(db, viewer.school_year_id) ? sectionsInReach(db, viewer) : [];
}

export function options(call: Call): AnecdotalOptions {
  const { db, viewer, now } = call;
  const { school_id: school, school_year_id: year } = viewer;
  const sections = reportableSections(call);
  // An empty list is fine here: json_each then yields no rows, and so no schedules and no
  // students.
  const own = idList(sections.map(({ id }) => id));
  const today = manilaDate(now);
  const ofYear = termsOf(db, year);
  // Periods are offered for this term and for an earlier one that ended at most 28 days ago: on
  // 2026-10-06, that is one with an end date of 2026-09-08 or later.
  const present = termOn(ofYear, today);
  // What happened in the last weeks of a term may be written down in the next.
  const terms = ofYear.filter(
    ({ term, end_date }) => term === present || (term < present && end_date >= addDays(today, -28)),
  );
  const year_label = db.get<{ label: string }>('SELECT label FROM school_years WHERE id = ?', [year])?.label;
  const isStaff = viewer.viewerMode === 'staff';
  // Subjects and rooms belong to the school, not to a class, so they bind `sections.length > 0` as
  // a last condition that empties them when there is nothing to report on. Schedules are sorted by
  // where the day's first three letters stand in the week: Mon at 1, Tue at 4, Wed at 7.
  return {
    can_create: sections.length > 0,
    can_manage: isStaff && viewer.capabilities.has('anecdotal.manage'),
    guidance_staff: isStaff ? guidanceStaff(db, school) : [],
    sections: sections.map(({ id, grade_level, base_name, section_name }) => ({
      id,
      grade_level,
      base_name,
      section_name,
    })),
    subjects: db.all(
      `SELECT b.id, b.code, b.name, g.level AS grade_level, b.curriculum
       FROM subjects b LEFT JOIN grade_levels g ON g.id = b.grade_level_id
       WHERE b.school_id = ? AND b.is_active = 1 AND ? ORDER BY b.name`,
      [school, sections.length > 0],
    ),
    schedules: db.all(
      `SELECT e.id, e.section_id, e.subject_id, e.term, e.day AS day_of_week, e.time_start, e.time_end,
         b.name AS subject_name
       FROM schedule_entries e JOIN subjects b ON b.id = e.subject_id
       WHERE e.section_id IN (SELECT value FROM json_each(?)) AND e.is_async = 0
         AND e.term IN (SELECT value FROM json_each(?)) AND ${isPresent}
       ORDER BY instr('MonTueWedThuFriSatSun', substr(e.day, 1, 3)), e.time_start`,
      [own, idList(terms.map(({ term }) => term))],
    ),
    terms,
    students: db.all(
      `SELECT l.id, e.section_id, l.list_name AS name, l.lrn FROM stays_now e JOIN learners l ON l.id = e.learner_id
       WHERE e.section_id IN (SELECT value FROM json_each(?)) ORDER BY l.sort_name, l.id`,
      [own],
    ),
    locations: db.all(
      'SELECT id, room_name, building FROM rooms WHERE school_id = ? AND is_active = 1 AND ? ORDER BY room_name',
      [school, sections.length > 0],
    ),
    violation_categories: sections.length > 0 ? categoriesOf(call) : [],
    signatory_options: sections.length > 0 ? signatoryOptions(db, school) : [],
    school_year: { year_label: year_label ?? '' },
  };
}

/** The usual ones, and what was entered for several learners' records: a single entry may name somebody. */
function categoriesOf({ db, viewer }: Call): string[] {
  // Spellings that differ in case count as one group, and it takes two different reporters to be
  // offered: one teacher's many records under the same words don't suffice. Archived records don't
  // count.
  const entered = db.all<{ name: string }>(
    `SELECT offense_category AS name FROM anecdotal_records WHERE school_id = ? AND archived_at IS NULL
     GROUP BY lower(offense_category) HAVING COUNT(DISTINCT reported_by) > 1`,
    [viewer.school_id],
  );
  // Compared in lower case, so that "bullying" from a record doesn't stand beside "Bullying".
  const known = new Set(usualCategories.map((name) => name.toLowerCase()));
  const added = entered.map(({ name }) => name).filter((name) => !known.has(name.toLowerCase()));
  // The spread makes a new array, so sorting leaves the shared constant in its order.
  return [...usualCategories, ...added].sort();
}
