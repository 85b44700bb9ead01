import { RequestError } from '@/app/http/send';
import { type ExamFilters, listExams } from '../api';
import type { ExamListEntry } from '../records';

const tries = 3;

/** Asks again when no answer came; what the server refuses it would refuse again. */
export async function fetchExamsWithRetry(
  filters: ExamFilters,
  signal?: AbortSignal,
): Promise<ExamListEntry[]> {
  for (let tried = 1; ; tried++) {
    try {
      return await listExams(filters, signal);
    } catch (failure) {
      const isAnswered = failure instanceof RequestError && failure.response !== undefined;
      if (isAnswered || signal?.aborted || tried === tries) throw failure;
      await new Promise((resolve) => setTimeout(resolve, tried * 500));
    }
  }
}
