/*
 * Runs several dialogs of `useSelfOpening` through one long test and checks which of them shows.
 * The time of the last opening lies in session storage and the sign-in it belongs to in a variable
 * of the module, so each step builds on the one before and can't be moved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setAuthToken } from '@/app/http/apiClient';
import { ModalDialog } from './ModalDialog';
import { pass } from './testTime';
import { useSelfOpening } from './whenQuiet';

type Manner = NonNullable<Parameters<typeof useSelfOpening>[2]>;

function Caller({ manner }: { manner: Manner }) {
  const [open, setOpen] = useSelfOpening(true, true, manner);
  return <ModalDialog open={open} title={`It comes ${manner}`} onClose={() => setOpen(false)} />;
}
const seen = () => [...document.querySelectorAll('[role="dialog"] h2')].map((title) => title.textContent);

beforeEach(() => {
  // `Date` is faked with the timers because the rest between two dialogs is reckoned from a stored
  // clock time, not from a running timer.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  setAuthToken(null);
});

test('after a window that came by itself, the others wait for a later hour or another visit', async () => {
  setAuthToken('first visit');
  const offer = await render(<Caller manner="offer" />);
  await pass(2);
  const first = await render(<Caller manner="alone" />);
  await pass(3);
  // An offer is ready sooner, and still lets the other one come first.
  expect(seen()).toEqual(['It comes alone']);
  await first.unmount();
  await pass(10);
  expect(seen()).toEqual([]);

  const later = await render(<Caller manner="later" />);
  await pass(5);
  expect(seen()).toEqual([]);
  // The rest of `later` is 15 minutes, counted from the opening of the first dialog. Its check
  // repeats every second, so it comes up soon after.
  vi.advanceTimersByTime(15 * 60_000);
  await pass(2);
  expect(seen()).toEqual(['It comes later']);
  await later.unmount();

  const daily = await render(<Caller manner="alone" />);
  await pass(5);
  expect(seen()).toEqual([]);
  // The laptop was only closed over night.
  vi.advanceTimersByTime(12 * 60 * 60_000);
  await pass(2);
  expect(seen()).toEqual(['It comes alone']);
  await daily.unmount();

  // The offer has been checking all along. Its rest never ends by time; only a token other than
  // the remembered one lets it through.
  setAuthToken('the next person');
  await pass(7);
  expect(seen()).toEqual(['It comes offer']);
  await offer.unmount();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});
