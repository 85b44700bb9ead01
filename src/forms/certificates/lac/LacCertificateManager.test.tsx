/*
 * Runs the LAC certificate page in a browser against a test server that answers from one register
 * variable. Each test shapes that register before it opens the page, acts as a user would, and
 * then checks what is visible, the address or the requests sent. Writes change the register on the
 * server's side, so what the page shows afterwards has come back through a reload or an answer.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { SchoolContext } from '@/app/access/types';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { LacItem, LacRegister } from '../records';
import { LacCertificateManager } from './LacCertificateManager';

/**
 * Builds a certificate that can be downloaded and names neither type nor session; a test passes in
 * whatever should differ.
 */
const teacher = (id: number, name: string, more: Partial<LacItem> = {}): LacItem => ({
  id,
  name,
  profile_photo_ready: false,
  can_download: true,
  ...more,
});

/**
 * Read by the server at each request, not copied at the start, so a test can replace it after
 * beforeEach has run.
 */
let register: LacRegister;
let school: ReturnType<typeof startTestServer>;

/**
 * Waits for the main heading, so a test does not act on a page still loading. The search is
 * returned as a function because the address changes during a test.
 */
async function open(address = '/certificates/attendance?view=lac', context?: SchoolContext) {
  const { screen, router } = await openInWorkspace(<LacCertificateManager />, address, { context });
  await expect.element(screen.getByRole('heading', { level: 1 })).toBeVisible();
  return { screen, search: () => router.state.location.search };
}

beforeEach(async () => {
  await page.viewport(1280, 900);
  // Built anew for each test, since a post replaces it. Of the three, Ana alone can download; Ben
  // and Carla are pending, and Carla differs in type and has a session.
  register = {
    manager_view: true,
    can_override: true,
    event: { id: 7, title: 'Assessment' },
    events: [
      { id: 7, title: 'Assessment' },
      { id: 6, title: 'Reading' },
    ],
    sessions: [],
    signatories: [],
    items: [
      teacher(1, 'Ana Abad', { certificate: { serial_number: 'LAC-1' } }),
      teacher(2, 'Ben Cruz', { can_download: false }),
      teacher(3, 'Carla Diaz', { can_download: false, certificate_type: 'facilitator', session_id: 4 }),
    ],
  };
  // Any post, whatever its address, makes all items downloadable, and each request is answered
  // with the register as it then stands.
  school = startTestServer(({ method }) => {
    if (method === 'post') {
      register = { ...register, items: register.items.map((item) => ({ ...item, can_download: true })) };
    }
    return { data: { data: register } };
  });
});

test('the ticked certificates that are pending are approved in one request, and shown as the server has them', async () => {
  const { screen } = await open();
  // Ticks all three, of which one is ready: the two pending ones are what the approval should
  // carry.
  await screen.getByLabelText('Select all matching').click();
  await expect.element(screen.getByText('3 selected · 1 ready')).toBeVisible();
  await screen.getByRole('button', { name: 'Admin approve' }).click();
  await screen.getByRole('button', { name: 'Approve selected' }).click();
  // All three count as ready only once the page has taken over the register as the post left it;
  // the selection is empty again by then.
  await expect.element(screen.getByRole('button', { name: 'Download all 3 certificates' })).toBeEnabled();
  await expect.element(screen.getByText('0 selected · 0 ready')).toBeVisible();
  const [approval] = school.requests.filter(({ method }) => method === 'post');
  expect(approval?.url).toBe('/tavrel/certificates/lac/events/7/overrides');
  // Ana is left out, being ready already. Ben, who has neither type nor session in the fixture, is
  // sent as participation with a null session.
  expect(JSON.parse(approval?.data ?? '')).toEqual({
    enabled: true,
    certificates: [
      { certificate_type: 'participation', teacher_id: 2, session_id: null },
      { certificate_type: 'facilitator', teacher_id: 3, session_id: 4 },
    ],
  });
});

test('a link opens the first certificate of its event; closing it keeps the event', async () => {
  const { screen, search } = await open('/certificates/attendance?view=lac&event_id=7&preview=1');
  const preview = screen.getByRole('dialog', { name: 'LAC participation certificate' });
  await expect.element(preview.getByText('LAC-1', { exact: true })).toBeVisible();
  await preview.getByRole('button', { name: 'Close dialog' }).click();
  await expect.poll(() => screen.getByRole('dialog').query()).toBeNull();
  // Of the three parameters only preview is dropped. Polled, because the address may follow the
  // closing with a delay.
  await expect.poll(search).toBe('?view=lac&event_id=7');
  // The first request must name the event already; loading the latest event first and the linked
  // one after would fail here.
  expect(school.requests[0]?.params).toMatchObject({ event_id: '7' });
});

test('a link opens the own certificate of somebody who manages all of them', async () => {
  // Ben is second in the list, so finding him and not Ana shows that the link goes by the user's
  // own teacher id and not by position.
  const own = { teacher: { id: 2 } };
  const { screen } = await open('/certificates/attendance?view=lac&event_id=7&preview=1', own);
  await expect.element(screen.getByRole('article').getByText('Ben Cruz')).toBeVisible();
});

test('a teacher sees the own certificates in a list, and what the profile lacks', async () => {
  register = {
    ...register,
    manager_view: false,
    can_override: false,
    items: [teacher(2, 'Ben Cruz', { can_download: false })],
    profile_completion: { complete: false, percentage: 80, missing: ['height'] },
  };
  // The address asks for the grid on purpose: a teacher who doesn't manage gets the table all the
  // same, and no checkboxes for selecting.
  const { screen } = await open('/certificates/attendance?view=lac&layout=grid');
  await expect.element(screen.getByRole('table')).toBeVisible();
  expect(screen.getByRole('checkbox').elements()).toEqual([]);
  // The missing height is what leads the link to the health tab.
  await expect
    .element(screen.getByRole('link', { name: 'Update profile' }))
    .toHaveAttribute('href', '/settings/profile?tab=health');
});

/**
 * The part of a session that the two tests below share; each adds the one permission it needs.
 */
const rubrics = { id: 4, topic: 'Rubrics', facilitator_names: [], completed_teacher_ids: [] };

test('whoever removes the last session reads that the event’s own text then gives certificates', async () => {
  const session = { ...rubrics, can_archive: true };
  const event = { id: 7, title: 'Assessment', body: 'for taking part.' };
  // A single session, so removing it removes the last, and an event with a body of its own to fall
  // back on. The cast goes through unknown, so the compiler doesn't check this register against
  // the full type.
  register = { ...register, can_manage: true, event, sessions: [session] } as unknown as LacRegister;
  const { screen } = await open();
  await screen.getByRole('button', { name: 'Remove unused Rubrics session' }).click();
  await expect.element(screen.getByText('the participants get certificates')).toBeVisible();
});

test('the second press on what has marked a teacher of a session doesn’t take that back', async () => {
  const session = { ...rubrics, can_complete: true };
  const session_roster = [{ id: 1, name: 'Ana Abad' }];
  register = { ...register, session_roster, sessions: [session] } as unknown as LacRegister;
  // Replaces the server of beforeEach. Any write, a removal included, leaves teacher 1 marked
  // complete, so the page alone could not tell whether the second press got through; the number of
  // requests can.
  school = startTestServer(({ method }) => {
    if (method !== 'get') {
      register = {
        ...register,
        sessions: register.sessions.map((one) => ({ ...one, completed_teacher_ids: [1] })),
      };
    }
    return { data: { data: register } };
  });
  const { screen } = await open();
  await screen.getByRole('button', { name: 'Manage completion for Rubrics' }).click();
  // Sends the events by hand so that both presses have the same place and a click count of 1, as
  // two separate clicks would.
  const press = (name: string) => {
    const button = screen.getByRole('button', { name }).element();
    const place = { bubbles: true, cancelable: true, detail: 1, clientX: 5, clientY: 5 };
    button.dispatchEvent(new PointerEvent('pointerdown', place));
    button.dispatchEvent(new MouseEvent('click', place));
  };
  await expect.element(screen.getByRole('button', { name: 'Mark complete Ana Abad' })).toBeVisible();
  // However busy the machine is, it is one double press.
  const clock = vi
    .spyOn(Event.prototype, 'timeStamp', 'get')
    .mockReturnValue(new Event('now').timeStamp + 1_000);
  // Once the answer is in, the button for the opposite action has appeared, and the second press
  // lands on that one.
  press('Mark complete Ana Abad');
  await expect.element(screen.getByRole('button', { name: 'Remove completion for Ana Abad' })).toBeVisible();
  press('Remove completion for Ana Abad');
  // Put back before the polling, so the frozen time stamp covers the two presses and nothing
  // later.
  clock.mockRestore();
  await expect.poll(() => school.requests.filter(({ method }) => method !== 'get')).toHaveLength(1);
});
