import { dateLabel } from '@/app/dates/calendarDates';
import type {
  AccountFields,
  AccountKind,
  AccountRecord,
  LikelyLearner,
  RegistrationRequest,
  RoleChoice,
} from './records';

export const accountKindLabels: Record<AccountKind, string> = {
  learner: 'Learner',
  family: 'Parent / guardian',
  staff: 'School staff',
  system: 'System / unlinked',
};

type Status = Pick<AccountRecord, 'is_active' | 'left'>;

/** Whoever has left stays out, whatever the office has ticked. */
export const opensForOwner = ({ is_active, left }: Status) => is_active && (!left || left.is_parent);

export function accountStatus(account: Status): string {
  const { left } = account;
  if (!left) return account.is_active ? 'Active' : 'Inactive';
  const since = left.on ? `Left on ${dateLabel(left.on)}` : 'Has left';
  return opensForOwner(account) ? `${since}, active as a parent` : since;
}

/** Whoever has one of these roles has no other. */
export const identityLockedRoles = ['student', 'parent', 'guardian'];

export const accountFilters = {
  q: '',
  role: '',
  identity_type: '',
  status: 'active',
  school_id: '',
  per_page: '25',
  sort: 'name',
  direction: 'asc',
};
export type AccountFilters = typeof accountFilters;

/** As the columns of the list stand. */
export const accountSorts = ['name', 'username', 'identity_type', 'role', 'school', 'status'];

export const accountFilterChoices = {
  identity_type: ['', ...Object.keys(accountKindLabels)],
  status: ['active', 'inactive', 'all'],
  per_page: ['10', '25', '50', '100'],
  sort: accountSorts,
  direction: ['asc', 'desc'],
};

export function sortedBy({ sort, direction }: AccountFilters, column: number) {
  const next = accountSorts[column] ?? 'name';
  return { sort: next, direction: next === sort && direction === 'asc' ? 'desc' : 'asc' };
}

export type NewAccount = AccountFields & { password: string; password_confirmation: string };

/** The school is the one whose accounts are listed, or the only one there is. */
export function newAccountTemplate(
  { school_id }: Pick<AccountFilters, 'school_id'>,
  schools: { id: number }[],
): NewAccount {
  const [only] = schools.length === 1 ? schools : [];
  return {
    username: '',
    email: '',
    firstname: '',
    middlename: '',
    lastname: '',
    suffix: '',
    password: '',
    password_confirmation: '',
    role: 'teacher',
    roles: ['teacher'],
    school_id: Number(school_id) || only?.id || null,
    is_active: true,
    position: '',
    grade_level_ids: [],
    section_ids: [],
  };
}

/** What a form edits of an account, and nothing else: the server compares what was shown with what is sent. */
export function editedFields({
  username,
  email,
  firstname,
  middlename,
  lastname,
  suffix,
  role,
  roles,
  school_id,
  is_active,
  position,
  grade_level_ids,
  section_ids,
}: AccountRecord): AccountFields {
  const person = { username, email, firstname, middlename, lastname, suffix, position };
  return { ...person, role, roles, school_id, is_active, grade_level_ids, section_ids };
}

type Roles = Pick<AccountFields, 'role' | 'roles'>;

export function withPrimaryRole(former: Roles, role: string): Roles {
  if (identityLockedRoles.includes(role)) return { role, roles: [role] };
  const others = former.roles.filter(
    (slug) => slug !== former.role && slug !== role && !identityLockedRoles.includes(slug),
  );
  return { role, roles: [role, ...others] };
}

export const withAdditionalRoles = ({ role }: Roles, chosen: string[]): Roles => ({
  role,
  roles: [...new Set([role, ...chosen])],
});

export const additionalRoleChoices = (roles: RoleChoice[], { role }: Roles) =>
  roles.filter(({ slug, assignable }) => assignable && slug !== role && !identityLockedRoles.includes(slug));

/** For the chart: how many accounts have which main role, in the order in which they are listed. */
export function accountsByRole(accounts: Pick<AccountRecord, 'role_label'>[]) {
  const totals = new Map<string, number>();
  for (const { role_label } of accounts) totals.set(role_label, (totals.get(role_label) ?? 0) + 1);
  return [...totals].map(([label, total]) => ({ label, total }));
}

const percent = (score: number) => `${Math.round(score * 100)}%`;

/** What the check of a live face has found: passed only with both scores. Empty when there was none. */
export function livenessText({ liveness }: RegistrationRequest['request_data']): string {
  if (!liveness) return '';
  const { liveness_score: live, antispoof_score: real } = liveness;
  if (typeof live !== 'number' || typeof real !== 'number') return 'Live face check incomplete';
  return `Live face passed · liveness ${percent(live)} · anti-spoof ${percent(real)}`;
}

export const learnerOnRecord = ({ full_name, section_name, lrn }: LikelyLearner) =>
  [full_name, section_name ?? 'in no class this year', lrn && `LRN ${lrn}`].filter(Boolean).join(' · ');

export const returnText = (name: string) => `${name} has left: approval enrolls the learner again`;

/** Which learner a registration is about, when someone on record has the same name and birthdate. */
export const learnerChoices = ({ likely_learners, full_name, username }: RegistrationRequest) => [
  ...likely_learners.map((learner) => ({
    value: String(learner.id),
    label: learnerOnRecord(learner),
    text: [
      'The LRN in the registration is mistyped. The one on record stays.',
      learner.enrolls_again && `${returnText(learner.full_name)}.`,
    ]
      .filter(Boolean)
      .join(' '),
  })),
  {
    value: 'new',
    label: 'Someone else',
    text: `Approval adds ${full_name} with the LRN ${username}.`,
  },
];
