import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { LocationFix } from '@/attendance/deviceLocation';
import type {
  ExamListEntry,
  ExamNavigation,
  ExamPage,
  ExamReportEntry,
  ExamResponses,
  ExamSession,
  ExamSubmitPayload,
  LaunchedExam,
  SubmissionReceipt,
} from './records';

/** What the list is narrowed to; an empty text leaves all. */
export type ExamFilters = { term: string; grade_level: string; section_id: string; subject_id: string };

const chosen = (filters: ExamFilters) =>
  Object.fromEntries(Object.entries(filters).filter(([, value]) => value !== ''));

/** The list itself, which some servers wrap once more. */
export function listPayload<T>(reply: { data?: unknown }): T[] {
  const payload = unwrapResponseData<T[] | { data?: T[] }>(reply);
  const list = Array.isArray(payload) ? payload : payload.data;
  return Array.isArray(list) ? list : [];
}

/** Gives up sooner than other requests: the list is asked for again. */
export async function listExams(filters: ExamFilters, signal?: AbortSignal): Promise<ExamListEntry[]> {
  return listPayload(
    await apiClient.get('/tavrel/exams', { params: chosen(filters), timeout: 8_000, signal }),
  );
}

/** How far each examination has come. Its learners are named when it is asked for alone. */
export async function reportExams(
  filters: ExamFilters,
  exam_id?: number,
  signal?: AbortSignal,
): Promise<ExamReportEntry[]> {
  const params = { ...chosen(filters), exam_id };
  return listPayload(await apiClient.get('/tavrel/exams/report', { params, signal }));
}

/**
 * Asks whether the learner may open an examination now. One that is taken at school needs a fresh position. The answer
 * holds for ten minutes, and both a new attempt and going on with an open one need it.
 */
export async function launchExam(
  { id, provider }: Pick<ExamListEntry, 'id' | 'provider'>,
  location?: LocationFix,
): Promise<LaunchedExam> {
  const body = { exam_id: id, provider: provider || 'quillet', location };
  return unwrapResponseData(await apiClient.post('/tavrel/exams/launch', body));
}

/** Begins the attempt, or goes on with the open one at the page where it was left. */
export async function openExamSession(exam_id: number): Promise<ExamSession> {
  return unwrapResponseData(await apiClient.post('/tavrel/exams/session', { exam_id }));
}

/** Stores the answers of the shown page and opens the next one. */
export async function openExamPage(turn: {
  exam_id: number;
  attempt_id: number;
  page: number;
  responses: ExamResponses;
}): Promise<{ page: ExamPage; navigation: ExamNavigation }> {
  return unwrapResponseData(await apiClient.post('/tavrel/exams/session/page', turn));
}

/** May be sent again: an attempt is finished once. The same answers get their receipt, others are refused. */
export async function sendSubmission(
  payload: ExamSubmitPayload,
): Promise<{ message?: string; receipt: Partial<SubmissionReceipt> }> {
  const reply = await apiClient.post<{ message?: string }>('/tavrel/exams/session/submit', payload, {
    kept: true,
  });
  return { message: reply.data.message, receipt: unwrapResponseData(reply) };
}
