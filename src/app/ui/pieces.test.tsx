/*
 * Renders the shared controls one at a time in a real browser and checks what a user meets: texts,
 * limits, focus and callbacks. Several tests have a small function that builds the same element
 * with another value. Passing its result to `rerender` updates the mounted component instead of
 * starting a new one, which is what the checks on focus and on changed states rely on.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BrandMark } from './BrandMark';
import { Button } from './Button';
import { Field } from './Field';
import { Grid } from './grid/Grid';
import { GridCell, GridRow } from './grid/GridRow';
import { MiniBarChart } from './MiniBarChart';
import { PaginationBar } from './PaginationBar';
import { PhoneActionButton } from './PhoneActionButton';
import { ProfileCompletionCard } from './ProfileCompletionCard';
import { StatePanel } from './StatePanel';
import { Tabs } from './Tabs';
import { TextInput } from './TextInput';
import { WorkPage } from './WorkPage';

// Anything above two digits is cut to "99+", a number may come as a string, and neither zero nor a
// word gives a badge.
test.each([
  [120, '99+'],
  ['7', '7'],
  [0, ''],
  ['many', ''],
])('the logo wears %j unread notifications as "%s"', async (badgeCount, text) => {
  const screen = await render(<BrandMark badgeCount={badgeCount} />);
  expect(screen.container.querySelector('.brand-mark__badge')?.textContent ?? '').toBe(text);
});

test('the pager shows the nearest valid page, and nothing for a single one', async () => {
  const onChange = vi.fn();
  const bar = (page: number, total: number) => (
    <PaginationBar
      page={page}
      pages={Math.ceil(total / 25)}
      total={total}
      pageSize={25}
      onChange={onChange}
    />
  );
  const screen = await render(bar(1, 25));
  expect(screen.container.textContent).toBe('');
  // 1,204 records by 25 make 49 pages, so page 99 becomes 49. It starts at 48 × 25 + 1 = 1201 and
  // ends with the last record.
  await screen.rerender(bar(99, 1204));
  await expect.element(screen.getByText('1201–1204 of 1,204 records')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Next page' })).toBeDisabled();
  await screen.getByRole('button', { name: 'Previous page' }).click();
  // One before the page that is shown, not one before the 99 that was passed.
  expect(onChange).toHaveBeenCalledWith(48);
});

/**
 * A page of records in small. With `goes`, the pager leaves the document for 50 ms at each turn,
 * and the focused button with it; without it, the pager stays mounted.
 */
function Pages({ goes }: { goes: boolean }) {
  const [page, setPage] = useState(1);
  const [loading, setLoading] = useState(false);
  function turn(next: number) {
    setPage(next);
    setLoading(goes);
    setTimeout(() => setLoading(false), 50);
  }
  return loading ? (
    <p>Loading</p>
  ) : (
    <PaginationBar page={page} pages={3} total={75} pageSize={25} onChange={turn} />
  );
}

test.each([false, true])(
  'who turns pages with the keyboard stays at the pager; it goes while a page loads: %s',
  async (goes) => {
    const screen = await render(<Pages goes={goes} />);
    // A locator looks the button up anew at each use, so it also finds the one that is mounted
    // after loading.
    const next = screen.getByRole('button', { name: 'Next page' });
    (next.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(screen.getByText('26–50')).toBeVisible();
    await expect.element(next).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    // Page 3 is the last, where "Next page" can't be used any more. The focus goes to the number
    // of the current page instead of getting lost.
    await expect.element(screen.getByRole('button', { name: '3', exact: true })).toHaveFocus();
  },
);

test.each([
  (loading: boolean) => <Button disabled={loading}>Refresh</Button>,
  (loading: boolean) => <PhoneActionButton icon={RefreshCw} label="Refresh" disabled={loading} />,
])('a button that rests while its press is under way has the focus again afterwards', async (refresh) => {
  const screen = await render(refresh(false));
  const button = screen.getByRole('button').element() as HTMLElement;
  button.focus();
  // A disabled button can't keep the focus.
  await screen.rerender(refresh(true));
  // The browser moves the focus to the body in its own time, hence the poll. Without this wait the
  // last check could pass although the focus had never left.
  await expect.poll(() => document.activeElement).toBe(document.body);
  await screen.rerender(refresh(false));
  expect(document.activeElement).toBe(button);
});

test('a bar chart scales to its largest bar and hands back the chosen item', async () => {
  const onSelect = vi.fn();
  // One total is a string and one is missing, and the chart has to cope with both.
  const data = [{ label: 'Narra', total: 1200 }, { label: 'Molave', total: '600' }, { label: 'Rizal' }];
  const screen = await render(<MiniBarChart title="Learners" data={data} onSelect={onSelect} />);
  const bars = [...screen.container.querySelectorAll<HTMLElement>('.mini-bar-chart__track span')];
  // 600 of 1,200 is half. The bar without a total still gets 4%, so that it can be seen.
  expect(bars.map((bar) => bar.style.width)).toEqual(['100%', '50%', '4%']);
  await expect.element(screen.getByText('1,800 total')).toBeVisible();
  await screen.getByRole('button', { name: 'View Molave: 600' }).click();
  // The item comes back as it was given, its total still a string, together with its index.
  expect(onSelect).toHaveBeenCalledWith(data[1], 1);
});

test('an unfinished profile names what is missing and leads to its form', async () => {
  const onEdit = vi.fn();
  // One of two fields is filled, which makes 50%. With an address nothing is missing, and the
  // button goes.
  const card = (address: string) => (
    <ProfileCompletionCard
      fields={[
        { label: 'LRN', value: '1' },
        { label: 'Address', value: address },
      ]}
      editPath="/profile"
      onEdit={onEdit}
    />
  );
  const screen = await render(card(''));
  await expect.element(screen.getByLabelText('Profile 50% complete')).toHaveTextContent('Missing: Address');
  await screen.getByRole('button', { name: 'Complete profile' }).click();
  expect(onEdit).toHaveBeenCalledWith('/profile');
  await screen.rerender(card('Purok 3'));
  expect(screen.getByRole('button').query()).toBeNull();
});

test('a field ties its error to the control, and a busy button submits nothing', async () => {
  // Keeps the browser from really sending the form, which would load another page in place of the
  // test.
  const onSubmit = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
  const form = (busy: boolean) => (
    <form onSubmit={onSubmit}>
      <Field label="LRN" error="Twelve digits, please." required>
        {(id) => <TextInput id={id} />}
      </Field>
      <Button type="submit" busy={busy}>
        Save
      </Button>
    </form>
  );
  const screen = await render(form(true));
  const input = screen.getByLabelText('LRN');
  // The error has to be tied to the input as its description, and not merely stand next to it.
  await expect.element(input).toHaveAccessibleDescription('Twelve digits, please.');
  await expect.element(input).toBeInvalid();
  const save = screen.getByText('Save').element() as HTMLButtonElement;
  // The element's own click runs its handlers before it returns, so the next line can check at
  // once.
  save.click();
  expect(onSubmit).not.toHaveBeenCalled();
  await screen.rerender(form(false));
  save.click();
  expect(onSubmit).toHaveBeenCalledOnce();
});

test('neither the wheel nor an arrow key changes a number', async () => {
  const screen = await render(<TextInput type="number" aria-label="Amount" step={0.25} defaultValue={500} />);
  const amount = screen.getByLabelText('Amount');
  // The click gives the field the focus, without which neither the wheel nor the keys would reach
  // its number.
  await amount.click();
  await userEvent.wheel(amount, { delta: { y: 100 } });
  // With a step of 0.25, two presses would otherwise leave 499.5.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(amount).toHaveValue(500);
});

test('two keys lead past the filters of a page to its list', async () => {
  const screen = await render(
    <WorkPage title="Attendance" choices={<input aria-label="Date" />}>
      <Grid label="Class" columns={[{ width: 9 }]} head={null}>
        <GridRow>
          <GridCell data-cell="mark" tabIndex={-1}>
            Ana
          </GridCell>
        </GridRow>
      </Grid>
    </WorkPage>,
  );
  // Tab has to stop at something ahead of the date input, and Enter there has to move the focus
  // into the list.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByRole('gridcell', { name: 'Ana' })).toHaveFocus();
});

test('the arrow keys move between tabs', async () => {
  const onChange = vi.fn();
  const items = ['Roster', 'Grades', 'Forms'].map((label) => ({ key: label, label }));
  const screen = await render(<Tabs label="Class" items={items} value="Roster" onChange={onChange} />);
  const first = screen.getByRole('tab', { name: 'Roster' });
  (first.element() as HTMLElement).focus();
  // React listens at the root of what it renders, so an event made by script has to bubble to be
  // noticed.
  first
    .element()
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true, cancelable: true }));
  // Left of the first tab comes the last one. `value` stays "Roster" here, as the mock changes
  // nothing, and yet the focus moves.
  expect(onChange).toHaveBeenCalledWith('Forms');
  await expect.element(screen.getByRole('tab', { name: 'Forms' })).toHaveFocus();
});

test('what could not be loaded is loaded as soon as the connection is back', async () => {
  const retry = vi.fn();
  const screen = await render(<StatePanel type="error" onRetry={retry} />);
  window.dispatchEvent(new Event('online'));
  // Exactly once and without arguments: the event itself must not be handed on to `onRetry`.
  expect(retry).toHaveBeenCalledExactlyOnceWith();
  await screen.rerender(<StatePanel type="error" onRetry={retry} onlyWhenPressed />);
  window.dispatchEvent(new Event('online'));
  // Still the one call from before: with `onlyWhenPressed`, a connection that returns starts
  // nothing.
  expect(retry).toHaveBeenCalledOnce();
});
