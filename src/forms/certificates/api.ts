/*
 * Carries the requests about certificates to the server: reading registers, issuing, revoking,
 * verifying, and managing LAC events with their sessions. Replies that hold a register go through
 * one check of their rows before callers see them. LAC writes answer with the whole register, so a
 * caller can show the new state without another read, whereas issuing and revoking return nothing.
 * Writes that may be repeated carry either the caller's save options, a description of what they
 * are about, or a fresh key.
 */
import { apiClient } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { ShownError, unwrapResponseData } from '@/app/http/reply';
import { newUuid } from '@/app/uuid';
import type {
  AttendanceAwardRegister,
  CertificateIssue,
  CertificateRecord,
  CertificateVerification,
  HonorsCandidateRegister,
  LacEventBody,
  LacOverrides,
  LacRegister,
  LacSessionBody,
} from './records';

type CertificateType = 'attendance' | 'honors';

const certificates = '/tavrel/certificates';

/** A reply without rows, such as a foreign page, must not pass for an empty register. */
function registerIn<T extends { items: unknown[] }>(reply: { data?: unknown }): T {
  // The type is the caller's word for the reply; at run time nothing but the presence of the item
  // list is checked.
  const register = unwrapResponseData<T>(reply);
  if (!Array.isArray(register.items)) throw new ShownError('The server sent no register of certificates.');
  return register;
}

export async function getAttendanceRegister(
  term: string,
  signal?: AbortSignal,
): Promise<AttendanceAwardRegister> {
  return registerIn(await apiClient.get(`${certificates}/attendance`, { params: { term }, signal }));
}

export async function getHonorsRegister(
  period: string,
  section_id?: string,
  signal?: AbortSignal,
): Promise<HonorsCandidateRegister> {
  // An empty section adds no parameter at all, so the server is asked without a section instead of
  // for one with an empty id.
  const params = { period, ...(section_id && { section_id }) };
  return registerIn(await apiClient.get(`${certificates}/honors`, { params, signal }));
}

/** With the learner's `last` one of the term: after it was revoked, the same request asks for another. */
export async function issueCertificate(
  type: CertificateType,
  issue: CertificateIssue,
  last: CertificateRecord | null | undefined,
): Promise<void> {
  // A first issue for learner 2 in term 1 reads "Term 1 of learner 2, after certificate 0". Once
  // certificate 5 was issued and revoked, it ends in 5 and so differs. A retry with the same last
  // certificate keeps the same text.
  const about = `Term ${issue.period} of learner ${issue.student_id}, after certificate ${last?.id ?? 0}`;
  await apiClient.post(`${certificates}/${type}/issue`, issue, { about });
}

export async function revokeCertificate(
  type: CertificateType,
  id: number,
  reason: string,
  options: SaveOptions,
): Promise<void> {
  await apiClient.post(`${certificates}/${type}/${id}/revoke`, { reason }, options);
}

export async function getLacRegister(event_id?: string | null, signal?: AbortSignal): Promise<LacRegister> {
  const params = event_id ? { event_id } : undefined;
  return registerIn(await apiClient.get(`${certificates}/lac`, { params, signal }));
}

/** For what is switched on and off again: the same request later is no repetition of the first. */
const anew = () => ({ headers: { 'Idempotency-Key': newUuid() } });

export async function saveLacOverrides(event: number, overrides: LacOverrides): Promise<LacRegister> {
  const path = `${certificates}/lac/events/${event}/overrides`;
  return registerIn(await apiClient.post(path, overrides, anew()));
}

const lacEvents = `${certificates}/lac/events`;

/** Adds the event, or changes the one with the id. */
export async function saveLacEvent(
  id: number | undefined,
  event: LacEventBody,
  options: SaveOptions,
): Promise<LacRegister> {
  return registerIn(
    id === undefined
      ? await apiClient.post(lacEvents, event, options)
      : await apiClient.put(`${lacEvents}/${id}`, event, options),
  );
}

export async function removeLacEvent(id: number): Promise<LacRegister> {
  return registerIn(await apiClient.delete(`${lacEvents}/${id}`));
}

export async function saveLacSession(
  event: number,
  id: number | undefined,
  session: LacSessionBody,
  options: SaveOptions,
): Promise<LacRegister> {
  const sessions = `${lacEvents}/${event}/sessions`;
  return registerIn(
    id === undefined
      ? await apiClient.post(sessions, session, options)
      : await apiClient.put(`${sessions}/${id}`, session, options),
  );
}

export async function removeLacSession(event: number, id: number): Promise<LacRegister> {
  return registerIn(await apiClient.delete(`${lacEvents}/${event}/sessions/${id}`));
}

export async function saveLacCompletion(
  session: number,
  completion: { teacher_ids: number[]; completed: boolean },
): Promise<LacRegister> {
  const path = `${certificates}/lac/sessions/${session}/completion`;
  // Marking, unmarking and marking the same teachers again sends equal bodies the first and third
  // time, hence the fresh key.
  return registerIn(await apiClient.post(path, completion, anew()));
}

/** Says whether a certificate is valid; anyone may ask about those of faculty development. */
export async function verifyCertificate(
  serial: string,
  signal?: AbortSignal,
): Promise<CertificateVerification> {
  // The prefix counts in either case: lac-7 and LAC-7 go to lac/verify, ATT-7 to verify. The
  // serial is encoded, so a slash in it cannot change the path.
  const kind = /^lac-/i.test(serial) ? 'lac/verify' : 'verify';
  return unwrapResponseData(
    await apiClient.get(`/certificates/${kind}/${encodeURIComponent(serial)}`, { signal }),
  );
}
