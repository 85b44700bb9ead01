import { apiClient } from '@/app/http/apiClient';
import { formerValues } from '@/app/http/formerValues';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { ScheduleEntry } from '../programEntries';

/** A change that concerns a colleague, who decides on it. */
export type ScheduleChangeRequest = {
  id: number;
  /** `pending` while open. */
  status: string;
  is_requester: boolean;
  can_review: boolean;
  approved: boolean;
  decision_note?: string | null;
  proposal: { section_id: number; day_of_week: string; time_start: string; time_end: string };
};

export type ReviewSection = {
  id: number;
  grade_level: number;
  section_name: string;
  curriculum_code?: string | null;
};

export type ReviewSubject = {
  id: number;
  name: string;
  grade_level?: number | null;
  curriculum?: string | null;
};

/** A teacher's own program, and what can be done with it. */
export type MyProgramReview = {
  teacher: {
    id: number;
    firstname: string;
    lastname: string;
    program_pool?: 'jhs' | 'shs' | 'both' | null;
  };
  school_year: { id: number; year_label: string };
  current_term?: number | null;
  /** Of all terms. */
  entries: ScheduleEntry[];
  /** From a workbook that isn't published yet. */
  preview_entries: ScheduleEntry[];
  /** Empty while the teacher belongs to no part of the school. */
  sections: ReviewSection[];
  subjects: ReviewSubject[];
  rooms: string[];
  requests: ScheduleChangeRequest[];
  reviewed_at?: string | null;
};

/** What a teacher proposes for the own program; without `schedule_id` it is a new entry. */
export type ScheduleProposal = {
  schedule_id?: number | string;
  semester: number;
  section_id: number;
  subject_id: number;
  day_of_week: string;
  time_start: string;
  time_end: string;
  room: string;
  teacher_id: number;
  school_year_id: number;
};

export type ReviewDecision = { decision: 'approve' } | { decision: 'reject'; note: string };

const path = '/tavrel/class-program/my-review';
type Message = { message?: string } | null;

export async function getMyReview(signal?: AbortSignal): Promise<MyProgramReview> {
  return unwrapResponseData(await apiClient.get(path, { signal }));
}

/** `shown` is the class as the form began with it: by that the server notices what the office has changed since. */
export const postProposal = (proposal: ScheduleProposal, shown: object = {}) =>
  apiClient.post<Message>(path, proposal, {
    about: `the class ${proposal.schedule_id ?? 'proposed'}`,
    headers: formerValues(shown),
  });

export const postDecision = (id: number, decision: ReviewDecision, options?: SaveOptions) =>
  apiClient.post<Message>(`${path}/${id}/decision`, decision, options);

export const postApplication = (id: number) => apiClient.post<Message>(`${path}/${id}/apply`, {});

export const postConfirmation = () => apiClient.post<Message>(`${path}/confirm`, {});
