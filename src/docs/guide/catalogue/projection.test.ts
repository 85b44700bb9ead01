/*
 * Checks the catalogue against the real routes and the documented roles, and then what the
 * projection makes of it for each role. The expected counts are written out by hand, so a change
 * to a role, a route or an area shows up here as a changed number. Modules and roles are looked up
 * by the helpers at the top.
 */
import { isValidElement } from 'react';
import { matchRoutes } from 'react-router';
import { expect, test } from 'vitest';
import { routeTable } from '@/app/routes/routeTable';
import { documentedRoles } from './documentedRoles';
import { catalogueModuleCount, moduleCatalogue } from './moduleCatalogue';
import { areasOfRole, countRoleModules, roleModuleMode, roleModuleSteps } from './projection';

const modules = moduleCatalogue.flatMap((area) => area.modules);
/**
 * An unknown id gives undefined, which the projection accepts as a reader without a role.
 */
const roleOf = (id: string) => documentedRoles.find((role) => role.id === id);
/**
 * A route that is not in the catalogue fails the test at once with its name, so callers need not
 * handle undefined.
 */
const moduleAt = (route: string) => modules.find((module) => module.route === route) ?? expect.fail(route);

test('every module of the catalogue has its page, and a name of its own', () => {
  const missing = modules.filter(({ route }) => {
    // The matches run from the outermost route to the innermost, so the last one is the page
    // itself.
    const matched = matchRoutes(routeTable, route)?.at(-1)?.route;
    // The catch-all route matches any address, so landing on it means that the module has no page.
    return !matched || matched.path === '*' || !isValidElement(matched.element);
  });
  expect(missing).toEqual([]);
  // A set drops duplicates, so two modules with the same id would make it smaller than 58.
  expect(new Set(modules.map(({ id }) => id)).size).toBe(58);
  expect(catalogueModuleCount).toBe(58);
  expect(moduleAt('/').id).toBe('overview');
  expect(moduleAt('/enrollment/import-sf1').id).toBe('enrollment-import-sf1');
});

test('roles name only modules and areas of the catalogue', () => {
  const routes = new Set(modules.map(({ route }) => route));
  const areas = new Set(moduleCatalogue.map(({ id }) => id));
  for (const role of documentedRoles) {
    // A role may have no routes or no groups; it then has nothing to check.
    expect(role.routes?.filter((route) => !routes.has(route)) ?? []).toEqual([]);
    expect(role.groups?.filter((id) => !areas.has(id)) ?? []).toEqual([]);
  }
});

/** How many modules of each area, in the order of the catalogue. */
test.each([
  ['student', 18, [3, 1, 1, 1, 0, 3, 2, 0, 0, 1, 6]],
  ['beadle', 18, [3, 1, 1, 1, 0, 3, 2, 0, 0, 1, 6]],
  ['family', 17, [3, 0, 1, 0, 0, 3, 3, 0, 0, 1, 6]],
  ['teacher', 33, [6, 0, 3, 0, 1, 4, 3, 4, 3, 2, 7]],
  ['adviser', 44, [6, 7, 3, 0, 1, 4, 7, 4, 3, 2, 7]],
  ['registrar', 24, [3, 0, 0, 0, 4, 0, 1, 4, 3, 2, 7]],
  ['librarian', 20, [1, 0, 3, 7, 0, 0, 0, 0, 0, 2, 7]],
  ['custodian', 19, [1, 0, 1, 8, 0, 0, 0, 0, 0, 2, 7]],
  ['health', 20, [2, 0, 0, 0, 0, 0, 7, 2, 0, 2, 7]],
  ['guidance', 19, [1, 0, 0, 0, 0, 4, 2, 3, 0, 2, 7]],
  ['gpta_treasurer_designate', 10, [1, 0, 0, 0, 0, 2, 0, 0, 0, 1, 6]],
  ['principal', 58, [6, 7, 3, 8, 4, 4, 7, 4, 3, 5, 7]],
  ['admin', 58, [6, 7, 3, 8, 4, 4, 7, 4, 3, 5, 7]],
  ['superadmin', 58, [6, 7, 3, 8, 4, 4, 7, 4, 3, 5, 7]],
])('%s is shown %i modules', (id, count, byArea) => {
  const shown = areasOfRole(roleOf(id), moduleCatalogue);
  // areasOfRole leaves out empty areas, so they are put back as 0 to keep the eleven positions
  // aligned.
  expect(
    moduleCatalogue.map((area) => shown.find((found) => found.id === area.id)?.modules.length ?? 0),
  ).toEqual(byArea);
  expect(countRoleModules(roleOf(id), moduleCatalogue)).toBe(count);
});

test.each([
  ['student', '/attendance', 'input', 'Open the current scheduled period'],
  ['beadle', '/attendance', 'input', 'Complete the beadle learner self-attendance checks'],
  ['beadle', '/library/borrowing', 'input', 'Choose an available title for the signed-in learner'],
  ['family', '/attendance', 'view', 'Resolve the authorized learner, relationship, and school-year scope'],
  ['health', '/attendance', 'manage', 'Select date and scheduled period'],
  ['family', '/settings/profile', 'account', 'Review the signed-in account and active work mode'],
  ['teacher', '/settings/profile', 'manage', 'Load your own account'],
  ['gpta_treasurer_designate', '/about', 'manage', 'Find the release in the changelog'],
])('%s at %s: %s', (id, route, mode, firstStep) => {
  // Mode and steps do not depend on whether the role is shown the module.
  const module = moduleAt(route);
  expect(roleModuleMode(roleOf(id), module)).toBe(mode);
  expect(roleModuleSteps(roleOf(id), module)).toHaveLength(3);
  expect(roleModuleSteps(roleOf(id), module)[0]).toBe(firstStep);
});

test('a report card that is only viewed is named in its steps', () => {
  expect(roleModuleSteps(roleOf('student'), moduleAt('/reports/sf9'))[1]).toBe(
    'Review the available sf9 report card records',
  );
  expect(areasOfRole(undefined, moduleCatalogue)).toEqual([]);
});
