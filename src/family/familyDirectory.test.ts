/*
 * Checks the way of a family directory from the server's reply to the page and from the address to
 * the request. Replies are normalized or refused with a reason, selections are read from the
 * address and written back, and a page counts only for the selection it answers. The cases share
 * one scope, year 2 and school 1, and change single parts of it.
 */
import { expect, test } from 'vitest';
import { normalizeFamilyDirectory, normalizeFamilyLinkOptions } from './familyDirectory';
import {
  buildFamilyDirectoryParams,
  familyLinkSearchParams,
  familyListMatches,
  readFamilyLinkQuery,
  resolveFamilyLinkSelection,
} from './familySelection';
import { positiveIdOrNull, wholeNumberOrNull } from './familyValues';

// Only whole positive numbers in their plain spelling pass. The last one is beyond the integers
// that a number holds exactly, so it could turn into another id.
test.each([
  ['7', 7],
  [7, 7],
  ['07', null],
  ['7 ', null],
  [-7, null],
  [7.5, null],
  [0, null],
  ['9007199254740993', null],
])('the id %j is read as %j', (value, id) => expect(positiveIdOrNull(value)).toBe(id));

test('numbers may be empty but not missing', () => {
  // Null reads as 0, while undefined and text that is no number read as null.
  expect([null, '2', undefined, 'two'].map(wholeNumberOrNull)).toEqual([0, 2, null, null]);
});

const year = { id: 2, label: '2026-2027', is_current: 1 };
const school = { id: 1, name: 'Maliwanag' };
const scope = { school_year: year, school };
const reply = (data: object) => ({ data: { data } });
/**
 * The current year is listed twice on purpose: three entries come out as two.
 */
const options = { scope, school_years: [{ id: 1, label: '2025-2026' }, year, year], schools: [school] };

test('options that don’t list their own scope are refused', () => {
  expect(normalizeFamilyLinkOptions(reply(options)).schoolYears).toHaveLength(2);
  expect(() => normalizeFamilyLinkOptions(reply({}))).toThrow('returned an invalid authorized scope.');
  // The scope names school 1, but the only school on offer is 9.
  const elsewhere = { ...options, schools: [{ id: 9, name: 'Elsewhere' }] };
  expect(() => normalizeFamilyLinkOptions(reply(elsewhere))).toThrow('returned an unauthorized scope.');
});

test('relationship filters that say nothing known give way to the usual ones', () => {
  const filters = (relationship_filters?: object[]) =>
    normalizeFamilyLinkOptions(reply({ ...options, relationship_filters })).relationshipFilters;
  // The id is matched without regard to capitals, and the label from the server is kept.
  expect(filters([{ id: 'Mother', label: 'Ina' }])).toEqual([{ id: 'mother', label: 'Ina' }]);
  // Neither a missing list nor one with just an unknown id and "all" is of use, so the four usual
  // filters return.
  for (const unknown of [undefined, [{ id: 'aunt', label: 'Aunt' }, { id: 'all' }]]) {
    expect(filters(unknown).map(({ id }) => id)).toEqual(['all', 'father', 'mother', 'guardian']);
  }
});

const row = { id: 3, display_name: 'Maria Reyes', children_count: 1, relationship_labels: ['Mother'] };
const filters = { section_id: null, relationship: null, q: null };
/**
 * Of these three rows one survives; those without children or without a relationship are dropped,
 * though the total still says 3.
 */
const directory = {
  scope,
  parents: [row, { ...row, children_count: 0 }, { ...row, relationship_labels: [] }],
  pagination: { page: 1, per_page: 50, total: 3, last_page: 1 },
  filters,
};

// Each case spoils one part of a good reply. A filter has to be present even when it is null, so
// leaving out q is refused.
test.each([
  ['without filters', { filters: undefined }, 'an invalid section filter'],
  ['without a search', { filters: { section_id: null, relationship: null } }, 'an invalid search filter'],
  ['for an aunt', { filters: { ...filters, relationship: 'aunt' } }, 'an invalid relationship filter'],
  [
    'with more rows than there are',
    { parents: [row, row], pagination: { ...directory.pagination, total: 1 } },
    'an invalid directory response',
  ],
])('a directory %s is refused', (_, changes, reason) => {
  expect(() => normalizeFamilyDirectory(reply({ ...directory, ...changes }))).toThrow(reason);
});

test('a directory is shown only for the selection that it answers', () => {
  const page = normalizeFamilyDirectory(reply(directory));
  expect(page.parents).toHaveLength(1);
  const selection = { schoolYearId: 2, schoolId: 1 };
  expect(familyListMatches(page, selection)).toBe(true);
  // Each of these differs from the page in one part, which is enough. The selection above names no
  // page and matches page 1.
  for (const other of [{ schoolId: 2 }, { query: 'ana' }, { page: 2 }, { sectionId: 4 }]) {
    expect(familyListMatches(page, { ...selection, ...other }), JSON.stringify(other)).toBe(false);
  }
});

test('the address keeps the selection, and nothing else', () => {
  const address = 'school_year_id=2&school_id=1&relationship=mother&q=ana&page=2&parent_id=3';
  // family_request isn't part of a selection, and a section_id of x is no id; both are gone when
  // the address is written again.
  const read = readFamilyLinkQuery(new URLSearchParams(`${address}&family_request=4&section_id=x`));
  expect(familyLinkSearchParams(read).toString()).toBe(address);
  // Page 1 is left out of the address but stays in the request below, which in turn leaves out
  // parent_id.
  expect(familyLinkSearchParams({ ...read, page: 1 }).has('page')).toBe(false);
  expect(buildFamilyDirectoryParams({ ...read, page: 1 })).toEqual({
    school_year_id: 2,
    school_id: 1,
    relationship: 'mother',
    q: 'ana',
    page: 1,
  });
  expect(() => buildFamilyDirectoryParams({ schoolId: 1 })).toThrow('are required for family-link records.');
});

test('what can’t be chosen gives way to the default', () => {
  const known = normalizeFamilyLinkOptions(reply(options));
  // Year 8 and school 8 aren't on offer and give way to 2 and 1. Section 4 is kept but flagged as
  // invalid.
  const asked = { schoolYearId: 8, schoolId: 8, sectionId: 4 };
  expect(resolveFamilyLinkSelection(known, asked)).toMatchObject({
    schoolYearId: 2,
    schoolId: 1,
    sectionId: 4,
    invalidSection: true,
    page: 1,
  });
});
