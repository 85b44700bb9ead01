/*
 * Describes the two attendance rules and hands each its half of what `gapsOf` finds. Both call it
 * separately with the same scope, and so share one remembered result.
 */
import { gapsOf } from './attendanceGaps.ts';
import type { Rule } from './rule.ts';

const roles = ['Subject teacher', 'Class adviser'];

export const attendanceRules: Rule[] = [
  {
    key: 'attendance',
    label: 'Attendance taken',
    domain: 'attendance',
    title: 'Periods without attendance',
    status: 'incomplete',
    severity: 'medium',
    reason: 'School Form 2 and every attendance rate leave out what was not marked.',
    source: 'class period',
    roles,
    action: 'Ask the teacher of the period who was there, and mark the class.',
    module: 'attendance',
    check: (scope) => gapsOf(scope).classes,
  },
  {
    key: 'attendance_consistency',
    label: 'Learners marked with their class',
    domain: 'attendance',
    title: 'Learner without a mark',
    status: 'needs_review',
    severity: 'medium',
    reason: 'A day with open periods can’t be counted as present or absent.',
    source: 'class period',
    roles,
    action: 'Ask the teacher of the period, and mark the learner.',
    module: 'attendance',
    // Covers only periods that pass as taken, so a period reported for the whole class doesn't
    // also bring a finding for each of its learners.
    check: (scope) => gapsOf(scope).learners,
  },
];
