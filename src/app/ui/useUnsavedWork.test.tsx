/*
 * These tests put a page with one text field into a router, try to leave it, and check when the
 * question about unsaved work appears, what it says and whether its answer lets the user go. The
 * ways off are router navigation and `mayLeavePage`; lost answers are noted from outside the page.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { forgetLostAnswers, newestLostAnswer, noteLostAnswer, noteSuccess } from '@/app/http/lostAnswers';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { mayLeavePage } from './unsavedPages';
import { useUnsavedWork } from './useUnsavedWork';

function Page() {
  const [text, setText] = useState('');
  const { leaveQuestion } = useUnsavedWork(text !== '');
  return (
    <>
      <input aria-label="Remarks" value={text} onChange={(event) => setText(event.target.value)} />
      {leaveQuestion}
    </>
  );
}

test('whoever presses Back again while the question stands gets away by one answer', async () => {
  const { screen, router } = await openInWorkspace(<Page />, '/page');
  await screen.getByLabelText('Remarks').fill('typed');
  void router.navigate('/elsewhere');
  const discard = screen.getByRole('button', { name: 'Discard' });
  await expect.element(discard).toBeVisible();
  // This blocks anew, so the effect in `useWayOff` starts over: an answer to the first question
  // would no longer proceed.
  void router.navigate('/elsewhere');
  await discard.click();
  await expect.element(screen.getByText('Another page')).toBeVisible();
});

test('what is typed after a way off the page has failed is asked for again', async () => {
  const { screen, router } = await openInWorkspace(<Page />, '/page');
  const remarks = screen.getByLabelText('Remarks');
  const discard = screen.getByRole('button', { name: 'Discard' });
  await remarks.fill('typed');
  const answer = mayLeavePage();
  await discard.click();
  expect(await answer).toBe(true);
  // Nothing is asked here although the text still stands: Discard has set `isKept` to false.
  expect(await mayLeavePage()).toBe(true);
  // `unsaved` stays true, so the layout effect doesn't run again; the `input` event is what sets
  // `isKept` back.
  await remarks.fill('typed more');
  void router.navigate('/elsewhere');
  await expect.element(discard).toBeVisible();
});

test('after a try without an answer, nobody reads that nothing was saved, whatever else is pressed', async () => {
  const { screen, router } = await openInWorkspace(<Page />, '/page');
  await screen.getByLabelText('Remarks').fill('typed');
  const maybeSaved = /^Your last try may have been saved/;
  // The steps build on each other: the loss noted for "save" outlasts the success of another
  // action and the closed dialog, and ends only with a success of its own.
  const steps: [press: () => void, text: RegExp][] = [
    [() => noteLostAnswer('save'), maybeSaved],
    [() => noteSuccess('locate'), maybeSaved],
    [closeDialogWithoutAnswer, maybeSaved],
    [() => noteSuccess('save'), /has not been saved/],
  ];
  for (const [press, text] of steps) {
    press();
    void router.navigate('/elsewhere');
    await expect.element(screen.getByText(text)).toBeVisible();
    await screen.getByRole('button', { name: 'Cancel' }).click();
  }
});

function closeDialogWithoutAnswer() {
  // Taken before the dialog's own loss is noted, so that the earlier one for "save" isn't
  // forgotten with it.
  const before = newestLostAnswer();
  noteLostAnswer('add a place');
  forgetLostAnswers(before);
}
