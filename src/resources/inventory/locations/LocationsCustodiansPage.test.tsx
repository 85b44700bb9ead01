/*
 * Checks, through the whole page, that editing one field of a location leaves its other values
 * alone. A fake server answers by address; the test opens the location, changes the floor, saves
 * and then looks at the recorded request.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { LocationsCustodiansPage } from './LocationsCustodiansPage';

/**
 * The linked room 12 is not among the options served below, where rooms is empty, so the form can
 * take its name only from the record.
 */
const place = { id: 4, name: 'Stockroom', room_type: 'room', room_id: 12, linked_room_name: 'Old Room 9' };
const custodians = [
  { id: 1, user_id: 90, user_name: 'Ana L. Former', assignment_type: 'room', is_active: true },
];

test('a location keeps what its form does not offer, and its keepers', async () => {
  const server = startTestServer(({ url }) => {
    if (url === '/inventory/locations') return { data: { data: { items: [place] } } };
    // The method is not looked at, so the later PUT gets the same answer as the first GET.
    if (url === '/inventory/locations/4')
      return { data: { data: { location: place, custodians, items: [] } } };
    if (url === '/inventory/options') return { data: { data: { staff: [], rooms: [] } } };
    return { data: { data: { items: [] } } };
  });
  // Makes the edit button appear in the dialog.
  const access = { canManageInventory: true };
  const { screen } = await openInWorkspace(<LocationsCustodiansPage />, '/inventory/locations', { access });
  await screen.getByRole('button', { name: /Stockroom/ }).click();
  await screen.getByRole('button', { name: 'Edit location' }).click();
  // An exact match is needed because the filter bar has a field labelled 'Location type', which a
  // loose match would find too.
  await expect.element(screen.getByLabelText('Type', { exact: true })).toHaveDisplayValue('room');
  await expect.element(screen.getByLabelText('Linked Tavrel room')).toHaveDisplayValue('Old Room 9');
  await screen.getByLabelText('Floor').fill('2nd');
  await screen.getByRole('button', { name: 'Save changes' }).click();
  await expect.element(screen.getByText('Location accountability updated')).toBeVisible();
  const saved = server.requests.find(({ method }) => method === 'put');
  // The body is compared as a whole string, so an additional field, such as the untouched room,
  // would fail the test.
  expect(saved).toMatchObject({ url: '/inventory/locations/4', data: '{"floor":"2nd"}' });
});
