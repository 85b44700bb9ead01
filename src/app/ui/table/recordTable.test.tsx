/*
 * These tests run in a real browser, so they can measure positions, follow the focus and press
 * real keys. The first two check what a record table adds to the markup it is given, and when it
 * adds nothing. The next two look at where the buttons of a row stand and how its menu closes. The
 * last one drives a small component against a faked `apiClient`, holding back the reply to a save
 * until the test refuses it.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiClient } from '@/app/http/apiClient';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { useSectionVisibility } from '@/directory/useSectionVisibility';
import { ModalDialog } from '../ModalDialog';
import { ResponsiveRecordTable } from './ResponsiveRecordTable';
import { RowActionsMenu } from './RowActionsMenu';

/**
 * The least that can show a section and hide it. The button is there even before the sections are
 * ready, and it asks for `false` each time, so a second press repeats the request instead of
 * undoing the first.
 */
function Page() {
  const { ready, sections, setVisible } = useSectionVisibility('sections');
  return (
    <>
      {ready && sections.officers && <p>Officers</p>}
      <button type="button" onClick={() => setVisible('officers', false)}>
        Hide
      </button>
    </>
  );
}

test('labels the cells of each row after the columns', async () => {
  const { container } = await render(
    <ResponsiveRecordTable className="learners">
      <thead>
        <tr>
          {['', 'Name', 'LRN'].map((text) => (
            <th key={text}>{text}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        <tr>
          <td colSpan={3}>MALE</td>
        </tr>
        <tr>
          <td>☐</td>
          <td data-label="Learner">Lakan</td>
          <td>123456789012</td>
          <td>more</td>
        </tr>
      </tbody>
    </ResponsiveRecordTable>,
  );
  // The table's own class `learners` may stand beside the added one, hence `toContain`.
  expect(container.querySelector('table')?.className).toContain('staff-list-table');
  const rows = [...container.querySelectorAll('tbody tr')];
  // A row whose one cell spans all three columns is a group heading, and is marked as such; an
  // ordinary row gets no class.
  expect(rows.map((row) => row.className)).toEqual(['staff-list-group', '']);
  const labels = [...container.querySelectorAll('td')].map((cell) => cell.dataset.label);
  // In order: the group cell `MALE` gets no label; the empty heading becomes `Select`; a cell's
  // own `data-label` wins over the heading `Name`; the third takes `LRN` from its column; the
  // fourth has no heading above it and falls back to `Details`.
  expect(labels).toEqual([undefined, 'Select', 'Learner', 'LRN', 'Details']);
});

test('leaves a table with a spanning head alone', async () => {
  const { container } = await render(
    <ResponsiveRecordTable>
      <thead>
        <tr>
          <th colSpan={2}>Scores</th>
        </tr>
      </thead>
      <tbody>
        <tr>
          <td>1</td>
          <td>2</td>
        </tr>
      </tbody>
    </ResponsiveRecordTable>,
  );
  // One heading over two columns can't name either cell, so neither the class nor a label may
  // appear.
  expect(container.querySelector('.staff-list-table, [data-label]')).toBeNull();
});

test('on a phone the actions of a row fold up after use and never open the row', async () => {
  await page.viewport(390, 800);
  const openRow = vi.fn();
  const remove = vi.fn();
  const screen = await render(
    // biome-ignore lint/a11y: stands for a row that opens its record
    <div onClick={openRow} style={{ display: 'flex', justifyContent: 'space-between' }}>
      <p>Tala Lakan</p>
      <RowActionsMenu name="Tala Lakan">
        <button type="button" onClick={remove}>
          Remove
        </button>
      </RowActionsMenu>
    </div>,
  );
  const handle = screen.getByLabelText('Actions for Tala Lakan');
  const action = screen.getByRole('button', { name: 'Remove' });
  await handle.click();
  // `space-between` puts the menu at the right edge of the row, where an opened action could spill
  // over the 390 pixels of the screen.
  expect(action.element().getBoundingClientRect().right).toBeLessThan(390);
  await action.click();
  expect(remove).toHaveBeenCalledOnce();
  // This has to come before the press on the name below, which lands on the row itself and does
  // call `openRow`.
  expect(openRow).not.toHaveBeenCalled();
  expect(action.query()).toBeNull();
  // The pressed button is gone by now; without this the focus would be lost to the page.
  await expect.element(handle).toHaveFocus();

  await handle.click();
  await expect.element(action).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(action.query()).toBeNull();
  await handle.click();
  // A press outside the menu closes it as well, though perhaps a moment later, hence the poll.
  await screen.getByText('Tala Lakan').click();
  await expect.poll(() => action.query()).toBeNull();
});

test('in a dialog, the buttons stand at the end of their row', async () => {
  await page.viewport(1280, 720);
  const screen = await render(
    <ModalDialog open title="Learners" onClose={() => {}}>
      <ResponsiveRecordTable>
        <thead>
          <tr>
            <th>Name</th>
            <th>Actions</th>
          </tr>
        </thead>
        <tbody>
          <tr>
            <td>Tala Lakan</td>
            <td>
              <button type="button">Measure</button>
            </td>
          </tr>
        </tbody>
      </ResponsiveRecordTable>
    </ModalDialog>,
  );
  const cell = screen.getByRole('cell', { name: 'Measure' }).element();
  // The cell must reach exactly as far as its row, with no gap after it.
  expect(cell.getBoundingClientRect().right).toBe(cell.parentElement?.getBoundingClientRect().right);
});

test('hides a section at once, and shows it again when the server refused', async () => {
  const get = vi
    .spyOn(apiClient, 'get')
    .mockImplementation(async () => ({ status: 200, data: { data: { sections: { officers: true } } } }));
  // Does nothing until `put` is called; the promise made there then puts its own `reject` here.
  let refuse: (reason: Error) => void = () => {};
  const put = vi
    .spyOn(apiClient, 'put')
    .mockImplementation(() => new Promise((_, reject) => (refuse = reject)));
  const session = { user: { id: 7 } } as AuthSession;
  const screen = await render(
    <AuthContext value={session}>
      <Page />
    </AuthContext>,
  );
  await expect.element(screen.getByText('Officers')).toBeVisible();
  await screen.getByText('Hide').click();
  await expect.element(screen.getByText('Officers')).not.toBeInTheDocument();
  // The first save is still pending, so this press must not send another.
  await screen.getByText('Hide').click();
  expect(put).toHaveBeenCalledOnce();
  refuse(new Error('refused'));
  await expect.element(screen.getByText('Officers')).toBeVisible();
  // Once for the first load and once more after the refusal.
  expect(get).toHaveBeenCalledTimes(2);
});
