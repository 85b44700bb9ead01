/*
 * Holds the requests for courses, rosters and the place of an examination. A roster belongs to a
 * course or to an examination, and `ownerPath` turns either into the path that reading and syncing
 * share. Errors aren't caught here, so they reach the caller.
 */
import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { listPayload } from '../api';
import type { QuilletCourse, RosterOptions } from '../records';

const coursesPath = '/tavrel/quillet/courses';

export async function listQuilletCourses(signal?: AbortSignal): Promise<QuilletCourse[]> {
  return listPayload(await apiClient.get(coursesPath, { signal }));
}

/** A subject that has a course already keeps it. */
export const createQuilletCourse = (
  course: { subject_id: number; grade_level: string | null },
  options?: SaveOptions,
) => apiClient.post(coursesPath, course, options);

/** Whose learners are enrolled: a course, or the course behind an examination. */
export type RosterOwner = { course_id: number } | { exam_id: number };

/**
 * The key that is present decides: `{ course_id: 4 }` gives `/tavrel/quillet/courses/4`, and `{
 * exam_id: 9 }` gives `/tavrel/exams/9`.
 */
const ownerPath = (owner: RosterOwner) =>
  'course_id' in owner ? `${coursesPath}/${owner.course_id}` : `/tavrel/exams/${owner.exam_id}`;

export async function getRosterOptions(owner: RosterOwner): Promise<RosterOptions> {
  return unwrapResponseData(await apiClient.get(`${ownerPath(owner)}/roster-options`));
}

/**
 * Either list may be empty.
 */
export type RosterChoice = { section_ids: number[]; student_ids: number[] };

/** Whether someone was left out, and what the server says of it. */
export async function syncRoster(
  owner: RosterOwner,
  choice: RosterChoice,
): Promise<{ failed: boolean; message?: string }> {
  // The message lies beside the inner `data` and the failures inside it, so they are read
  // separately. A `failed` of 2 becomes true, while 0 or no value becomes false.
  const reply = await apiClient.post<{ message?: string }>(`${ownerPath(owner)}/sync-roster`, choice);
  return {
    failed: Boolean(unwrapResponseData<{ failed?: unknown }>(reply).failed),
    message: reply.data.message,
  };
}

export type ExamLocationRule = { requires_school_location: boolean; location_radius_meters: number };

/**
 * Sends both fields each time, so the radius goes along even when presence isn't required.
 */
export const saveExamLocation = (exam: number, rule: ExamLocationRule, options?: SaveOptions) =>
  apiClient.put(`/tavrel/exams/${exam}/management`, rule, options);
