import { expect, test } from 'vitest';
import type { SelfAttendanceStatus } from './api';
import { settledLabel } from './checkInCard';

test.each<[string, Partial<SelfAttendanceStatus>]>([
  ['No class today', { reason: 'no_class_day', eligible: true, request: { status: 'pending' } }],
  ['Finishing verification', { request: { status: 'pending' }, eligible: true, already_recorded: true }],
  ['Already recorded', { reason: 'already_recorded' }],
  ['Already recorded', { already_recorded: true }],
  ['', { eligible: true, request: { status: 'rejected' } }],
])('%j for %j', (label, status) => {
  expect(settledLabel({ date: '2026-10-05', eligible: false, ...status })).toBe(label);
});
