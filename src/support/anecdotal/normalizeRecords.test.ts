/*
 * Pins down how replies of differing shape become one kind of record and one kind of register. The
 * first table gives a partial record and the part of the view that has to come out, mostly where
 * two fields could supply the same value. The others cover the ways a list may be wrapped, and a
 * reply without one.
 */
import { expect, test } from 'vitest';
import { normalizeAnecdotalList, normalizeAnecdotalRecord } from './normalizeRecords';

/**
 * The cast lets a test pass just the fields it is about.
 */
const wire = (record: object) => normalizeAnecdotalRecord(record as never);

// A value that is present wins even when it is falsy or incomplete: grade 0 is kept over the
// section's 7, an empty `learners` over `students`, and a `subject_teacher` without a name over
// `teacher`. An empty `report_no` does give way to `reference_no`. A learner without a name is
// left out.
test.each([
  [{ workflow_status: 'For_Guidance', status: 'pending' }, { status: 'for_guidance' }],
  [{ acknowledged_at: '2026-09-11' }, { status: 'reviewed', severity: 'minor' }],
  [{}, { status: 'pending', learners: [], teacher: '' }],
  [{ classification: 'MAJOR' }, { severity: 'major' }],
  [{ report_no: '', reference_no: 'R-2' }, { reference: 'R-2' }],
  [
    { grade_level: 0, section: { grade_level: 7, name: 'Rizal' } },
    { grade: 0, section: 'Rizal' },
  ],
  [{ section: { id: 4 }, class_section: 'Rizal' }, { section: 'Rizal' }],
  [
    { learners: [{ first_name: 'First', middle_name: '', last_name: 'Last' }, { id: 4 }] },
    { learners: ['First Last'] },
  ],
  [{ learners: [], students: ['Ana Reyes'] }, { learners: [] }],
  [{ learner_name: 'Ana Reyes' }, { learners: ['Ana Reyes'] }],
  [{ subject_teacher: { id: 3 }, teacher: 'Ana Reyes' }, { teacher: '' }],
  [{ observation: { date: '2026-09-10', time: '08:30' } }, { occurredAt: '2026-09-10T08:30' }],
  [
    { observation: { date: '2026-09-10' }, details: 'They left.' },
    { occurredAt: '2026-09-10', narrative: 'They left.' },
  ],
  [
    { observation: 'They left.', occurred_at: '2026-09-10' },
    { occurredAt: '2026-09-10', narrative: 'They left.' },
  ],
])('%j reads as %j', (record, view) => {
  // `raw` has to carry the reply's own fields, since `editAnecdotalRecord` reads ids from it.
  expect(wire(record)).toMatchObject({ ...view, raw: record });
});

test.each([
  ['wrapped, with counts', { data: { records: [{ id: 1 }], counts: { total: 5 } } }, { total: 5 }],
  ['the list itself', [{ id: 1 }], {}],
  ['the list in `data`', { data: [{ id: 1 }] }, {}],
])('a register that is %s', (_, data, summary) => {
  expect(normalizeAnecdotalList({ data })).toMatchObject({ reports: [{ id: 1 }], summary });
});

test('an empty reply is an empty register', () => {
  // `toEqual` checks the whole result, so null has to give an empty list and an empty summary, not
  // missing ones.
  expect(normalizeAnecdotalList({ data: null })).toEqual({ reports: [], summary: {} });
});
