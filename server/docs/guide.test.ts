/*
 * Holds the guide's module catalogue against the menu that real accounts get. Each case signs in,
 * turns the answer of /context into a menu, and expects the role's routes missing there to be
 * exactly those for which furtherNeed has something to say. One school serves all cases.
 */
import { afterAll, expect, test } from 'vitest';
import { buildAccess } from '../../src/app/access/buildAccess.ts';
import { visibleMenu } from '../../src/app/shell/featureVisible.ts';
import { documentedRoles } from '../../src/docs/guide/catalogue/documentedRoles.ts';
import { furtherNeed } from '../../src/docs/guide/catalogue/furtherNeeds.ts';
import { moduleCatalogue } from '../../src/docs/guide/catalogue/moduleCatalogue.ts';
import { areasOfRole } from '../../src/docs/guide/catalogue/projection.ts';
import { openTestSchool } from '../testSchool.ts';

const school = openTestSchool();
afterAll(() => school.server.close());

// First the role's id in the guide, then the user name that signs in; the two differ for some, as
// with family and parent.
test.each([
  ['student', 'learner'],
  ['beadle', 'beadle'],
  ['family', 'parent'],
  ['teacher', 'teacher'],
  ['adviser', 'adviser'],
  ['registrar', 'registrar'],
  ['librarian', 'librarian'],
  ['health', 'nurse'],
  ['guidance', 'guidance'],
  ['gpta_treasurer_designate', 'treasurer'],
  ['principal', 'principal'],
  ['superadmin', 'superadmin'],
])('the guide says which of the modules of a %s stay closed', async (id, username) => {
  const { data } = await (await school.signIn(username))('GET', '/context');
  const menu = visibleMenu(buildAccess(null, data), null).flatMap(({ items }) => items);
  const role = documentedRoles.find((one) => one.id === id);
  const routes = areasOfRole(role, moduleCatalogue).flatMap(({ modules }) =>
    modules.map(({ route }) => route),
  );
  const closed = routes.filter((route) => !menu.some(([path]) => path === route));
  // Both lists are filtered from the same routes and so share their order. A need noted for an
  // open module fails here just as a closed module without one does.
  expect(routes.filter((route) => furtherNeed(id, route))).toEqual(closed);
});
