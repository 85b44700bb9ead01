import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { DateField } from './DateField';

test('a half-typed year chooses no other month, and on leaving the field names the month shown', async () => {
  const choose = vi.fn();
  const field = (value: string) => (
    <DateField label="Month" type="month" value={value} max="2027-03" onChange={choose} />
  );
  const screen = await render(field('2026-10'));
  const month = screen.getByLabelText('Month');
  await month.fill('0002-10');
  await expect.element(month).toHaveValue('0002-10');
  expect(choose).not.toHaveBeenCalled();
  (month.element() as HTMLElement).blur();
  await expect.element(month).toHaveValue('2026-10');

  await month.fill('2026-09');
  expect(choose).toHaveBeenCalledWith('2026-09');
  await screen.rerender(field('2026-09'));
  (month.element() as HTMLElement).blur();
  // Another control of the screen goes back.
  await screen.rerender(field('2026-10'));
  await expect.element(month).toHaveValue('2026-10');
});
