/*
 * Checks the learners' camera test with one proof that just passes and variants that each spoil a
 * single part of it. Before each test a new school is opened, a learner signs in and the test mode
 * is switched on. Reusing the same proof within a test shows when it is used up: by a pass, and
 * not by a refusal.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

const path = '/tavrel/attendance/camera-test';
const location = { latitude: 14.2718, longitude: 121.4153, accuracy_meters: 12 };
/**
 * The similarity and the liveness score lie right at their limits: 0.5 and 0.55 pass, while 0.49
 * and 0.54 are refused below.
 */
const verification = {
  method: 'on_device_face_liveness_v1',
  challenge: 'face_centered',
  similarity: 0.5,
  liveness_score: 0.55,
  antispoof_score: 0.8,
  nonce: 'f2b0c4de-0000-4000-8000-000000000001',
  completed_at: '2026-10-06T01:05:00.000Z',
};

let school: ReturnType<typeof openTestSchool>;
let asLearner: Send;

/**
 * Without a WHERE this sets the mode for each boundary in the test database.
 */
const switchOn = (on: number) =>
  school.server.db.run('UPDATE school_boundaries SET camera_test_mode = ?', [on]);
const isSwitchedOn = async () => (await asLearner('GET', path)).data.enabled;

beforeEach(async () => {
  school = openTestSchool();
  asLearner = await school.signIn('learner');
  switchOn(1);
});
afterEach(() => school.server.close());

it('takes a proof once, and records no attendance', async () => {
  const marks = () => school.server.db.all('SELECT * FROM attendance_marks');
  const before = marks();
  expect(await asLearner('POST', path, { verification, location })).toMatchObject({
    status: 200,
    message: 'Camera test passed. No attendance was recorded.',
  });
  // The very same proof again: its nonce is known from the first pass, so it is refused.
  expect((await asLearner('POST', path, { verification, location })).status).toBe(422);
  expect(marks()).toEqual(before);
});

// Each case fails for one reason, and the unspoiled proof must then pass. For the place outside
// the school this also means that nothing of the refused request may stay stored, as its nonce is
// written before the place is checked.
it.each([
  ['another face', { verification: { ...verification, similarity: 0.49 }, location }],
  ['a picture of a face', { verification: { ...verification, antispoof_score: 0.54 }, location }],
  ['a face that is no living one', { verification: { ...verification, liveness_score: 0.54 }, location }],
  ['no proof', { location }],
  ['a place outside the school', { verification, location: { ...location, latitude: 14.3 } }],
  ['no place', { verification }],
])('refuses %s, and the proof stays good', async (_case, body) => {
  expect((await asLearner('POST', path, body)).status).toBe(422);
  expect((await asLearner('POST', path, { verification, location })).status).toBe(200);
});

it('is only for learners, and while the school has switched it on', async () => {
  expect(await isSwitchedOn()).toBe(true);
  expect((await (await school.signIn('parent'))('GET', path)).status).toBe(403);
  // Switched off, the GET route still answers, with enabled as false, whereas handing in a proof
  // is forbidden.
  switchOn(0);
  expect(await isSwitchedOn()).toBe(false);
  expect((await asLearner('POST', path, { verification, location })).status).toBe(403);
});
