/*
 * Decides which modules of the catalogue a role is shown, in which mode, and with which steps.
 * Visibility and mode are separate questions: areasOfRole filters by the first, while
 * roleModuleSteps chooses its text by the second. Both rest on the short lists of role ids and
 * routes kept here.
 */
import type { DocumentedRole } from './documentedRoles';
import type { CatalogueModule, OperationalArea } from './moduleCatalogue';

/** What the guide shows of the catalogue to a role. It teaches; it neither grants nor denies anything. */

export type ModuleMode = 'view' | 'input' | 'account' | 'manage';

export const roleModeLabels: Record<ModuleMode, string> = {
  view: 'View only',
  input: 'Personal learner input',
  account: 'Own account update',
  manage: 'Authorized management',
};

/**
 * Checked before anything a role lists for itself, so these routes ignore its groups, its routes
 * and even its all flag.
 */
export const officialFormRoutes: ReadonlySet<string> = new Set([
  '/attendance/sf2',
  '/reports/sf4',
  '/reports/sf3',
  '/reports/sf9',
  '/reports/sf9b',
  '/reports/sf10',
  '/certificates/attendance',
]);

export const learnerInputSteps: Record<string, readonly string[]> = {
  '/attendance': [
    'Open the current scheduled period',
    'Complete the required selfie, liveness, and location checks',
    'Submit only the signed-in learner attendance status',
  ],
  '/library/borrowing': [
    'Choose an available title for the signed-in learner',
    'Submit or acknowledge the learner borrowing request',
    'Request return of the learner loan for staff verification',
  ],
  '/inventory/transactions': [
    'Choose available equipment for the scheduled class',
    'Submit the signed-in learner borrowing request',
    'Request return of the learner item for custodian verification',
  ],
};

/**
 * Taken from the keys above, so a route cannot be in input mode without having steps.
 */
export const learnerInputRoutes: ReadonlySet<string> = new Set(Object.keys(learnerInputSteps));

/**
 * Replaces the learner steps at '/attendance' for a beadle, who also takes the attendance of
 * others.
 */
const beadleSteps = [
  'Complete the beadle learner self-attendance checks',
  'Open only the assigned section or subsection roster',
  'Submit delegated attendance within the active schedule window',
];

const accountSteps = [
  'Review the signed-in account and active work mode',
  'Update only permitted personal or security fields',
  'Confirm the account change without altering learner records',
];

const learners = ['student', 'beadle'];
const families = [...learners, 'family'];
const formKeepers = ['adviser', 'principal', 'admin', 'superadmin'];

type Role = DocumentedRole | undefined;

/**
 * The order of the checks matters, since the two exceptions must come before the general rule. A
 * student is shown '/reports/sf9' but no other official form, and a family none of them.
 */
export function isModuleVisibleToRole(
  role: Role,
  area: OperationalArea,
  { route }: CatalogueModule,
): boolean {
  if (!role) return false;
  if (officialFormRoutes.has(route)) {
    return formKeepers.includes(role.id) || (route === '/reports/sf9' && learners.includes(role.id));
  }
  if (route === '/class-record' && families.includes(role.id)) return false;
  return Boolean(role.all || role.groups?.includes(area.id) || role.routes?.includes(route));
}

/**
 * Roles outside the families manage whatever they open. For the rest, the profile comes first,
 * then learner input: a student at '/library/borrowing' has input, a family there only view.
 */
export function roleModuleMode(role: Role, module: CatalogueModule | undefined): ModuleMode {
  if (!role || !module) return 'view';
  if (!families.includes(role.id)) return 'manage';
  if (module.route === '/settings/profile') return 'account';
  return learners.includes(role.id) && learnerInputRoutes.has(module.route) ? 'input' : 'view';
}

export function roleModuleSteps(role: Role, module: CatalogueModule): readonly string[] {
  switch (roleModuleMode(role, module)) {
    case 'account':
      return accountSteps;
    case 'input':
      return role?.id === 'beadle' && module.route === '/attendance'
        ? beadleSteps
        : (learnerInputSteps[module.route] ?? []);
    // Also reached without a role, since the mode then falls back to view.
    case 'view':
      return [
        'Resolve the authorized learner, relationship, and school-year scope',
        `Review the available ${module.title.toLowerCase()} records`,
        'Leave the school record unchanged and return to the workspace',
      ];
    case 'manage':
      return module.steps;
  }
}

/** The areas with what the role is shown of them; an area without anything is left out. */
export function areasOfRole(role: Role, areas: readonly OperationalArea[]): OperationalArea[] {
  // Each area is copied before its modules are replaced, so the shared catalogue stays complete
  // for the next role.
  return areas
    .map((area) => ({
      ...area,
      modules: area.modules.filter((module) => isModuleVisibleToRole(role, area, module)),
    }))
    .filter(({ modules }) => modules.length > 0);
}

export const countRoleModules = (role: Role, areas: readonly OperationalArea[]): number =>
  areasOfRole(role, areas).reduce((sum, { modules }) => sum + modules.length, 0);
