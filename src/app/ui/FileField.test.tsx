/*
 * Runs the field in a browser: after one upload, a bare click must already empty it and report
 * null.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FileField } from './FileField';

test('the same file can be chosen again, as after it was mended', async () => {
  const onChoose = vi.fn<(file: File | null) => void>();
  await render(<FileField label="Workbook" onChoose={onChoose} />);
  const field = page.getByLabelText('Workbook');
  await userEvent.upload(field, new File(['1'], 'SF1.xlsx'));
  expect(onChoose.mock.lastCall?.[0]?.name).toBe('SF1.xlsx');
  const input = field.element() as HTMLInputElement;
  // Without a hand, the browser opens no window to choose in.
  input.click();
  // `lastCall` holds the arguments of the newest call, so `[null]` shows that the click itself
  // told the owner.
  expect([input.files?.length, onChoose.mock.lastCall]).toEqual([0, [null]]);
});
