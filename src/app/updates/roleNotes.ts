/*
 * Picks the release notes that suit a user. The user's roles become slugs, the slugs select
 * audiences, and the audiences serve as keys into the manifest's roleNotes; the general notes
 * stand in when that yields nothing.
 */
import type { AuthUser } from '@/app/session/types';
import { type ReleaseManifest, slug } from './manifest';

const managers = ['superadmin', 'super_admin', 'admin', 'administrator'];

/** Whose words of a role make them read the notes of an audience. */
const audiences: [audience: string, words: string[]][] = [
  ['student', ['student', 'learner']],
  ['family', ['parent', 'guardian', 'family']],
  ['nurse', ['nurse', 'school_nurse', 'health']],
  ['principal', ['principal', 'school_head', 'head_teacher']],
  ['adviser', ['adviser', 'advisor', 'class_adviser']],
  ['teacher', ['teacher', 'subject_teacher', 'head_teacher']],
];

type RoleRecord = { slug?: string; name?: string; role?: string };

/**
 * Roles may come as one value or a list, of texts or records. A missing one becomes '' in slug and
 * is filtered out.
 */
function wordsOf(user: Partial<AuthUser> & { type?: string }): string[] {
  const held = [user.roles ?? []].flat() as (string | RoleRecord)[];
  const names = held.map((role) => (typeof role === 'string' ? role : role.slug || role.name || role.role));
  return [user.role, user.role_name, user.user_type, user.type, ...names].map(slug).filter(Boolean);
}

/** What is new for this user; all of it for who manages the system. */
export function releaseNotesForRoles(
  manifest: ReleaseManifest | null,
  user: Partial<AuthUser> | null,
): string[] {
  const { notes = '', roleNotes = {} } = manifest?.policy ?? {};
  const general = notes ? [notes] : [];
  const all = Object.values(roleNotes).flat();
  if (all.length === 0) return general;
  const words = wordsOf(user ?? {});
  if (words.some((word) => managers.includes(word))) return [...new Set(all)];
  // Whole slugs are compared: head_teacher reads as principal and as teacher, while
  // assistant_teacher matches neither.
  const own = audiences.filter(([, names]) => names.some((name) => words.includes(name)));
  const read = ['public', 'general', ...own.map(([audience]) => audience)].flatMap(
    (audience) => roleNotes[audience] ?? [],
  );
  // The Set drops a note that was written for two of the user's audiences.
  return read.length > 0 ? [...new Set(read)] : general;
}
