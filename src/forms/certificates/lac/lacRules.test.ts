/*
 * Checks the rules for keys, filters and profile addresses against one small set of certificates.
 * The filter cases name the expected items by their position in that set, so its order is part of
 * the tests.
 */
import { expect, test } from 'vitest';
import type { LacItem } from '../records';
import { filterLacCertificates, lacCertificateKey, profileAddress } from './lacRules';

/**
 * The first three share a teacher and have no serial number. The first also lacks a type, which
 * makes it the case for the participation default.
 */
const items: LacItem[] = [
  { id: 1, name: 'Ana Abad', position: 'Teacher III', can_download: true },
  { id: 1, name: 'Ana Abad', certificate_type: 'facilitator', session_id: 4, can_download: false },
  { id: 1, name: 'Ana Abad', certificate_type: 'facilitator', session_id: 5, can_download: false },
  {
    id: 2,
    name: 'Ben Cruz',
    certificate_type: 'participation',
    topic: 'Tiered tasks',
    can_download: true,
    eligibility_overridden: true,
    certificate: { serial_number: 'LAC-2' },
  },
];

test('certificates that wait for their numbers are told apart, also those of one teacher', () => {
  // The keys are 1-participation-, 1-facilitator-4, 1-facilitator-5 and LAC-2.
  const keys = items.map(lacCertificateKey);
  expect(new Set(keys).size).toBe(4);
  expect(keys[3]).toBe('LAC-2');
});

test.each([
  [{ search: ' TASKS ben' }, [3]],
  [{ search: 'participation' }, [0, 3]],
  [{ type: 'facilitator' }, [1, 2]],
  [{ eligibility: 'standard' }, [0, 1, 2]],
  [{ eligibility: 'override' }, [3]],
  [{ eligibility: 'pending' }, [1, 2]],
])('%j keeps %j', (filter, kept) => {
  // Each case overrides only its own field of a filter that keeps everything. Looking positions up
  // with indexOf works because filtering returns the same objects, not copies.
  const found = filterLacCertificates(items, { search: '', type: 'all', eligibility: 'all', ...filter });
  expect(found.map((item) => items.indexOf(item))).toEqual(kept);
});

// The first case lacks two things and shows that height goes before the picture.
test.each([
  [['profile picture', 'height'], 'health'],
  [['profile picture'], 'photo'],
  [['employee number'], 'profile'],
])('who lacks %j is led to %s', (missing, tab) => {
  expect(profileAddress(missing)).toBe(`/settings/profile?tab=${tab}`);
});
