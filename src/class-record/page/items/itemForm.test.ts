/*
 * Checks how an assessment form is started, changed and turned into the draft that is sent. The
 * clock is set as the module loads, before the fixtures are built, so the default month and the
 * count of meetings rest on one fixed day. The tests spread new objects from a shared quiz and
 * attendance form, then compare either the form itself or the result of draftOf, which is a draft
 * or a refusal text.
 */
import { afterAll, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import type { ClassRecord, GradeItem } from '../../types';
import { testRecord } from '../testRecord';
import {
  draftOf,
  type ItemForm,
  itemFormOf,
  newItemForm,
  offeredComponents,
  offeredExamParts,
  withComponent,
  withExamPart,
  withSource,
} from './itemForm';

// A Wednesday.
afterAll(setClock(() => new Date('2026-08-19T18:00:00+08:00')));

/**
 * The examination dates asserted below come from these two events. The term starts and ends in
 * mid-month, so its first and last months are cut to its bounds.
 */
const calendar = {
  terms: [
    {
      term: 1,
      start_date: '2026-06-15',
      end_date: '2026-09-11',
      events: [
        { event_date: '2026-07-10', title: 'First Summative Test' },
        { event_date: '2026-09-09', title: 'Term Examination' },
      ],
    },
  ],
};
/**
 * The id is a number here but text in the form ('31'); countedAttendance matches them through
 * String(id).
 */
const monday = { id: 31, day: 'Monday', time_start: '07:30:00', time_end: '08:30:00' };

/**
 * The changes are spread last, so they win over the test record and over the Monday period too.
 */
function contextOf(changes: Partial<ClassRecord> = {}) {
  return { record: { ...testRecord(), attendance_periods: [monday], ...changes }, calendar };
}
const context = contextOf();
const quiz: ItemForm = { ...newItemForm(context, 'written_work'), title: 'Quiz 3', highestScore: '15' };
/**
 * withSource sets the monthly range and the default month but chooses no period, so the id is
 * added here; with it blank, draftOf would refuse the form.
 */
const attendance: ItemForm = { ...withSource(quiz, 'attendance', context), attendancePeriod: '31' };
const noCoverage = 'Choose Monthly or Entire Term coverage and an exact class-program period.';

test('a new quiz needs no more than its title', () => {
  expect(draftOf({ ...newItemForm(context, 'written_work'), title: 'Quiz 3' }, context, null)).toEqual({
    component: 'written_work',
    source_type: 'manual',
    item_scope: 'shared',
    exam_type: null,
    title: 'Quiz 3',
    description: null,
    highest_possible_score: 100,
    date_given: null,
    attendance_end_date: null,
    attendance_range_type: null,
    attendance_schedule_id: null,
    time_given: null,
    assignment_mode: 'individual',
    group_size_limit: null,
    assignment_groups: [],
    rubric_enabled: false,
    rubric_criteria: [],
    allow_individual_grading: false,
  });
});

test.each<[string, Partial<ItemForm>, object]>([
  [
    'this month, up to the last meeting held',
    {},
    { highest_possible_score: 3, date_given: '2026-08-01', attendance_end_date: '2026-08-31' },
  ],
  [
    'a month in which the term begins',
    { month: '2026-06' },
    { highest_possible_score: 3, date_given: '2026-06-15', attendance_end_date: '2026-06-30' },
  ],
  [
    'the whole term',
    { range: 'term', month: '' },
    { highest_possible_score: 10, date_given: '2026-06-15', attendance_end_date: '2026-09-11' },
  ],
  [
    'a month still to come',
    { month: '2026-09' },
    { highest_possible_score: 0, date_given: '2026-09-01', attendance_end_date: '2026-09-11' },
  ],
])('an attendance item counts %s', (_case, chosen, expected) => {
  // By Wednesday 19 August, the Mondays of that month are the 3rd, 10th and 17th, hence 3. June
  // from the 15th also has 3, and July has 4, so the whole term comes to 3 + 4 + 3 = 10. September
  // has had none yet, which gives a score of 0 and not a refusal.
  const form = { ...attendance, ...chosen };
  expect(draftOf(form, context, null)).toMatchObject({
    source_type: 'attendance',
    attendance_range_type: form.range,
    attendance_schedule_id: 31,
    time_given: '07:30:00',
    ...expected,
  });
});

test.each<[string, Partial<ItemForm>]>([
  ['a month outside the term', { month: '2026-10' }],
  ['no month', { month: '' }],
  ['no period', { attendancePeriod: '' }],
  ['a period that the class no longer has', { attendancePeriod: '99' }],
])('an attendance item is refused with %s', (_case, chosen) => {
  // draftOf returns the text and doesn't throw. The id '99' finds no period in the record, so
  // attendanceMeasure yields null, as it does when there is no coverage.
  expect(draftOf({ ...attendance, ...chosen }, context, null)).toBe(noCoverage);
});

test('an examination takes its date from the school calendar, but not in place of a chosen one', () => {
  // The quiz has no date, so withComponent goes on to withExamPart, which fills one in. A date
  // that is already there skips that step, while a direct call of withExamPart replaces it.
  const exam = withComponent(quiz, 'quarterly_exam', context);
  expect(exam).toMatchObject({ examPart: 'summative_test_1', dateGiven: '2026-07-10' });
  expect(withExamPart(exam, 'term_exam', context).dateGiven).toBe('2026-09-09');
  const dated = { ...quiz, dateGiven: '2026-07-14' };
  expect(withComponent(dated, 'quarterly_exam', context).dateGiven).toBe('2026-07-14');
  expect(withSource(exam, 'attendance', context).component).toBe('written_work');
});

test('another component keeps the date that was chosen, not the one of an examination', () => {
  const exam = newItemForm(context, 'quarterly_exam');
  const later = withExamPart(exam, 'term_exam', context);
  // An examination can't be counted from attendance, so withSource passes through withComponent,
  // which blanks the suggested date. Going back to manual changes the source and scope alone and
  // doesn't bring the date back.
  const counted = withSource(exam, 'attendance', context);
  // 2026-07-14 differs from the suggested 2026-07-10, so it counts as chosen and stays.
  const { dateGiven } = withComponent({ ...exam, dateGiven: '2026-07-14' }, 'written_work', context);
  expect([
    dateGiven,
    withComponent(exam, 'written_work', context).dateGiven,
    withComponent(later, 'performance_task', context).dateGiven,
    withSource(counted, 'manual', context).dateGiven,
  ]).toEqual(['2026-07-14', '', '', '']);
});

test('attendance is counted for the own subsection, other assessments for all', () => {
  const counted = withSource(quiz, 'attendance', context);
  expect([counted.scope, withSource(counted, 'manual', context).scope]).toEqual(['subsection', 'shared']);
});

test('examinations are offered as far as the subject has them', () => {
  const { record } = context;
  const components = (changes: Partial<ClassRecord>, source: ItemForm['source'] = 'manual') =>
    offeredComponents({ ...record, ...changes }, source);
  expect(components({})).toContain('quarterly_exam');
  expect(components({}, 'attendance')).not.toContain('quarterly_exam');
  expect(components({ weights: { written_work: 50, performance_task: 50, quarterly_exam: 0 } })).toEqual([
    'written_work',
    'performance_task',
  ]);

  const labels = (policy: ClassRecord['policy']) =>
    offeredExamParts({ ...record, policy }).map(({ label }) => label);
  expect(labels(null)).toHaveLength(3);
  expect(labels({ exam_mode: 'term_exam_only', exam_distribution: { term_exam: 100 } })).toEqual([
    'Term Examination — 100% of EXs',
  ]);
});

test('a new item starts with the component shown, unless the class has no weight for it', () => {
  const noExams = contextOf({ weights: { written_work: 50, performance_task: 50, quarterly_exam: 0 } });
  expect(newItemForm(context, 'quarterly_exam')).toMatchObject({
    component: 'quarterly_exam',
    dateGiven: '2026-07-10',
  });
  expect(newItemForm(noExams, 'quarterly_exam').component).toBe('written_work');
});

test.each<[string, Partial<GradeItem>]>([
  [
    'the groups and the rubric of a performance task',
    {
      component: 'performance_task',
      assignment_mode: 'pair',
      group_size_limit: 2,
      assignment_groups: [{ name: 'Pair 1', student_ids: [1, 2] }],
      rubric_enabled: true,
      rubric_criteria: [{ id: 'a', criterion: 'Accuracy', points: 20, description: '' }],
      allow_individual_grading: true,
    },
  ],
  [
    'the time of an imported examination',
    { component: 'quarterly_exam', exam_type: 'term_exam', time_given: '09:00' },
  ],
  ['the scope of an item', { item_scope: 'subsection', date_given: '2026-07-01' }],
])('a change of the title keeps %s', (_case, fields) => {
  const item: GradeItem = {
    id: 5,
    component: 'written_work',
    title: 'Old',
    highest_possible_score: 20,
    ...fields,
  };
  // The id is set apart because a draft carries none.
  const { id: _id, ...kept } = item;
  // The item is passed along because the form has no field for the time: without it, '09:00' would
  // come out as null. The score travels as text, from 20 to '20' and back.
  expect(draftOf({ ...itemFormOf(item, context), title: 'New' }, context, item)).toMatchObject({
    ...kept,
    title: 'New',
  });
});
