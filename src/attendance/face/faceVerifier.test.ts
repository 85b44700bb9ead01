/*
 * Runs the verifier against a scripted engine and a fake clock, so a check that would last 45
 * seconds ends at once. Each test gives the frames the camera shows and what the engine finds on
 * the selfie. The helper returns the proof or the error, the reports made on the way and the
 * number of frames looked at.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DetectedFace, FaceEngine } from './faceEngine';
import { FaceVerifier, type VerificationProgress } from './faceVerifier';

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-10-06T01:05:00Z') }));
afterEach(() => void vi.useRealTimers());

/**
 * Empty objects are enough, since the engine below merely tells the selfie from the video by
 * identity.
 */
const selfie = {} as HTMLImageElement;
const video = {} as HTMLVideoElement;
const centered = ['facing center'];

type Frame = { faces: DetectedFace[]; seen?: string[] };
const learner: DetectedFace = { embedding: [1], mesh: [], live: 0.9, real: 0.8, faceScore: 0.7 };
const center: Frame = { faces: [learner], seen: centered };
const aside: Frame = { faces: [learner], seen: ['facing left'] };
const nobody: Frame = { faces: [] };
const two: Frame = { faces: [learner, learner], seen: centered };

type Given = { frames: Frame[]; onSelfie?: DetectedFace[]; similarity?: number; challenge?: string };

/** Shows the frames in turn, the last one from then on. */
async function verify({ frames, onSelfie = [learner], similarity = 0.734567, challenge }: Given) {
  const reports: VerificationProgress[] = [];
  let shown = 0;
  const engine: FaceEngine = {
    async detect(image) {
      if (image === selfie) return { face: onSelfie, gesture: [] };
      // Past the end of the script the last frame is repeated, so a single frame can stand for
      // someone holding still.
      const { faces, seen = [] } = frames[Math.min(shown, frames.length - 1)] ?? nobody;
      shown += 1;
      return { face: faces, gesture: seen.map((gesture) => ({ gesture })) };
    },
    match: { similarity: () => similarity },
  };
  // Both outcomes are handled before the clock moves, so a rejection during the wait is not
  // reported as unhandled.
  const result = FaceVerifier({
    video,
    reference: selfie,
    challenges: [{ id: challenge ?? 'face_centered', label: 'Do it' }],
    onProgress: (progress) => reports.push(progress),
    loadEngine: async () => engine,
  }).then(
    (proof) => ({ proof, error: '' }),
    (failure) => ({ proof: null, error: String(failure.message) }),
  );
  // One second more than the 45 after which the check gives up.
  await vi.advanceTimersByTimeAsync(46_000);
  return { ...(await result), shown, phases: reports.map(({ phase }) => phase), reports };
}

test('proves a match with scores alone', async () => {
  const { proof, phases } = await verify({ frames: [center] });
  // Centering needs two good frames in a row, hence two challenge reports before matching begins.
  expect(phases).toEqual(['reference', 'challenge', 'challenge', 'matching']);
  expect(proof).toEqual({
    method: 'on_device_face_liveness_v1',
    challenge: 'face_centered',
    similarity: 0.7346,
    liveness_score: 0.9,
    antispoof_score: 0.8,
    nonce: expect.stringMatching(/^[\da-f-]{36}$/),
    completed_at: expect.stringMatching(/^2026-10-06T01:05:0/),
  });
});

const tooDark = /^Camera verification timed out/;
const someoneElse = /^The live face did not match/;

// Each row spoils one value and leaves the learner's others. A similarity that is too low has its
// own error, while a poor score ends in the general time-out.
test.each<[string, Partial<DetectedFace>, number, RegExp]>([
  ['another person', {}, 0.49, someoneElse],
  ['a picture held up', { real: 0.54 }, 0.9, tooDark],
  ['a face that is no living one', { live: 0.54 }, 0.9, tooDark],
  ['something that is hardly a face', { faceScore: 0.59 }, 0.9, tooDark],
])('refuses %s after 45 seconds', async (_case, changed, similarity, error) => {
  const frames = [{ faces: [{ ...learner, ...changed }], seen: centered }];
  expect(await verify({ frames, similarity })).toMatchObject({
    proof: null,
    error: expect.stringMatching(error),
  });
});

test('never passes while a second person is in the picture', async () => {
  // The first two frames complete the challenge, so it is the matching that must hold out against
  // the second face.
  const { proof, error, reports } = await verify({ frames: [center, center, two] });
  expect(proof).toBeNull();
  expect(error).toMatch(tooDark);
  expect(reports.at(-1)?.message).toBe('Only one person may be in the camera.');
});

test.each([
  ['nobody', []],
  ['two people', [learner, learner]],
])('refuses a selfie of %s before it looks at the camera', async (_case, onSelfie) => {
  const { error, shown } = await verify({ frames: [center], onSelfie });
  expect(error).toMatch(/^Your profile selfie must show one clear/);
  // No video frame was requested, so the selfie is judged first.
  expect(shown).toBe(0);
});

/** The lids of both eyes, so far apart for an eye that is ten high. */
function eyes(open: number): Frame {
  // Reading the eyes needs more than 450 points; those not set below stay at height 0.
  const mesh = Array.from({ length: 468 }, () => [0, 0]);
  // The opposite lids stay at 0 and the outer edges lie 10 apart, so eyes(3) gives a ratio of 3 /
  // 10 = 0.3 and eyes(1) gives 0.1.
  for (const lid of [374, 145]) mesh[lid] = [0, open];
  for (const edge of [443, 223]) mesh[edge] = [0, 10];
  return { faces: [{ ...learner, mesh }] };
}

// The number is the frames used, with one for matching after the challenge. An empty frame is
// skipped, so the third frame completes centering and the fourth matches; a look aside resets the
// run and costs one more. For blinking, 0.1 does not count at first because no frame has reached
// 0.2 yet. After 0.3 the limit is 0.72 * 0.3 = 0.216, and the next 0.1 is a blink at once.
test.each<[string, string, Frame[], number]>([
  ['an empty frame between two good ones changes nothing', 'face_centered', [center, nobody, center], 4],
  ['a look aside between them starts anew', 'face_centered', [center, aside, center], 5],
  ['eyes that were never open can’t blink', 'blink', [eyes(1), eyes(3), eyes(1), center], 4],
  [
    'eyes that can’t be seen don’t blink',
    'blink',
    [{ ...center, seen: ['blink left eye'] }, eyes(3), eyes(1)],
    4,
  ],
])('%s', async (_case, challenge, frames, needed) => {
  const { proof, shown } = await verify({ challenge, frames });
  expect(proof).not.toBeNull();
  expect(shown).toBe(needed);
});
