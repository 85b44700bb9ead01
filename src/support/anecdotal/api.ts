/*
 * Holds the requests for anecdotal records: reading the register, its options, a record or an
 * alert, previewing evidence, and saving or moving a record on. The reading calls can be aborted
 * by a signal. Steps on an existing record take the whole detail that the user saw, not just its
 * id, and send its former values in the headers. That lets the server refuse a step on a record
 * that was corrected meanwhile, so callers must pass the detail that was on the screen and not a
 * newer one.
 */
import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { formerValues } from '@/app/http/formerValues';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { schoolClient } from '@/app/http/schoolClient';
import type {
  AnecdotalEvidence,
  AnecdotalMode,
  AnecdotalOptions,
  AnecdotalRecordDetail,
  AnecdotalRecordForm,
  AttendanceAlert,
} from './records';

type Read = { scope: RequestScope; signal?: AbortSignal };

/**
 * Picks out the two ids, so anything else in the scope stays out of the query.
 */
const scopeOf = ({ scope: { school_id, school_year_id } }: Read) => ({ school_id, school_year_id });

/** As it arrives: `normalizeAnecdotalList` reads it. */
export const getAnecdotalRegister = (mode: AnecdotalMode, call: Read): Promise<{ data: unknown }> =>
  apiClient.get('/anecdotal/dashboard', {
    params: { mode, status: 'all', ...scopeOf(call) },
    signal: call.signal,
  });

export async function getAnecdotalOptions(call: Read): Promise<AnecdotalOptions> {
  const { signal } = call;
  return unwrapResponseData(await apiClient.get('/anecdotal/options', { params: scopeOf(call), signal }));
}

export async function getAnecdotalRecord(id: number, signal?: AbortSignal): Promise<AnecdotalRecordDetail> {
  return unwrapResponseData(await apiClient.get(`/anecdotal/records/${id}`, { signal }));
}

/**
 * The part of the form that the evidence depends on, taken from the form's type so that the two
 * stay in step.
 */
export type EvidenceRequest = Pick<
  AnecdotalRecordForm,
  'school_year_id' | 'section_id' | 'student_ids' | 'evidence_selection'
> & {
  school_id?: number | null;
  /** The record that is being changed: its learners may have left the class. */
  record_id?: number;
};

/**
 * Sent as a post, with the learners and the selection in its body. The signal lets a caller drop a
 * preview that a newer choice has overtaken.
 */
export async function previewAnecdotalEvidence(
  asked: EvidenceRequest,
  signal?: AbortSignal,
): Promise<AnecdotalEvidence> {
  return unwrapResponseData(await apiClient.post('/anecdotal/evidence-preview', asked, { signal }));
}

/** Without an id, the record is new; pressed again after a lost reply, it is still one record. */
export async function saveAnecdotalRecord(
  { id, ...form }: AnecdotalRecordForm & { id?: number },
  options?: SaveOptions,
): Promise<{ id: number }> {
  // The id goes into the address and is kept out of the body. The caller's options are spread
  // last, so they can replace the text in about.
  const reply = id
    ? await schoolClient.put(`/anecdotal/records/${id}`, form, options)
    : await schoolClient.post('/anecdotal/records', form, { about: 'the new anecdotal record', ...options });
  return unwrapResponseData(reply);
}

/** A step counts for the record as its reader saw it: corrected since, it is read again first. */
const asSeen = ({ incident, observation, evidence }: AnecdotalRecordDetail) => ({
  headers: formerValues({ ...incident, ...observation, evidence_selection: evidence.selection }),
});

export const acknowledgeAnecdotalRecord = (seen: AnecdotalRecordDetail) =>
  schoolClient.post(`/anecdotal/records/${seen.id}/acknowledge`, undefined, asSeen(seen));

/**
 * The notes are the same for each endorsement; only the person is chosen.
 */
export const endorseAnecdotalRecord = (seen: AnecdotalRecordDetail, guidance_user_id: number) =>
  schoolClient.post(
    `/anecdotal/records/${seen.id}/endorse`,
    { guidance_user_id, notes: 'Endorsed from the Tavrel learner-support workspace.' },
    asSeen(seen),
  );

/**
 * The status is fixed and the summary is the user's own text, so this call can do nothing but
 * resolve.
 */
export const resolveAnecdotalRecord = (seen: AnecdotalRecordDetail, summary: string) =>
  schoolClient.put(`/anecdotal/records/${seen.id}/status`, { status: 'resolved', summary }, asSeen(seen));

/**
 * A delete takes no body as an argument of its own, so the reason travels under data, beside the
 * headers.
 */
export const archiveAnecdotalRecord = (seen: AnecdotalRecordDetail, reason: string) =>
  schoolClient.delete(`/anecdotal/records/${seen.id}`, { data: { reason }, ...asSeen(seen) });

/**
 * The id is text and may come from the page's address, so it is encoded: 'a/b' becomes 'a%2Fb' and
 * can't reach into another path.
 */
export async function getAttendanceAlert(id: string, signal?: AbortSignal): Promise<AttendanceAlert> {
  const reply = await apiClient.get(`/tavrel/attendance-alerts/${encodeURIComponent(id)}`, { signal });
  return unwrapResponseData(reply);
}
