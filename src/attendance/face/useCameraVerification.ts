/*
 * Runs the camera check for a screen and holds what the screen shows of it. A start moves the
 * state from consent to permission, then through the phases the verifier reports, and ends as
 * verified or back at consent with an error. One abort controller ties the parts together: it
 * marks a check as running, stops it when the screen goes away and silences reports that come too
 * late. Failures with an open camera are also entered in the learner's attempts, which can pause
 * further starts.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { RequestError } from '@/app/http/send';
import type { GeofencePolicy } from '../api';
import { attemptsOf, pausedText } from './attempts';
import { type LivenessChallenge, livenessChallenges } from './challenges';
import type { VerificationProgress } from './faceVerifier';
import { type Verified, verifyAtCamera } from './verifyAtCamera';

type Phase = 'consent' | 'permission' | VerificationProgress['phase'] | 'verified';

export type CameraVerification = {
  phase: Phase;
  message: string;
  error: string;
  challenges: LivenessChallenge[];
  /** The ids of those that are done. */
  completed: string[];
  /** What has been proved. */
  result: Verified | null;
};

/**
 * Passed to useState as a function, so the challenges are drawn once per mount and a retry on the
 * same screen gets the same ones.
 */
const atStart = (): CameraVerification => ({
  phase: 'consent',
  message: '',
  error: '',
  challenges: livenessChallenges(),
  completed: [],
  result: null,
});

type Options = { actorId: number; testMode: boolean; geofence: GeofencePolicy | null };

/** One check of place and person at a time. Whoever leaves the screen stops it, and the camera with it. */
export function useCameraVerification(
  video: RefObject<HTMLVideoElement | null>,
  { actorId, testMode, geofence }: Options,
) {
  const [state, setState] = useState(atStart);
  // The controller of the latest check; once aborted it stands for "nothing is running".
  const running = useRef<AbortController | null>(null);
  const attempts = attemptsOf(actorId, testMode);
  // Merges into the state of that moment, since the callbacks of a running check still hold the
  // state of an earlier render.
  const change = (changed: Partial<CameraVerification>) => setState((was) => ({ ...was, ...changed }));

  useEffect(() => () => running.current?.abort(), []);

  async function start(): Promise<void> {
    // A second tap during a check does nothing. A finished check doesn't block, because its
    // controller is aborted at the end.
    if (!video.current || (running.current && !running.current.signal.aborted)) return;
    if (attempts.arePaused()) return change({ error: pausedText, message: '' });
    const controller = new AbortController();
    const { signal } = controller;
    running.current = controller;
    let cameraWasOpen = false;
    const { challenges } = state;
    change({
      phase: 'permission',
      error: '',
      completed: [],
      message: 'Preparing your face reference and precise school location before opening the camera…',
    });
    try {
      const result = await verifyAtCamera({
        video: video.current,
        actorId,
        challenges,
        geofence: testMode ? null : geofence,
        signal,
        onReady: () =>
          change({ message: 'Location is ready. Opening the front camera once—keep this screen open.' }),
        onCameraOpen: () => {
          // From here on a failure counts as an attempt. A refused position or a missing
          // permission comes earlier and costs none.
          cameraWasOpen = true;
        },
        onProgress: ({ phase, message, completed = [] }) =>
          !signal.aborted && change({ phase, message, completed, error: '' }),
      });
      const message = testMode
        ? 'Local face and camera checks passed. Complete the test to verify the school geofence; no attendance will be recorded.'
        : 'Identity, face presence, and school location passed.';
      change({ phase: 'verified', result, message });
    } catch (failure) {
      // Leaving the screen is no failure: no error is shown and no attempt is counted. This must
      // be tested before the abort in the finally block, which would make every failure look like
      // leaving.
      if (signal.aborted) return;
      const isExplained = failure instanceof ShownError || failure instanceof RequestError;
      const text = isExplained ? describeRequestError(failure) : 'Camera verification failed.';
      // A position outside the school shows its text alone; a face that didn't match also gets
      // what the attempts have to say.
      const error = cameraWasOpen ? `${text} ${attempts.fail()}` : text;
      change({ phase: 'consent', message: '', completed: [], error });
    } finally {
      // Runs after success too: it lets start be called again and drops any progress still under
      // way.
      controller.abort();
    }
  }

  return { ...state, start, forgetAttempts: attempts.clear };
}
