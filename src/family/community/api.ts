/*
 * Gathers the requests of the community pages: Brigada campaigns, PTA meetings, their attendance
 * and the association's officers. Most functions shape their arguments into the address and body
 * the server expects and pass on the caller's options. Reads unwrap the reply into typed data,
 * while several writes return the client's response as it is. The school year travels in the body
 * when something is posted and in the query when something is deleted.
 */
import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import type { Target } from '@/app/saving/edits';
import type { CommunityForm, MeetingForm } from './forms';
import type { OfficerSeat } from './officerSeats';
import type {
  BrigadaWorkspace,
  PtaAttendanceSheet,
  PtaCandidate,
  PtaMeeting,
  PtaOfficer,
  WalkInAttendee,
} from './records';

/** As every request of the association names it. */
type Year = { school_year_id?: number };

export async function getBrigadaWorkspace(signal?: AbortSignal): Promise<BrigadaWorkspace> {
  return unwrapResponseData(await apiClient.get('/community/brigada', { signal }));
}

/**
 * The order of the spreads matters: section_id comes last, so a campaign is sent without a section
 * even if the form holds one.
 */
export const addCampaign = (campaign: CommunityForm, year: Year, options?: SaveOptions) =>
  apiClient.post('/community/brigada', { ...campaign, ...year, section_id: null }, options);

// Meetings

/** With an id it changes that meeting, which keeps its agenda file unless another one is chosen. */
export async function saveMeeting({ id, ...fields }: MeetingForm, year: Year, options?: SaveOptions) {
  // Multipart data, because a meeting may carry a file. Everything else has to be turned into
  // text, and null or undefined becomes an empty string instead of the words "null" or
  // "undefined".
  const form = new FormData();
  for (const [name, value] of Object.entries({ ...fields, ...year })) {
    // An agenda that is not a File is left out altogether. Sending it as an empty field would not
    // be the same as not mentioning it.
    if (value instanceof File) form.append(name, value);
    else if (name !== 'agenda_attachment') form.append(name, String(value ?? ''));
  }
  // An edit is posted as well, with the intended verb in the _method field. A new meeting has no
  // id and goes to the plain address without that field.
  if (id) form.append('_method', 'PUT');
  const path = id ? `/community/pta/${id}` : '/community/pta';
  return unwrapResponseData<PtaMeeting>(await apiClient.post(path, form, { ...options, timeout: 90_000 }));
}

export const archiveMeeting = (id: number, params: Year) =>
  apiClient.delete(`/community/pta/${id}`, { params });

/**
 * Asks for a Blob, so the file arrives as binary data and is returned directly, without the
 * unwrapping used for JSON replies.
 */
export async function getAgenda(id: number): Promise<Blob> {
  return (await apiClient.get<Blob>(`/community/pta/${id}/agenda`, { responseType: 'blob', timeout: 60_000 }))
    .data;
}

// Their attendance

export async function getAttendance(id: number, signal?: AbortSignal): Promise<PtaAttendanceSheet> {
  return unwrapResponseData(await apiClient.get(`/community/pta/${id}/attendance`, { signal }));
}

/** How the attendance of a meeting is sent, as soon as there is a signal. */
export const attendanceTarget = ({ id, title }: Pick<PtaMeeting, 'id' | 'title'>, year: Year): Target => ({
  endpoint: `/community/pta/${id}/attendance`,
  body: year,
  list: 'entries',
  cell: ['student_id', 'parent_id'],
  description: `PTA attendance · ${title}`,
});

export type WalkInForm = {
  attendee_name: string;
  relationship: string;
  relationship_other: string;
  notes: string;
};
/**
 * The learner a walk-in came for, sent together with what was typed in the form.
 */
type Expected = { student_id: number; learner_name: string; section_id: number | null };

export const addWalkIn = (meeting: number, entry: WalkInForm & Expected & Year, options?: SaveOptions) =>
  apiClient.post(`/community/pta/${meeting}/attendance/manual`, entry, options);

/**
 * The address needs both ids: the meeting's and that of the entry within it.
 */
export const removeWalkIn = (meeting: number, { id }: WalkInAttendee, params: Year) =>
  apiClient.delete(`/community/pta/${meeting}/attendance/manual/${id}`, { params });

// Officers

export async function findCandidates(
  q: string,
  { type, section_id }: OfficerSeat,
  signal?: AbortSignal,
): Promise<{ parents?: PtaCandidate[]; teachers?: PtaCandidate[] }> {
  // The section narrows the search only for an HRPTA seat that has one. Spreading false, null or 0
  // adds nothing, so for other seats the query holds q alone.
  const params = { q, ...(type === 'hrpta' && section_id && { section_id }) };
  return unwrapResponseData(await apiClient.get('/community/pta/officers/candidates', { params, signal }));
}

/**
 * Sends all three ids, with null for those the candidate lacks, so the body has the same fields
 * for a parent and a teacher. The seat key goes along only for board members; for other positions
 * it is null, and type, position and section describe the seat.
 */
export const assignOfficer = (
  { type, position, key, section_id }: OfficerSeat,
  { candidate_type, parent_id = null, student_id = null, teacher_id = null }: PtaCandidate,
  year: Year,
  options?: SaveOptions,
) =>
  apiClient.post(
    '/community/pta/officers',
    {
      ...year,
      type,
      position,
      seat_key: position === 'board_member' ? key : null,
      section_id,
      candidate_type,
      parent_id,
      student_id,
      teacher_id,
    },
    options,
  );

/**
 * The id is escaped because it becomes a part of the path, where a slash or question mark would
 * change the address.
 */
export const removeOfficer = ({ id }: PtaOfficer, params: Year) =>
  apiClient.delete(`/community/pta/officers/${encodeURIComponent(id)}`, { params });
