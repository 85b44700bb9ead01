/*
 * Plays the Chess invitation dialog through in a page that has a field and a dialog of its own.
 * Each test starts with open, which sets up the server and the page, and then moves the faked
 * timers with pass. The server's answers vary between a game, no game and a lost connection, and
 * the recorded requests show what the player's actions really sent.
 */
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { pass } from '@/app/ui/testTime';
import { ChessInvitations } from './ChessInvitations';

/**
 * The 90 seconds appear in the dialog as a 1.5 minute clock.
 */
const challenge = (id: number, from: string) => ({ id, from, mode: 'timed_turn', time_seconds: 90 });
/**
 * Separates answers from polls: whatever doesn't end so gets the list of invitations.
 */
const isAnswer = ({ url }: SentRequest) => url.endsWith('/respond');
const dialog = (name: string) => page.getByRole('dialog', { name });
const button = (name: string) => page.getByRole('button', { name, exact: true });

function ScoresPage() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <input aria-label="Score" />
      <button type="button" onClick={() => setIsOpen(true)}>
        Details
      </button>
      <ModalDialog open={isOpen} title="Details of the score" onClose={() => setIsOpen(false)}>
        Nobody covers this.
      </ModalDialog>
      <ChessInvitations userId={1} />
    </>
  );
}

beforeEach(() => {
  // Only these timers are faked, so promises still settle by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
});
afterEach(() => {
  vi.useRealTimers();
});

/** The server goes on naming all invitations, as a reply does that was asked for before an answer. */
async function open(
  answer: Parameters<typeof startTestServer>[0],
  invitations = [challenge(5, 'Ana Cruz'), challenge(6, 'Ben Reyes')],
) {
  // The array is read anew for each poll, so a test that changes it changes what the server names
  // from then on.
  const server = startTestServer((request) =>
    isAnswer(request) ? answer?.(request) : { data: { data: { invitations } } },
  );
  const { router } = await openInWorkspace(<ScoresPage />, '/scores', { route: '*' });
  // A function, so that it sees the requests made up to the moment of the call.
  return { router, answers: () => server.requests.filter(isAnswer) };
}

test('a challenge waits until nobody types and no dialog is open', async () => {
  await open(() => undefined);
  await page.getByLabelText('Score').click();
  // Four pauses of 4 make 16, more than the 6 that suffice at the end of this test. Nothing opens
  // because each key starts the wait again.
  for (const digit of '1234') {
    await userEvent.keyboard(digit);
    await pass(4);
  }
  await expect.element(page.getByLabelText('Score')).toHaveFocus();
  expect(dialog('Ana Cruz invited you').query()).toBeNull();

  await button('Details').click();
  // Longer than the 6 that suffice once this dialog has closed, so it is the open dialog that
  // holds the invitation back.
  await pass(10);
  expect(dialog('Ana Cruz invited you').query()).toBeNull();
  await userEvent.keyboard('{Escape}');
  await pass(6);
  await expect.element(dialog('Ana Cruz invited you')).toHaveTextContent('timed turn · 1.5 minute clock');
});

test('it closes without the server, and doesn’t come back', async () => {
  const { answers } = await open(() => 'unreachable');
  await pass(3);
  await expect.element(dialog('Ana Cruz invited you')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('Ben Reyes invited you')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await pass(60);
  expect(page.getByRole('dialog').query()).toBeNull();
  // One decline for each, though both failed: neither had been accepted before, so no seat can be
  // held and nothing is sent again.
  expect(answers().map(({ data }) => data)).toEqual(Array(2).fill('{"decision":"decline"}'));
});

test('one that was accepted without an answer, and closed then, is declined as soon as the server hears it', async () => {
  let isReached = false;
  const { answers } = await open(
    () => (isReached ? { data: { data: { game_id: null } } } : 'unreachable'),
    [challenge(5, 'Ana Cruz')],
  );
  await pass(3);
  await button('Accept match').click();
  await expect.element(page.getByText(/Check your connection/)).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(page.getByRole('dialog').query()).toBeNull();
  // Lets the first decline fail while the server is still out of reach, which is what starts the
  // repeated attempts.
  await pass(2);
  isReached = true;
  await pass(90);
  const decisions = answers().map(({ data }) => JSON.parse(data ?? '').decision);
  // The accept and the first decline are lost, the second decline arrives, and then the attempts
  // stop.
  expect(decisions).toEqual(['accept', 'decline', 'decline']);
});

test('an accepted one opens its match, and makes room for the next', async () => {
  const { router, answers } = await open(() => ({ data: { data: { game_id: 9 } } }));
  await pass(3);
  await button('Accept match').click();
  await expect
    .poll(() => router.state.location.pathname + router.state.location.search)
    .toBe('/games/chess?game=9');
  await pass(60);
  await expect.element(dialog('Ben Reyes invited you')).toBeVisible();
  expect(dialog('Ana Cruz invited you').query()).toBeNull();
  // The array must match in length too, so this also proves that no second answer was sent.
  expect(answers()).toMatchObject([{ url: expect.stringContaining('/invitations/5/') }]);
});

test('one whose answer was heard but not confirmed stays until its match opens', async () => {
  const invitations = [challenge(5, 'Ana Cruz')];
  const { router, answers } = await open(() => {
    // The first answer finds 5 in the list, swaps it for 6 and gets lost on the way back: the
    // server has heard it. The second finds 6 there and gets game 9.
    if (invitations[0]?.id !== 5) return { data: { data: { game_id: 9 } } };
    invitations[0] = challenge(6, 'Ben Reyes');
    return 'unreachable';
  }, invitations);
  await pass(3);
  await button('Accept match').click();
  await expect.element(page.getByText(/Check your connection/)).toBeVisible();
  // Polls now name only 6, yet 5 must stay because its answer is unsure.
  await pass(60);
  await expect.element(dialog('Ana Cruz invited you')).toBeVisible();
  await button('Accept match').click();
  await expect.poll(() => router.state.location.search).toBe('?game=9');
  // Takes the digits just before /respond: both attempts were for 5, none for the newer 6.
  expect(answers().map(({ url }) => url.match(/\d+(?=\/respond)/)?.[0])).toEqual(['5', '5']);
  await pass(60);
  await expect.element(dialog('Ben Reyes invited you')).toBeVisible();
  expect(page.getByText(/Check your connection/).query()).toBeNull();
});
