/*
 * Runs the record form in a browser against a test server and checks what is sent and what stays
 * on screen. The first two tests follow a subject period: which dates offer it, when it is cleared
 * and what it adds to the saved record. The last one holds back the server's replies to see which
 * preview the form keeps. All of them open the form through the same helper, with the same
 * options.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import type { AnecdotalOptions } from '../records';
import { AnecdotalRecordFormDialog } from './AnecdotalRecordFormDialog';
import { newAnecdotalRecord } from './recordForm';

/**
 * One section with a single Monday period, in a term that starts on Monday 7 September 2026, and
 * two learners, just enough for a group.
 */
const options: AnecdotalOptions = {
  can_create: true,
  can_manage: false,
  guidance_staff: [],
  sections: [{ id: 5, grade_level: 8, base_name: 'Rizal', section_name: 'Rizal A' }],
  subjects: [{ id: 3, code: 'SCI', name: 'Science', grade_level: 8, curriculum: 'matatag' }],
  schedules: [
    {
      id: 7,
      section_id: 5,
      subject_id: 3,
      term: 2,
      day_of_week: 'Monday',
      time_start: '07:30:00',
      time_end: '08:20:00',
      subject_name: 'Science',
    },
  ],
  terms: [{ term: 2, start_date: '2026-09-07', end_date: '2026-12-20' }],
  students: [
    { id: 1, section_id: 5, name: 'Reyes, Ana', lrn: '101' },
    { id: 2, section_id: 5, name: 'Cruz, Ben', lrn: '102' },
  ],
  locations: [],
  violation_categories: ['Tardiness'],
  signatory_options: [],
  school_year: { year_label: '2026-2027' },
};

/**
 * The calendar prints the section name, so a different name for each reply shows which of them is
 * on screen.
 */
const evidenceOf = (section_name: string) => ({
  selection: { type: 'attendance', start_date: '2026-07-01', end_date: '2026-07-31' },
  attendance: [
    {
      month: '2026-07',
      section: { section_name },
      dates: [],
      students: [
        { id: 1, name: 'Reyes, Ana', lrn: '101', days: {}, excluded_dates: [], incomplete_days: [] },
      ],
    },
  ],
  grades: [],
});

async function openForm() {
  const onSaved = vi.fn();
  const screen = await render(
    <AnecdotalRecordFormDialog
      start={newAnecdotalRecord(3)}
      options={options}
      schoolId={1}
      onSaved={onSaved}
      onClose={() => {}}
    />,
  );
  // Labels are matched by a part of their text. The bracket in 'Subject (' therefore matters, as
  // 'Subject' alone would also fit 'Subject period'.
  const choose = (label: string, option: string) =>
    screen.getByLabelText(label, { exact: false }).selectOptions(option);
  return { screen, choose, onSaved };
}

test('a group report needs two learners, and is sent with what the period says', async () => {
  const { requests } = startTestServer(() => ({ data: { data: { id: 12 } } }));
  const { screen, choose, onSaved } = await openForm();
  // Somebody may write down what is done to a child at home.
  await expect.element(screen.getByText(/told at once, and read this.*danger at home/)).toBeVisible();
  await choose('Subsection', 'Grade 8 — Rizal A');
  await choose('Subject (', 'SCI · Science');
  const date = screen.getByLabelText('Date', { exact: false }).first();
  const period = screen.getByLabelText('Subject period', { exact: false });
  // A Tuesday before the term begins, so the Monday period must not be offered.
  await date.fill('2026-09-01');
  await expect.element(period).not.toHaveTextContent('Monday');
  await date.fill('2026-09-07');
  await choose('Subject period', 'Monday · 07:30–08:20 · Science');
  // The next day is a Tuesday, on which the chosen period doesn't take place, so the choice has to
  // be emptied.
  await date.fill('2026-09-08');
  await expect.element(period).toHaveValue('');
  // A Monday again. The period is chosen anew, because the change of date has cleared it.
  await date.fill('2026-09-14');
  await choose('Subject period', 'Monday · 07:30–08:20 · Science');
  await choose('Learner selection', 'Group (two or more)');
  await screen.getByLabelText('Category / violation').fill('Disrupting class');
  await screen.getByLabelText('Factual narrative').fill('They threw paper.');
  await screen.getByLabelText('Immediate action taken').fill('Spoke with them.');
  // One learner is too few for a group, so the first attempt to save must end in the message.
  await screen.getByLabelText('Reyes, Ana').click();
  await screen.getByRole('button', { name: 'Save and notify' }).click();
  await expect
    .element(screen.getByText('Select at least two learners for a group anecdotal record.'))
    .toBeVisible();
  // The form has to refuse by itself, before anything reaches the server.
  expect(requests).toHaveLength(0);
  await screen.getByLabelText('Cruz, Ben').click();
  await screen.getByRole('button', { name: 'Save and notify' }).click();
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce());
  // The subject's name and the time come from the chosen period and subject without being typed.
  // The schedule's '07:30:00' is sent as '07:30'.
  expect(JSON.parse(requests[0]?.data ?? '')).toMatchObject({
    school_year_id: 3,
    section_id: 5,
    student_ids: [1, 2],
    subject_id: 3,
    subject_name: 'Science',
    class_schedule_id: 7,
    observation_time: '07:30',
  });
});

test('the hour of a period goes with it when the subject is corrected', async () => {
  const { requests } = startTestServer(() => ({ data: { data: { id: 12 } } }));
  const { screen, choose, onSaved } = await openForm();
  await choose('Subsection', 'Grade 8 — Rizal A');
  await choose('Subject (', 'SCI · Science');
  await screen.getByLabelText('Date', { exact: false }).first().fill('2026-09-14');
  await choose('Subject period', 'Monday · 07:30–08:20 · Science');
  // Going back to the blank subject must take away the period and also the time that the period
  // had filled in.
  await choose('Subject (', 'Select subject');
  await choose('Evidence type', 'Attendance');
  await screen.getByLabelText('Category / violation').fill('Disrupting class');
  await screen.getByLabelText('Factual narrative').fill('They threw paper.');
  await screen.getByLabelText('Immediate action taken').fill('Spoke with them.');
  await screen.getByLabelText('Reyes, Ana').click();
  await screen.getByRole('button', { name: 'Save and notify' }).click();
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce());
  // Both are sent as empty strings. A time left behind would belong to a period that the record no
  // longer names.
  expect(JSON.parse(requests[0]?.data ?? '')).toMatchObject({ class_schedule_id: '', observation_time: '' });
});

test('a preview that comes after the form has changed is dropped', async () => {
  // Holds one function for each request, in order of arrival. A request stays open until the test
  // calls its function, so the replies can be given in reverse.
  const replies: ((section: string) => void)[] = [];
  startTestServer(
    () =>
      new Promise((resolve) => {
        replies.push((section) => resolve({ data: { data: evidenceOf(section) } }));
      }),
  );
  const { screen, choose } = await openForm();
  await choose('Subsection', 'Grade 8 — Rizal A');
  await choose('Evidence type', 'Attendance');
  await screen.getByLabelText('Reyes, Ana').click();
  const preview = screen.getByRole('button', { name: 'Preview evidence' });
  await preview.click();
  // Changes the learners while the first preview is still unanswered, which makes that preview out
  // of date.
  await screen.getByLabelText('Cruz, Ben').click();
  await preview.click();
  // Both requests must have arrived first. Otherwise `replies[1]?.` would quietly do nothing and
  // no newer preview would appear.
  await vi.waitFor(() => expect(replies).toHaveLength(2));
  replies[1]?.('Newer');
  await expect.element(screen.getByText('Newer')).toBeVisible();
  replies[0]?.('Older');
  // Gives the older reply time to reach the form. Without the pause, the next check could pass
  // before that reply had any chance to replace the newer one.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(screen.getByText('Newer')).toBeVisible();
  // An edit to a field outside the evidence choices also removes the preview that is already on
  // screen.
  await screen.getByLabelText('Recommendations').fill('Talk to the family.');
  await expect.element(screen.getByText('Supporting evidence')).not.toBeInTheDocument();
});
