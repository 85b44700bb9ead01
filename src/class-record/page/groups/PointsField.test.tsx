/*
 * Checks in a real browser how a points field treats focus, selection and typing, since these
 * depend on native behaviour. The common thread is that the first digit after entering replaces
 * the points, whether the field was reached by a press, by Enter or after another window had the
 * keys. Some tests use a field with state of its own; others fix the value and watch what is
 * reported.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PointsField } from './PointsField';

/**
 * Keeps what is typed, as a page would, so that the tests can read the result from the field. It
 * starts at 8.
 */
function Criterion({ name }: { name: string }) {
  const [text, setText] = useState('8');
  return (
    <PointsField
      name={name}
      label={name}
      value={text}
      disabled={false}
      onType={setText}
      onLeave={() => undefined}
    />
  );
}

test('points stay as they are under a hand that slips', async () => {
  await render(
    <div role="dialog" aria-label="Rubric">
      <Criterion name="Clarity" />
      <Criterion name="Depth" />
    </div>,
  );
  // The dialog role around the fields matters: Enter looks for the next field inside the closest
  // dialog, and without one it would only leave the field.
  const [clarity, depth] = [page.getByLabelText('Clarity'), page.getByLabelText('Depth')];
  await clarity.click();
  await userEvent.keyboard('{Enter}');
  // Enter has selected the 8 in Depth, and selected text can be dragged. If the drag were let
  // through, the 8 would move into Clarity.
  await userEvent.dragAndDrop(depth, clarity);
  await expect.element(clarity).toHaveValue('8');
  await expect.element(depth).toHaveValue('8');
  await clarity.click();
  // Enter selects Depth again, so 12 replaces the 8 and does not become 812.
  await userEvent.keyboard('{Enter}12');
  await expect.element(depth).toHaveValue('12');
});

test.each([
  ['leaves the points to be replaced', 1, '5'],
  ['sets the cursor the second time', 2, '85'],
])('a press on the field to which Enter has led %s', async (_, presses, expected) => {
  await render(
    <div role="dialog" aria-label="Rubric">
      <Criterion name="Clarity" />
      <Criterion name="Depth" />
    </div>,
  );
  const depth = page.getByLabelText('Depth');
  await page.getByLabelText('Clarity').click();
  await userEvent.keyboard('9{Enter}');
  // After one press the 8 is still selected and 5 replaces it. The second press puts the cursor
  // behind the 8, which gives 85.
  for (let press = 0; press < presses; press++) await depth.click();
  await userEvent.keyboard('5');
  await expect.element(depth).toHaveValue(expected);
});

test('a press that comes back from another window leaves the points to be replaced once more', async () => {
  await render(<Criterion name="Clarity" />);
  const clarity = page.getByLabelText('Clarity');
  await clarity.click();
  // The field stays the active one of its window.
  for (const type of ['focusout', 'focusin'])
    clarity.element().dispatchEvent(new FocusEvent(type, { bubbles: true }));
  // The focusout came after a first press, so the field counts as left although it is still the
  // active element. This press is a first one again and selects the 8.
  await clarity.click();
  await userEvent.keyboard('5');
  await expect.element(clarity).toHaveValue('5');
});

test('the first digit also replaces what another device has stored since the field was entered', async () => {
  const onType = vi.fn();
  const fieldWith = (value: number) => (
    <PointsField name="Clarity" label="" value={value} disabled={false} onType={onType} onLeave={vi.fn()} />
  );
  const { rerender } = await render(fieldWith(1));
  await page.getByLabelText('Clarity').click();
  // The new value would leave the cursor at its end and the digit would make 35. The field selects
  // again when its value changes, so just 5 is reported.
  await rerender(fieldWith(3));
  await userEvent.keyboard('5');
  expect(onType.mock.calls).toEqual([['5']]);
});

test('what is typed over the same points is told: another device may have changed them', async () => {
  const onType = vi.fn();
  await render(
    <PointsField name="Clarity" label="" value={8} disabled={false} onType={onType} onLeave={vi.fn()} />,
  );
  await page.getByLabelText('Clarity').click();
  // The text is 8 before and after, and React's own change event stays silent when a value ends up
  // the same. The field has to report it nevertheless.
  await userEvent.keyboard('8');
  expect(onType.mock.calls).toEqual([['8']]);
});

test('what a phone’s keyboard composes is told once, though it says it again at the end', async () => {
  const onType = vi.fn();
  await render(
    <PointsField name="Clarity" label="" value={8} disabled={false} onType={onType} onLeave={vi.fn()} />,
  );
  await page.getByLabelText('Clarity').click();
  // The composition already puts the 8 into the field, and inserting the text then confirms the
  // same 8. Only one of the two may be reported.
  await cdp().send('Input.imeSetComposition', { text: '8', selectionStart: 1, selectionEnd: 1 });
  await cdp().send('Input.insertText', { text: '8' });
  expect(onType.mock.calls).toEqual([['8']]);
});
