/*
 * Checks how a teacher's role and status read and which profile fields count as missing. A case
 * lays a few fields over a minimal teacher, and the completion cases pass the resulting field list
 * through completionSummary and compare labels.
 */
import { expect, test } from 'vitest';
import { completionSummary } from '@/app/ui/completion';
import type { TeacherProfile } from '../records';
import { completionFields, roleText, statusText } from './teacherProfile';

const teacher = (details: Partial<TeacherProfile>): TeacherProfile => ({
  id: 1,
  firstname: 'Tala',
  lastname: 'Lakan',
  sections: [],
  subject_areas: [],
  ...details,
});
const missing = (details: Partial<TeacherProfile>) =>
  completionSummary(completionFields(teacher(details))).missing.map(({ label }) => label);

test.each([
  [{ is_active: false }, 'Teacher', 'Inactive'],
  [{ is_active: 1, position: 'Teacher II', designation: 'Teacher II' }, 'Teacher II', 'Active'],
  [{ employment_status: 'retired', designation: 'Adviser' }, 'Teacher · Adviser', 'Retired'],
] as const)('%j reads "%s", "%s"', (details, role, status) => {
  expect(roleText(teacher(details))).toBe(role);
  expect(statusText(teacher(details))).toBe(status);
});

test('what the record leaves out is not missing, what it carries empty is', () => {
  // With no key for email, sex or designation, those fields are hidden instead of missing. The
  // photo has no such condition, so it needs the flag here and is reported in the next case.
  expect(missing({ position: 'Teacher I', is_active: 1, profile_photo_ready: true })).toEqual([]);
  expect(missing({ position: 'Teacher I', is_active: 1, contact_number: '' })).toEqual([
    'profile photo',
    'contact number',
  ]);
});

test.each([
  ['Undergraduate', 1],
  ['Masters', 2],
  ['Doctorate', 3],
])('%s counts %i degrees', (highest_education, degrees) => {
  // The empty list still carries its key, which makes degree fields visible while none is
  // complete. A Masters shows the undergraduate and master's fields, so 2; a Doctorate adds the
  // third.
  const details = { highest_education, education_credentials: [] };
  expect(missing(details).filter((label) => label.includes('degree'))).toHaveLength(degrees);
});
