import { ShownError } from '@/app/http/reply';
import type { GeofencePolicy } from '../api';
import { captureDeviceLocation, type LocationFix } from '../deviceLocation';
import { openFrontCamera, stopCameraTracks } from '../frontCamera';
import { checkGeofence } from '../geofence';
import type { LivenessChallenge } from './challenges';
import { loadFaceEngine } from './faceEngine';
import { loadFaceReference } from './faceReference';
import { FaceVerifier, type VerificationProgress } from './faceVerifier';
import type { VerificationProof } from './proof';

export type Verified = { verification: VerificationProof; location: LocationFix };

/** Why someone can't take attendance from here; empty when they can. */
function schoolProblem(fix: LocationFix, policy: GeofencePolicy): string {
  if (!policy.enabled || !Number.isFinite(policy.latitude) || !Number.isFinite(policy.longitude)) {
    return 'Offline attendance is unavailable until the school geofence has been configured and downloaded while online.';
  }
  const { accurate, inside, accuracyMeters, distanceMeters } = checkGeofence(fix, policy);
  if (!accurate) {
    return `Precise location accuracy is ${Math.round(accuracyMeters)} m. Move outdoors or near a window and retry.`;
  }
  return inside
    ? ''
    : `You are ${Math.round(distanceMeters ?? 0)} m from the school location and outside the ${policy.radius_meters || 300} m attendance boundary.`;
}

/** Waits until the picture moves. Given up, the camera is off at once, whatever is still being worked out. */
function showCamera(video: HTMLVideoElement, stream: MediaStream, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new ShownError('The camera preview could not start.'));
    const stop = () => {
      stopCameraTracks(stream);
      fail();
    };
    if (signal.aborted) return stop();
    signal.addEventListener('abort', stop);
    video.onerror = fail;
    video.onloadedmetadata = () => video.play().then(resolve, fail);
    video.srcObject = stream;
  });
}

type Check = {
  video: HTMLVideoElement;
  actorId: number;
  challenges: readonly LivenessChallenge[];
  /** Where the school is; null when the server judges the position. */
  geofence: GeofencePolicy | null;
  signal: AbortSignal;
  onReady: () => void;
  onCameraOpen: () => void;
  onProgress: (progress: VerificationProgress) => void;
};

/** Checks place and person. The camera opens last, for as short as can be. */
export async function verifyAtCamera(check: Check): Promise<Verified> {
  const { video, actorId, challenges, geofence, signal } = check;
  const [reference] = await Promise.all([
    loadFaceReference(actorId),
    captureDeviceLocation({ force: true }),
    loadFaceEngine(),
  ]);
  // Loading may have taken minutes: a position that is older by now is taken anew.
  const location = await captureDeviceLocation();
  const problem = geofence && schoolProblem(location, geofence);
  if (problem) throw new ShownError(problem);
  signal.throwIfAborted();
  check.onReady();
  const stream = await openFrontCamera({ width: { ideal: 720 }, height: { ideal: 720 } });
  try {
    await showCamera(video, stream, signal);
    check.onCameraOpen();
    const { onProgress } = check;
    return {
      verification: await FaceVerifier({ video, reference, challenges, signal, onProgress }),
      location,
    };
  } finally {
    stopCameraTracks(stream);
    video.srcObject = null;
  }
}
