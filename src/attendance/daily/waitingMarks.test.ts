/*
 * Puts a day pattern and one period's marks for the same section and date into the outbox, then
 * reads them back with waitingMarks. The list comes back ordered by recorded_at, and withMarks
 * lays it over learners without a status, so a learner's later mark has to win.
 */
import { expect, test, vi } from 'vitest';
import { withTarget } from '@/app/saving/formerQueue';
import { changeOutbox } from '@/app/saving/outbox';
import { dailyPath, dayPatternPath, type MarkRecord } from '../api';
import { withMarks } from './rosterMarks';
import { waitingMarks } from './waitingMarks';

test('a day pattern that waits covers the marks made before it, and none made after', async () => {
  vi.stubGlobal('window', new EventTarget());
  const day = { section_id: 7, date: '2026-10-06', term: 2 };
  // One digit only, as the minute goes behind a fixed 0.
  const at = (minute: number) => ({ recorded_at: `2026-10-06T01:0${minute}:00Z` });
  const mark = (student_id: number, minute: number, more: Partial<MarkRecord> = {}): MarkRecord => ({
    student_id,
    status: 'late',
    time_in: null,
    ...more,
    ...at(minute),
  });
  const write = (endpoint: string, payload: object) =>
    withTarget({
      id: endpoint,
      actor_id: 5,
      method: 'put',
      endpoint,
      payload: { ...day, ...payload },
      description: '',
      status: 'pending',
      attempts: 1,
      last_error: '',
      created_at: '',
    });
  const pattern = { pattern: 'absent', student_ids: [1, 2, 3], ...at(5) };
  const reason = mark(3, 8, { status: 'absent', remarks: 'Ill', amends: true });
  // The marks have been tried, so they stand behind the pattern.
  const marks = { class_schedule_id: 1, records: [mark(1, 1), mark(2, 9), reason] };
  await changeOutbox({ put: [write(dayPatternPath, pattern), write(dailyPath, marks)] });

  // The period has to match class_schedule_id 1 above, or only the pattern's marks would come
  // back.
  const waiting = waitingMarks(5, { ...day, period: 'class:1' }, { time_start: '08:00' });
  const learners = [1, 2, 3].map((id) => ({ id, name: '', status: null }));
  const shown = withMarks(learners, waiting);
  // Learner 1 was late at minute 1, then absent at 5; learner 2 absent at 5, then late at 9.
  // Learner 3 keeps the remark of minute 8.
  expect(shown.map(({ status, remarks }) => [status, remarks])).toEqual([
    ['absent', null],
    ['late', null],
    ['absent', 'Ill'],
  ]);
  vi.unstubAllGlobals();
});
