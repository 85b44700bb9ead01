/*
 * Builds the answer behind the health workspace: figures, charts, a page of learners and, for an
 * export, the heading of a report. It first fixes the viewer's scope for the asked term, then
 * narrows it by the filters. Summary, charts and list follow from the narrowed learners, while
 * sections and evidence follow from the whole scope. A second reading of the scope, for term 0,
 * tells who is present now.
 */
import type { PersonName } from '../../src/app/personNames.ts';
import type { HealthWorkspaceData } from '../../src/health/records.ts';
import { manilaDate } from '../core/clock.ts';
import { earliest } from '../core/dates.ts';
import { flag, optional, readFields, wholeNumber } from '../core/fields.ts';
import { distinct } from '../core/lists.ts';
import { pageOf } from '../core/pages.ts';
import type { Call } from '../core/request.ts';
import { listedName } from '../directory/reach.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { principalOf } from '../directory/sectionDetails.ts';
import { answersForSchool, healthSections, permissionsOf, schoolYearOf } from './access.ts';
import { completionEvidence, distributionOf, monthlyCoverage, summaryOf } from './figures.ts';
import { personalHealth } from './personalHealth.ts';
import { learnerInList, matching, type Screened, screenedLearners } from './workspaceLearners.ts';

/** The learners for whom the viewer answers, and what their latest approved measurements say together. */
export function healthWorkspace(call: Call): HealthWorkspaceData {
  const { db, viewer, query, now } = call;
  const asked = readFields(query, {
    term: optional(wholeNumber(0, 3), 0),
    options: optional(flag, true),
    export: optional(flag, false),
  });
  const permissions = permissionsOf(call);
  const year = schoolYearOf(db, viewer.school_year_id);
  const terms = termsOf(db, viewer.school_year_id);
  // Without a term that matches, such as the default 0, the whole school year gives the dates for
  // the coverage chart.
  const period = terms.find(({ term }) => term === asked.term) ?? year;
  const scope = screenedLearners(call, asked.term);
  // Whom the viewer may measure now, whichever term is shown.
  const present = screenedLearners(call, 0);
  const isPresent = new Set(present.map(({ id }) => id));
  const found = matching(scope, query);
  const { current_page: page, per_page, ...pages } = pageOf(query, found.length, 20);
  // Page 2 with 20 to a page takes positions 20 to 39. An export takes everybody found.
  const shown = asked.export ? found : found.slice((page - 1) * per_page, page * per_page);
  // In a personal view the viewer is the first of the scope. If the scope is empty, `self` stays
  // undefined and no `personal` part is sent.
  const [self] = permissions.personal_view ? scope : [];
  // Spreading `false` or `undefined` adds nothing, so the optional parts below are absent from the
  // answer, not null.
  return {
    permissions,
    terms,
    sections: sectionsOf(call, scope),
    summary: summaryOf(found),
    charts: {
      bmi_distribution: distributionOf(found),
      coverage: monthlyCoverage(found, period.start_date, earliest(period.end_date, manilaDate(now))),
    },
    evidence: permissions.can_view_statistics ? completionEvidence(scope) : null,
    students: shown.map((learner) => ({
      ...learnerInList(learner),
      ...(!isPresent.has(learner.id) && { has_left: true }),
    })),
    ...(asked.options && { student_options: present.map(optionOf) }),
    pagination: { page, ...pages },
    ...(self && { personal: personalHealth(call, self.id) }),
    ...(asked.export && {
      school: schoolOf(call),
      is_whole_school: answersForSchool(call),
      school_year: { year_label: year.label },
      prepared_by: nameOf(viewer.account),
    }),
  };
}

const optionOf = ({ id, name, section_id, section_name, sex }: Screened) => ({
  id,
  name,
  section_id,
  section_name,
  sex,
});

/** A family's are those of its children. */
function sectionsOf(call: Call, scope: Screened[]): HealthWorkspaceData['sections'] {
  if (call.viewer.viewerMode === 'staff') {
    // A closed section is still listed if a learner in scope belongs to it. An active one is
    // listed even without learners.
    const withLearners = new Set(scope.map(({ section_id }) => section_id));
    return healthSections(call)
      .filter(({ id, is_active }) => is_active || withLearners.has(id))
      .map((section) => ({ id: section.id, grade_level: section.grade_level, name: listedName(section) }));
  }
  return distinct(scope, ({ section_id }) => section_id).map(
    ({ section_id: id, grade_level, section_name: name }) => ({ id, grade_level, name }),
  );
}

/**
 * Copies the four parts of the name, so that nothing else of the account goes out with the report.
 */
const nameOf = ({ firstname, middlename, lastname, suffix }: PersonName): PersonName => ({
  firstname,
  middlename,
  lastname,
  suffix,
});

function schoolOf({ db, viewer }: Call) {
  // A school without a row gives an empty name, and the report is still made.
  const school = db.get<{ name: string }>('SELECT name FROM schools WHERE id = ?', [viewer.school_id]);
  return { name: school?.name ?? '', principal_name: principalOf(db, viewer.school_id) };
}
