/*
 * Walks the freshness page from a source card through its record list to a refused location
 * prompt, with the server and the browser's geolocation both replaced. The refusal must be told to
 * the user, and no post may go out.
 */
import { expect, test, vi } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { DataFreshnessCenter } from './DataFreshnessCenter';
import type { FreshnessSource } from './records';

/**
 * The key 'library' with a detail in status 'requested' is the pair that waitsForLibrary accepts.
 */
const library: FreshnessSource = {
  key: 'library',
  label: 'Library borrowing',
  status: 'stale',
  verdict: 'Too old',
  records: 1,
  coverage_percent: 10,
  latest_at: null,
  age_days: null,
  freshness_days: 30,
  unverified_records: 1,
  message: '',
  details: [{ id: 4, status: 'requested', name: 'Cruz, Ana' }],
};

test('who refuses to tell where they are reads so, and nothing is sent', async () => {
  const server = startTestServer(() => ({ data: { data: { sources: [library] } } }));
  // The stub fails at once with code 1, which is PERMISSION_DENIED in the Geolocation API. The
  // cast is needed because the object lacks the other members of that type.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((_done, fail) =>
    fail?.({ code: 1 } as GeolocationPositionError),
  );
  const { screen } = await openInWorkspace(<DataFreshnessCenter />, '/data-freshness');
  await screen.getByRole('button', { name: /Library borrowing/ }).click();
  await screen.getByRole('button', { name: 'Review / fix' }).click();
  await screen.getByRole('button', { name: 'Release and recheck' }).click();
  await expect.element(screen.getByText(/Location permission was denied/)).toBeVisible();
  // Narrowed to posts, because loading the report has already sent a get.
  expect(server.requests.filter(({ method }) => method === 'post')).toEqual([]);
});
