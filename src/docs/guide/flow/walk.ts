import { documentedRoles } from '../catalogue/documentedRoles';
import { moduleCatalogue } from '../catalogue/moduleCatalogue';
import { areasOfRole } from '../catalogue/projection';

/** The choices that lead through the chart, from its start on. Each follows from those before it. */
export type Walk = {
  entry?: 'login' | 'register';
  registration?: 'student' | 'teacher';
  validation?: 'valid' | 'invalid';
  review?: 'approved' | 'rejected';
  login?: 'success' | 'failed';
  role?: string;
  area?: string;
  module?: string;
  /** The last step that is revealed, from 0. */
  step?: number;
};

const order = [
  'entry',
  'registration',
  'validation',
  'review',
  'login',
  'role',
  'area',
  'module',
  'step',
] as const satisfies (keyof Walk)[];

/** Every choice starts a new branch: what was chosen after it is gone, and so is its own value without a new one. */
export function choose<Name extends keyof Walk>(walk: Walk, name: Name, value?: Walk[Name]): Walk {
  const before = order.slice(0, order.indexOf(name)).filter((choice) => walk[choice] !== undefined);
  const kept = Object.fromEntries(before.map((choice) => [choice, walk[choice]]));
  return value === undefined ? kept : { ...kept, [name]: value };
}

/** Takes back the last choice, and of the steps one at a time. */
export function removeLast(walk: Walk): Walk {
  const last = order.findLast((name) => walk[name] !== undefined);
  if (!last) return walk;
  return choose(walk, last, last === 'step' && walk.step ? walk.step - 1 : undefined);
}

export const registrationTitles = {
  student: 'Student registration',
  teacher: 'School staff registration',
};

/** What the chosen ids stand for. */
export function placesOf({ role: roleId, area: areaId, module: moduleId }: Walk) {
  const role = documentedRoles.find(({ id }) => id === roleId);
  const areas = areasOfRole(role, moduleCatalogue);
  const area = areas.find(({ id }) => id === areaId);
  const module = area?.modules.find(({ id }) => id === moduleId);
  return { role, areas, area, module };
}

const names = {
  entry: { login: 'Sign in', register: 'Register' },
  login: { success: 'Authenticated', failed: 'Login failed' },
  validation: { valid: 'Validated', invalid: 'Validation failed' },
  review: { approved: 'Approved', rejected: 'Rejected' },
};

export function pathOf(walk: Walk): string[] {
  const { entry, login, registration, validation, review } = walk;
  const { role, area, module } = placesOf(walk);
  return [
    'Start',
    entry && names.entry[entry],
    login && names.login[login],
    registration && registrationTitles[registration],
    validation && names.validation[validation],
    review && names.review[review],
    role?.title,
    area?.title,
    module?.title,
  ].filter((name) => name !== undefined);
}
