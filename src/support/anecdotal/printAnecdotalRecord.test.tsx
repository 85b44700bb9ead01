/*
 * Prints anecdotal records into a frame and reads the text of the page's `main` element. One full
 * record serves the three tests; two of them spread it and replace a single part, the timeline or
 * the evidence. Each test awaits the printing before it reads the frame, since the page has to be
 * there first.
 */
import { expect, test } from 'vitest';
import { printIntoFrame } from '@/papers/testPrintWindow';
import { printAnecdotalRecord } from './printAnecdotalRecord';
import type { AnecdotalRecordDetail } from './records';

const frame = printIntoFrame();

/**
 * Holds the awkward values on purpose: no subject, no location, markup in the narrative, a
 * signatory with an empty name, and grades for student 5, who isn't among the learners. It has no
 * timeline, so the default in the paper is used as well.
 */
const record = {
  record_no: 'AR-2026-0001',
  learners: [{ student_id: 4, name: 'Reyes, Ana', grade_section: 'Grade 8 Rizal' }],
  observation: { date: '2026-09-10', time: '08:30', subject: null },
  incident: {
    category: 'Failing grades',
    level: 'minor',
    location: null,
    narrative: 'First <b>paragraph</b>\n\nSecond & last',
    action_taken: 'Spoke with her.',
    recommendations: '',
  },
  evidence: {
    selection: { type: 'grades', term: 'final', minimum_subjects: 2 },
    attendance: [],
    grades: [
      {
        student_id: 4,
        failing_count: 1,
        qualifies: false,
        subjects: [{ id: 1, name: 'Science', teacher: null, selected_grade: 71, remarks_status: 'final' }],
      },
      { student_id: 5, failing_count: 0, qualifies: false, subjects: [] },
    ],
    school: { school_name: 'Mabini High School' },
    school_year: { year_label: '2026-2027' },
    signatories: [{ name: '', position: 'Guidance Counselor' }],
    generated_at: '2026-09-11 08:00',
  },
} as unknown as AnecdotalRecordDetail;

test('a record prints with its facts, its evidence and a line for a signatory without a name', async () => {
  await printAnecdotalRecord(record);
  // Reading `textContent` shows that the narrative is printed as text: had `<b>` become an
  // element, its tags would be missing here.
  const text = frame().contentDocument?.querySelector('main')?.textContent ?? '';
  for (const part of [
    'Mabini High School',
    'AR-2026-0001 · School Year 2026-2027',
    'Reyes, Ana (Grade 8 Rizal)',
    'Learner support / —',
    'First <b>paragraph</b>\n\nSecond & last',
    '1 failing subject(s) · Below selected count',
    'Learner 5',
    'SIGNATURE OVER PRINTED NAME',
    'Generated 2026-09-11 08:00.',
  ]) {
    // One failing subject against a minimum of 2 reads as below the count, and student 5, having
    // no name in the record, appears as `Learner 5`.
    expect(text).toContain(part);
  }
});

test('the paper says who has corrected the account above the signatures', async () => {
  const timeline = [
    { type: 'reported', label: 'Reported', by: 'Ana Cruz', at: '2026-09-10T01:00:00Z' },
    { type: 'changed', label: 'Corrected', by: 'Rosa Lim', at: '2026-09-11T01:00:00Z' },
  ];
  await printAnecdotalRecord({ ...record, timeline });
  const text = frame().contentDocument?.querySelector('main')?.textContent;
  // The month may be written short or in full. Ana Cruz only reported the record, so she must not
  // be listed as someone who corrected it.
  expect(text).toMatch(/Corrected by Rosa Lim, Sep(tember)? 11, 2026/);
  expect(text).not.toContain('Corrected by Ana Cruz');
});

test('a record without evidence has no such section', async () => {
  await printAnecdotalRecord({ ...record, evidence: undefined } as unknown as AnecdotalRecordDetail);
  const text = frame().contentDocument?.querySelector('main')?.textContent;
  // Shows that the body was printed, so the missing evidence heading below isn't just the sign of
  // an empty page.
  expect(text).toContain('Spoke with her.');
  expect(text).not.toContain('Supporting evidence');
});
