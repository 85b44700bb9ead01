/*
 * Checks which class lists and officers a viewer keeps, and which section an action falls on. Each
 * case builds a bare workspace from access flags and one advised section, 12, so the results
 * differ by the flags alone.
 */
import { expect, test } from 'vitest';
import type { WorkspaceContext } from '@/app/shell/workspace';
import { keepsClassList, keepsOfficers, ownOf } from './keptSections';

const own = { id: 12 };
const other = { id: 13 };
/**
 * Its own id, 20, is not advised, but its member 12 is; it therefore tells a check of the members
 * from a check of the section alone.
 */
const subsection = { id: 20, members: [{ id: 20 }, own] };

test.each<[string, object, [boolean, boolean, boolean], boolean]>([
  ['an adviser', { canManageSectionEnrollment: true }, [true, false, true], false],
  ['the registrar', { canManageSectionEnrollment: true, canManageRecords: true }, [true, true, true], true],
  ['the principal', { canManageGovernance: true }, [false, false, false], true],
  ['a teacher', {}, [false, false, false], false],
])('%s is offered what the server allows', (_, access, lists, officersOfOther) => {
  const workspace = {
    access,
    nimbraContext: { tavrel: { advisory_section_ids: [12] } },
  } as WorkspaceContext;
  // The three results follow the order own, other, subsection.
  expect([own, other, subsection].map((section) => keepsClassList(workspace, section))).toEqual(lists);
  expect(keepsOfficers(workspace, other)).toBe(officersOfOther);
});

test('what an adviser does to a section is done to the own subsection', () => {
  const advising = (access: object) =>
    ({ access, nimbraContext: { tavrel: { advisory_section_ids: [12] } } }) as WorkspaceContext;
  const asAdviser = { canManageSectionEnrollment: true };
  // Section 20 itself is not advised, so the search goes on to the members and finds 12.
  expect(ownOf(advising(asAdviser), subsection)).toEqual(own);
  expect(ownOf(advising({ ...asAdviser, canManageRecords: true }), subsection)).toBe(subsection);
  // Without the enrollment flag no list is kept, not even that of 12, so the section passed in
  // comes back.
  expect(ownOf(advising({ canManageGovernance: true }), subsection)).toBe(subsection);
});
