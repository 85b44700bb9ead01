import { apiClient, type RequestScope } from '@/app/http/apiClient';
import { formerValues } from '@/app/http/formerValues';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { filled, type ListPage } from '../listPage';
import { postLocated } from '../postLocated';
import type { SentLocation } from '../withLocation';
import type {
  AssignmentBody,
  BookBody,
  LibraryActionBody,
  LibraryAssignment,
  LibraryBook,
  LibraryBorrowing,
  LibraryHistory,
  LibraryLearner,
  LibraryListFilters,
  LibraryPermissions,
  LibrarySection,
  LibrarySummary,
  LibraryWorkspace,
  LoanBody,
  Sf3Params,
  Sf3Report,
} from './records';

export type * from './records';

type Call = { scope?: RequestScope; signal?: AbortSignal };

export type LibraryListReply<Item> = ListPage<Item> & {
  permissions: LibraryPermissions;
  /** Every status among the records of this view, whatever the filters. */
  statuses: string[];
};

/** Of the learners, only the one who asks. */
export async function getLibraryWorkspace(
  school_year_id: number | null | undefined,
  signal?: AbortSignal,
): Promise<LibraryWorkspace> {
  const params = { school_year_id, students: 'own' };
  return unwrapResponseData(await apiClient.get('/library/workspace', { params, signal }));
}

/** Whom the library may give a book in a class. */
export async function listReaders(section_id: string, signal?: AbortSignal): Promise<LibraryLearner[]> {
  const params = { only: 'students', section_id };
  const reply = await apiClient.get('/library/workspace', { params, signal });
  return unwrapResponseData<Pick<LibraryWorkspace, 'students'>>(reply).students;
}

/** The workspace's counts alone. */
export async function getLibrarySummary(signal?: AbortSignal): Promise<LibrarySummary> {
  const reply = await apiClient.get('/library/workspace', { params: { only: 'summary' }, signal });
  return unwrapResponseData<Pick<LibraryWorkspace, 'summary'>>(reply).summary;
}

/** The workspace's sections alone. */
export async function listLibrarySections(
  school_year_id: number | null | undefined,
  signal?: AbortSignal,
): Promise<LibrarySection[]> {
  const params = { school_year_id, only: 'sections' };
  const reply = await apiClient.get('/library/workspace', { params, signal });
  return unwrapResponseData<Pick<LibraryWorkspace, 'sections'>>(reply).sections;
}

export async function listAssignments(
  params: LibraryListFilters,
  call: Call = {},
): Promise<LibraryListReply<LibraryAssignment>> {
  return unwrapResponseData(await apiClient.get('/library/assignments', { ...call, params: filled(params) }));
}

export async function listBorrowings(
  params: LibraryListFilters,
  call: Call = {},
): Promise<LibraryListReply<LibraryBorrowing>> {
  return unwrapResponseData(await apiClient.get('/library/borrowings', { ...call, params: filled(params) }));
}

/** What the library has given to a learner. */
export async function getLibraryHistory(student_id: number, call: Call = {}): Promise<LibraryHistory> {
  const [assignments, borrowings] = await Promise.all([
    listAssignments({ student_id }, call),
    listBorrowings({ student_id }, call),
  ]);
  const isOwn = (item: { student_id: number }) => Number(item.student_id) === student_id;
  return {
    assignments: (assignments.items ?? []).filter(isOwn),
    borrowings: (borrowings.items ?? []).filter(isOwn),
  };
}

// Titles

export const addBook = async (body: BookBody, options?: SaveOptions): Promise<LibraryBook> =>
  unwrapResponseData(await apiClient.post('/library/books', body, options));
/** Only what was changed: the server leaves the rest as it is. */
export const changeBook = async (
  id: number,
  body: Partial<BookBody>,
  options?: SaveOptions,
): Promise<LibraryBook> => unwrapResponseData(await apiClient.put(`/library/books/${id}`, body, options));
export const archiveBook = (id: number) => apiClient.delete(`/library/books/${id}`);

// Textbooks for the year

export const assignTextbook = (body: AssignmentBody, options?: SaveOptions) =>
  apiClient.post('/library/assignments', body, options);
export const approveAssignment = (id: number) =>
  apiClient.post(`/library/assignments/${id}/review`, { decision: 'approve' });
export const receiveAssignment = (id: number) =>
  apiClient.post(`/library/assignments/${id}/action`, { action: 'receive', condition: 'good' });
/** It counts for the status that was shown: a colleague may have seen to the book meanwhile. */
export const actOnAssignment = (
  { id, status }: Pick<LibraryAssignment, 'id' | 'status'>,
  body: LibraryActionBody,
  options?: SaveOptions,
) =>
  apiClient.post(`/library/assignments/${id}/action`, body, {
    ...options,
    headers: formerValues({ status }),
  });

// Loans

type Located<Body> = Body & { location: SentLocation };

export const lendBook = (body: Located<LoanBody>, options?: SaveOptions) =>
  postLocated('/library/borrowings', body, options);
export const actOnBorrowing = (
  id: number,
  body: Located<
    | { action: 'receive' | 'reject' | 'cancel' }
    | { action: 'settle_fine'; fine_amount: number | string }
    | LibraryActionBody
  >,
  options?: SaveOptions,
) => postLocated(`/library/borrowings/${id}/action`, body, options);

// School Form 3

export async function getSf3Report(params: Sf3Params, signal?: AbortSignal): Promise<Sf3Report> {
  return unwrapResponseData(await apiClient.get('/library/reports/sf3', { params, signal }));
}
