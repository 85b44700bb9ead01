/*
 * Pins down which access flags `buildAccess` derives from a signed-in user and the school context,
 * mostly through one table of named cases. Smaller tables cover what counts as a learner id, how
 * role names are normalized, and who is an administrator or a teaching user.
 */
import { expect, test } from 'vitest';
import type { AuthUser } from '@/app/session/types';
import { buildAccess } from './buildAccess';
import { isAdministrator, isTeachingUser, normalizeRoleSlug } from './roles';
import type { AccessFlags, SchoolContext } from './types';

/**
 * Title, user, context and the flags that matter to the case. The user has no id here because the
 * test adds one.
 */
type Case = [string, Omit<AuthUser, 'id'> | null, SchoolContext, Partial<AccessFlags>];

/**
 * Several cases pin down who wins when sources disagree. A viewer mode from the server beats the
 * role, and an unknown one turns learner, family and staff all off. The primary role of the
 * context replaces the user's own, so `nurse` is gone from the merged list, while `class_adviser`
 * from the user's list stays. Of the linked ids '7', 0, 'x' and 9, only 7 and 9 remain, as
 * numbers.
 */
const cases: Case[] = [
  ['nobody', null, {}, { role: '', roles: [], roleLabel: 'Nimbra User', viewerMode: 'staff', isStaff: true }],
  [
    'a learner known by the sign-in only',
    { role: 'Student', student_id: '42' },
    {},
    { role: 'student', isStudent: true, canViewMyChildren: false, studentId: 42, canViewOwnAttendance: true },
  ],
  [
    'a learner who is also a parent',
    { role: 'student', roles: ['parent'] },
    {},
    { isStudent: true, isFamily: false, canViewMyChildren: true },
  ],
  [
    'a role that the server overrules',
    { role: 'student' },
    { tavrel: { viewer_mode: 'family' } },
    { isStudent: false, isFamily: true },
  ],
  [
    'a viewer mode that this client does not know',
    { role: 'student' },
    { tavrel: { viewer_mode: 'visitor' } },
    { isStudent: false, isFamily: false, isStaff: false },
  ],
  [
    'capabilities as flags, in capitals, from several places',
    { role: 'student', permissions: ['Inventory.Self.Borrow'] },
    {
      capabilities: { 'inventory.read': true, 'inventory.write': false },
      inventory: { capabilities: ['INVENTORY.REPORTS'] },
      tavrel: { capabilities: ['payments.read'] },
    },
    {
      canViewInventory: true,
      canManageInventory: false,
      canViewReports: true,
      canViewPayments: true,
      canSelfBorrow: true,
    },
  ],
  [
    'self-borrowing without being a learner',
    { role: 'teacher' },
    { capabilities: ['inventory.self.borrow'] },
    { canSelfBorrow: false },
  ],
  [
    'a teacher with an advisory section',
    { role: 'teacher' },
    { advisory_sections: [{ id: 3 }] },
    {
      isAdviser: true,
      canViewAdviser: true,
      canViewAnecdotal: true,
      roleLabel: 'Class Adviser / Subject Teacher',
    },
  ],
  [
    'a principal with an advisory section',
    null,
    { role: 'principal', sections_advised: [3] },
    { isAdviser: true, roleLabel: 'Principal', canViewSf4: true, isGuidance: true },
  ],
  [
    'a head teacher who shows the subject teacher dashboard',
    null,
    { role: { slug: 'Head-Teacher' }, teacher: { dashboard_modes: 'Subject Teacher' } },
    { role: 'head_teacher', roleLabel: 'Head Teacher', canViewTeacher: true, canViewSf4: false },
  ],
  [
    'roles from everywhere, each once',
    { role: 'nurse', roles: [{ name: 'Class Adviser' }] },
    { role: 'teacher', roles: { primary: 'teacher', all: ['teacher', 'emcee'] } },
    { roles: ['teacher', 'class_adviser', 'emcee'] },
  ],
  [
    'linked learners with things that are no ids',
    { role: 'parent' },
    { tavrel: { linked_student_ids: ['7', 0, 'x', 9], linked_student_count: 2, beadle_section_ids: [1] } },
    { linkedStudentIds: [7, 9], linkedStudentCount: 2, isBeadle: true },
  ],
];

test.each(cases)('%s', (_name, user, context, expected) => {
  // A null user stays null instead of becoming an object with just an id. Flags that a case
  // doesn't name aren't compared, but a list must match in full, so one extra role fails.
  expect(buildAccess(user && { id: 1, ...user }, context)).toMatchObject(expected);
});

test.each([42, '42'])('%j is a learner id', (student_id) => {
  expect(buildAccess({ id: 1, student_id }, {}).studentId).toBe(42);
});

// Only a positive whole number in its plain form passes. 2 ** 60 lies beyond the integers that a
// JavaScript number holds exactly, so it could stand for a neighbouring id.
test.each(['042', '4.2', 0, -3, 2 ** 60, '', null])('%j is no learner id', (student_id) => {
  const access = buildAccess({ id: 1, role: 'student', student_id }, {});
  // The role is still `student`, so the missing id alone takes away the learner's own attendance.
  expect([access.studentId, access.canViewOwnAttendance]).toEqual([null, false]);
});

// Capitals, outer spaces, hyphens and repeated spaces all lead to the same slug, and an object may
// carry the role in `code`.
test.each(['Class Adviser', ' class-adviser ', { code: 'CLASS  ADVISER' }])(
  '%j is a class adviser',
  (role) => {
    expect(normalizeRoleSlug(role)).toBe('class_adviser');
  },
);

// `user_type` counts even beside another role. In a map of roles only a true value grants one, and
// an empty slug gives way to the name.
test.each([
  [{ role: 'teacher', user_type: 'Admin' }, true],
  [{ roles: { superadmin: true } }, true],
  [{ roles: { superadmin: false }, role: 'principal' }, false],
  [{ roles: [{ slug: '', name: 'Superadmin' }] }, true],
])('%j: administrator %j', (user, expected) => {
  expect(isAdministrator({ id: 1, ...user })).toBe(expected);
});

// A teacher id or an adviser role is enough beside another job, but a principal doesn't count as
// teaching even with both a teacher role and a teacher id.
test.each([
  [{ role: 'nurse', teacher_id: 4 }, true],
  [{ role: 'registrar', roles: ['adviser'] }, true],
  [{ role: 'principal', roles: ['teacher'], teacher_id: 4 }, false],
  [{ role: 'parent' }, false],
])('%j: teaches %j', (user, expected) => {
  expect(isTeachingUser({ id: 1, ...user })).toBe(expected);
});
