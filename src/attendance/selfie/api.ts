/*
 * Fetches the learner's profile photo as binary data and uploads a newly taken one as a multipart
 * form.
 */
import { apiClient } from '@/app/http/apiClient';

export type SelfieFields = { profile_photo_ready: boolean; profile_photo_updated_at?: string | null };

type SelfieReply = { message?: string; data?: SelfieFields };

export async function getSelfie(signal?: AbortSignal): Promise<Blob> {
  const reply = await apiClient.get<Blob>('/tavrel/profile/photo', { responseType: 'blob', signal });
  return reply.data;
}

/** Answers what has changed in the learner's profile, and what to tell the learner. */
export async function saveSelfie(jpeg: Blob, takenAt: string) {
  const form = new FormData();
  form.append('photo', jpeg, 'profile-selfie.jpg');
  form.append('capture_method', 'live_camera');
  form.append('selfie_captured_at', takenAt);
  const { data } = await apiClient.post<SelfieReply>('/tavrel/profile/photo', form);
  // A reply without data still counts as a saved photo, so the profile is marked ready; the update
  // time is then left out.
  return { changed: data.data ?? { profile_photo_ready: true }, message: data.message };
}
