/*
 * Checks what a page under `LastShownPages` shows when it is left and opened again. `openPages`
 * renders a learner whose requests stay pending, answers the first with "Ana" and hands back the
 * means to reopen the page; each test then settles the second request, or looks at the page while
 * it is pending.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ShownError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { LastShownPages } from './LastShownPages';

type Requests = { answer: (name: string) => void; refuse: (failure: Error) => void }[];

function Learner({ requests }: { requests: Requests }) {
  // Each load leaves its two settling functions in `requests`, so the test decides when and how it
  // ends.
  const load = () => new Promise<string>((answer, refuse) => requests.push({ answer, refuse }));
  const { data, error } = useLoad(load, [7], { keepAs: 'learner' });
  return <button type="button">{error || (data ?? 'Loading')}</button>;
}

/** A page with one learner, which is left and opened again; the test answers its requests. */
async function openPages() {
  const requests: Requests = [];
  const pages = (open: boolean, school = '1') => (
    <LastShownPages scope={school}>{open && <Learner requests={requests} />}</LastShownPages>
  );
  const screen = await render(pages(true));
  await expect.poll(() => requests.length).toBe(1);
  requests[0]?.answer('Ana');
  // The pattern matches whatever text is there, so the button is still found after its words
  // change.
  const button = screen.getByText(/./);
  await expect.element(button).toHaveTextContent('Ana');
  return {
    button,
    requests,
    rests: () => button.element().closest('[inert]') !== null,
    // Rendering it closed first unmounts the learner; the one mounted next has no state of its own
    // and sends the second request.
    async returnTo(school?: string) {
      await screen.rerender(pages(false, school));
      await screen.rerender(pages(true, school));
      await expect.poll(() => requests.length).toBe(2);
    },
  };
}

test('a page opens with what it showed last, and rests until the reply is here', async () => {
  const { button, requests, rests, returnTo } = await openPages();
  await returnTo();
  expect(button.element().textContent).toBe('Ana');
  expect(rests()).toBe(true);
  requests[1]?.answer('Ana Cruz');
  await expect.element(button).toHaveTextContent('Ana Cruz');
  expect(rests()).toBe(false);
});

test('what could not be read again is not left to be worked with', async () => {
  const { button, requests, rests, returnTo } = await openPages();
  await returnTo();
  requests[1]?.refuse(new ShownError('No connection.'));
  await expect.element(button).toHaveTextContent('No connection.');
  expect(rests()).toBe(false);
});

test('another school begins with nothing', async () => {
  const { button, rests, returnTo } = await openPages();
  // The scope goes from "1" to "2" while the learner's key stays the same, so only the scope can
  // keep "Ana" away.
  await returnTo('2');
  expect(button.element().textContent).toBe('Loading');
  expect(rests()).toBe(false);
});
