/*
 * Checks which role label, name and first detail sentence an account leads to, with a null account
 * standing for a visitor. Each row's fragment is laid over a base user and run through
 * rolePrivacyContext, so choosing the role field, normalizing it and looking up the sentences are
 * tested together. The rows differ mainly in where the role is found and in which of the text
 * groups it must end.
 */
import { expect, test } from 'vitest';
import type { AuthUser } from '@/app/session/types';
import { rolePrivacyContext } from './rolePrivacyContext';

// The adviser row proves that a work mode outranks the role, and the record row that the name
// inside a role record outranks role_name. The constructor row guards against reading a member
// that every plain object inherits as if it were an entry of the table.
test.each<[string, object | null, string, string]>([
  ['a visitor', null, 'public visitor', 'Access is limited'],
  ['a learner', { role: 'student' }, 'student', 'Student access'],
  ['a guardian', { user_type: 'guardian' }, 'guardian', 'Family access'],
  [
    'an adviser in that function',
    { role: 'parent', active_work_mode: 'class_adviser' },
    'class adviser',
    'Teaching access',
  ],
  ['a role with capitals', { role: 'Head-Teacher' }, 'head teacher', 'Teaching access'],
  ['a role record', { role: { name: 'Admin' }, role_name: 'nurse' }, 'admin', 'Administrative access'],
  ['an office', { role: 'registrar' }, 'registrar', 'Access is limited'],
  ['a role named like a part of the language', { role: 'constructor' }, 'constructor', 'Access is limited'],
])('%s', (_who, account, roleLabel, start) => {
  // A null account stays null, so the visitor row really passes null. The fragment is spread last
  // and could replace the base fields; the cast is needed because the rows type it only as object.
  const user = account && ({ id: 1, name: 'Ana Cruz', ...account } as AuthUser);
  const context = rolePrivacyContext(user);
  expect(context).toMatchObject({ roleLabel, name: user ? 'Ana Cruz' : 'Public legal reference' });
  // The comparison minds capitals: "Access is limited" with a capital A occurs in the general text
  // only, while the others say "access is limited" after a first word. That is how a fall back to
  // the general text is told apart.
  expect(context.details[0]).toContain(start);
});
