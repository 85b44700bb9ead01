import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import { postOrQueueInventory } from '@/app/offline/inventoryQueue';
import type { ReturnCondition } from '../conditions';
import { filled, type ListPage, type ListPart, readListPage } from '../listPage';
import { postLocated } from '../postLocated';
import type { SentLocation } from '../withLocation';
import type {
  BorrowingMode,
  BorrowingRequest,
  BulkActionResult,
  DeskFilters,
  DeskPage,
  RequestFilters,
  ReviewAction,
  SelfBorrowBody,
  SelfBorrowOptions,
  WorkflowBody,
} from './records';

export type * from './records';

export async function getBorrowing(
  mode: BorrowingMode,
  id: number,
  signal?: AbortSignal,
): Promise<BorrowingRequest | null> {
  const reply = await apiClient.get<{ data?: { request?: BorrowingRequest } }>(`/borrowing/${mode}/${id}`, {
    signal,
  });
  return reply.data?.data?.request ?? null;
}

// Approval

export async function listRequests(
  filters: RequestFilters,
  signal?: AbortSignal,
): Promise<ListPage<BorrowingRequest>> {
  return readListPage(await apiClient.get('/borrowing/requests', { params: filled(filters), signal }));
}

export async function reviewRequest(
  id: number,
  action: ReviewAction,
): Promise<{ request?: BorrowingRequest }> {
  return unwrapResponseData(await apiClient.post(`/borrowing/requests/${id}/review`, { action }));
}

export async function reviewRequests(
  ids: number[],
  action: ReviewAction,
): Promise<Partial<BulkActionResult>> {
  return unwrapResponseData(await apiClient.post('/borrowing/requests/bulk', { ids, action }));
}

// Releases and returns

/** The lists of the two desks: what waits, and what is done. */
export const deskLists = {
  releases: '/borrowing/releases',
  releaseHistory: '/borrowing/releases/history',
  returns: '/borrowing/returns',
  returnHistory: '/borrowing/returns/history',
} as const;

export async function listDesk(
  list: keyof typeof deskLists,
  filters: DeskFilters,
  signal?: AbortSignal,
): Promise<DeskPage> {
  const reply = await apiClient.get(deskLists[list], { params: filled(filters), signal });
  return { ...readListPage<BorrowingRequest>(reply), summary: unwrapResponseData<DeskPage>(reply).summary };
}

/** What a custodian does with one request, and where that is sent. */
const workflowPaths = {
  release: (id: number) => `/borrowing/releases/${id}`,
  discard: (id: number) => `/borrowing/releases/${id}/discard`,
  return: (id: number) => `/borrowing/returns/${id}`,
  reject: (id: number) => `/borrowing/returns/${id}/reject`,
} as const;
export type WorkflowKind = keyof typeof workflowPaths;

type Sender = { actorId: number; description: string };

/** In the Android app it waits on the device when there is no connection. */
export const submitWorkflow = (kind: WorkflowKind, id: number, body: WorkflowBody, sender: Sender) =>
  postOrQueueInventory<{ data?: { request?: BorrowingRequest } }>({
    ...sender,
    endpoint: workflowPaths[kind](id),
    payload: body,
  });

/**
 * Returns that their borrowers reported lost are left unchanged by `approve`, unless `return_condition` is `lost`,
 * and count as failed.
 */
export type BulkWorkflowBody = WorkflowBody & {
  ids: number[];
  action: 'release' | 'discard' | 'approve';
};

export const submitBulkWorkflow = (mode: 'releases' | 'returns', body: BulkWorkflowBody, sender: Sender) =>
  postOrQueueInventory<{ data?: BulkActionResult }>({
    ...sender,
    endpoint: `/borrowing/${mode}/bulk`,
    payload: body,
  });

// Learners borrow for themselves

export async function listOwnBorrowing(
  part: ListPart,
  signal?: AbortSignal,
): Promise<ListPage<BorrowingRequest>> {
  return readListPage(await apiClient.get('/borrowing/self', { params: part, signal }));
}

export async function getSelfBorrowOptions(signal?: AbortSignal): Promise<SelfBorrowOptions> {
  return unwrapResponseData(await apiClient.get('/borrowing/self/options', { signal }));
}

type RequestReply = { request?: BorrowingRequest };

export async function getOwnBorrowing(id: number, signal?: AbortSignal): Promise<RequestReply> {
  return unwrapResponseData(await apiClient.get(`/borrowing/self/${id}`, { signal }));
}

export const requestItem = (body: SelfBorrowBody) =>
  postLocated<RequestReply>('/borrowing/self', body, { about: 'the item in the form' });

export const requestReturn = (
  id: number,
  body: { condition: ReturnCondition; remarks: string; location: SentLocation },
) => postLocated<RequestReply>(`/borrowing/self/${id}/return-request`, body);
