/*
 * Saves a submission through the store, wipes one of its two copies, and checks that the other
 * still answers, that a second save doesn't list it twice, and that removal clears both.
 */
import { expect, test } from 'vitest';
import { browserWorkspaceStore } from '@/app/offline/browserStore';
import {
  listWaitingSubmissions,
  removePendingExamSubmission,
  savePendingExamSubmission,
} from './submissionStore';

const counts = { answered_count: 1, question_count: 1 };
const payload = { exam_id: 3, attempt_id: 7, responses: { q1: 'a' }, integrity_reason: null, ...counts };

const plain = () => Object.keys(localStorage).filter((name) => name.startsWith('nimbra.exam.'));
const onDisk = async () =>
  (await browserWorkspaceStore.names()).filter((name) => name.startsWith('nimbra.exam.'));

test.each([
  ['plain', async () => plain().forEach((name) => void localStorage.removeItem(name))],
  ['encrypted', async () => browserWorkspaceStore.removeAll(await onDisk())],
])(
  'a submission outlasts the loss of its %s copy, and leaves none when the school has it',
  async (_which, lose) => {
    await savePendingExamSubmission({ actor_id: 1, payload, exam: { id: 3, title: 'Term exam' }, ...counts });
    await lose();
    expect(await listWaitingSubmissions(1)).toMatchObject([{ payload }]);
    // Saving again fills the place that was wiped. The listing merges both copies by actor and
    // attempt, so one entry remains.
    await savePendingExamSubmission({ actor_id: 1, payload, exam: { id: 3, title: 'Term exam' }, ...counts });
    expect(await listWaitingSubmissions(1)).toHaveLength(1);
    await removePendingExamSubmission(1, 7);
    expect([await listWaitingSubmissions(1), await onDisk()]).toEqual([[], []]);
    // The plain list itself stays, with no entries in it, so the check is for the answers and not
    // for the name.
    expect(localStorage.getItem('nimbra.exam.submissions.v1')).not.toContain('q1');
  },
);
