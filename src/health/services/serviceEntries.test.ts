/*
 * Checks the rules by which edits become the records that are sent, on plain maps without page or
 * server. One learner with a record and two without cover both sides: a change is measured against
 * the record, and a missing record makes any entry a change.
 */
import { expect, test } from 'vitest';
import type { ServiceResult } from '../records';
import {
  type Changes,
  entryOf,
  recordsOf,
  type ServiceStudent,
  unexamined,
  withEntry,
} from './serviceEntries';

/**
 * Without a result the learner has no record at all, which is what counts as unexamined.
 */
const student = (id: number, result?: ServiceResult, findings: string | null = null): ServiceStudent => ({
  id,
  name: `Learner ${id}`,
  lrn: '',
  profile_photo_ready: false,
  service: result ? { result, findings, service_date: '2026-09-01' } : null,
});
const examined = student(9, 'with_findings', 'Reads the board with difficulty');
const others = [student(3), student(12)];
const none: Changes = new Map();

test('only what differs from the record is sent', () => {
  const changed = withEntry(none, examined, { result: 'completed', findings: 'Wears glasses now' });
  expect(recordsOf(changed)).toEqual([{ student_id: 9, result: 'completed', findings: 'Wears glasses now' }]);
  const putBack = { result: 'with_findings', findings: 'Reads the board with difficulty' } as const;
  expect(recordsOf(withEntry(changed, examined, putBack))).toEqual([]);
  // The next word is on its way.
  const typing = { ...putBack, findings: `${putBack.findings} ` };
  // The trailing space has to survive: if it were trimmed for the comparison, the change would
  // vanish and the field would lose the space while one types.
  expect(entryOf(examined, withEntry(none, examined, typing))).toEqual(typing);
});

test('a first "No findings" is written for those only whom one chose, or for the rest at once', () => {
  const [first] = others as [ServiceStudent];
  const changes = withEntry(none, first, { result: 'no_findings', findings: '' });
  const rest = unexamined([examined, ...others], changes);
  expect(rest.map(({ id }) => id)).toEqual([12]);
  expect(recordsOf(changes).map(({ student_id }) => student_id)).toEqual([3]);
  // Learner 12 comes from the rest and 3 from the changes; both are sent in one list, sorted by
  // id.
  expect(recordsOf(changes, rest).map(({ student_id }) => student_id)).toEqual([3, 12]);
});
