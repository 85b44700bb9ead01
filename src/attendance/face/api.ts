/*
 * Reads whether the camera test is switched on and posts the proof of a finished test, both at the
 * same address.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { Verified } from './verifyAtCamera';

const path = '/tavrel/attendance/camera-test';

export async function getCameraTest(signal?: AbortSignal): Promise<{ enabled: boolean }> {
  return unwrapResponseData(await apiClient.get(path, { signal }));
}

/** Answers what to tell the learner. */
export async function submitCameraTest(verified: Verified): Promise<string | undefined> {
  // The message may be missing; CameraTest then shows its own text.
  const { data } = await apiClient.post<{ message?: string }>(path, verified);
  return data.message;
}
