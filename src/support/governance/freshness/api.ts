/*
 * Loads the freshness report for a scope, and posts the library's answer to a borrowing request
 * together with the sender's location.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import { postLocated } from '@/resources/postLocated';
import type { SentLocation } from '@/resources/withLocation';
import type { Scope } from '../ReportPage';
import type { FreshnessReport } from './records';

export async function getDataFreshness(params: Scope, signal: AbortSignal): Promise<FreshnessReport> {
  return unwrapResponseData(await apiClient.get('/tavrel/data-freshness', { params, signal }));
}

/**
 * All fields are strings, so one left blank is '' and not null; correctLibraryBorrowing translates
 * that on sending.
 */
export type BorrowingForm = { book_number: string; due_date: string; condition: string; remarks: string };

/** What the library decides about a request; the server checks the place and the right to do so. */
export function correctLibraryBorrowing(
  id: number,
  action: 'release' | 'reject',
  location: SentLocation,
  { book_number, due_date, condition, remarks }: BorrowingForm,
) {
  // Blank fields go out as null, except the condition, which falls back to 'good'. That holds for
  // 'reject' just as for 'release', since the action does not change how the body is built.
  const body = {
    action,
    location,
    book_number: book_number || null,
    due_date: due_date || null,
    condition: condition || 'good',
    remarks: remarks || null,
  };
  return postLocated(`/library/borrowings/${id}/action`, body);
}
