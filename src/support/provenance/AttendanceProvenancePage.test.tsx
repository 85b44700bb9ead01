/*
 * Walks from a learner's calendar through the dialog of a day to the evidence of that day and
 * back, against a test server that answers by the parameters it is sent.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { AttendanceProvenancePage } from './AttendanceProvenancePage';

/**
 * Shared by both levels; the ids match the section and learner in the address opened below.
 */
const learner = {
  scope_label: 'Ana Cruz',
  summary: { rate: 100, records: 1, present: 1 },
  selection: { studentId: 5, sectionId: 7 },
  selected_learner: { lastname: 'Cruz', firstname: 'Ana' },
};
const mark = {
  id: 1,
  status: 'present',
  subject_name: 'Science 7',
  encoder: 'Ben Reyes',
  verification_history: [],
};

test('leads from a day of the calendar to who recorded its marks', async () => {
  startTestServer(({ url = '', params }) => {
    if (!url.includes('provenance')) return { data: { data: { selected_date_periods: [] } } };
    // The client drops empty parameters, so the date is undefined at the learner level and set at
    // the day level.
    const { date } = params;
    return {
      data: {
        data: date
          ? { ...learner, level: 'day', selection: { ...learner.selection, date }, items: [mark] }
          : {
              ...learner,
              level: 'learner',
              items: [{ attendance_date: '2026-09-30', calendar_status: 'present' }],
            },
      },
    };
  });
  const { screen } = await openInWorkspace(
    <AttendanceProvenancePage />,
    '/attendance/provenance?section=7&learner=5',
  );
  // The address names no month, so the calendar opens on 2026-09, the newest with a record.
  await screen.getByRole('button', { name: /30.*Present/ }).click();
  await screen.getByRole('link', { name: 'Who recorded and verified these marks' }).click();
  await expect.element(screen.getByText('Ben Reyes')).toBeVisible();
  // Going back removes the date but keeps the learner, which brings the calendar back.
  await screen.getByRole('button', { name: 'Back one level' }).click();
  await expect.element(screen.getByRole('button', { name: /30.*Present/ })).toBeVisible();
});
