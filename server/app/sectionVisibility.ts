/*
 * Keeps for each user which sections of a page are shown. Both routes check the page name against
 * the same table, one reading it from the query and the other from the body. A change stores one
 * row and then answers through the same reader as the plain request, so the client gets the whole
 * page's state either way. Sections without a stored row take their default.
 */
import type { SectionVisibility } from '../../src/directory/api.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { flag, oneOf, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';

/** The sections that a user may hide. The client hides whatever is missing here. Grades are folded at first. */
const pages: Record<string, string[]> = {
  dashboard: [
    ...['workspace', 'quality', 'events', 'active_subjects', 'attendance_risk'],
    ...[7, 8, 9, 10, 11, 12, 'other'].map((grade) => `grade_${grade}`),
  ],
  students: ['directory', 'organization'],
};

export const sectionVisibilityRoutes: Routes = {
  'GET /tavrel/section-visibility': everyone((call) => visibleSections(call, pageNamedIn(call.query))),
  'PUT /tavrel/section-visibility': everyone(hideOrShow),
};

function pageNamedIn(fields: Record<string, unknown>): string {
  return readFields(fields, { page: oneOf(...Object.keys(pages)) }).page;
}

const sectionsOf = (page: string) => pages[page] ?? [];

function visibleSections({ db, viewer }: Call, page: string): { sections: SectionVisibility } {
  const chosen = db.all<{ section: string; visible: number }>(
    'SELECT section, visible FROM section_visibility WHERE user_id = ? AND page = ?',
    [viewer.account.id, page],
  );
  // Defaults come first: grade_7 starts as false, attendance_risk as true. The stored choices must
  // be laid over them afterwards.
  const sections = Object.fromEntries(
    sectionsOf(page).map((section) => [section, !section.startsWith('grade_')]),
  );
  for (const { section, visible } of chosen) sections[section] = Boolean(visible);
  return { sections };
}

function hideOrShow(call: Call) {
  const page = pageNamedIn(call.body);
  // The page is read first because it decides which sections are allowed: directory passes for
  // students, but not for dashboard.
  const { section, visible } = readFields(call.body, { section: oneOf(...sectionsOf(page)), visible: flag });
  call.db.run(
    `INSERT INTO section_visibility (user_id, page, section, visible) VALUES (?, ?, ?, ?)
     ON CONFLICT (user_id, page, section) DO UPDATE SET visible = excluded.visible`,
    [call.viewer.account.id, page, section, visible],
  );
  return visibleSections(call, page);
}
