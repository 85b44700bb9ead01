/*
 * Runs the PTA page in a browser against a test server that answers from one shared workspace. The
 * tests cover a user without access to payments, a failed archive, the heading of an empty chart,
 * and a change of school while the page stays open. The first two tests open the page through
 * openInWorkspace; the last needs a shell whose context can change, so it builds its own router.
 */
import { useState } from 'react';
import { createMemoryRouter, Outlet, RouterProvider } from 'react-router';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { CommunityWorkspace } from './CommunityWorkspace';
import type { PtaWorkspace } from './records';

/**
 * One meeting that may be edited, no officers and no chart: enough to open and archive a meeting,
 * and to make the chart view fall back to its empty chart.
 */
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
  // The order of the checks matters. A delete fails first, whatever its address, then attendance
  // requests get an empty sheet, and everything else gets the workspace.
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
  // Opening the meeting also reads its attendance, which is why the server above has an answer for
  // it. Archive is clicked twice: once in the meeting, once in the confirmation.
  await screen.getByRole('button', { name: 'View Assembly' }).click();
  await screen.getByRole('button', { name: 'Archive' }).click();
  await screen
    .getByRole('dialog', { name: 'Confirm action' })
    .getByRole('button', { name: 'Archive' })
    .click();
  await expect.element(screen.getByRole('alert').getByText(/could not/)).toBeVisible();
  // Missing access must keep the page from asking for payments at all, not merely hide them.
  expect(asked.filter((url) => url.includes('payments'))).toEqual([]);
  expect(screen.getByRole('tab', { name: 'Parents directory' }).query()).toBeNull();
});

test('the chart of a year without officers is headed with that year and the school', async () => {
  startTestServer(() => ({ data: { data: workspace } }));
  const { screen } = await openInWorkspace(<CommunityWorkspace module="pta" />, '/pta', {
    context: { school: { id: 1, name: 'Narra High School' }, school_year: { id: 1, label: '2025-2026' } },
  });
  await expect.element(screen.getByText('SY: 2025-2026')).toBeInTheDocument();
  await expect.element(screen.getByText('Narra High School')).toBeInTheDocument();
});

/** The shell, whose school changes while the page stays open. */
function Shell() {
  const [school, setSchool] = useState(1);
  // The year keeps id 3 while the school changes from 1 to 2, so the year alone cannot tell the
  // two workspaces apart.
  const nimbraContext = { school: { id: school }, school_year: { id: 3 } };
  return (
    <>
      <button type="button" onClick={() => setSchool(2)}>
        Other school
      </button>
      <Outlet context={{ nimbraContext, access: {} }} />
    </>
  );
}

test('another school of the same year never shows the meetings of the first; a failed refresh is told', async () => {
  // Read by the server on each request, so flipping it later makes only the following requests
  // fail.
  let isDown = false;
  startTestServer(() => (isDown ? 'unreachable' : { data: { data: workspace } }));
  const children = [{ path: '/', element: <CommunityWorkspace module="pta" /> }];
  const router = createMemoryRouter([{ element: <Shell />, children }], {
    initialEntries: ['/?view=records'],
  });
  const screen = await render(<RouterProvider router={router} />);
  const meeting = screen.getByRole('button', { name: 'View Assembly' });
  await expect.element(meeting).toBeVisible();
  isDown = true;
  await screen.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(screen.getByRole('alert')).toBeVisible();
  // A failed refresh of the same school leaves the meetings already read on the page, beside the
  // alert.
  await expect.element(meeting).toBeVisible();
  await screen.getByRole('button', { name: 'Other school' }).click();
  await expect.element(screen.getByRole('button', { name: 'Try again' })).toBeVisible();
  // The second school has nothing read yet and its request fails, so the page must offer a retry
  // instead of the first school's meeting.
  expect(meeting.query()).toBeNull();
});
