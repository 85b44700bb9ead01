import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { PreviewedClass } from '../ProgramPreviewColumn';
import type { ScheduleOverlap } from '../scheduleOverlaps';

/** A class as the schedule editor sends it. */
export type ScheduleBody = {
  school_year_id: number | undefined;
  /** The term. */
  semester: number;
  effective_start: string | null;
  effective_end: string | null;
  section_id: number;
  subject_id: number;
  teacher_id: number;
  day_of_week: string;
  time_start: string;
  time_end: string;
  room: string | null;
  /** Only of a subject that is offered in several terms: they all change with the one save. */
  offered_terms?: number[];
};

/** A teacher who may have a class, and when. */
export type ScheduleSuggestion = {
  teacher_id: number;
  teacher_name: string;
  day_of_week: string;
  time_start: string;
  time_end: string;
  reason: string;
  /** What the teacher has already. */
  weekly_minutes: number;
  program_pool: 'jhs' | 'shs';
  preview?: {
    class_before?: PreviewedClass[] | null;
    class_after?: PreviewedClass[] | null;
    teacher_before?: PreviewedClass[] | null;
    teacher_after?: PreviewedClass[] | null;
  } | null;
};

/** The class for which a teacher and time are looked for. */
export type OpenClass = {
  school_year_id: number | undefined;
  semester: number;
  section_id: number;
  subject_id: number;
  day_of_week: string;
  duration_minutes: number;
  room?: string | null;
  /** The stored entry, whose own time then counts as free. */
  exclude_schedule_id?: number;
};

type Message = { message?: string } | null;

export const postSchedule = (body: ScheduleBody, options?: SaveOptions) =>
  apiClient.post<Message>('/tavrel/class-program/schedules', body, options);

export const putSchedule = (id: number | string, body: ScheduleBody, options?: SaveOptions) =>
  apiClient.put<Message>(`/tavrel/class-program/schedules/${id}`, body, options);

/** One class on each of the days; a day that is taken gets the nearest free time. */
export const putSubjectPlan = (body: ScheduleBody & { days: string[] }, options?: SaveOptions) =>
  apiClient.put<Message>('/tavrel/class-program/subject-plan', { ...body, auto_arrange: true }, options);

export async function getSuggestions(open: OpenClass, signal?: AbortSignal): Promise<ScheduleSuggestion[]> {
  const request = { params: open, signal };
  return unwrapResponseData(await apiClient.get('/tavrel/class-program/suggestions', request));
}

export async function getConflicts(
  params: { school_year_id: number; school_id: number; semester: number },
  signal?: AbortSignal,
): Promise<ScheduleOverlap[]> {
  return unwrapResponseData(await apiClient.get('/tavrel/class-program/conflicts', { params, signal }));
}

/** Tells the school's leaders that nobody is free for the class. */
export const postStaffingAlert = (open: OpenClass) =>
  apiClient.post<Message>('/tavrel/class-program/staffing-alerts', open);
