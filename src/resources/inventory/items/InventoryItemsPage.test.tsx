/*
 * Drives the items page in a browser against a test server with fixed answers. `startInventory`
 * sets up the answers, `openInWorkspace` opens the page at an address with the given rights, and
 * the tests then work the visible controls. Results are read from the screen, from the requests
 * that the server recorded, and from the router's address, which holds the filters and the opened
 * category.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { InventoryItem } from '../records';
import { InventoryItemsPage } from './InventoryItemsPage';

/**
 * Two values here are easy for a form to lose: a quantity of 0, which is falsy, and a custodian
 * who is not among the staff, since the server answers with an empty staff list.
 */
const projector = {
  id: 7,
  name: 'Projector',
  quantity: 0,
  available_qty: 0,
  unit: 'pc',
  min_stock: 0,
  condition: 'good',
  category_id: 3,
  category_name: 'ICT equipment',
  custodian_user_id: 90,
  custodian_name: 'Ana L. Former',
  is_active: true,
  is_consumable: false,
  max_borrow_hours: 0,
} as InventoryItem;
const category = { id: 3, name: 'ICT equipment', type: 'equipment', item_count: 1, available_quantity: 0 };

/**
 * Answers by address alone and ignores the method. Any address that is not named gets the options.
 */
function startInventory() {
  return startTestServer(({ url, params }) => {
    // Only a search for exactly `Projektor` finds the item under its misspelled name.
    const listed = params?.q === 'Projektor' ? { ...projector, name: 'Projektor' } : projector;
    if (url === '/inventory/items') return { data: { data: { items: [listed] } } };
    // This also answers the save, so a saved item comes back as `Projector` whatever the form
    // sent.
    if (url === '/inventory/items/7') return { data: { data: projector } };
    if (url === '/inventory/categories') return { data: { data: { items: [category] } } };
    if (url === '/inventory/analytics') return { data: { data: { items: {} } } };
    const options = { categories: [category], locations: [], staff: [], types: [] };
    return { data: { data: options } };
  });
}
// Set before each test so that the layout does not depend on which test ran before.
beforeEach(() => page.viewport(1200, 1400));

const access = { canManageInventory: true };

test('a new name changes nothing else: neither the empty stock nor a keeper who has left', async () => {
  const server = startInventory();
  const { screen } = await openInWorkspace(<InventoryItemsPage />, '/inventory/items', { access });
  await screen.getByRole('button', { name: 'Edit' }).first().click();
  await expect.element(screen.getByLabelText('Quantity')).toHaveValue(0);
  await expect.element(screen.getByLabelText('Custodian')).toHaveDisplayValue('Ana L. Former');
  await screen.getByLabelText('Name').fill('Projector A');
  await screen.getByRole('button', { name: 'Save item' }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // The body is compared as one whole string, so a quantity or custodian sent along with the name
  // would make this fail.
  const saved = server.requests.find(({ method }) => method === 'put');
  expect(saved).toMatchObject({ url: '/inventory/items/7', data: '{"name":"Projector A"}' });
});

test('after a refusal the list shows the item as it is by now, and the reason stays until it is read', async () => {
  const server = startInventory();
  // Taken out before `server.answer` is replaced, because the new function falls back on it.
  // Reading `server.answer` inside that function would make it call itself without end.
  const { answer } = server;
  const { screen } = await openInWorkspace(<InventoryItemsPage />, '/inventory/items', { access });
  await expect.element(screen.getByRole('button', { name: 'Deactivate' }).first()).toBeVisible();
  const lent = { data: { data: { items: [{ ...projector, name: 'Projector, lent' }] } } };
  const refused = { status: 409, data: { message: 'This item is lent.' } };
  // Replaced only once the first list is on screen. The name `Projector, lent` can therefore only
  // come from a list that was loaded again after the refusal.
  server.answer = (request) =>
    request.method === 'post' ? refused : request.url === '/inventory/items' ? lent : answer(request);
  await screen.getByRole('button', { name: 'Deactivate' }).first().click();
  const question = screen.getByRole('dialog', { name: 'Deactivate item?' });
  await expect.element(question).toHaveTextContent('Deactivate “Projector');
  await question.getByRole('button', { name: 'Deactivate' }).click();
  await expect.element(screen.getByText('Projector, lent').first()).toBeInTheDocument();
  await expect.element(screen.getByText('This item is lent.')).toBeVisible();
});

test('who corrects the item that they searched for goes on seeing it', async () => {
  startInventory();
  const address = '/inventory/items?q=Projektor';
  const { screen, router } = await openInWorkspace(<InventoryItemsPage />, address, { access });
  await screen.getByRole('button', { name: 'Edit' }).first().click();
  // Nothing is typed before saving; the corrected name comes from the server's answer. The search
  // must follow it from `Projektor` to `Projector`, or the item would no longer fit the search
  // that found it.
  await screen.getByRole('button', { name: 'Save item' }).click();
  await expect.poll(() => router.state.location.search).toBe('?q=Projector');
});

test("a filter stays a filter; a category's card and its link open its items", async () => {
  startInventory();
  const { screen, router } = await openInWorkspace(<InventoryItemsPage />, '/inventory/items', { access });
  await expect.element(screen.getByRole('option', { name: 'ICT equipment' })).toBeInTheDocument();
  await screen.getByLabelText('Category').selectOptions('ICT equipment');
  await expect.poll(() => router.state.location.search).toBe('?category_id=3');
  // `category_id` only narrows the list. It is `category` that opens the dialog.
  expect(screen.getByRole('dialog').query()).toBeNull();

  await screen.getByRole('tab', { name: 'Categories' }).click();
  await screen.getByRole('button', { name: 'View items' }).click();
  await expect.element(screen.getByRole('dialog', { name: 'ICT equipment items' })).toBeVisible();
  // Both parameters stand side by side, the first as filter and the second as opened category.
  // Closing the dialog must remove the second and leave the first.
  await expect.poll(() => router.state.location.search).toBe('?category_id=3&category=3');
  await screen.getByRole('button', { name: 'Close', exact: true }).click();
  await expect.poll(() => router.state.location.search).toBe('?category_id=3');
});
