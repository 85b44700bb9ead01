/*
 * Brings roles, which arrive as texts, records, lists or flag maps, into one slug form and answers
 * questions about them. Values pass through toList and then a normaliser before they are compared
 * with the fixed sets. Some questions go by user and context together, others by the user alone,
 * so their answers can differ for the same person.
 */
import type { AuthUser } from '@/app/session/types';
import type { SchoolContext } from './types';

const words = (text: string) => text.split(' ');

/**
 * Entries must be in the form slugOf produces, lower case with underscores, or they never match.
 * Keep single spaces between them: a double one would add an empty slug, which a user without a
 * role would match.
 */
export const roleSets = {
  classProgramViewers: words(
    'superadmin admin psds principal head_teacher registrar glc admin_officer nurse guidance_counselor disciplinarian disbursing_officer admin_assistant teacher emcee parent guardian student master_teacher',
  ),
  academicStaff: words('superadmin admin psds principal head_teacher glc admin_officer registrar'),
  familyLinksViewers: words(
    'superadmin admin psds principal head_teacher registrar teacher adviser class_adviser student parent guardian',
  ),
  family: words('parent guardian'),
  teacherType: words('teacher subject_teacher adviser class_adviser advuser'),
  advisers: words('adviser class_adviser advuser'),
  sf4Viewers: words('superadmin admin principal'),
  guidance: words('guidance_counselor disciplinarian principal'),
};

/** The server sends a list or a record of flags for the same thing; one value alone counts as a list of one. */
export function toList(value: unknown): unknown[] {
  // Arrays must leave before the object branch, which would return their indexes instead of their
  // values.
  if (Array.isArray(value)) return value;
  if (!value) return [];
  if (typeof value !== 'object') return [value];
  return Object.entries(value)
    .filter(([, flag]) => flag)
    .map(([key]) => key);
}

type NamedRole = { slug?: unknown; name?: unknown; code?: unknown };

const isRecord = (value: unknown): value is NamedRole => typeof value === 'object' && value !== null;

/**
 * 'Head Teacher' and 'head-teacher' both give 'head_teacher'; null and undefined give an empty
 * text, which callers can filter out.
 */
function slugOf(value: unknown): string {
  return String(value ?? '')
    .trim()
    .toLowerCase()
    .replace(/[\s-]+/g, '_');
}

export function normalizeRoleSlug(value: unknown): string {
  return slugOf(isRecord(value) ? (value.slug ?? value.name ?? value.code) : value);
}

export function primaryRole(user: AuthUser | null, context: SchoolContext): string {
  // The context's role goes before the user's own fields. An empty text there still counts as
  // given and ends the search.
  return normalizeRoleSlug(context.role ?? user?.role ?? user?.role_name ?? user?.user_type);
}

export function allRoles(user: AuthUser | null, context: SchoolContext, primary: string): string[] {
  const known = context.roles as { all?: unknown } | null | undefined;
  // The nested list is tried first; otherwise a { primary, all } record would be read as flags and
  // yield the roles 'primary' and 'all'.
  const held = Array.isArray(known?.all) ? known.all : toList(known);
  const slugs = [primary, ...toList(user?.roles), ...held].map(normalizeRoleSlug);
  // Slugs are already normalised here, so 'Teacher' and 'teacher' merge. The Set keeps first
  // positions, which leaves a non-empty primary role in front.
  return [...new Set(slugs)].filter(Boolean);
}

export function studentIdOf(user: AuthUser | null): number | null {
  const value = user?.student_id;
  // Only plain digits without a leading zero are converted: '42' gives 42, while '042' stays a
  // text and ends as null. Digits too long to be held exactly fail the safe-integer test.
  const id = typeof value === 'string' && /^[1-9]\d*$/.test(value) ? Number(value) : value;
  return typeof id === 'number' && Number.isSafeInteger(id) && id > 0 ? id : null;
}

export function isAdministrator(user: AuthUser | null): boolean {
  const held = [user?.role, user?.role_name, user?.user_type, ...toList(user?.roles)];
  // Unlike normalizeRoleSlug, an empty slug in a record falls through to its name or code.
  return held
    .map((role) => slugOf(isRecord(role) ? role.slug || role.name || role.code : role))
    .some((slug) => slug === 'admin' || slug === 'superadmin');
}

const teachingRoles = ['teacher', 'adviser', 'class_adviser'];
const schoolHeads = ['superadmin', 'admin', 'principal'];

/** A user with classes of their own; school heads are left out, whatever else they hold. */
export function isTeachingUser(user: AuthUser): boolean {
  const role = normalizeRoleSlug(user.role);
  // Has to come before the teacher_id test, or a principal with a teacher record would pass.
  if (schoolHeads.includes(role)) return false;
  const held = [role, ...toList(user.roles).map(normalizeRoleSlug)];
  return Boolean(user.teacher_id) || held.some((slug) => teachingRoles.includes(slug));
}
