/*
 * Runs raw replies through the normalizer and then asks for the notes of several users, so the
 * cleaning of role names and the choice of notes are tested together.
 */
import { expect, test } from 'vitest';
import { normalizeReleaseManifest } from './manifest';
import { releaseNotesForRoles } from './roleNotes';

/**
 * 'Teachers' becomes the slug teachers, which is no audience, so only the superadmin gets its
 * note; the empty text beside 'Scores.' is dropped.
 */
const manifest = normalizeReleaseManifest({
  policy: {
    notes: 'Faster pages.',
    role_notes: {
      Public: 'For all.',
      teacher: ['Scores.', ''],
      Teachers: 'Nobody reads this.',
      nurse: 'Care.',
    },
  },
});

test.each([
  [{ id: 1, role: 'Subject Teacher' }, ['For all.', 'Scores.']],
  [{ id: 1, roles: [{ slug: 'school-nurse' }] }, ['For all.', 'Care.']],
  [{ id: 1, role: 'superadmin' }, ['For all.', 'Scores.', 'Nobody reads this.', 'Care.']],
  [null, ['For all.']],
])('%j reads %j', (user, notes) => {
  expect(releaseNotesForRoles(manifest, user)).toEqual(notes);
});

test('without notes for roles everyone reads the general ones', () => {
  const general = normalizeReleaseManifest({ release_notes: 'Faster pages.' });
  expect(releaseNotesForRoles(general, null)).toEqual(['Faster pages.']);
});
