import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { CommunityWorkspace } from './CommunityWorkspace';
import type { PtaWorkspace } from './records';

const workspace: PtaWorkspace = {
  school_id: 1,
  sections: [{ id: 7, name: 'Sampaguita', grade_level: 7 }],
  records: [{ id: 1, title: 'Assembly', type: 'gpta', date: '2026-10-06', can_edit: true }],
  stats: { meetings: 1 },
  officers: [],
  pta_chart: null,
  can_create: true,
  can_manage_officers: false,
  can_self_attend: false,
};

test('who has no payments still has the association, and a failed archive is told', async () => {
  const asked: string[] = [];
  startTestServer(({ method, url = '' }) => {
    asked.push(url);
    if (method === 'delete') return { status: 500, data: { message: 'The server could not do it.' } };
    if (url.includes('attendance')) {
      const sheet = { participants: [], manual_attendees: [], summary: {} };
      return { data: { data: { ...sheet, can_take_attendance: false, is_student_viewer: false } } };
    }
    return { data: { data: workspace } };
  });
  const { screen } = await openInWorkspace(<CommunityWorkspace module="pta" />, '/pta?view=records', {
    access: { canViewPayments: false },
  });
  await screen.getByRole('button', { name: 'View Assembly' }).click();
  await screen.getByRole('button', { name: 'Archive' }).click();
  await screen
    .getByRole('dialog', { name: 'Confirm action' })
    .getByRole('button', { name: 'Archive' })
    .click();
  await expect.element(screen.getByRole('alert').getByText(/could not/)).toBeVisible();
  expect(asked.filter((url) => url.includes('payments'))).toEqual([]);
  expect(screen.getByRole('tab', { name: 'Parents directory' }).query()).toBeNull();
});
