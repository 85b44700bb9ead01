/*
 * Holds the requests for the profile page: reading the learner, collecting the monthly attendance
 * reports and storing a photo. The first and last share one path and unwrap their replies alike.
 * Attendance goes through the attendance and forms modules and needs two steps, because the
 * reporting window decides which months to ask for.
 */
import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import { getAttendanceOptions } from '@/attendance/api';
import { getSf2Report, type Sf2Report } from '@/forms/api';
import { attendanceMonths } from './months';
import type { ProfileLearner } from './records';

type Call = { scope: RequestScope; signal?: AbortSignal };

const path = (learner: number) => `/tavrel/students/${learner}`;

export async function getProfileLearner(learner: number, call: Call): Promise<ProfileLearner> {
  return unwrapResponseData(await apiClient.get(path(learner), call));
}

/** The learner's year so far, one report for each month. */
export async function getYearAttendance(
  { id, section_id }: Pick<ProfileLearner, 'id' | 'section_id'>,
  call: Call,
): Promise<Sf2Report[]> {
  // Reports are asked for by section, so a learner without one gets an empty year and no request
  // is sent.
  if (!section_id) return [];
  const { reporting_window } = await getAttendanceOptions(call);
  // The reports are requested together and come back in the order of the months. If one request
  // fails, the whole year fails.
  return Promise.all(
    attendanceMonths(reporting_window).map((month) =>
      getSf2Report({ section_id, month, cumulative: 0, student_id: id }, call),
    ),
  );
}

/** Answers when the photo was stored. */
export async function uploadSchoolPhoto(
  learner: number,
  photo: Blob,
  scope: RequestScope,
): Promise<string | undefined> {
  const form = new FormData();
  form.append('photo', photo, 'school-photo.jpg');
  // The year is added only when the scope has one; otherwise the text "undefined" or "null" would
  // be sent.
  if (scope.school_year_id) form.append('school_year_id', String(scope.school_year_id));
  const reply = await apiClient.post(`${path(learner)}/school-photo`, form, { scope, timeout: 60_000 });
  return unwrapResponseData<{ school_photo_updated_at?: string }>(reply).school_photo_updated_at;
}
