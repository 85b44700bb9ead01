/*
 * Answers with the choices of the attendance pages for one viewer: the sections on record, the
 * terms with the current one, the months that a report may cover, and how much of School Form 2
 * the viewer gets. All of it is worked out from the viewer and the time of the call.
 */
import type { AttendanceOptions } from '../../src/attendance/api.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { manilaDate } from '../core/clock.ts';
import type { Call, Viewer } from '../core/request.ts';
import { listedName, sectionsOnRecord } from '../directory/reach.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { placeOf } from '../directory/stays.ts';
import { presentClassFirst } from '../scheduling/presentClass.ts';

export const optionsRoutes: Routes = { 'GET /tavrel/attendance/options': everyone(options) };

function options(call: Call): AttendanceOptions {
  const { db, viewer, now } = call;
  // Has to be in order of date, since the reporting window runs from the start of the first term
  // to the end of the last. A start of 2030-06-10 gives the month 2030-06; a year without terms
  // gives null at both ends.
  const terms = termsOf(db, viewer.school_year_id);
  const sections = presentClassFirst(call, sectionsOnRecord(db, viewer));
  // Decides two fields that belong together: a student gets the mode `self` and the own section,
  // others keep their mode and get null.
  const isLearner = viewer.viewerMode === 'student';
  return {
    sections: sections.map((section) => ({ ...section, name: listedName(section) })),
    terms: terms.map(({ term, start_date, end_date }) => ({
      id: term,
      label: `Term ${term}`,
      start: start_date,
      end: end_date,
    })),
    current_term: termOn(terms, manilaDate(now)),
    reporting_window: {
      min_month: terms.at(0)?.start_date.slice(0, 7) ?? null,
      max_month: terms.at(-1)?.end_date.slice(0, 7) ?? null,
    },
    viewer_mode: isLearner ? 'self' : viewer.viewerMode,
    self_section_id: isLearner ? ownSection(call) : null,
    sf2_scope: sf2Scope(viewer),
  };
}

/** Where a learner is enrolled, who may be the beadle of further sections. */
function ownSection({ db, viewer }: Call): number | null {
  return placeOf(db, viewer.account.student_id, viewer.school_year_id)?.section_id ?? null;
}

export const subjectTeacherScope = {
  mode: 'subject_teacher',
  label: 'Subject teacher',
  description: 'You see the report of your classes and may correct the periods that you teach.',
};

/** How much of School Form 2 the viewer answers for. */
function sf2Scope({ flags, viewerMode }: Viewer) {
  // Comes before the flag, so that a viewer who isn't staff gets the own record whatever flags the
  // account has.
  if (viewerMode !== 'staff') {
    return { mode: 'own', label: 'Own record', description: 'You see the attendance of your family only.' };
  }
  return flags.has('view_sf2')
    ? { mode: 'official', label: 'Official report', description: 'The report of the whole class.' }
    : subjectTeacherScope;
}
