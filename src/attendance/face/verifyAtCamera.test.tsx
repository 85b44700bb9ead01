/*
 * Tests that the camera stays closed until the position is accepted and is switched off after a
 * failure or on leaving. Location, engine, selfie and face check are mocked, while the geofence
 * and the camera handling run for real. Each test calls verify and then looks at the track that
 * the replaced getUserMedia handed out; no track means the camera was never asked for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ShownError } from '@/app/http/reply';
import type { GeofencePolicy } from '../api';
import { captureDeviceLocation } from '../deviceLocation';
import { FaceVerifier } from './faceVerifier';
import { verifyAtCamera } from './verifyAtCamera';

// The paths must be those that verifyAtCamera resolves to, or the real modules would run.
vi.mock('../deviceLocation', () => ({ captureDeviceLocation: vi.fn() }));
vi.mock('./faceEngine', () => ({ loadFaceEngine: vi.fn() }));
vi.mock('./faceReference', () => ({ loadFaceReference: vi.fn() }));
vi.mock('./faceVerifier', () => ({ FaceVerifier: vi.fn() }));

const school: GeofencePolicy = {
  enabled: true,
  latitude: 14.27,
  longitude: 121.41,
  radius_meters: 300,
  max_accuracy_meters: 100,
};
/**
 * Set when getUserMedia is called, so undefined proves that the check stopped before the camera.
 */
let camera: MediaStreamTrack | undefined;
let video: HTMLVideoElement;
let leave: AbortController;

beforeEach(() => {
  camera = undefined;
  leave = new AbortController();
  video = document.createElement('video');
  // Browsers let a muted video play without a tap; otherwise play could be refused and the preview
  // would fail.
  video.muted = true;
  document.body.append(video);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    // A canvas gives a real video track without a device, so its readyState can be followed from
    // live to ended.
    const canvas = document.createElement('canvas');
    canvas.getContext('2d')?.fillRect(0, 0, 9, 9);
    const stream = canvas.captureStream(20);
    camera = stream.getVideoTracks()[0];
    return stream;
  });
});
afterEach(() => {
  video.remove();
  vi.restoreAllMocks();
});

/**
 * Resolves to the failure's message, or to an empty text on success, so a test can await it
 * without catching. The defaults lie at the centre of the school with 12 m accuracy and pass.
 */
function verify({ accuracy = 12, latitude = 14.27, geofence = school as GeofencePolicy | null } = {}) {
  vi.mocked(captureDeviceLocation).mockResolvedValue({
    latitude,
    longitude: 121.41,
    accuracy_meters: accuracy,
    captured_at: '2026-10-06T01:05:00Z',
  });
  const ignore = () => {};
  const reports = { onReady: ignore, onCameraOpen: ignore, onProgress: ignore };
  return verifyAtCamera({
    video,
    actorId: 7,
    challenges: [],
    geofence,
    signal: leave.signal,
    ...reports,
  }).then(
    () => '',
    (failure: Error) => failure.message,
  );
}

// The second case is 0.01 degrees of latitude away, about 1111.95 m, which the message rounds to
// 1112 m.
test.each([
  ['a vague position', { accuracy: 150 }, 'Precise location accuracy is 150 m. Move outdoors'],
  [
    'a place outside the school',
    { latitude: 14.28 },
    'You are 1112 m from the school location and outside the 300 m',
  ],
  [
    'a school without a boundary',
    { geofence: { ...school, enabled: false } },
    'Offline attendance is unavailable',
  ],
])('with %s the camera stays closed', async (_case, given, text) => {
  expect(await verify(given)).toContain(text);
  expect(camera).toBeUndefined();
});

test('the camera is off when the check has failed', async () => {
  vi.mocked(FaceVerifier).mockRejectedValue(new ShownError('No match.'));
  expect(await verify()).toBe('No match.');
  expect(camera?.readyState).toBe('ended');
});

test('the camera is off as soon as the learner leaves, even while a frame is looked at', async () => {
  // A promise that never settles stands for a frame still being examined, so the camera can't be
  // going off because the verifier returned.
  vi.mocked(FaceVerifier).mockReturnValue(new Promise(() => {}));
  void verify();
  // Waits until the verifier has been called, which happens after the preview has started; leaving
  // earlier would test another path.
  await expect.poll(() => vi.mocked(FaceVerifier).mock.lastCall?.[0].signal).toBe(leave.signal);
  expect(camera?.readyState).toBe('live');
  leave.abort();
  // Checked without waiting: the abort listener stops the track within the call to abort.
  expect(camera?.readyState).toBe('ended');
});
