/*
 * Pins down the pure helpers of the editor module: which editor a finding opens, which address
 * leads to a linked module and how a learner's name is taken from a finding. No request is made,
 * since the functions tested work on the finding's fields alone.
 */
import { expect, test } from 'vitest';
import type { DataQualityFinding } from '../../dataQuality';
import { editorKind, learnerNameOf, moduleAddress } from './editor';

// The attendance rows show that both a learner's profile and a date are needed; with either
// missing, the finding falls back to the review. The medicine row shows that a category beginning
// with `health_` is not enough for the health editor.
test.each([
  ['health_term_2', '/health?student=7&term=2', 'health'],
  ['health_medicine_inventory', '/health/medicines', 'review'],
  ['attendance_consistency', '/students/7?date=2026-10-05', 'attendance'],
  ['attendance_consistency', '/students/7', 'review'],
  ['attendance_consistency', '/attendance?date=2026-10-05', 'review'],
  ['teacher_loads', '/class-program', 'teacher_load'],
  ['learner_records', '/students/7', 'review'],
])('a finding of %s at %s opens the editor for %s', (category, path, kind) => {
  expect(editorKind({ category, path })).toBe(kind);
});

test('a module is opened with what the finding is about', () => {
  // The cast allows a finding with just the two fields that `moduleAddress` reads.
  const finding = (path: string, section_id?: number) => ({ path, section_id }) as DataQualityFinding;
  expect(moduleAddress('/attendance', finding('/students/7?date=2026-10-05', 3))).toBe(
    '/attendance?section_id=3&student=7&date=2026-10-05',
  );
  expect(moduleAddress('/health', finding('/health?student=7&term=2'))).toBe('/health?student=7&term=2');
  expect(moduleAddress('/sections', finding('/sections'))).toBe('/sections');
});

// Only a date at the end is cut off; a class behind the same dot stays part of the name.
test.each([
  ['Cruz, Ana · 2026-10-05', 'Cruz, Ana'],
  ['Cruz, Ana · English 8', 'Cruz, Ana · English 8'],
])('%s is about %s', (entity, name) => {
  expect(learnerNameOf({ entity } as DataQualityFinding)).toBe(name);
});
