/*
 * Runs the geofence settings page in a browser workspace against a fake server. The tests cover
 * the moments at which typed or located values could be lost or misreported: a refresh over a
 * draft, a change during a save, and a school centre that jumps far from the stored one. Requests
 * are counted where it matters that a question comes before the sending.
 */
import { expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { AttendanceSecurityPage } from './AttendanceSecurityPage';

test('reading the boundary anew asks before it drops what was typed', async () => {
  const policy = { enabled: true, latitude: 14.27, longitude: 121.41, radius_meters: 300 };
  // Each request gets the same stored policy, so a radius of 300 after the refresh can only come
  // from a fresh reading, and 450 only from the draft.
  startTestServer(() => ({ data: { data: policy } }));
  const { screen } = await openInWorkspace(<AttendanceSecurityPage />, '/settings/attendance-security');
  const radius = screen.getByLabelText('Allowed radius (meters)');
  const refresh = screen.getByRole('button', { name: 'Refresh' });
  await radius.fill('450');
  await refresh.click();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // Cancel keeps the draft; the second refresh with Discard then brings back the stored 300.
  await expect.element(radius).toHaveValue(450);
  await refresh.click();
  await screen.getByRole('button', { name: 'Discard' }).click();
  await expect.element(radius).toHaveValue(300);
});

test('what is changed while the boundary is being saved isn’t called saved with it', async () => {
  const policy = { enabled: true, latitude: 14.27, longitude: 121.41 };
  // The PUT never settles, which holds the form in its saving state for the last two checks.
  startTestServer(({ method }) => (method === 'put' ? new Promise(() => {}) : { data: { data: policy } }));
  const locate = vi.spyOn(navigator.geolocation, 'getCurrentPosition');
  // The position fails only after 300 ms, leaving time to see that saving is blocked while the
  // device is still being located.
  locate.mockImplementation((_found, fail) => setTimeout(() => fail?.({ code: 2 } as never), 300));
  const { screen } = await openInWorkspace(<AttendanceSecurityPage />, '/settings/attendance-security');
  const location = screen.getByRole('button', { name: 'Use this device location' });
  const save = screen.getByRole('button', { name: 'Save attendance security' });
  await location.click();
  await expect.element(save).toBeDisabled();
  await expect.element(screen.getByText(/Your location is unavailable/)).toBeVisible();
  await save.click();
  await expect.element(location).toBeDisabled();
  await expect.element(screen.getByLabelText(/Require school geofence/)).toBeDisabled();
});

// At about 111 km a degree, 0.001° is some 111 m and passes unasked, 0.008° is about 890 m and
// 0.01° about 1.1 km.
test.each([
  ['14.2710', null],
  ['14.278', 'Move the school by 890 m?'],
  ['14.28', 'Move the school by 1.1 km?'],
])('a school at latitude 14.27 that moves to %s is asked about with “%s”', async (latitude, question) => {
  const policy = { enabled: true, latitude: 14.27, longitude: 121.41, radius_meters: 300 };
  // A GET has no body and returns the policy as it stands; a PUT gets its own fields back on top
  // of it, as if stored.
  const server = startTestServer(({ data }) => ({
    data: { data: { ...policy, ...JSON.parse(data ?? '{}') } },
  }));
  const { screen, router } = await openInWorkspace(
    <AttendanceSecurityPage />,
    '/settings/attendance-security',
  );
  const save = screen.getByRole('button', { name: 'Save attendance security' });
  await screen.getByLabelText('Latitude').fill(latitude);
  await save.click();
  if (question) {
    await expect.element(screen.getByText(question)).toBeVisible();
    await screen.getByRole('button', { name: 'Cancel' }).click();
    // After Cancel only the first reading has gone out, so the question precedes the PUT and a new
    // press has to ask again.
    expect(server.requests.map(({ method }) => method)).toEqual(['get']);
    await save.click();
    await screen.getByRole('button', { name: 'Move' }).click();
  }
  await expect.element(screen.getByText(/policy saved/)).toBeVisible();
  expect(server.requests.map(({ method }) => method)).toEqual(['get', 'put']);
  // Leaving right after the save must work without a question, as the saved draft no longer counts
  // as unsaved.
  void router.navigate('/elsewhere');
  await expect.element(screen.getByText('Another page')).toBeVisible();
});
