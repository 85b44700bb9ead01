import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { AttendanceSecurityPage } from './AttendanceSecurityPage';

test('reading the boundary anew asks before it drops what was typed', async () => {
  const policy = { enabled: true, latitude: 14.27, longitude: 121.41, radius_meters: 300 };
  startTestServer(() => ({ data: { data: policy } }));
  const { screen } = await openInWorkspace(<AttendanceSecurityPage />, '/settings/attendance-security');
  const radius = screen.getByLabelText('Allowed radius (meters)');
  const refresh = screen.getByRole('button', { name: 'Refresh' });
  await radius.fill('450');
  await refresh.click();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(radius).toHaveValue(450);
  await refresh.click();
  await screen.getByRole('button', { name: 'Discard' }).click();
  await expect.element(radius).toHaveValue(300);
});
