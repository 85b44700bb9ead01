/*
 * Works out the name, the role label and the two sentences about access that a legal page can show
 * to its reader. The account is first reduced to one role slug, and that slug serves twice: with
 * spaces as the label, and as the key to the sentences. A slug is looked up in the table by its
 * exact name, then tried for a teaching word, and otherwise gets the general text. The sentences
 * only describe access; nothing here grants or refuses it.
 */
import { normalizeRoleSlug } from '@/app/access/roles';
import type { AuthUser } from '@/app/session/types';
import { displayName } from '@/app/ui/displayName';

/**
 * The pair has a fixed length, so details[0] and details[1] both exist for any role.
 */
type PrivacyContext = { name: string; roleLabel: string; details: readonly [string, string] };

/**
 * Shared by the parent and guardian entries, so both change together. Without "as const" this
 * would be a plain list of strings, which doesn't fit the pair that PrivacyContext asks for.
 */
const family = [
  'Family access is limited to learners formally linked to this account and the records released for parent or guardian use.',
  'Use linked learner information only for care, school coordination, and authorized educational support.',
] as const;

/**
 * The keys are compared with what normalizeRoleSlug returns, so a new entry must be written in
 * that form: "Admin" on an account finds the key admin. A role without an entry isn't an error, it
 * goes on to the teaching or general text.
 */
const details: Record<string, PrivacyContext['details']> = {
  superadmin: [
    'Administrative access includes account status, roles, settings, and audit records and must be used only for authorized school administration.',
    'Privileged access does not permit unrelated disclosure, personal use, or public posting of learner and family information.',
  ],
  admin: [
    'Administrative access is limited to the selected school, school year, assigned functions, and accountable school-record operations.',
    'Learner, family, personnel, device, and audit information must be disclosed only for an authorized educational purpose.',
  ],
  student: [
    'Student access is limited to your own authorized school records, attendance, learning progress, and available self-service actions.',
    "Do not photograph, forward, or publicly post another learner's personal or school information.",
  ],
  parent: family,
  guardian: family,
};

/**
 * Stands outside the table because it is chosen by a word within the slug, not by one exact name:
 * class adviser and head teacher both end here.
 */
const teaching = [
  'Teaching access is limited to assigned classes, advisory learners, current school scope, and records needed for instruction and learner support.',
  'Grades, attendance, behavior, family, and support information must remain inside authorized school workflows.',
] as const;

/**
 * The last resort, for visitors as well as for signed-in roles that have no text of their own,
 * such as registrar.
 */
const general = [
  'Access is limited to the current role, selected school and school year, assigned responsibilities, and linked records.',
  'Personal and school information may be used only for the authorized purpose shown in Nimbra and must not be disclosed elsewhere.',
] as const;

/**
 * The exact entry goes first, so a role with its own text keeps it even if its name should also
 * hold a teaching word.
 */
function detailsOf(role: string): PrivacyContext['details'] {
  // The role is free text from the account. Asking for an own property keeps a role named
  // "constructor" from fetching the function that details inherits from Object, which would then
  // be handed out in place of the two sentences.
  if (Object.hasOwn(details, role)) return details[role] ?? general;
  // The pattern isn't tied to the start or end, so a word before or after "teacher" or "adviser"
  // doesn't matter. It minds capitals and relies on the slug being in lower case.
  return /teacher|adviser/.test(role) ? teaching : general;
}

/** In which function the account is used at this moment. */
function roleOf(user: AuthUser | null): string {
  // Read as unknown because the role can arrive as plain text or as a record with a slug and a
  // name, and both have to be told apart at run time.
  const role = user?.role as unknown;
  // typeof null is "object" too, hence the second check. For text or a missing role the empty
  // object leaves slug and name undefined, and the choice below passes over them.
  const { slug, name } = typeof role === 'object' && role ? (role as Record<string, unknown>) : {};
  // Only real text goes on. A role record with neither slug nor name would otherwise count as
  // filled and reach the normalizer as an object.
  const text = typeof role === 'string' ? role : '';
  // The first filled field wins, and || skips empty strings as well as missing ones. The order
  // matters: a parent whose active_work_mode is class_adviser is described as an adviser, and {
  // name: 'Admin' } beats a role_name of nurse. A role given as plain text comes after role_name,
  // and user_type counts only when all else is empty.
  const known = user?.active_work_mode || slug || name || user?.role_name || text || user?.user_type;
  // The fallback takes the same way as a real role. It also serves an account in which none of
  // these fields is filled: that one is labelled a public visitor but still shown under its own
  // name.
  return normalizeRoleSlug(known || 'public visitor');
}

/** What this reader may see, and how it may be used. */
export function rolePrivacyContext(user: AuthUser | null): PrivacyContext {
  // Worked out once, so that label and sentences can't disagree. The underscores go only from the
  // label: class_adviser is shown as "class adviser", while detailsOf gets the slug itself.
  const role = roleOf(user);
  return {
    name: user ? displayName(user) : 'Public legal reference',
    roleLabel: role.replaceAll('_', ' '),
    details: detailsOf(role),
  };
}
