import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { saveTeacherSubjectAreas } from '@/directory/api';
import type { MyProgramReview } from '@/scheduling/TeacherProgramReview';
import type { OwnProfile } from './records';

const path = '/tavrel/profile';

export async function getProfile(signal?: AbortSignal): Promise<OwnProfile> {
  return unwrapResponseData(await apiClient.get(path, { signal }));
}

export const activityPageSize = 8;

/** With a page of what this person has changed in the school's records. */
export async function getProfileWithActivity(page: number, signal?: AbortSignal): Promise<OwnProfile> {
  const params = { activity_page: page, activity_per_page: activityPageSize };
  return unwrapResponseData(await apiClient.get(path, { params, signal }));
}

/** The server takes what is the person's own to change, and answers the details as they are stored. */
export async function saveProfile(profile: object, options?: SaveOptions): Promise<Partial<OwnProfile>> {
  return unwrapResponseData(await apiClient.put(path, profile, options));
}

export const saveOwnSubjectAreas = saveTeacherSubjectAreas;

/** Whether the teacher has looked through the own weekly program. */
export async function getProgramReview(signal?: AbortSignal): Promise<MyProgramReview> {
  return unwrapResponseData(await apiClient.get('/tavrel/class-program/my-review', { signal }));
}

export type PasswordChange = { current_password: string; password: string; password_confirmation: string };

/** Answers what to tell the user. */
export async function changePassword(change: PasswordChange): Promise<string> {
  const reply = await apiClient.put<{ message?: string }>(`${path}/password`, change);
  const { synchronization } = unwrapResponseData<{ synchronization?: { complete?: boolean } }>(reply);
  return synchronization?.complete
    ? 'Password changed and synchronized to connected systems.'
    : reply.data.message || 'Password changed; connected-system sync needs review.';
}

// The own pictures

type Picture = 'image' | 'signature';

export async function getOwnPicture(picture: Picture, signal?: AbortSignal): Promise<Blob> {
  return (await apiClient.get<Blob>(`${path}/${picture}`, { responseType: 'blob', signal })).data;
}

/** Answers what has changed in the profile, and what to tell the user. */
async function savePicture(picture: Picture, field: string, image: Blob, name: string) {
  const form = new FormData();
  form.append(field, image, name);
  const reply = await apiClient.post<{ message?: string; data?: Partial<OwnProfile> }>(
    `${path}/${picture}`,
    form,
    // A signature comes as the phone photographed it.
    { timeout: 60_000 },
  );
  return { changed: reply.data.data ?? {}, message: reply.data.message };
}

export const saveProfilePicture = (jpeg: Blob) => savePicture('image', 'photo', jpeg, 'profile.jpg');
export const saveSignature = (image: File) => savePicture('signature', 'signature', image, image.name);
