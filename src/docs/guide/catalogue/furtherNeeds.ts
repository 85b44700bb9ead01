type Need = {
  /** Follows "opens". */
  text: string;
  roles: readonly string[];
  routes: readonly string[];
};

/** What the guide shows to a role, though its pages stay closed to an account that has only this role. */
const needs: readonly Need[] = [
  {
    text: 'only with an advisory section.',
    roles: ['teacher'],
    routes: ['/attendance/beadles', '/health', '/health/services'],
  },
  {
    text: 'only to health personnel and school heads.',
    roles: ['adviser'],
    routes: ['/health/medicines', '/health/settings'],
  },
  {
    text: 'only to health personnel, school heads and advisers.',
    roles: ['guidance'],
    routes: ['/health'],
  },
  {
    text: 'only to school heads and administrators.',
    roles: ['adviser'],
    routes: ['/reports/sf4'],
  },
  {
    text: 'only to parents and guardians.',
    roles: ['adviser', 'health', 'principal', 'admin', 'superadmin'],
    routes: ['/family/children'],
  },
];

export const furtherNeed = (roleId: string, route: string): string | undefined =>
  needs.find(({ roles, routes }) => roles.includes(roleId) && routes.includes(route))?.text;
